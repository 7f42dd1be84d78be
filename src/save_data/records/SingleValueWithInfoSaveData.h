/*
 * Keeps a saved number together with a record of its moves: the extremes, the sums of its rises
 * and falls, and the largest single step in each direction. A change enters through SetValue,
 * which measures the step from the old value, updates the record of moves and only then stores the
 * new value and marks it dirty. Loading and saving share one flag, which tells a number that was
 * set or loaded from an untouched one. Comparing and adding go through the calculator, so the same
 * code serves whole numbers and floating point.
 */
#pragma once

#include "core/numbers/FloatCalculator.h"
#include "save_data/records/SerializableSingleton.h"

namespace Zelk {

/// Arithmetic of whole numbers, which wrap around, and of doubles.
template <class T>
struct PlainCalculator {
    static constexpr T Zero() { return 0; }
    static constexpr bool Eq(T a, T b) { return a == b; }
    // Works in double whatever T is, and the cast back drops the fraction of whole numbers:
    // Lerp(10, 15, 0.5) comes to 12.5 and gives 12.
    static constexpr T Lerp(T a, T b, double t) { return T(double(b) * t + (1 - t) * double(a)); }
    static constexpr T Sub(T a, T b) {
        return Wrap([](auto x, auto y) { return x - y; }, a, b);
    }
    static constexpr T Add(T a, T b) {
        return Wrap([](auto x, auto y) { return x + y; }, a, b);
    }
    static constexpr bool Less(T a, T b) { return a < b; }

private:
    template <class Operation>
    static constexpr T Wrap(Operation operation, T a, T b) {
        // Signed overflow is undefined, so whole numbers are calculated as unsigned and cast back:
        // with 32 bits, 2147483647 + 1 gives -2147483648.
        if constexpr (std::is_integral_v<T>)
            return T(operation(std::make_unsigned_t<T>(a), std::make_unsigned_t<T>(b)));
        else
            return operation(a, b);
    }
};
using IntCalculator = PlainCalculator<std::int32_t>;
using LongCalculator = PlainCalculator<std::int64_t>;
using DoubleCalculator = PlainCalculator<double>;

/// A saved record with a number, which also keeps how the number has moved. One that was never set leaves
/// nothing in the store.
template <class T, class CALC, class THIS>
    requires ICalculatable<CALC, T>
class SingleValueWithInfoSaveData : public SerializableSingleton<THIS> {
    using Base = SerializableSingleton<THIS>;

public:
    /// For the table of the record's class, which stands on it.
    static const Type<SingleValueWithInfoSaveData> type;

    T value() const { return _value; }
    void SetValue(T v);
    // The extremes begin at zero.
    T min() const { return _min; }
    T max() const { return _max; }
    /// Of all increases.
    T plusSum() const { return _plusSum; }
    /// Of all decreases, as a positive number.
    T minusSum() const { return _minusSum; }
    /// It was set or loaded.
    bool IsInitializedValue() const { return _initialized; }
    /// The value, now and after each change.
    Observable<T> OnValue() const {
        return Base::OnValue().Map([](const Ref<THIS>& record) { return record->value(); });
    }

protected:
    void InitializeData() override {
        _value = _max = _min = _plusSum = _minusSum = _plusMax = _minusMax = CALC::Zero();
    }
    // The flag decides, not a test for zero, because zero can be a value that somebody set.
    SaveRawData ToData() override { return _initialized ? Base::ToData() : SaveRawData(); }
    void FromData(const SaveRawData& data) override {
        Base::FromData(data);
        // From here on, setting the loaded value again counts as no change.
        _initialized = true;
    }

private:
    // Saved.
    T _value = CALC::Zero();
    T _max = CALC::Zero();
    T _min = CALC::Zero();
    T _plusSum = CALC::Zero();
    T _minusSum = CALC::Zero();
    // The largest single rise, where _plusSum adds up all of them.
    T _plusMax = CALC::Zero();
    T _minusMax = CALC::Zero();  // Negative.

    // This run only.
    bool _initialized = false;
};

template <class THIS>
using SingleValueWithInfoSaveDataInt = SingleValueWithInfoSaveData<std::int32_t, IntCalculator, THIS>;
template <class THIS>
using SingleValueWithInfoSaveDataLong = SingleValueWithInfoSaveData<std::int64_t, LongCalculator, THIS>;
template <class THIS>
using SingleValueWithInfoSaveDataFloat = SingleValueWithInfoSaveData<float, FloatCalculator, THIS>;
template <class THIS>
using SingleValueWithInfoSaveDataDouble = SingleValueWithInfoSaveData<double, DoubleCalculator, THIS>;

// Treats a change as one step. From 10 to 4 the step is -6: _minusSum grows by 6, and _minusMax
// becomes -6 unless a deeper fall is known. Going on to 9 is a step of 5 for _plusSum and
// _plusMax.
template <class T, class CALC, class THIS>
    requires ICalculatable<CALC, T>
void SingleValueWithInfoSaveData<T, CALC, THIS>::SetValue(T v) {
    // The exchange comes first, so the flag is set in any case. The first call on an untouched
    // record goes on even with zero, which makes that zero dirty and lets it be saved.
    if (std::exchange(_initialized, true) && CALC::Eq(_value, v)) return;
    T delta = CALC::Sub(v, _value);
    if (CALC::Less(v, _value)) {
        _minusSum = CALC::Sub(_minusSum, delta);
        if (CALC::Less(delta, _minusMax)) _minusMax = delta;
    }
    if (CALC::Less(_value, v)) {
        _plusSum = CALC::Add(_plusSum, delta);
        if (CALC::Less(_plusMax, delta)) _plusMax = delta;
    }
    if (CALC::Less(_max, v)) _max = v;
    if (CALC::Less(v, _min)) _min = v;
    // Must stay below the comparisons, which need the old value.
    _value = v;
    this->SetDirty();
}

template <class T, class CALC, class THIS>
    requires ICalculatable<CALC, T>
const Type<SingleValueWithInfoSaveData<T, CALC, THIS>> SingleValueWithInfoSaveData<T, CALC, THIS>::type{
    "Zelk::SingleValueWithInfoSaveData",
    SavedRecord::type,
    {{"_value", &SingleValueWithInfoSaveData::_value},
     {"_max", &SingleValueWithInfoSaveData::_max},
     {"_min", &SingleValueWithInfoSaveData::_min},
     {"_plusSum", &SingleValueWithInfoSaveData::_plusSum},
     {"_minusSum", &SingleValueWithInfoSaveData::_minusSum},
     {"_plusMax", &SingleValueWithInfoSaveData::_plusMax},
     {"_minusMax", &SingleValueWithInfoSaveData::_minusMax}}};

}  // namespace Zelk
