#pragma once

#include "engine/base/Type.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// A class that records can save, by its name. The name of a class that is gone is kept.
class SerializableType {
public:
    static const Type<SerializableType> type;

    SerializableType() = default;
    /// Empty for a name that no class has.
    explicit SerializableType(std::string_view className) : SerializableType(TypeInfo::TryFind(className)) {}
    SerializableType(const TypeInfo* value);

    /// Null when there is no such class.
    const TypeInfo* HeldType() const { return held; }
    /// True when it holds a class. (Callers rely on it.)
    bool IsEmpty() const { return held != nullptr; }
    std::string ToString() const { return held ? held->FullName() : "(None)"; }

private:
    void OnAfterLoad();

    // Saved.
    std::string value;
    bool valid = false;

    // This run only.
    const TypeInfo* held = nullptr;
};

}  // namespace Zelk
