/*
 * Saves a type as its full name and finds the type again after loading.
 */
#include "save_data/SerializableType.h"

namespace Zelk {

const Type<SerializableType> SerializableType::type{
    "Zelk::SerializableType",
    {{"value", &SerializableType::value}, {"valid", &SerializableType::valid}},
    {.afterLoad = &SerializableType::OnAfterLoad}};

SerializableType::SerializableType(const TypeInfo* value)
    : value(value ? FullName(*value) : ""), valid(value != nullptr), held(value) {}

std::string SerializableType::FullName(const TypeInfo& type) {
    return type.Namespace().empty() ? type.Name() : type.Namespace() + "::" + type.Name();
}

// A name that is no longer known leaves held null and valid false, but value keeps the text, so
// saving again does not lose it.
void SerializableType::OnAfterLoad() {
    held = value.empty() ? nullptr : TypeInfo::TryFind(value);
    valid = held != nullptr;
}

}  // namespace Zelk
