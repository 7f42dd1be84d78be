#pragma once

#include <algorithm>
#include <vector>

#include "engine/base/Errors.h"
#include "engine/base/Type.h"
#include "engine/math/Color.h"
#include "zelk/core/numbers/MathUtil.h"

namespace Zelk {

/// Values at ascending keys, with straight lines between them. Below the first key and above the last one the
/// value stays what it is there.
///
///     LinearInterpColor sky;
///     sky.AddKeyframe(-0.1f, night);
///     sky.AddKeyframe(0.3f, day);
///     Color now = sky.Evaluate(sunHeight);
///
/// Without keys, Evaluate gives zero, and what needs the first or last key throws IndexOutOfRangeError.
///
/// Components and assets can save it: `sky: {values: [{k: -0.1, v: [0, 0, 0.2, 1]}, {k: 0.3, v: ...}]}`.
template <class T>
class LinearInterp {
public:
    static const Type<LinearInterp> type;

    int Count() const { return int(values.size()); }
    float GetKeyAt(int i) const { return At(i).key; }
    const T& GetValueAt(int i) const { return At(i).value; }
    float GetFirstKey() const { return GetKeyAt(0); }
    float GetLastKey() const { return GetKeyAt(Count() - 1); }
    const T& GetFirstValue() const { return GetValueAt(0); }
    const T& GetLastValue() const { return GetValueAt(Count() - 1); }

    void Clear() { values.clear(); }
    /// In any order. Does nothing when the next lower key is almost the same.
    void AddKeyframe(float key, T value);
    /// At the end, as far from the last key as the value is from the last value: keys become lengths along
    /// the way. Does nothing when the value is the same.
    void Add(T value);
    /// Adds the first value again, so that the way ends where it began.
    void AddClose() { Add(GetFirstValue()); }

    T Evaluate(float key) const { return Blend(EvaluateInternal(key)); }
    /// 0 is the first key, 1 the last one.
    T Evaluate01(float alpha) const { return Blend(Evaluate01Internal(alpha)); }
    /// After 1 it begins again.
    T EvaluateCycle01(float alpha) const { return Evaluate01(std::fmod(alpha, 1.f)); }
    /// The last key and everything above it give the first value.
    T EvaluateCycle(float time) const { return EvaluateCycle01(Inverse(time)); }
    /// The mean along the keys, by 16 samples.
    T Average() const;

    /// When the values are the density of something over its keys: where the sum of it reaches a share from 0
    /// to 1. Evaluating that at random numbers draws keys with this density.
    LinearInterp ConvertProbabilityDistributionToInverseCumulativeDistribution() const;

protected:
    struct Pair {
        static const Type<Pair> type;
        float key = 0;
        T value{};
    };
    /// What lies on both sides, and how far it is to the second. Good until the keys change.
    struct EvaluateResult {
        const T& first;
        const T& last;
        float alpha;
    };

    EvaluateResult EvaluateInternal(float key) const;
    EvaluateResult Evaluate01Internal(float alpha) const {
        return EvaluateInternal(GetFirstKey() + (GetLastKey() - GetFirstKey()) * alpha);
    }
    /// The share of the way from the first key to the last, 0 to 1.
    float Inverse(float key) const {
        float length = GetLastKey() - GetFirstKey();
        return length == 0 ? 0 : Clamp01((key - GetFirstKey()) / length);
    }
    /// The first key that is not lower.
    int BSearch(float t) const {
        if (values.size() == 1) return t < values[0].key ? 0 : 1;
        return int(std::ranges::lower_bound(values, t, {}, &Pair::key) - values.begin());
    }

