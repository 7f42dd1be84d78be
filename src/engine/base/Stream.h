#pragma once

#include <memory>
#include <optional>

#include "engine/base/Subscription.h"

namespace Engine {

template <class T>
class Observable;
template <class T>
class ReadOnlyValue;
template <class T>
class Task;

/// What can be the owner of a subscription: an engine object, a state, or anything else that has a lifetime.
template <class T>
concept LifetimeOwner = requires(const T& owner) { owner->GetLifetime(); };

namespace Detail {

/// Calls a function with the value of a stream of T, or with nothing when T is void.
template <class T, class Callable>
auto CallWith(Callable& callable, const void* value) {
    if constexpr (std::is_void_v<T>)
        return callable();
    else
        return callable(*static_cast<const T*>(value));
}
template <class T>
using Stored = std::conditional_t<std::is_void_v<T>, char, T>;

struct Nothing {
    void operator()() const {}
};

template <class T, class NextHandler, class EndHandler>
class HandlerSubscriber final : public Subscriber {
public:
    HandlerSubscriber(NextHandler next, EndHandler end) : next(std::move(next)), end(std::move(end)) {}
    void OnNext(const void* value) override { CallWith<T>(next, value); }
    void OnEnd() override { end(); }

private:
    NextHandler next;
    [[no_unique_address]] EndHandler end;
};

/// A stream that listens to others on behalf of each of its subscribers.
class OperatorCore final : public StreamCore {
public:
    explicit OperatorCore(Function<void(Subscriber&)> attach) : attach(std::move(attach)) {}
    void Attach(Subscriber& subscriber) override { attach(subscriber); }

private:
    Function<void(Subscriber&)> attach;
};

template <class T>
class ValueCore final : public StreamCore {
public:
    explicit ValueCore(T value) : value(std::move(value)) {}
    void Attach(Subscriber& subscriber) override {
        bool isOver = HasEnded();
        StreamCore::Attach(subscriber);
        if (isOver) return;
        T current = value;
        subscriber.Next(&current);
    }
    template <class Compute>
    void SetFrom(Compute compute) {
        if (HasEnded()) return;
        FinishDeliveries();
        if (HasEnded()) return;
        decltype(auto) wanted = compute();
        if (value == wanted) return;
        T newValue = std::forward<decltype(wanted)>(wanted);
        value = newValue;
        Push(&newValue);
    }

    T value;
};

template <class T>
class ReplayCore final : public StreamCore {
public:
    void Attach(Subscriber& subscriber) override {
        KeepSubscriber keep(subscriber);
        std::optional<T> current = latest;
        if (HasEnded() && current) subscriber.Next(&*current);
        StreamCore::Attach(subscriber);
        if (!HasEnded() && current) subscriber.Next(&*current);
    }
    void Set(const T& value) {
        if (HasEnded()) return;
        FinishDeliveries();
        if (HasEnded()) return;
        T current = value;
        latest = current;
        Push(&current);
    }

private:
    std::optional<T> latest;
};

}  // namespace Detail

/// The reading side of a stream of values (of mere events, when T is void). 8 bytes, handed out by value.
///
/// Values arrive synchronously, in order of subscription, on the writer's stack. A subscriber may subscribe,
/// unsubscribe itself and others, write again or end the stream: every subscriber gets every value once and
/// in order. Streams end, they do not fail; subscribing to one that has ended runs the end handler at once.
/// The streams that Map, Where and the others return listen for each subscriber anew. Main thread only.
template <class T = void>
class Observable {
public:
    using Value = T;

    /// A stream that ends at once.
    Observable() = default;
    explicit Observable(Detail::CorePointer<Detail::StreamCore> core) : core(std::move(core)) {}

    /// Listens until the returned subscription goes.
    template <class Next, class End = Detail::Nothing>
        requires(std::is_invocable_v<End> && !LifetimeOwner<Next>)
    Subscription Subscribe(Next next, End end = {}) const {
        auto* subscriber = new Detail::HandlerSubscriber<T, Next, End>(std::move(next), std::move(end));
        Subscription subscription(subscriber);
        // A copy, since the first value may already make its handler drop this stream.
        if (Detail::CorePointer<Detail::StreamCore> source = core)
            source->Attach(*subscriber);
        else
            subscriber->Finish();
        return subscription;
    }
    /// Listens until the owner ends. A handler may return a task, which is then started for each value and
    /// ends with the owner, too: `button->OnClick().Subscribe(this, [this] { return Open(); })`.
    template <LifetimeOwner Owner, class Next, class End = Detail::Nothing>
    void Subscribe(Owner owner, Next next, End end = {}) const {
        Lifetime& lifetime = owner->GetLifetime();
        if (lifetime.HasEnded()) return;
        if constexpr (std::is_same_v<decltype(Detail::CallWith<T>(next, nullptr)), Task<void>>)
            lifetime.Keep(Subscribe(
                [owner = &*owner, next = std::move(next)](const auto&... value) {
                    StartTaskEndingWith(owner, [next, &value...]() mutable { return next(value...); });
                },
                std::move(end)));
        else
            lifetime.Keep(Subscribe(std::move(next), std::move(end)));
    }

