#pragma once

#include <string_view>

/// How alike two texts are.
namespace Zelk::TextFun {

/// How many letters have to be added, taken out or replaced to make one of the other.
int EditDistance(std::string_view a, std::string_view b);
/// For a search in many texts: the lowest number is the best match. Texts with the input in them come first,
/// those shorter than it last.
int EditDistanceSearch(std::string_view text, std::string_view input);

}  // namespace Zelk::TextFun
