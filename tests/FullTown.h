#pragma once

#include "Player.h"

/// Puts toys of all kinds onto the layout that is open, until there are so many: on the ground, beside the
/// tracks and beside each other, as a player would who brings one after the other. The same ones each time.
void FillTown(Player& player, std::size_t toys);
