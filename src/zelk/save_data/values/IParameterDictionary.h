#pragma once

#include <string>
#include <typeindex>

#include "zelk/save_data/Fwd.h"
#include "zelk/save_data/values/AnyValue.h"

namespace Zelk {

/// Named values of mixed kinds, for states and scenes to hand each other. Persistent ones are saved with
/// their owner, the others last as long as the dictionary. Beside them there is a place for one object of
/// each class. What is missing gives the default.
///
///     Params().Set(std::make_shared<InteriorView::Param>(train));
///     if (auto param = Params().Get<InteriorView::Param>()) Follow(param->train);
class IParameterDictionary {
public:
    virtual ~IParameterDictionary() = default;

    /// Objects by class do not count.
    virtual bool IsEmpty() const = 0;
    virtual bool ContainsKey(const std::string& key) const = 0;
    /// Takes over all entries, but not the objects by class.
    virtual void CopyFrom(const ParameterDictionary* pd) = 0;
    /// Removes the other dictionary's keys.
    virtual void RemoveFrom(const ParameterDictionary* pd) = 0;
    virtual void Remove(const std::string& key) = 0;

    bool FetchBool(const std::string& key, bool defaultValue = false) const {
        return Find(key).ToBool(defaultValue);
    }
    float FetchFloat(const std::string& key, float defaultValue = 0) const {
        return Find(key).ToFloat(defaultValue);
    }
    std::int32_t FetchInt(const std::string& key, std::int32_t defaultValue = 0) const {
        return Find(key).ToInt(defaultValue);
    }
    std::string FetchString(const std::string& key, std::string_view defaultValue = {}) const {
        return Find(key).ToString(defaultValue);
    }
    /// An object of another class throws an InvalidCastError.
    template <class T>
    std::shared_ptr<T> FetchObject(const std::string& key, std::shared_ptr<T> defaultValue = nullptr) const {
        return Find(key).GetInnerValue<T>(std::move(defaultValue));
    }

    // In place of what the key had before, persistent or not.
    void StoreBool(const std::string& key, bool obj, bool persistent = false) { Store(key, obj, persistent); }
    void StoreFloat(const std::string& key, float obj, bool persistent = false) {
        Store(key, obj, persistent);
    }
    void StoreInt(const std::string& key, std::int32_t obj, bool persistent = false) {
        Store(key, obj, persistent);
    }
    void StoreString(const std::string& key, std::string obj, bool persistent = false) {
        Store(key, std::move(obj), persistent);
    }
    template <class T>
    void StoreObject(const std::string& key, std::shared_ptr<T> obj, bool persistent = false) {
        Store(key, AnyValue(std::move(obj), persistent), persistent);
    }

    /// The object of exactly this class.
    template <class T>
    std::shared_ptr<T> Get() const {
        return std::static_pointer_cast<T>(FindTyped(typeid(T)));
    }
    /// Under the class that it really has. Throws ArgumentNullError for null.
    template <class T>
    void Set(std::shared_ptr<T> val) {
        if (!val) ThrowNoObject();
        T& object = *val;
        void* whole = &object;
        if constexpr (std::is_polymorphic_v<T>) whole = dynamic_cast<void*>(&object);
        StoreTyped(typeid(object), std::shared_ptr<void>(std::move(val), whole));
    }

protected:
    virtual const AnyValue& Find(const std::string& key) const = 0;
    virtual void Store(const std::string& key, AnyValue value, bool persistent) = 0;
    virtual std::shared_ptr<void> FindTyped(std::type_index key) const = 0;
    virtual void StoreTyped(std::type_index key, std::shared_ptr<void> val) = 0;
    [[noreturn]] static void ThrowNoObject();
};

}  // namespace Zelk
