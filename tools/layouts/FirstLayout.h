#pragma once

#include "SheetTool.h"

/// The layout that a base has until the player changes it, as the game saves its layouts. It is described in
/// `content/layouts`, and its picture is the base's own.
Sheet MakeFirstLayout(const std::string& contentFolder, const std::string& base);
