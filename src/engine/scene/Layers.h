#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

/// The names of the 32 layers that scene objects can be on: what cameras show and rays hit is chosen by them.
class Layers {
public:
    static constexpr int count = 32;

    /// -1 when no layer is called so.
    static int TryFind(std::string_view name);
    static const std::string& Name(int layer);
    /// One bit for each layer. Unknown names are logged and left out.
    static unsigned Mask(std::initializer_list<std::string_view> names);
    static void SetNames(std::vector<std::string> names);
    /// Grows with each change of the names, so that callers can keep what they have looked up.
    static unsigned Version();
};

}  // namespace Engine
