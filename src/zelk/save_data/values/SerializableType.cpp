/*
 * Stores a class as its full name and looks the class up again by that name after loading.
 */
#include "zelk/save_data/values/SerializableType.h"

namespace Zelk {

const Type<SerializableType> SerializableType::type{
    "Zelk::SerializableType",
    {{"value", &SerializableType::value}, {"valid", &SerializableType::valid}},
    {.afterLoad = &SerializableType::OnAfterLoad}};

SerializableType::SerializableType(const TypeInfo* value)
    : value(value ? value->FullName() : ""), valid(value != nullptr), held(value) {}

void SerializableType::OnAfterLoad() {
    held = value.empty() ? nullptr : TypeInfo::TryFind(value);
    // Worked out afresh, so the flag read from the file has no effect.
    valid = held != nullptr;
}

}  // namespace Zelk
