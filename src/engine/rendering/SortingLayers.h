#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Engine {

/// The names for Renderer::sortingLayer. "Default" is 0, those before it are drawn earlier and have numbers
/// below 0.
class SortingLayers {
public:
    static constexpr std::string_view standard = "Default";

    /// Throws an ArgumentError when no layer is called so.
    static int Find(std::string_view name);
    /// Empty when no layer has the number.
    static const std::string& Name(int layer);
    /// From the first to the last that is drawn; "Default" is one of them.
    static void SetNames(std::vector<std::string> names);
};

}  // namespace Engine
