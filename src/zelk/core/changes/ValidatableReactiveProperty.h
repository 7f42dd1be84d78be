#pragma once

#include "engine/base/Stream.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// An observable value that corrects what it is given:
///
///     ValidatableReactiveProperty<int> volume([](int, int wanted) { return std::clamp(wanted, 0, 10); });
///
/// Subscribers hear what is stored.
template <class T>
class ValidatableReactiveProperty {
public:
    /// Makes the value to store out of the present one and the wanted one.
    explicit ValidatableReactiveProperty(Function<T(const T& before, const T& wanted)> setter = nullptr)
        : setter(std::move(setter)) {}

    const T& Get() const { return value.Get(); }
    void Set(const T& wanted) {
        value.SetFrom([&]() -> T { return setter ? setter(value.Get(), wanted) : wanted; });
    }
    void Dispose() const { value.Dispose(); }

    ReadOnlyValue<T> Reader() const { return value.Reader(); }
    template <class... Arguments>
    auto Subscribe(Arguments&&... arguments) const {
        return value.Subscribe(std::forward<Arguments>(arguments)...);
    }

private:
    Function<T(const T&, const T&)> setter;
    ObservableValue<T> value;
};

}  // namespace Zelk