    /// The results of a function of each value. All subscribers share the function.
    template <class Mapping>
    auto Map(Mapping mapping) const;
    /// Only the values that pass a test.
    template <class Test>
    Observable Where(Test test) const;
    /// Only values that differ from the one before.
    Observable Distinct() const;
    Observable Skip(int count) const;
    /// The first value, then the end.
    Observable First() const;
    /// A value before all others.
    template <class Initial>
    Observable Prepend(Initial value) const;
    /// Ends with the first value of the signal; what ends the signal without a value changes nothing.
    template <class U>
    Observable Until(Observable<U> signal) const;
    /// Without the values.
    Observable<void> Events() const;

    const Detail::CorePointer<Detail::StreamCore>& Core() const { return core; }
    /// A stream that does something for each of its subscribers: what the operators are made of.
    template <class Out, class Attach>
    static Observable<Out> Derive(Attach attach) {
        return Observable<Out>(Detail::CorePointer(new Detail::OperatorCore(std::move(attach))));
    }

private:
    Detail::CorePointer<Detail::StreamCore> core;
};

/// A stream that its owner writes. Ends with it.
template <class T = void>
class Subject {
public:
    Subject() : core(new Detail::StreamCore) {}
    Subject(Subject&&) noexcept = default;
    Subject& operator=(Subject&& other) noexcept {
        std::swap(core, other.core);
        return *this;
    }
    ~Subject() {
        if (core) core->CompleteQuietly();
    }

    template <class U = T>
        requires(!std::is_void_v<U>)
    void Push(const U& value) const {
        const T& exact = value;
        core->Push(&exact);
    }
    void Push() const
        requires std::is_void_v<T>
    {
        core->Push(nullptr);
    }
    void Complete() const { core->Complete(); }
    bool HasSubscribers() const { return core->HasSubscribers(); }

    Observable<T> Stream() const { return Observable<T>(core); }
    operator Observable<T>() const { return Stream(); }
    template <class... Arguments>
    auto Subscribe(Arguments&&... arguments) const {
        return Stream().Subscribe(std::forward<Arguments>(arguments)...);
    }

private:
    Detail::CorePointer<Detail::StreamCore> core;
};

/// The reading side of an ObservableValue.
template <class T>
class ReadOnlyValue : public Observable<T> {
public:
    explicit ReadOnlyValue(Detail::CorePointer<Detail::ValueCore<T>> core) : Observable<T>(core) {}
    const T& Get() const { return static_cast<const Detail::ValueCore<T>&>(*this->Core()).value; }
    bool HasEnded() const { return this->Core()->HasEnded(); }

    /// Like Subscribe, but without the present value.
    template <class Next, class End = Detail::Nothing>
    Subscription SubscribeToChanges(Next next, End end = {}) const {
        auto* subscriber = new Detail::HandlerSubscriber<T, Next, End>(std::move(next), std::move(end));
        Subscription subscription(subscriber);
        Detail::CorePointer<Detail::StreamCore> source = this->Core();
        source->Detail::StreamCore::Attach(*subscriber);
        return subscription;
    }
};

/// A value that can be watched: a subscriber gets the present value inside `Subscribe`, then each change.
/// Setting an equal value does nothing. Ends with its owner, or earlier by Dispose, and then keeps its value.
template <class T>
class ObservableValue {
public:
    explicit ObservableValue(T value = {}) : core(new Detail::ValueCore<T>(std::move(value))) {}
    ObservableValue(ObservableValue&&) noexcept = default;
    ~ObservableValue() {
        if (core) core->CompleteQuietly();
    }

    const T& Get() const { return core->value; }
    /// A write from inside a delivery first lets the others hear the earlier value.
    void Set(T value) const {
        core->SetFrom([&]() -> T&& { return std::move(value); });
    }
    /// Lets the others hear the earlier value, then sets what the function returns.
    template <class Compute>
    void SetFrom(Compute compute) const {
        core->SetFrom(std::move(compute));
    }
    void Dispose() const { core->Complete(); }
    bool HasEnded() const { return core->HasEnded(); }

    ReadOnlyValue<T> Reader() const { return ReadOnlyValue<T>(core); }
    operator ReadOnlyValue<T>() const { return Reader(); }
    template <class... Arguments>
    auto Subscribe(Arguments&&... arguments) const {
        return Reader().Subscribe(std::forward<Arguments>(arguments)...);
    }

private:
    Detail::CorePointer<Detail::ValueCore<T>> core;
};

/// Hands each new subscriber the latest value, if there was one; also after its end.
template <class T>
class ReplaySubject {
public:
    ReplaySubject() : core(new Detail::ReplayCore<T>) {}
    ReplaySubject(ReplaySubject&&) noexcept = default;
    ~ReplaySubject() {
        if (core) core->CompleteQuietly();
    }

    void Push(const T& value) const { core->Set(value); }
    void Complete() const { core->Complete(); }

    Observable<T> Stream() const { return Observable<T>(core); }
    operator Observable<T>() const { return Stream(); }
    template <class... Arguments>
    auto Subscribe(Arguments&&... arguments) const {
        return Stream().Subscribe(std::forward<Arguments>(arguments)...);
    }

private:
    Detail::CorePointer<Detail::ReplayCore<T>> core;
};

/// All values of several streams; ends with the last of them.
template <class T, class... Others>
Observable<T> Merge(const Observable<T>& first, const Others&... others);

/// Nothing until both have had a value, then the function's result at each value of either.
template <class A, class B, class Combine>
auto CombineLatest(const Observable<A>& a, const Observable<B>& b, Combine combine);

}  // namespace Engine

#include "engine/base/detail/StreamOperators.h"
