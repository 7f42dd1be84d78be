#pragma once

#include <concepts>
#include <memory>
#include <vector>

#include "engine/base/Errors.h"
#include "engine/base/Object.h"
#include "zelk/core/tokens/IReadOnlyControlToken.h"

namespace Zelk {

namespace Detail {

/// What a token is made of. ControlTokenExt says what its functions do.
class ControlTokenCore : public virtual IReadOnlyControlToken<>,
                         public std::enable_shared_from_this<ControlTokenCore> {
public:
    void Dispose() final;
    /// Subscriptions and callbacks that end with the token.
    Lifetime& GetLifetime() { return lifetime; }

protected:
    ControlTokenCore() = default;

    void Switch(bool enable);
    void Bind(const ReadOnlyValue<bool>& condition);
    void Bind(ControlTokenCore& other) { Bind(other.OnEnabled()); }
    void Bind(SceneObject& target);
    void Bind(Component& target);
    void Bind(Object& target);
    void EndWithLifetime(Lifetime& owner);
    void After(float sec, Function<void()> change);
    void AfterFrames(int frames, Function<void()> change);

private:
    virtual void OnDispose() {}
    void Evaluate();

    bool isWanted = false;
    std::vector<ReadOnlyValue<bool>> conditions;
    Lifetime lifetime;
};

}  // namespace Detail

/// The functions that every token has. Each gives the token back, as what it is known here.
template <class Token, class Base>
class ControlTokenExt : public Base {
    using Pointer = std::shared_ptr<Token>;

public:
    /// The token's own switch.
    Pointer SetEnabled(bool enable = true) {
        return Do([&] { this->Switch(enable); });
    }

    /// Off while the flag is off; ends when the flag ends. Several bindings must all be on.
    Pointer BindTo(const ReadOnlyValue<bool>& condition) {
        return Do([&] { this->Bind(condition); });
    }
    /// Off while a scene object or a state is not active, a component not active and enabled, another token
    /// not enabled; ends when the target ends, at once when it has ended before. Null means no binding.
    template <LifetimeOwner Target>
    Pointer BindTo(const Target& target) {
        return Do([&] {
            if (!target) {
                if constexpr (requires { target.Id(); })
                    if (target.Id() != 0) this->Dispose();  // It was destroyed.
                return;
            }
            if constexpr (requires { target->Active(); })
                this->Bind(target->Active());
            else
                this->Bind(*target);
        });
    }
    /// Ends with the owner; until then it counts, whether the owner is active or not.
    template <LifetimeOwner Owner>
    Pointer EndWith(const Owner& owner) {
        return Do([&] { this->EndWithLifetime(owner->GetLifetime()); });
    }
    /// Ends with the stream's first value.
    template <class T>
    Pointer BindUntil(const Observable<T>& signal) {
        return Do([&] { signal.Events().Subscribe(this, [this] { this->Dispose(); }); });
    }

    /// Ends after so many seconds of game time, and no sooner than after as many real ones.
    Pointer SetLifetime(float sec) {
        return Do([&] { this->After(sec, [this] { this->Dispose(); }); });
    }
    Pointer SetLifetimeByFrame(int frames) {
        return Do([&] { this->AfterFrames(frames, [this] { this->Dispose(); }); });
    }
    /// Turns the switch later; seconds count as for SetLifetime.
    Pointer SetSwitchoverTime(float sec, bool enable) {
        return Do([&] { this->After(sec, [this, enable] { SetEnabled(enable); }); });
    }
    Pointer SetSwitchoverByFrame(int frames, bool enable) {
        return Do([&] { this->AfterFrames(frames, [this, enable] { SetEnabled(enable); }); });
    }

    /// Runs when the token ends, at once when it has ended.
    Pointer AddDispose(Function<void()> release) {
        return Do([&] { this->GetLifetime().OnEnd(std::move(release)); });
    }
    /// Disposes the token in a field and puts this one into its place.
    template <class Slot>
    Pointer AssignTo(std::shared_ptr<Slot>& field) {
        return Do([&] {
            if (field.get() == this) return;
            while (std::shared_ptr<Slot> previous = std::exchange(field, nullptr)) previous->Dispose();
            field = std::static_pointer_cast<Token>(this->shared_from_this());
        });
    }

protected:
    /// The token outlives the change, whatever that causes.
    template <class Change>
    Pointer Do(Change change) {
        Pointer self = std::static_pointer_cast<Token>(this->shared_from_this());
        change();
        return self;
    }
};

/// A request to a manager: to cover the screen, to stop the clock, to draw more often. It counts while its
/// own switch is on and all that it is bound to is on, too, until it is disposed.
///
/// The manager gives tokens out from a ControlTokenTable, which keeps them. The caller keeps only those that
/// it wants to change later:
///
///     cover->Register(0.5f, true)->BindTo(dialog)->SetLifetime(2);
///     clock->Register(stop)->EndWith(dialog)->AssignTo(stopRequest);
///
/// Dropping a token does not withdraw the request: bind it to what needs it, or give it an end.
///
/// When a call returns, its effects on the manager have happened. Main thread only.
class IControlToken : public ControlTokenExt<IControlToken, Detail::ControlTokenCore> {
public:
    /// The same token with its parameter. Throws when it carries another kind.
    template <class T>
    std::shared_ptr<ControlToken<T>> Cast();
};

/// A request that carries a parameter.
template <class T>
class ControlToken final : public ControlTokenExt<ControlToken<T>, IControlToken>,
                           public IReadOnlyControlToken<T> {
public:
    explicit ControlToken(T params = {}) : IReadOnlyControlToken<T>(std::move(params)) {}

    std::shared_ptr<ControlToken> SetParams(T newParams) {
        return this->Do([&] { this->params.Set(std::move(newParams)); });
    }
    /// The function changes the present parameter, or makes a new one of it.
    template <class Change>
        requires(std::invocable<Change, T&> && !std::convertible_to<Change, T>)
    std::shared_ptr<ControlToken> SetParams(Change change) {
        T changed = this->Params();
        if constexpr (std::is_void_v<std::invoke_result_t<Change, T&>>)
            change(changed);
        else
            changed = change(changed);
        return SetParams(std::move(changed));
    }

private:
    void OnDispose() override { this->params.Dispose(); }
};

template <>
class ControlToken<void> final : public ControlTokenExt<ControlToken<>, IControlToken> {};

/// What a manager gives out when it cannot serve a request: a token that has already ended. Calling its
/// functions does no harm.
std::shared_ptr<ControlToken<>> NullControlToken();

/// For code that makes a token on behalf of a caller: if a step fails, the caller never gets the token and
/// could not withdraw the request, so it is disposed.
template <class Step>
void OrDispose(IReadOnlyControlToken<>& token, Step step) {
    try {
        step();
    } catch (...) {
        token.Dispose();
        throw;
    }
}

template <class T>
std::shared_ptr<ControlToken<T>> IControlToken::Cast() {
    auto typed = std::dynamic_pointer_cast<ControlToken<T>>(shared_from_this());
    if (!typed) throw InvalidCastError("The token carries another kind of parameter.");
    return typed;
}

}  // namespace Zelk