    std::vector<Pair> values;

private:
    /// People write them in any order.
    void OnAfterLoad() { std::ranges::stable_sort(values, {}, &Pair::key); }
    const Pair& At(int i) const {
        if (i < 0 || i >= Count()) throw IndexOutOfRangeError("LinearInterp: there is no such key");
        return values[std::size_t(i)];
    }
    static T Zero() {
        if constexpr (std::is_same_v<T, Color>)
            return Color::Clear();
        else
            return T();
    }
    static T Blend(const EvaluateResult& result) { return Mix(result.first, result.last, result.alpha); }
};

/// A place and the velocity there. Distances are those of the places.
struct PosVel3 {
    static const Type<PosVel3> type;
    Vector3 pos;
    Vector3 vel;

    friend constexpr PosVel3 operator+(const PosVel3& a, const PosVel3& b) {
        return {a.pos + b.pos, a.vel + b.vel};
    }
    friend constexpr PosVel3 operator-(const PosVel3& a, const PosVel3& b) {
        return {a.pos - b.pos, a.vel - b.vel};
    }
    friend constexpr PosVel3 operator*(const PosVel3& a, float k) { return {a.pos * k, a.vel * k}; }
    friend float Distance(const PosVel3& a, const PosVel3& b) { return Distance(a.pos, b.pos); }
};

using LinearInterpFloat = LinearInterp<float>;
using LinearInterpVector2 = LinearInterp<Vector2>;
using LinearInterpVector3 = LinearInterp<Vector3>;
using LinearInterpVector4 = LinearInterp<Vector4>;
using LinearInterpColor = LinearInterp<Color>;
using LinearInterpPosVel3 = LinearInterp<PosVel3>;

template <class T>
const Type<typename LinearInterp<T>::Pair> LinearInterp<T>::Pair::type{
    "Zelk::LinearInterp.Pair", {{"k", &Pair::key}, {"v", &Pair::value}}};
template <class T>
const Type<LinearInterp<T>> LinearInterp<T>::type{
    "Zelk::LinearInterp", {{"values", &LinearInterp::values}}, {.afterLoad = &LinearInterp::OnAfterLoad}};

template <class T>
void LinearInterp<T>::AddKeyframe(float key, T value) {
    int i = BSearch(key);
    if (i > 0 && MathUtil::Approximately(key, GetKeyAt(i - 1))) return;
    values.insert(values.begin() + i, {key, std::move(value)});
}

template <class T>
void LinearInterp<T>::Add(T value) {
    float key = 0;
    if (!values.empty()) {
        float distance;
        if constexpr (std::is_same_v<T, Color>)
            distance = Distance(value.ToVector(), GetLastValue().ToVector());
        else
            distance = Distance(value, GetLastValue());
        if (MathUtil::Approximately(distance, 0)) return;
        key = GetLastKey() + distance;
    }
    values.push_back({key, std::move(value)});
}

template <class T>
auto LinearInterp<T>::EvaluateInternal(float key) const -> EvaluateResult {
    static const T zero = Zero();
    if (values.empty()) return {zero, zero, 0};
    int i = BSearch(key);
    if (i == 0) return {GetFirstValue(), GetFirstValue(), 0};
    if (i == Count()) return {GetLastValue(), GetLastValue(), 0};
    const Pair& before = values[std::size_t(i - 1)];
    const Pair& after = values[std::size_t(i)];
    return {before.value, after.value, (key - before.key) / (after.key - before.key)};
}

template <class T>
T LinearInterp<T>::Average() const {
    T sum = Zero();
    if (values.empty()) return sum;
    for (int i = 0; i < 16; i++) sum = sum + Evaluate01(float(i) / 16);
    return sum * (1.f / 16);
}

template <class T>
LinearInterp<T> LinearInterp<T>::ConvertProbabilityDistributionToInverseCumulativeDistribution() const {
    LinearInterp result;
    float sum = 0;
    for (int i = 0; i <= 100; i++) {
        float key = Mix(GetFirstKey(), GetLastKey(), float(i) / 100);
        result.values.push_back({sum, key});
        sum += Evaluate(key);
    }
    float all = result.GetLastKey();
    for (Pair& pair : result.values) pair.key /= all;
    return result;
}

}  // namespace Zelk
