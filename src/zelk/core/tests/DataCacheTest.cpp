#include "zelk/core/collections/DataCache.h"

#include <gmock/gmock.h>

#include "engine/base/Errors.h"

namespace Zelk {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class DataCacheTest : public testing::Test {
protected:
    using Cache = DataCache<std::string, int>;

    /// Writes "state value" with the holder's name.
    std::shared_ptr<IControlToken> Hold(const std::string& key, const std::string& holder) {
        return cache.RegisterKey(key, [=, this](const Cache::Operation& operation) {
            static const char* states[] = {"waits", "has", "misses", "loses"};
            events.push_back(holder + " " + states[int(operation.state)] + " " +
                             std::to_string(operation.value));
        });
    }
    void Store(const std::string& key, int value) {
        cache.RegisterData(key, value,
                           [this](int old) { events.push_back("release " + std::to_string(old)); });
    }
    std::vector<std::string> TakeEvents() { return std::exchange(events, {}); }

    std::vector<std::string> events;
    std::vector<std::string> log;
    Log::Listener listener{[this](const Log::Entry& entry) { log.push_back(entry.text); }};
    Cache cache{2, 4};
};

TEST_F(DataCacheTest, HoldersHearWhatThereIsAndWhatChanges) {
    EXPECT_FALSE(cache.IsRegistered("a"));
    auto early = Hold("a", "early");
    EXPECT_TRUE(cache.IsRegistered("a"));
    Store("a", 1);
    auto late = Hold("a", "late");
    EXPECT_THAT(TakeEvents(), ElementsAre("early waits 0", "early has 1", "late has 1"));

    late->SetEnabled(false);
    Store("a", 2);
    EXPECT_THAT(TakeEvents(), ElementsAre("release 1", "early has 2"));
    late->SetEnabled(true);
    cache.Fail("a");
    EXPECT_FALSE(cache.IsRegistered("a"));
    EXPECT_THAT(TakeEvents(), ElementsAre("late has 2", "release 2", "early misses 0", "late misses 0"));
    early->Dispose();
    Store("a", 3);
    EXPECT_FALSE(cache.IsDisposed());
    cache.Dispose();
    EXPECT_TRUE(cache.IsDisposed());
    EXPECT_THAT(TakeEvents(), ElementsAre("late has 3", "release 3", "late loses 0"));
    EXPECT_THAT(log, ElementsAre("CacheContainer Dispose 1"));
    Store("a", 4);
    EXPECT_FALSE(Hold("a", "nobody")->Enabled());
    EXPECT_THAT(TakeEvents(), ElementsAre("release 4"));
}

TEST_F(DataCacheTest, HoldersMayChangeTheDataTheyHearOf) {
    auto first = cache.RegisterKey("a", [this](const Cache::Operation& operation) {
        if (operation.value == 1) Store("a", 2);
    });
    auto second = Hold("a", "second");
    TakeEvents();
    Store("a", 1);
    // What was released meanwhile reaches no holder.
    EXPECT_THAT(TakeEvents(), ElementsAre("release 1", "second has 2"));
}

TEST_F(DataCacheTest, NobodyHoldsAKeyWhoseCallbackHasFailed) {
    auto fail = [](const Cache::Operation&) { throw FormatError("no picture"); };
    EXPECT_THROW(cache.RegisterKey("a", fail), FormatError);
    EXPECT_TRUE(cache.Clean());
}

TEST_F(DataCacheTest, TheLeastRecentlyUsedGoesFirst) {
    for (int i = 1; i <= 4; i++) Store(std::to_string(i), i);
    auto held = Hold("1", "one");
    Hold("2", "two")->Dispose();
    Store("5", 5);
    TakeEvents();
    Store("6", 6);
    EXPECT_THAT(TakeEvents(), ElementsAre("release 3", "release 4", "release 2"));
    EXPECT_THAT(log, ElementsAre("CutBack 3"));
    cache.CutBack();
    EXPECT_THAT(TakeEvents(), ElementsAre("release 5"));
    EXPECT_FALSE(cache.Clean());
    EXPECT_THAT(TakeEvents(), ElementsAre("release 6"));
    held->Dispose();
    EXPECT_TRUE(cache.Clean());
}

TEST_F(DataCacheTest, WhoIsTheFirstToAskHasToLoadIt) {
    std::shared_ptr<IControlToken> first, second;
    auto hear = [this](const Cache::Operation& operation) {
        events.push_back(std::to_string(operation.value));
    };
    EXPECT_FALSE(cache.CheckRegistered("a", hear, first));
    EXPECT_TRUE(cache.CheckRegistered("a", hear, second));
    cache.Fail("a");
    EXPECT_FALSE(cache.CheckRegistered("a", hear, first));
    TakeEvents();
    Store("a", 1);
    EXPECT_THAT(TakeEvents(), ElementsAre("1", "1", "1"));

    // Whoever fails when he is told to wait does not load it: the next one has to.
    auto fail = [](const Cache::Operation&) { throw FormatError("no picture"); };
    EXPECT_THROW(cache.CheckRegistered("b", fail, first), FormatError);
    EXPECT_FALSE(cache.CheckRegistered("b", hear, first));
}

TEST_F(DataCacheTest, ItsLimitsCanBeChanged) {
    for (int i = 1; i <= 4; i++) Store(std::to_string(i), i);
    cache.SetCacheMax(3);
    cache.SetCacheMin(3);
    Store("5", 5);
    EXPECT_THAT(TakeEvents(), ElementsAre("release 1"));
}

TEST_F(DataCacheTest, AHolderMayLetGoOrAskForMoreInItsCallback) {
    std::shared_ptr<IControlToken> token;
    token = cache.RegisterKey("a", [&](const Cache::Operation& operation) {
        if (operation.state != DataCacheState::Cached) return;
        token->Dispose();
        cache.Clean();
        Store("a", 7);
    });
    Store("a", 1);
    EXPECT_THAT(TakeEvents(), ElementsAre("release 1"));
    auto next = Hold("a", "next");
    EXPECT_THAT(TakeEvents(), ElementsAre("next has 7"));
}

TEST_F(DataCacheTest, AReleaseMayUseTheKeyItself) {
    auto releaseWith = [this](Function<void()> use) { cache.RegisterData("a", 1, [=](int) { use(); }); };
    std::shared_ptr<IControlToken> token;
    releaseWith([&] { token = Hold("a", "late"); });
    Store("a", 2);
    EXPECT_THAT(TakeEvents(), ElementsAre("late has 2")) << "not what is being released";
    token->Dispose();

    releaseWith([this] { cache.Clean(); });
    TakeEvents();
    Store("a", 3);
    EXPECT_THAT(TakeEvents(), ElementsAre("release 3"));

    releaseWith([this] { Store("a", 4); });
    cache.Fail("a");
    EXPECT_TRUE(cache.IsRegistered("a")) << "it is there again";
    cache.Clean();
    EXPECT_THAT(TakeEvents(), ElementsAre("release 4"));
}

TEST_F(DataCacheTest, NobodyKeepsWhatCouldNotBeReleased) {
    auto window = Hold("a", "window");
    auto fail = [](int) { throw FormatError("it is stuck"); };
    cache.RegisterData("a", 1, fail);
    TakeEvents();
    EXPECT_THROW(cache.RegisterData("a", 2, fail), FormatError);
    EXPECT_THAT(TakeEvents(), ElementsAre("window has 2"));
    EXPECT_THROW(cache.Dispose(), FormatError);
    EXPECT_THAT(TakeEvents(), ElementsAre("window loses 0"));
}

TEST_F(DataCacheTest, WhatIsAskedForDuringACleanUpStays) {
    std::shared_ptr<IControlToken> token;
    cache.RegisterData("a", 1, [&](int) { token = Hold("b", "late"); });
    Store("b", 2);
    EXPECT_FALSE(cache.Clean());
    Store("b", 3);
    EXPECT_THAT(TakeEvents(), ElementsAre("late has 2", "release 2", "late has 3"));
}

}  // namespace
}  // namespace Zelk
