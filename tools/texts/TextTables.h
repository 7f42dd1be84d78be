#pragma once

#include <string>
#include <vector>

/// All texts of the game in one sheet, as JSON.
struct TextSheet {
    std::string json;
    /// What is wrong, each with file and line. There is no sheet then.
    std::vector<std::string> mistakes;
};

/// Reads the tables in `texts/` below the content folder. An id stands in one of them only, has a text for
/// Japanese and for English players, and the same places for arguments in each.
TextSheet MakeTextSheet(const std::string& contentFolder);
