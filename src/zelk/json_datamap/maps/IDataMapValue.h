#pragma once

#include <memory>

#include "engine/base/Stream.h"
#include "engine/scene/SceneObject.h"
#include "zelk/json_datamap/Fwd.h"
#include "zelk/save_data/values/AnyValue.h"

namespace Zelk {

/// A flag, a variable or a condition: one node of a tree that scene files write as
///
///     value: {And: {flags: [{Ref: {flag: {category: Village, name: Bakery}}}, {ConstBool: {value: true}}]}}
///
/// A node is evaluated for a scene object, from which it looks up the keys that it names. Nodes belong to the
/// map, component or node that holds them; a caller that keeps one reads its last state once that has gone.
/// Main thread only.
class IDataMapReadableValue : public std::enable_shared_from_this<IDataMapReadableValue> {
public:
    static const Type<IDataMapReadableValue> type;
    using Target = Ref<SceneObject>;

    virtual ~IDataMapReadableValue() = default;

    /// `depth` counts how many nodes have asked each other. A circle of references throws an
    /// InvalidOperationError.
    AnyValue GetValue(const Target& target, int depth = 0);
    /// Whenever the value may have changed.
    Observable<DataMapValue> OnChanged(const Target& target, int depth = 0);

    // For tools that show what depends on what.
    virtual void GetNodes(const Function<void(IDataMapReadableValue&)>& /*visit*/) const {}
    virtual void GetFlags(const Function<void(const DataMapKey&)>& /*visit*/) const {}

    /// Ends what others have subscribed to. Its owner does that when it goes.
    virtual void Dispose() {}

protected:
    // With the depth at which the node may ask others.
    virtual AnyValue GetValueImpl(const Target& target, int depth) = 0;
    virtual Observable<DataMapValue> OnChangedImpl(const Target& target, int depth);

    /// This node at each event of a stream.
    template <class T>
    Observable<DataMapValue> AtEach(const Observable<T>& changes, const Target& target);
};

/// One that holds a value of its own. Each setter takes any kind of value as well as it can.
class IDataMapWritableValue : public IDataMapReadableValue {
public:
    static const Type<IDataMapWritableValue> type;

    /// Saved with its map.
    virtual bool IsPersistent() const = 0;
    virtual void SetBool(bool newValue) = 0;
    virtual void SetInt(std::int32_t newValue) = 0;
    virtual void SetString(const std::string& newValue) = 0;
    /// The text form, for Deserialize.
    virtual std::string Serialize() const = 0;
    virtual void Deserialize(const std::string& text) = 0;
};

/// A node, and the object for which it is evaluated: the one that holds the map where it was found. Without a
/// node it has no value, never changes, and setters do nothing.
struct DataMapValue {
    Ref<SceneObject> target;
    std::shared_ptr<IDataMapReadableValue> value;

    AnyValue GetValue(int depth = 0) const;
    Observable<DataMapValue> OnChanged(int depth = 0) const;

    // These do nothing with a node that can't be written.
    bool IsPersistent() const;
    void SetBool(bool newValue) const;
    void SetInt(std::int32_t newValue) const;
    void SetString(const std::string& newValue) const;
    /// A flag, an int or a text. Other kinds change nothing.
    void SetValue(const AnyValue& newValue) const;
    std::string Serialize() const;
    void Deserialize(const std::string& text) const;

private:
    std::shared_ptr<IDataMapWritableValue> Writable() const;
};

template <class T>
Observable<DataMapValue> IDataMapReadableValue::AtEach(const Observable<T>& changes, const Target& target) {
    return changes.Map([found = DataMapValue{target, shared_from_this()}](const auto&...) { return found; });
}

}  // namespace Zelk
