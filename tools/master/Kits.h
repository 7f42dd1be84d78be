#pragma once

#include <string>
#include <vector>

/// What would keep a player from finishing the model kit of that scene, each with file and line: parts that
/// wait for one another, that have no name, or of which there is nothing to see.
std::vector<std::string> FindKitMistakes(const std::string& contentFolder, const std::string& scene);
