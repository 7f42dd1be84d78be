#pragma once

#include <exception>
#include <type_traits>
#include <utility>

#include "engine/base/Function.h"

namespace Engine {

class Lifetime;
class Subscription;

namespace Detail {

class StreamCore;

/// One listener, in one allocation with its handler. Belongs to a Subscription or to a Lifetime.
class Subscriber {
public:
    Subscriber() = default;
    Subscriber(const Subscriber&) = delete;
    virtual ~Subscriber() = default;

    virtual void OnNext(const void* value) = 0;
    virtual void OnEnd() {}

    bool IsListening() const { return listening; }
    /// Hands a value on, unless the subscription has ended.
    void Next(const void* value);
    /// The stream has ended: tells the listener and stops listening.
    void Finish();
    /// Stops listening without a word.
    void Stop();
    /// For operators: a subscription that ends with this one.
    void Follow(Subscription&& source);

private:
    friend class StreamCore;
    friend class Engine::Lifetime;
    friend class Engine::Subscription;
    friend class KeepSubscriber;
    void Release();

    int references = 1;
    bool listening = true;
    bool detached = false;
    StreamCore* stream = nullptr;  // The stream's list, through `previous` and `next`.
    Subscriber* previous = nullptr;
    Subscriber* next = nullptr;
    Lifetime* owner = nullptr;  // The owner's list, through the next two.
    Subscriber* previousOwned = nullptr;
    Subscriber* nextOwned = nullptr;
    Subscriber* followed = nullptr;  // A list of what ends with it, through nextOwned.
};

/// Keeps a subscriber's memory while its handler runs, since the handler may end the subscription.
class KeepSubscriber {
public:
    explicit KeepSubscriber(Subscriber& subscriber) : subscriber(subscriber) { subscriber.references++; }
    KeepSubscriber(const KeepSubscriber&) = delete;
    ~KeepSubscriber() { subscriber.Release(); }

private:
    Subscriber& subscriber;
};

/// What a stream is inside: shared by its writer and its readers. Main thread only.
class StreamCore {
public:
    StreamCore() = default;
    StreamCore(const StreamCore&) = delete;
    virtual ~StreamCore();

    /// Adds a subscriber. May call it, and may finish it, before it returns.
    virtual void Attach(Subscriber& subscriber);
    /// Hands the value to all subscribers, in order of subscription. Those who subscribe meanwhile do not get
    /// it; a push from inside a delivery first lets the others have the earlier value. Rethrows a
    /// subscriber's error at the end.
    void Push(const void* value);
    void Complete();
    /// For destructors: what an end handler throws is logged.
    void CompleteQuietly() noexcept;
    /// Lets a delivery that is under way reach all its subscribers.
    void FinishDeliveries();

    bool HasEnded() const { return ended; }
    bool HasSubscribers() const { return first != nullptr; }

private:
    friend class Subscriber;
    template <class Core>
    friend class CorePointer;
    struct Delivery;
    void Deliver(Delivery& delivery);
    void Unlink(Subscriber& subscriber);

    int references = 0;
    bool ended = false;
    Subscriber* first = nullptr;
    Subscriber* last = nullptr;
    Delivery* delivery = nullptr;  // The innermost one.
};

template <class Core>
class CorePointer {
public:
    CorePointer() = default;
    explicit CorePointer(Core* core) : core(core) {
        if (core) core->references++;
    }
    CorePointer(const CorePointer& other) : CorePointer(other.core) {}
    template <class Other>
        requires std::is_convertible_v<Other*, Core*>
    CorePointer(const CorePointer<Other>& other) : CorePointer(other.Get()) {}
    CorePointer(CorePointer&& other) noexcept : core(std::exchange(other.core, nullptr)) {}
    CorePointer& operator=(CorePointer other) noexcept {
        std::swap(core, other.core);
        return *this;
    }
    ~CorePointer() {
        if (core && --core->references == 0) delete core;
    }
    Core* Get() const { return core; }
    Core* operator->() const { return core; }
    Core& operator*() const { return *core; }
    explicit operator bool() const { return core != nullptr; }
    bool operator==(const CorePointer&) const = default;

private:
    Core* core = nullptr;
};

}  // namespace Detail

/// Listening to a stream, for as long as this variable lives.
class [[nodiscard]] Subscription {
public:
    Subscription() = default;
    explicit Subscription(Detail::Subscriber* subscriber) : subscriber(subscriber) {}
    Subscription(Subscription&& other) noexcept : subscriber(std::exchange(other.subscriber, nullptr)) {}
    Subscription& operator=(Subscription&& other) noexcept;
    ~Subscription() { End(); }

    void End();
    /// Goes on listening until the stream ends, without this variable.
    void Detach();
    /// True also when the stream has ended.
    bool HasEnded() const { return !subscriber || !subscriber->IsListening(); }

private:
    friend class Lifetime;
    friend class Detail::Subscriber;
    Detail::Subscriber* subscriber = nullptr;
};

/// Tells code that it shall stop. Copies share one state. A default token is never cancelled.
class CancellationToken {
public:
    CancellationToken() = default;

    bool IsCancelled() const { return core && core->HasEnded(); }
    bool CanBeCancelled() const { return bool(core); }
    void ThrowIfCancelled() const;
    /// Runs at once when already cancelled.
    Subscription OnCancelled(Function<void()> handler) const;
    /// Cancelled together.
    bool operator==(const CancellationToken&) const = default;

private:
    friend class CancellationSource;
    friend class Lifetime;
    explicit CancellationToken(Detail::CorePointer<Detail::StreamCore> core) : core(std::move(core)) {}
    Detail::CorePointer<Detail::StreamCore> core;
};

/// Cancels the tokens that it gives out. Dropping it does not cancel them.
class CancellationSource {
public:
    CancellationSource() : token(Detail::CorePointer(new Detail::StreamCore)) {}
    CancellationToken Token() const { return token; }
    bool IsCancelled() const { return token.IsCancelled(); }
    /// Runs the handlers before it returns.
    void Cancel() const;

private:
    CancellationToken token;
};

/// Subscriptions and callbacks that end together with their owner. Every engine object has one, and so has
/// every other class whose objects are passed to `Subscribe` as owner. Ends when End is called, at the latest
/// in its destructor.
class Lifetime {
public:
    Lifetime() = default;
    Lifetime(const Lifetime&) = delete;
    ~Lifetime();

    bool HasEnded() const { return ended; }
    /// First stops all subscriptions, then runs the callbacks in the order in which they came.
    void End();

    /// Ends the subscription with this lifetime; at once when that is over.
    void Keep(Subscription subscription);
    /// Runs at once when the lifetime has ended.
    void OnEnd(Function<void()> handler);
    CancellationToken Token();

private:
    friend class Detail::Subscriber;
    bool ended = false;
    Detail::Subscriber* first = nullptr;
    Detail::CorePointer<Detail::StreamCore> endCore;  // Made when first asked for.
};

}  // namespace Engine
