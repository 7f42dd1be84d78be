/*
 * Makes new streams out of old ones. Each operator hands Derive a function that, given a
 * subscriber `out`, attaches a handler to every source it needs through Listen; the handler
 * changes, drops or passes on what comes and calls `out`. A value travels as an untyped pointer,
 * null for a stream of void, and the pointer may point to a local variable, so it holds only
 * during the call. Counters and remembered values are made inside that function, so subscribers do
 * not share them.
 */
#pragma once

// The bodies of the operators in Stream.h. Each listens to its sources on behalf of one subscriber, `out`,
// which owns those subscriptions; so their handlers may hold it raw.

#include "engine/base/Stream.h"

namespace Engine {
namespace Detail {

template <class NextHandler, class EndHandler>
class ForwardingSubscriber final : public Subscriber {
public:
    ForwardingSubscriber(NextHandler next, EndHandler end) : next(std::move(next)), end(std::move(end)) {}
    void OnNext(const void* value) override { next(value); }
    void OnEnd() override { end(); }

private:
    NextHandler next;
    EndHandler end;
};

template <class Next, class End>
void Listen(Subscriber& out, const CorePointer<StreamCore>& source, Next next, End end) {
    auto* subscriber = new ForwardingSubscriber<Next, End>(std::move(next), std::move(end));
    // Owned before it is attached, so that nothing leaks if Attach throws. A missing source counts
    // as one that has already ended.
    Subscription subscription(subscriber);
    if (source)
        source->Attach(*subscriber);
    else
        subscriber->Finish();
    out.Follow(std::move(subscription));
}

/// The same for the common case that the source's end is the end.
template <class Next>
void Listen(Subscriber& out, const CorePointer<StreamCore>& source, Next next) {
    Listen(out, source, std::move(next), [&out] { out.Finish(); });
}

// Handlers copy the pointer and not the callable. So all subscribers of one derived stream call
// the same object, and any state it changes is common to them.
template <class Callable>
auto Share(Callable callable) {
    return std::make_shared<Callable>(std::move(callable));
}

}  // namespace Detail

template <class T>
template <class Mapping>
auto Observable<T>::Map(Mapping mapping) const {
    using Result = decltype(Detail::CallWith<T>(mapping, nullptr));
    return Derive<Result>(
        [source = core, mapping = Detail::Share(std::move(mapping))](Detail::Subscriber& out) {
            Detail::Listen(out, source, [&out, mapping](const void* value) {
                if constexpr (std::is_void_v<Result>) {
                    Detail::CallWith<T>(*mapping, value);
                    out.Next(nullptr);
                } else {
                    // Lives until Next returns, so whoever wants to keep the result must copy it.
                    Result result = Detail::CallWith<T>(*mapping, value);
                    out.Next(&result);
                }
            });
        });
}

template <class T>
template <class Test>
Observable<T> Observable<T>::Where(Test test) const {
    return Derive<T>([source = core, test = Detail::Share(std::move(test))](Detail::Subscriber& out) {
        Detail::Listen(out, source, [&out, test](const void* value) {
            if (Detail::CallWith<T>(*test, value)) out.Next(value);
        });
    });
}

template <class T>
Observable<T> Observable<T>::Distinct() const {
    return Derive<T>([source = core](Detail::Subscriber& out) {
        // Compares with the value just before, not with all earlier ones: 1, 1, 2, 1 comes out as
        // 1, 2, 1. The empty optional equals no value, so the first one passes. `last` is set
        // before Next, so a push from within the handler is compared with the present value.
        Detail::Listen(out, source, [&out, last = std::optional<T>()](const void* value) mutable {
            const T& present = *static_cast<const T*>(value);
            if (last == present) return;
            last = present;
            out.Next(value);
        });
    });
}

template <class T>
Observable<T> Observable<T>::Skip(int count) const {
    return Derive<T>([source = core, count](Detail::Subscriber& out) {
        // Counts for each subscriber anew: with a count of 2, the values 5, 6, 7 give only 7. A
        // count of zero or less drops nothing.
        Detail::Listen(out, source, [&out, left = count](const void* value) mutable {
            if (left > 0)
                left--;
            else
                out.Next(value);
        });
    });
}

template <class T>
Observable<T> Observable<T>::First() const {
    return Derive<T>([source = core](Detail::Subscriber& out) {
        Detail::Listen(out, source, [&out, isOver = false](const void* value) mutable {
            // The handler may make the source push again.
            if (std::exchange(isOver, true)) return;
            // `out` is still needed for Finish after its handler has run, and that handler may
            // give up the subscription.
            Detail::KeepSubscriber keep(out);
            try {
                out.Next(value);
            } catch (...) {
                // The one value is spent even if its handler throws. Without this the stream would
                // stay open, yet silent, until the source ends.
                out.Finish();
                throw;
            }
            out.Finish();
        });
    });
}

template <class T>
template <class Initial>
Observable<T> Observable<T>::Prepend(Initial initial) const {
    return Derive<T>([source = core, first = Detail::Stored<T>(std::move(initial))](Detail::Subscriber& out) {
        // Goes out before the source is attached, so nothing the source pushes can overtake it.
        // The handler may stop listening at this first value, and then the source is not attached
        // at all.
        out.Next(&first);
        if (out.IsListening()) Detail::Listen(out, source, [&out](const void* value) { out.Next(value); });
    });
}

template <class T>
template <class U>
Observable<T> Observable<T>::Until(Observable<U> signal) const {
    return Derive<T>([source = core, signal = signal.Core()](Detail::Subscriber& out) {
        // The signal is attached first: if it fires at once, no value of the source slips through.
        // Its end handler is empty, because a signal that ends without firing, or is missing, must
        // not cut the stream.
        Detail::Listen(out, signal, [&out](const void*) { out.Finish(); }, [] {});
        if (out.IsListening()) Detail::Listen(out, source, [&out](const void* value) { out.Next(value); });
    });
}

template <class T>
Observable<void> Observable<T>::Events() const {
    return Map([](const auto&...) {});
}

template <class T, class... Others>
Observable<T> Merge(const Observable<T>& first, const Others&... others) {
    return Observable<T>::template Derive<T>([=](Detail::Subscriber& out) {
        // Counts all sources before the first is attached. If the first of three has already
        // ended, this goes from 3 to 2, and the stream stays open for the others.
        auto left = std::make_shared<int>(1 + sizeof...(others));
        auto listen = [&](const Observable<T>& source) {
            if (!out.IsListening()) return;
            Detail::Listen(
                out, source.Core(), [&out](const void* value) { out.Next(value); },
                [&out, left] {
                    if (--*left == 0) out.Finish();
                });
        };
        listen(first);
        (listen(others), ...);
    });
}

template <class A, class B, class Combine>
auto CombineLatest(const Observable<A>& a, const Observable<B>& b, Combine combine) {
    using Result = decltype(combine(std::declval<const A&>(), std::declval<const B&>()));
    struct Latest {
        std::optional<A> a;
        std::optional<B> b;
        int sourcesLeft = 2;
    };
    return Observable<A>::template Derive<Result>(
        [a, b, combine = Detail::Share(std::move(combine))](Detail::Subscriber& out) {
            auto latest = std::make_shared<Latest>();
            auto publish = [&out, latest, combine] {
                // Nothing goes out until both sides have a value. If `a` pushes 1 and 2 and then
                // `b` pushes 10, the first result combines 2 with 10; a later 3 from `a` is
                // combined with the same 10.
                if (!latest->a || !latest->b) return;
                Result result = (*combine)(*latest->a, *latest->b);
                out.Next(&result);
            };
            // One source's end is not enough, since its last value is still combined with what the
            // other pushes.
            auto end = [&out, latest] {
                if (--latest->sourcesLeft == 0) out.Finish();
            };
            Detail::Listen(
                out, a.Core(),
                [latest, publish](const void* value) {
                    latest->a = *static_cast<const A*>(value);
                    publish();
                },
                end);
            if (!out.IsListening()) return;
            Detail::Listen(
                out, b.Core(),
                [latest, publish](const void* value) {
                    latest->b = *static_cast<const B*>(value);
                    publish();
                },
                end);
        });
}

}  // namespace Engine
