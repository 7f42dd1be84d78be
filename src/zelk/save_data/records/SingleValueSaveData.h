#pragma once

#include "zelk/save_data/records/SerializableSingleton.h"

namespace Zelk {

/// A saved record with a single value. One that was never set leaves nothing in the store.
///
///     class AfterSunsetCountSaveData final
///         : public SingleValueSaveData<int, AfterSunsetCountSaveData> { ... };
///     AfterSunsetCountSaveData::Instance()->SetValue(3);
template <class T, class THIS>
class SingleValueSaveData : public SerializableSingleton<THIS> {
    using Base = SerializableSingleton<THIS>;

public:
    /// For the table of the record's class, which stands on it.
    static const Type<SingleValueSaveData> type;

    static const T& Value() { return THIS::Instance()->value(); }
    const T& value() const { return _value; }
    void SetValue(T v) {
        if (_initialized && EqualityComparer::GetDefault<T>().Equals(_value, v)) return;
        Store(std::move(v));
    }
    /// It was set or loaded.
    bool IsInitializedValue() const { return _initialized; }
    /// The value, now and after each change.
    Observable<T> OnValue() const {
        return Base::OnValue().Map([](const Ref<THIS>& record) { return record->value(); });
    }

protected:
    SaveRawData ToData() override { return _initialized ? Base::ToData() : SaveRawData(); }
    void FromData(const SaveRawData& data) override {
        Base::FromData(data);
        _initialized = true;
    }
    /// Counts as a change even when it is the same value.
    void Store(T v) {
        _initialized = true;
        _value = std::move(v);
        this->SetDirty();
    }

    // Saved.
    T _value{};

private:
    // This run only.
    bool _initialized = false;
};

template <class T, class THIS>
const Type<SingleValueSaveData<T, THIS>> SingleValueSaveData<T, THIS>::type{
    "Zelk::SingleValueSaveData", SavedRecord::type, {{"_value", &SingleValueSaveData::_value}}};

/// The number of sunsets that the player has seen.
class AfterSunsetCountSaveData final : public SingleValueSaveData<std::int32_t, AfterSunsetCountSaveData> {
public:
    static const Type<AfterSunsetCountSaveData> type;
};

}  // namespace Zelk
