#pragma once

#include <functional>
#include <string>
#include <vector>

#include "Player.h"

/// A picture for a page of a tutorial.
struct Page {
    std::string name;
    /// Plays until the screen shows what the page explains. Returns the place that matters, in pixels: a
    /// finger points there.
    std::function<Engine::Vector2(Player&)> play;
    /// 1 shows the whole screen, 2 half of it, around the finger.
    float zoom = 1;
    bool isSwipe = false;
    /// Of the hand, in degrees, so that the picture shows all of it: 0 comes from below, 180 from above.
    float turn = 0;
    /// The game's own pin points there, and the screen shows the gamepad's keys.
    bool isForGamepad = false;
};

const std::vector<Page>& AllPages();
