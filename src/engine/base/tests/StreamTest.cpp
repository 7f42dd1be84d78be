/*
 * Checks in which order streams deliver, and what happens when handlers write, throw, unsubscribe
 * or destroy the stream meanwhile. A Subject passes on what is pushed, an ObservableValue also
 * greets new subscribers with its present value, and a ReplaySubject repeats its latest one even
 * after its end. A write made during a delivery waits until all subscribers have heard the value
 * before it. Subscriptions end through their own handle, with an owner's Lifetime or with the
 * stream. The last test mixes all this at random and checks the rules that must still hold.
 */
#include "engine/base/Stream.h"

#include <gmock/gmock.h>

#include <random>

#include "engine/base/Errors.h"

namespace Engine {
namespace {

using testing::ElementsAre;

/// Writes down everything that a stream says; -1 is its end.
template <class T>
struct Record {
    std::vector<int> heard;
    Subscription subscription;
    explicit Record(const Observable<T>& stream) {
        // An event without a value passes no argument. The sum then consists of the 0 alone, so an
        // event is written down as 0. The handlers hold this, so a Record must stay where it was
        // made.
        subscription =
            stream.Subscribe([this](const auto&... value) { heard.push_back(int((value + ... + 0))); },
                             [this] { heard.push_back(-1); });
    }
};

TEST(Stream, TellsEverybodyEachValueOnceAndInOrder) {
    ObservableValue<int> value(1);
    std::vector<std::string> heard;
    Subscription a = value.Subscribe([&](int v) {
        heard.push_back("a" + std::to_string(v));
        // This write happens while 2 is still on its way to b. It has to wait, or b would hear 3
        // before 2.
        if (v == 2) value.Set(3);
    });
    Subscription b = value.Subscribe([&](int v) { heard.push_back("b" + std::to_string(v)); });
    value.Set(2);
    // Setting the value that is already there tells nobody.
    value.Set(3);
    EXPECT_THAT(heard, ElementsAre("a1", "b1", "a2", "b2", "a3", "b3"));
}

TEST(Stream, AValueIsWorkedOutAfterAllHaveHeardTheOneBefore) {
    bool isWanted = false;
    ObservableValue<bool> value;
    // SetFrom takes a function, so that the value is worked out when its turn comes and not when
    // the write is asked for.
    auto workOut = [&] { value.SetFrom([&] { return isWanted; }); };
    std::vector<int> heard;
    Subscription fickle = value.Reader().SubscribeToChanges([&](bool on) {
        isWanted = !on;
        if (on) workOut();
    });
    Subscription stubborn = value.Reader().SubscribeToChanges([&](bool on) {
        heard.push_back(on);
        isWanted = true;
        workOut();
    });
    isWanted = true;
    workOut();
    // Both handlers ask for a new value while true is delivered. When those requests are worked
    // out, stubborn has already put isWanted back to true, so nothing changes. Worked out at once,
    // the request from fickle would have sent false around.
    EXPECT_THAT(heard, ElementsAre(true));
    EXPECT_EQ(value.Get(), isWanted);
}

TEST(Stream, SubscribersMayComeAndGoDuringADelivery) {
    Subject<int> subject;
    std::vector<std::string> heard;
    Subscription second, third, late;
    // The first push reaches first and third: second is ended before its turn, and late joins too
    // late for a value already under way. The second push reaches third and late.
    Subscription first = subject.Subscribe([&](int) {
        heard.push_back("first");
        second.End();
        // A Subscription that was never given anything counts as ended.
        if (late.HasEnded()) late = subject.Subscribe([&](int) { heard.push_back("late"); });
        first.End();
    });
    second = subject.Subscribe([&](int) { heard.push_back("second"); });
    third = subject.Subscribe([&](int) { heard.push_back("third"); });
    subject.Push(1);
    subject.Push(2);
    EXPECT_THAT(heard, ElementsAre("first", "third", "third", "late"));
}

TEST(Stream, AnErrorReachesTheWriterAfterAllHaveHeard) {
    Subject<> subject;
    int heard = 0;
    Subscription a = subject.Subscribe([] { throw ArgumentError("no"); });
    Subscription b = subject.Subscribe([&] { heard++; });
    // The error is held back until b has heard too, and only then leaves Push.
    EXPECT_THROW(subject.Push(), ArgumentError);
    EXPECT_EQ(heard, 1);
}

TEST(Stream, AFirstValueIsHeardOnceWhateverItsHandlerDoes) {
    Subject<> subject;
    int heard = 0;
    // First must end its subscription before it calls the handler. Otherwise the error here, or
    // the nested push further down, would let a second value through.
    Subscription failing = subject.Stream().First().Subscribe([&] {
        heard++;
        throw ArgumentError("no");
    });
    EXPECT_THROW(subject.Push(), ArgumentError);
    subject.Push();
    EXPECT_EQ(heard, 1);
    Subscription pushing = subject.Stream().First().Subscribe([&] {
        heard++;
        subject.Push();
    });
    subject.Push();
    EXPECT_EQ(heard, 2);
}

TEST(Stream, EndsWithItsOwnerOrItsWriter) {
    auto subject = std::make_unique<Subject<int>>();
    Record<int> record(*subject);
    struct Owner {
        Lifetime lifetime;
        Lifetime& GetLifetime() { return lifetime; }
    };
    auto owner = std::make_unique<Owner>();
    int heard = 0;
    // The returned handle may be dropped because the owner's Lifetime holds the subscription. An
    // owner needs nothing but GetLifetime.
    subject->Subscribe(owner.get(), [&](int) { heard++; });
    subject->Stream().Events().Subscribe(owner.get(), [&] { heard++; });
    subject->Push(1);
    owner.reset();
    subject->Push(2);
    // The copy outlives the subject. Whoever subscribes to it afterwards hears the end at once, as
    // with a stream that was never connected.
    Observable<int> stream = *subject;
    subject.reset();
    EXPECT_EQ(heard, 2);
    EXPECT_THAT(record.heard, ElementsAre(1, 2, -1));
    EXPECT_THAT(Record<int>(stream).heard, ElementsAre(-1));
    EXPECT_THAT(Record<int>(Observable<int>()).heard, ElementsAre(-1));
}

TEST(Stream, NothingFollowsTheEnd) {
    Subject<int> subject;
    ObservableValue<int> value(1);
    // Pushes from within the end itself, which must reach nobody.
    Subscription pushing = subject.Subscribe([](int) {}, [&] { subject.Push(5); });
    Record<int> record(subject);
    subject.Complete();
    EXPECT_THAT(record.heard, ElementsAre(-1));

    // During the delivery of 2, this handler asks for 3, and the next one then ends the value. The
    // 3 is still waiting at that point and is dropped, so Get stays at 2.
    Subscription writing = value.Subscribe([&](int v) {
        if (v == 2) value.Set(3);
    });
    Subscription ending = value.Subscribe([&](int v) {
        if (v == 2) value.Dispose();
    });
    value.Set(2);
    EXPECT_EQ(value.Get(), 2) << "it has ended before the 3 came";

    struct Owner {
        Lifetime lifetime;
        Lifetime& GetLifetime() { return lifetime; }
    } owner;
    owner.lifetime.End();
    // Not even the greeting with the present value may reach an owner that has ended.
    value.Subscribe(&owner, [](int) { ADD_FAILURE() << "The owner has ended."; });
    ObservableValue<int>(4).Subscribe(&owner, [](int) { ADD_FAILURE() << "The owner has ended."; });
}

TEST(Stream, ASubscriberMayDropTheStreamThatGreetsIt) {
    Subject<int> numbers;
    std::vector<int> heard;
    Observable<int> stream = numbers.Stream().Map([](int v) { return v + 1; }).Prepend(0);
    Subscription subscription = stream.Subscribe([&](int v) {
        heard.push_back(v);
        // The stream is dropped while its own Subscribe is still delivering the 0. The
        // subscription has to go on without it: the 1 pushed later arrives as 2.
        stream = {};
    });
    numbers.Push(1);
    EXPECT_THAT(heard, ElementsAre(0, 2));

    auto last = std::make_unique<ReplaySubject<int>>();
    last->Push(7);
    last->Complete();
    subscription = last->Subscribe([&](int v) {
        heard.push_back(v);
        // Here the subject itself is destroyed while it repeats its value to the new subscriber.
        last.reset();
    });
    EXPECT_THAT(heard, ElementsAre(0, 2, 7));
}

TEST(Stream, Operators) {
    Subject<int> numbers;
    Subject<> signal;
    Record<int> doubled(
        numbers.Stream().Where([](int v) { return v % 2 == 1; }).Map([](int v) { return v * 2; }));
    Record<int> until(numbers.Stream().Until(signal.Stream()));
    Record<int> first(numbers.Stream().First());
    // The 1 is skipped, 9 goes first and the second 2 is dropped, which leaves 9, 2, 3.
    Record<int> skipped(numbers.Stream().Skip(1).Prepend(9).Distinct());
    Record<void> events(numbers.Stream().Events());
    // Each number is followed by its counterpart: 1, then -10. The end comes once, when both
    // sources have ended.
    Record<int> merged(Merge(numbers.Stream(), numbers.Stream().Map([](int v) { return -v * 10; })));
    ObservableValue<int> factor(5);
    Record<int> products(
        CombineLatest(numbers.Stream(), factor.Reader(), [](int a, int b) { return a * b; }));
    for (int v : {1, 2, 2, 3}) {
        numbers.Push(v);
        // The signal comes after 1, so until ends before the first 2.
        if (v == 1) signal.Push();
    }
    factor.Set(1);
    numbers.Complete();
    EXPECT_THAT(doubled.heard, ElementsAre(2, 6, -1));
    EXPECT_THAT(until.heard, ElementsAre(1, -1));
    EXPECT_THAT(first.heard, ElementsAre(1, -1));
    EXPECT_THAT(skipped.heard, ElementsAre(9, 2, 3, -1));
    EXPECT_THAT(events.heard, ElementsAre(0, 0, 0, 0, -1));
    EXPECT_THAT(merged.heard, ElementsAre(1, -10, 2, -20, 2, -20, 3, -30, -1));
    // Factor 5 gives 5, 10, 10 and 15, and setting it to 1 repeats the latest number as 3 times 1.
    // No end follows, since factor is still open.
    EXPECT_THAT(products.heard, ElementsAre(5, 10, 10, 15, 3));
}

TEST(Stream, AReplayingSubjectGivesItsLatestValueEvenAfterItsEnd) {
    ReplaySubject<int> subject;
    Record<int> early(subject);
    subject.Push(4);
    // Joins after the push and still hears the 4 at once.
    Record<int> late(subject);
    subject.Complete();
    EXPECT_THAT(early.heard, ElementsAre(4, -1));
    EXPECT_THAT(late.heard, ElementsAre(4, -1));
    EXPECT_THAT(Record<int>(subject).heard, ElementsAre(4, -1));
}

TEST(Cancellation, RunsHandlersAtOnce) {
    CancellationSource source;
    int runs = 0;
    Subscription before = source.Token().OnCancelled([&] { runs++; });
    Subscription given = source.Token().OnCancelled([&] { runs += 100; });
    // A handler that was taken back must not add its 100.
    given.End();
    source.Cancel();
    source.Cancel();
    EXPECT_EQ(runs, 1);
    // The source is already cancelled, so the handler runs within this very call.
    Subscription after = source.Token().OnCancelled([&] { runs++; });
    EXPECT_EQ(runs, 2);
    EXPECT_THROW(source.Token().ThrowIfCancelled(), OperationCancelled);
    EXPECT_FALSE(CancellationToken().CanBeCancelled());
}

/// Handlers write, subscribe, unsubscribe and end the source at random. Those that listen to the end must
/// have heard the stored value last, and none of them the same value twice in a row.
TEST(Stream, SurvivesAnythingThatHandlersDo) {
    for (unsigned seed = 0; seed < 2000; seed++) {
        std::mt19937 random(seed);
        auto value = std::make_unique<ObservableValue<int>>(0);
        struct Listener {
            Subscription subscription;
            // Values start at 0 and only grow, so -1 equals none of them.
            int last = -1;
        };
        std::vector<std::unique_ptr<Listener>> listeners;
        int next = 1;
        int actions = 0;
        // Declared ahead of listen because the two call each other.
        Function<void()> act;
        auto listen = [&] {
            // Each listener has its own allocation, since the handler keeps a pointer to it while
            // the vector may grow.
            listeners.push_back(std::make_unique<Listener>());
            Listener* listener = listeners.back().get();
            // The present value arrives inside Subscribe, so the handler can already act before
            // its subscription has been stored.
            listener->subscription = value->Subscribe([&, listener](int v) {
                EXPECT_NE(listener->last, v) << seed;
                listener->last = v;
                if (random() % 2) act();
            });
        };
        act = [&] {
            // Handlers call act again, so the limit of 40 actions in a round keeps this from going
            // on without end.
            if (!value || ++actions > 40) return;
            switch (random() % 8) {
                case 0:
                case 1:
                    listen();
                    break;
                case 2:
                    // There is always a listener to pick: listen adds one before anything can act,
                    // and none is ever removed.
                    listeners[random() % listeners.size()]->subscription.End();
                    break;
                case 3:
                    if (random() % 10 == 0) value.reset();
                    break;
                default:
                    // Each number is written only once, so a repeated value can only come from a
                    // second delivery.
                    value->Set(next++);
            }
        };
        listen();
        for (int i = 0; i < 10; i++) act();
        if (!value) continue;
        for (const auto& listener : listeners)
            if (!listener->subscription.HasEnded()) EXPECT_EQ(listener->last, value->Get()) << seed;
    }
}

}  // namespace
}  // namespace Engine
