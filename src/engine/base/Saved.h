#pragma once

#include <string>
#include <string_view>

#include "engine/base/Type.h"

namespace Engine {

/// Saved records as JSON text. Members stand under their names, the bases' first; lists are replaced whole,
/// with new elements. A reader takes any order, leaves absent members alone, passes over unknown ones and
/// logs those that it cannot read.

std::string ToJson(const TypeInfo& type, void* instance);
/// Parses the whole text before it touches the instance. Throws FormatError on malformed text; an empty text
/// and `null` change nothing and answer false.
bool FromJsonOverwrite(std::string_view text, const TypeInfo& type, void* instance);

template <class T>
std::string ToJson(T& instance) {
    return ToJson(TypeOf<T>(), &instance);
}
template <class T>
bool FromJsonOverwrite(std::string_view text, T& instance) {
    return FromJsonOverwrite(text, TypeOf<T>(), &instance);
}
/// Null for an empty text and `null`.
template <class T>
std::unique_ptr<T> FromJson(std::string_view text) {
    std::unique_ptr<T> instance(static_cast<T*>(TypeOf<T>().CreateInstance()));
    return FromJsonOverwrite(text, *instance) ? std::move(instance) : nullptr;
}
/// The same for a class that is known only at run time.
std::shared_ptr<void> FromJson(std::string_view text, const TypeInfo& type);

}  // namespace Engine
