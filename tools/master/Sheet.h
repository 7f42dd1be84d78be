#pragma once

#include "SheetTool.h"

/// The master data, packed for the game. Reads the tables in `master/` below the content folder: one file for
/// each kind of row, in which each row stands behind its key. Checks what rows name: other rows, models,
/// templates, scenes and pictures.
Sheet MakeSheet(const std::string& contentFolder);
