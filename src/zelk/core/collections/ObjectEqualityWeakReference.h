#pragma once

#include <functional>
#include <memory>

#include "engine/base/Object.h"
#include "engine/base/Subscription.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// A key that does not keep its object, which is an engine object or a shared one. Keys are equal when they
/// mean the same object, and when the objects of both are gone.
///
///     std::unordered_map<ObjectEqualityWeakReference, std::string> makers;
///     makers.emplace(texture, "Made for the menu");
///     makers.find(ObjectEqualityWeakReference::Temp(texture));
class ObjectEqualityWeakReference {
public:
    template <class T>
    explicit ObjectEqualityWeakReference(const std::shared_ptr<T>& obj)
        : ObjectEqualityWeakReference(Temp(obj)) {
        existing = obj;
        temp = nullptr;
    }
    template <class T>
    explicit ObjectEqualityWeakReference(const Ref<T>& obj) : ObjectEqualityWeakReference(Temp(obj)) {
        // The callback is destroyed with the object, and `existence` with the callback.
        std::shared_ptr<const void> existence(std::make_shared<char>(), std::exchange(temp, nullptr));
        existing = existence;
        if (obj) obj->GetLifetime().OnEnd([existence] {});
    }
    /// A key for looking something up at once; it adds nothing to the object.
    template <class T>
    static ObjectEqualityWeakReference Temp(const std::shared_ptr<T>& temp) {
        return ObjectEqualityWeakReference(temp.get());
    }
    template <class T>
    static ObjectEqualityWeakReference Temp(const Ref<T>& temp) {
        return ObjectEqualityWeakReference(reinterpret_cast<const void*>(temp.Id()));
    }

    /// The object's address. Null when it is gone.
    const void* Target() const { return temp ? temp : existing.lock().get(); }
    bool operator==(const ObjectEqualityWeakReference& other) const { return Target() == other.Target(); }
    /// Stays the same when the object is gone.
    std::size_t GetHashCode() const { return hashCode; }

private:
    explicit ObjectEqualityWeakReference(const void* temp)
        : temp(temp), hashCode(std::hash<const void*>()(temp)) {}

    std::weak_ptr<const void> existing;
    const void* temp;
    std::size_t hashCode;
};

}  // namespace Zelk

template <>
struct std::hash<Zelk::ObjectEqualityWeakReference> {
    std::size_t operator()(const Zelk::ObjectEqualityWeakReference& key) const { return key.GetHashCode(); }
};
