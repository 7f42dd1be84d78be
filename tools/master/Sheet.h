#pragma once

#include "SheetTool.h"

/// The master data, packed for the game. Reads the tables in `master/` below the content folder: one file for
/// each kind of row, in which each row stands behind its key. Checks what rows name: other rows, and the
/// recipes of models in `models/`.
Sheet MakeSheet(const std::string& contentFolder);
