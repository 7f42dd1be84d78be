#pragma once

#include <functional>
#include <string>

#include "engine/base/Type.h"

namespace Zelk {

/// A text by its id, and what is shown when there is no such text. Scene files may write the id alone.
struct TextID {
    static const Engine::Type<TextID> type;

    std::string key;
    std::string value;

    bool IsEmptyKey() const { return key.empty(); }
    bool IsEmptyValue() const { return value.empty(); }
    bool IsEmpty() const { return IsEmptyKey() && IsEmptyValue(); }

    bool operator==(const TextID&) const = default;
};

}  // namespace Zelk

template <>
struct std::hash<Zelk::TextID> {
    std::size_t operator()(const Zelk::TextID& id) const {
        return std::hash<std::string>()(id.key) * 31 + std::hash<std::string>()(id.value);
    }
};

template <>
struct Engine::ValueRules<Zelk::TextID> {
    static void Read(Zelk::TextID& value, const Data& data, ReadContext& context) {
        if (data.IsText())
            value.key = data.AsText();
        else
            ReadMembers(TypeOf<Zelk::TextID>(), &value, data, context);
    }
    static Data Write(const Zelk::TextID& value, WriteContext& context) {
        return WriteMembers(TypeOf<Zelk::TextID>(), &value, context);
    }
    static const TypeInfo* Described() { return &TypeOf<Zelk::TextID>(); }
};
