#pragma once

#include <functional>
#include <string>
#include <vector>

#include "Player.h"

/// A picture for a page of a tutorial.
struct Page {
    std::string name;
    /// Plays until the screen shows what the page explains. Returns where the finger points, in pixels.
    std::function<Engine::Vector2(Player&)> play;
    /// 1 shows the whole screen, 2 half of it, around the finger.
    float zoom = 1;
    bool isSwipe = false;
};

const std::vector<Page>& AllPages();
