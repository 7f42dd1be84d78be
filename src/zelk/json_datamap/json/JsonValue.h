#pragma once

#include <map>
#include <string>
#include <variant>
#include <vector>

#include "engine/base/Value.h"

namespace Zelk {

struct JsonValue;
using JsonList = std::vector<JsonValue>;
using JsonDictionary = std::map<std::string, JsonValue, std::less<>>;

/// Whatever JSON can say: null, a flag, a number, a text, a list or a dictionary.
///
///     double width = std::get<double>(value["board"]["width"]);
struct JsonValue : std::variant<std::nullptr_t, bool, double, std::string, JsonList, JsonDictionary> {
    using variant::variant;

    /// Throws std::out_of_range when there is no such member, and std::bad_variant_access for no dictionary.
    const JsonValue& operator[](std::string_view name) const;
};

inline const JsonValue& JsonValue::operator[](std::string_view name) const {
    const auto& members = std::get<JsonDictionary>(*this);
    auto found = members.find(name);
    if (found == members.end()) throw std::out_of_range("There is no member '" + std::string(name) + "'.");
    return found->second;
}

}  // namespace Zelk

namespace Engine {

/// Described classes may have untyped members.
template <>
struct ValueRules<Zelk::JsonValue> {
    static void Read(Zelk::JsonValue& value, const Data& data, ReadContext& context);
    static Data Write(const Zelk::JsonValue& value, WriteContext& context);
};

}  // namespace Engine
