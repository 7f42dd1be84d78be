#pragma once

#include "SheetTool.h"

/// All texts of the game in one sheet, as JSON. Reads the tables in `texts/` below the content folder. An id
/// stands in one of them only, has a text for Japanese and for English players, and the same places for
/// arguments in each.
Sheet MakeTextSheet(const std::string& contentFolder);
