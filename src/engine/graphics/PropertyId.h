#pragma once

#include <string>
#include <string_view>

namespace Engine {

/// The name of a shader property, keyword or temporary target as a number that is quick to compare. A name
/// keeps its number for the whole run; any thread may ask. The empty name is number 0.
class PropertyId {
public:
    constexpr PropertyId() = default;
    PropertyId(std::string_view name);
    PropertyId(const char* name) : PropertyId(std::string_view(name)) {}
    PropertyId(const std::string& name) : PropertyId(std::string_view(name)) {}
    /// From a number that Number gave. -1 names the frame buffer, where a target is wanted.
    constexpr explicit PropertyId(int number) : number(number) {}

    constexpr int Number() const { return number; }
    const std::string& Name() const;

    constexpr auto operator<=>(const PropertyId&) const = default;

private:
    int number = 0;
};

}  // namespace Engine
