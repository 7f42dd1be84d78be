#pragma once

#include <concepts>
#include <vector>

#include "zelk/json_datamap/json/DataClassJsonObjectBuilder.h"
#include "zelk/json_datamap/json/JsonValue.h"

namespace Zelk {

/// Reads JSON of any origin into what the caller wants. Text that is no JSON throws a FormatError.
///
///     JsonValue anything = Json::Parse(text);
///     auto weather = Json::Parse<Weather>(text);
///     auto answer = Json::Parse(text, Answer{.limit = 10, .trains = Json::List(Train{.cars = 2})});
///
/// JsonBuilder writes it; saved records have their own form and go through engine/base/Saved.h.
class Json {
public:
    static JsonValue Parse(std::string_view text);
    /// A described object, or a list of them. Mistakes about its members are logged and cost only part of it.
    template <class T>
    static T Parse(std::string_view text) {
        T value{};
        DataClassJsonObjectBuilder builder;
        Read(text, builder, ValueTypeOf<T>(), &value);
        return value;
    }
    /// What the text lacks is taken from the default, also in each element of a list: from the first one
    /// there. Any mistake throws a FormatError.
    template <class T>
    static T Parse(std::string_view text, T defaultValue) {
        AnonymousTypeJsonObjectBuilder builder;
        Read(text, builder, ValueTypeOf<T>(), &defaultValue);
        return defaultValue;
    }

    // For defaults: a list with one element.
    template <class T>
    static std::vector<T> List(T foo) {
        return {std::move(foo)};
    }

private:
    static void Read(std::string_view text, DataClassJsonObjectBuilder& builder, const ValueType& type,
                     void* value);
};

}  // namespace Zelk
