/*
 * Delivers values from a stream to its subscribers and ends subscriptions, even when handlers
 * push, unsubscribe or end the stream in the middle of it. A stream links its subscribers without
 * owning them; a Subscription, a Lifetime, a followed list or the detached flag holds the
 * reference that keeps one alive. Ending runs through Subscriber::Stop, which takes the subscriber
 * out of its lists and gives back the references they held. Cancellation and the callbacks of a
 * Lifetime are built on streams that carry no values, only an end.
 */
#include "engine/base/Subscription.h"

#include "engine/base/Errors.h"
#include "engine/base/FirstError.h"
#include "engine/base/Log.h"
#include "engine/base/Task.h"

namespace Engine {
namespace Detail {

void Subscriber::Next(const void* value) {
    if (!listening) return;
    KeepSubscriber keep(*this);
    StartingUnder none;
    OnNext(value);
}

void Subscriber::Finish() {
    if (!listening) return;
    KeepSubscriber keep(*this);
    StartingUnder none;
    Stop();
    OnEnd();
}

void Subscriber::Stop() {
    if (!listening) return;
    // Cleared before anything else, so a Stop that comes back here through the releases below
    // returns at once.
    listening = false;
    KeepSubscriber keep(*this);
    if (stream) stream->Unlink(*this);
    while (Subscriber* source = followed) {
        followed = source->nextOwned;
        source->nextOwned = nullptr;
        source->Stop();
        source->Release();
    }
    if (std::exchange(detached, false)) Release();
    if (owner) {
        (previousOwned ? previousOwned->nextOwned : owner->first) = nextOwned;
        if (nextOwned) nextOwned->previousOwned = previousOwned;
        owner = nullptr;
        previousOwned = nextOwned = nullptr;
        Release();
    }
}

void Subscriber::Follow(Subscription&& source) {
    if (!listening || source.HasEnded()) {
        source.End();
        return;
    }
    source.subscriber->nextOwned = followed;
    // The reference moves into this list. nextOwned is free for the link, since a subscriber held
    // by a Subscription has no owner.
    followed = std::exchange(source.subscriber, nullptr);
}

void Subscriber::Release() {
    if (--references == 0) delete this;
}

/// One push on its way. It lives on the pusher's stack; removing a subscriber moves its ends.
struct StreamCore::Delivery {
    const void* value;
    Subscriber* next;
    Subscriber* last;
    Delivery* outer;
    FirstError errors;
};

StreamCore::~StreamCore() {
    while (first) first->Stop();
}

void StreamCore::Attach(Subscriber& subscriber) {
    if (ended) {
        subscriber.Finish();
        return;
    }
    if (!subscriber.IsListening()) return;
    subscriber.stream = this;
    subscriber.previous = last;
    (last ? last->next : first) = &subscriber;
    last = &subscriber;
}

void StreamCore::Unlink(Subscriber& subscriber) {
    for (Delivery* each = delivery; each; each = each->outer) {
        // With A, B, C and next at B, removing B moves next to C; removing C moves last to B, so
        // that a D added meanwhile still gets nothing.
        if (each->next == &subscriber) each->next = &subscriber == each->last ? nullptr : subscriber.next;
        if (each->last == &subscriber) each->last = subscriber.previous;
    }
    (subscriber.previous ? subscriber.previous->next : first) = subscriber.next;
    (subscriber.next ? subscriber.next->previous : last) = subscriber.previous;
    subscriber.stream = nullptr;
    subscriber.previous = subscriber.next = nullptr;
}

void StreamCore::Deliver(Delivery& present) {
    while (Subscriber* subscriber = present.next) {
        // Moved on before the call: with subscribers A and B, if A pushes 2 while 1 is on its way,
        // FinishDeliveries gives 1 to B from here, then 2 goes to both, and this loop finds
        // nothing left.
        present.next = subscriber == present.last ? nullptr : subscriber->next;
        present.errors.Try([&] { subscriber->Next(present.value); });
    }
}

void StreamCore::FinishDeliveries() {
    // Earlier ones have already been finished by the push that made this one.
    if (delivery) Deliver(*delivery);
}

void StreamCore::Push(const void* value) {
    FinishDeliveries();
    if (ended || !first) return;
    // A handler may drop the last pointer to this stream.
    CorePointer keep(this);
    Delivery present{value, first, last, delivery, {}};
    delivery = &present;
    Deliver(present);
    delivery = present.outer;
    present.errors.Rethrow();
}

void StreamCore::Complete() {
    if (ended) return;
    CorePointer keep(this);
    FinishDeliveries();
    // Set before the handlers run, so Attach finishes newcomers at once and the loop below runs
    // out.
    ended = true;
    FirstError errors;
    while (first) errors.Try([this] { first->Finish(); });
    errors.Rethrow();
}

void StreamCore::CompleteQuietly() noexcept {
    Log::Guard("the end of a stream", [this] { Complete(); });
}

}  // namespace Detail

Subscription& Subscription::operator=(Subscription&& other) noexcept {
    Subscription old(std::move(*this));
    subscriber = std::exchange(other.subscriber, nullptr);
    return *this;
}

void Subscription::End() {
    if (Detail::Subscriber* ending = std::exchange(subscriber, nullptr)) {
        ending->Stop();
        ending->Release();
    }
}

void Subscription::Detach() {
    if (Detail::Subscriber* kept = std::exchange(subscriber, nullptr)) {
        // The flag takes over the reference until Stop. A subscriber that has already stopped will
        // not pass there again, so it is released now.
        if (kept->listening)
            kept->detached = true;
        else
            kept->Release();
    }
}

void CancellationToken::ThrowIfCancelled() const {
    if (IsCancelled()) throw OperationCancelled();
}

Subscription CancellationToken::OnCancelled(Function<void()> handler) const {
    if (!core) return {};
    return Observable<void>(core).Subscribe([] {}, std::move(handler));
}

void CancellationSource::Cancel() const { token.core->Complete(); }

Lifetime::~Lifetime() {
    Log::Guard("the end of a lifetime", [this] { End(); });
}

void Lifetime::End() {
    if (ended) return;
    ended = true;
    while (first) first->Stop();
    if (endCore) endCore->Complete();
}

void Lifetime::Keep(Subscription subscription) {
    // When refused, the parameter's destructor ends the subscription.
    if (ended || subscription.HasEnded()) return;
    Detail::Subscriber* kept = std::exchange(subscription.subscriber, nullptr);
    kept->owner = this;
    kept->nextOwned = first;
    if (first) first->previousOwned = kept;
    first = kept;
}

void Lifetime::OnEnd(Function<void()> handler) { Token().OnCancelled(std::move(handler)).Detach(); }

CancellationToken Lifetime::Token() {
    if (!endCore) {
        endCore = Detail::CorePointer(new Detail::StreamCore);
        // Asked for after the end, the token is cancelled from the start, and OnEnd runs its
        // handler at once.
        if (ended) endCore->Complete();
    }
    return CancellationToken(endCore);
}

}  // namespace Engine
