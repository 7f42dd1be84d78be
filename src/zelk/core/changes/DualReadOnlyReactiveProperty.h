#pragma once

#include "engine/base/Stream.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Two flags as one, which is on while both are on and ends with the first of them:
///
///     DualReadOnlyReactiveProperty mayLeave(doors->OnEnabled(), signal->OnEnabled());
///     mayLeave.Subscribe(this, [this](bool isOn) { ShowLamp(isOn); });
///
/// Tokens do not need this: they can be bound to several flags.
class DualReadOnlyReactiveProperty {
public:
    DualReadOnlyReactiveProperty(const ReadOnlyValue<bool>& token1, const ReadOnlyValue<bool>& token2) {
        auto update = [this, token1, token2](bool) {
            core.SetFrom([&] { return token1.Get() && token2.Get(); });
        };
        subscriptions[0] = token1.Subscribe(update, [this] { Dispose(); });
        subscriptions[1] = token2.Subscribe(update, [this] { Dispose(); });
    }
    DualReadOnlyReactiveProperty(const DualReadOnlyReactiveProperty&) = delete;

    bool Value() const { return !core.HasEnded() && core.Get(); }
    void Dispose() { core.Dispose(); }

    operator ReadOnlyValue<bool>() const { return core; }
    template <class... Arguments>
    auto Subscribe(Arguments&&... arguments) const {
        return core.Subscribe(std::forward<Arguments>(arguments)...);
    }

private:
    ObservableValue<bool> core;
    Subscription subscriptions[2];
};

}  // namespace Zelk
