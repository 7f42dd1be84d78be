#pragma once

#include "zelk/core/numbers/FloatCalculator.h"
#include "zelk/save_data/records/SingleValueSaveData.h"

namespace Zelk {

/// Arithmetic of whole numbers, which wrap around, and of doubles.
template <class T>
struct PlainCalculator {
    static constexpr T Zero() { return 0; }
    static constexpr bool Eq(T a, T b) { return a == b; }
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
        if constexpr (std::is_integral_v<T>)
            return T(operation(std::make_unsigned_t<T>(a), std::make_unsigned_t<T>(b)));
        else
            return operation(a, b);
    }
};
using IntCalculator = PlainCalculator<std::int32_t>;
using LongCalculator = PlainCalculator<std::int64_t>;
using DoubleCalculator = PlainCalculator<double>;

/// A saved record with a single number, which also keeps how the number has moved.
template <class T, class CALC, class THIS>
    requires ICalculatable<CALC, T>
class SingleValueWithInfoSaveData : public SingleValueSaveData<T, THIS> {
public:
    /// For the table of the record's class, which stands on it.
    static const Type<SingleValueWithInfoSaveData> type;

    void SetValue(T v);
    // The extremes begin at zero.
    T min() const { return _min; }
    T max() const { return _max; }
    /// Of all increases.
    T plusSum() const { return _plusSum; }
    /// Of all decreases, as a positive number.
    T minusSum() const { return _minusSum; }

protected:
    void InitializeData() override {
        this->_value = _max = _min = _plusSum = _minusSum = _plusMax = _minusMax = CALC::Zero();
    }

private:
    // Saved.
    T _max = CALC::Zero();
    T _min = CALC::Zero();
    T _plusSum = CALC::Zero();
    T _minusSum = CALC::Zero();
    T _plusMax = CALC::Zero();
    T _minusMax = CALC::Zero();  // Negative.
};

template <class THIS>
using SingleValueWithInfoSaveDataInt = SingleValueWithInfoSaveData<std::int32_t, IntCalculator, THIS>;
template <class THIS>
using SingleValueWithInfoSaveDataLong = SingleValueWithInfoSaveData<std::int64_t, LongCalculator, THIS>;
template <class THIS>
using SingleValueWithInfoSaveDataFloat = SingleValueWithInfoSaveData<float, FloatCalculator, THIS>;
template <class THIS>
using SingleValueWithInfoSaveDataDouble = SingleValueWithInfoSaveData<double, DoubleCalculator, THIS>;

template <class T, class CALC, class THIS>
    requires ICalculatable<CALC, T>
void SingleValueWithInfoSaveData<T, CALC, THIS>::SetValue(T v) {
    T before = this->value();
    if (this->IsInitializedValue() && CALC::Eq(before, v)) return;
    T delta = CALC::Sub(v, before);
    if (CALC::Less(v, before)) {
        _minusSum = CALC::Sub(_minusSum, delta);
        if (CALC::Less(delta, _minusMax)) _minusMax = delta;
    }
    if (CALC::Less(before, v)) {
        _plusSum = CALC::Add(_plusSum, delta);
        if (CALC::Less(_plusMax, delta)) _plusMax = delta;
    }
    if (CALC::Less(_max, v)) _max = v;
    if (CALC::Less(v, _min)) _min = v;
    this->Store(v);
}

template <class T, class CALC, class THIS>
    requires ICalculatable<CALC, T>
const Type<SingleValueWithInfoSaveData<T, CALC, THIS>> SingleValueWithInfoSaveData<T, CALC, THIS>::type{
    "Zelk::SingleValueWithInfoSaveData",
    SingleValueSaveData<T, THIS>::type,
    {{"_max", &SingleValueWithInfoSaveData::_max},
     {"_min", &SingleValueWithInfoSaveData::_min},
     {"_plusSum", &SingleValueWithInfoSaveData::_plusSum},
     {"_minusSum", &SingleValueWithInfoSaveData::_minusSum},
     {"_plusMax", &SingleValueWithInfoSaveData::_plusMax},
     {"_minusMax", &SingleValueWithInfoSaveData::_minusMax}}};

}  // namespace Zelk
