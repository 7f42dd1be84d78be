#pragma once

#include <string>
#include <vector>

/// The master data, packed for the game out of tables that people write.
struct Sheet {
    std::string bytes;
    /// What is wrong, each with file and line. The bytes are empty then.
    std::vector<std::string> mistakes;
};

/// Reads the tables in `master/` below the content folder: one file for each kind of row, in which each row
/// stands behind its key. Checks what rows name: other rows, and the recipes of models in `models/`.
Sheet MakeSheet(const std::string& contentFolder);
