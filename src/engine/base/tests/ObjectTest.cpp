/*
 * Checks how long objects live and what references to them read. Destroy marks an object for the
 * next SweepObjects, while DestroyNow ends it within the call. From its end on, each Ref reads as
 * null, yet the memory stays as long as a Pin holds it. The test classes count their destructor
 * calls through a pointer to an int outside the object, which can still be read when the object is
 * gone.
 */
#include "engine/base/Object.h"

#include <gtest/gtest.h>

#include <thread>

#include "engine/base/Errors.h"
#include "engine/base/Subscription.h"

namespace Engine {
namespace {

struct Greeter {
    virtual ~Greeter() = default;
    virtual int Greet() = 0;
};

struct Lamp : Object, Greeter {
    explicit Lamp(int* destructions = nullptr) : destructions(destructions) {}
    ~Lamp() override {
        if (destructions) ++*destructions;
    }
    int Greet() override { return brightness; }
    // The nested DestroyNow must not start the end a second time, so ends stays at 1. The object
    // still counts as existing while this runs.
    void OnEnd() override {
        existedInItsEnd = Exists();
        DestroyNow(this);
        ends++;
    }
    // The last line touches a member after the object has ended. That works because the caller
    // holds a Pin on it.
    int DestroyYourself() {
        Destroy(this);
        DestroyNow(this);
        return ++brightness;
    }

    int* destructions;
    int brightness = 5;
    int ends = 0;
    bool existedInItsEnd = false;
    Ref<Lamp> neighbour;
};

struct Picture : Object {
    explicit Picture(int* destructions) : destructions(destructions) {}
    ~Picture() override { ++*destructions; }
    int* destructions;
};

TEST(Ref, ReadsAsNoneOnceDestroyedAndKeepsItsIdentity) {
    Ref<Lamp> lamp = New<Lamp>();
    Ref<Lamp> other = New<Lamp>();
    Ref<Greeter> greeter = lamp;
    EXPECT_EQ(greeter->Greet(), 5);
    // The map hashes the references, so hash and equality must not change when the object ends.
    std::unordered_map<Ref<Lamp>, int> map{{lamp, 1}, {other, 2}};

    Destroy(lamp);
    // Destroy alone leaves the object readable until the sweep.
    EXPECT_TRUE(lamp != nullptr);
    SweepObjects();

    EXPECT_TRUE(lamp == nullptr);
    EXPECT_TRUE(greeter == nullptr);
    EXPECT_THROW(greeter->Greet(), NullReferenceError);
    EXPECT_THROW(lamp->Greet(), NullReferenceError);
    // A hash that changed with the object's end would miss the entry, and the lookup would insert
    // a 0.
    EXPECT_EQ(map[lamp], 1);
    EXPECT_NE(lamp, other);
    // Destroying what is already gone, or null, does nothing.
    Destroy(lamp);
    DestroyNow(nullptr);
}

TEST(Object, MayDestroyItselfAndGoOn) {
    int destructions = 0;
    Ref<Lamp> lamp = New<Lamp>(&destructions);
    Pin<Lamp> pin(lamp.Get());
    bool heard = false;
    lamp->GetLifetime().OnEnd([&] { heard = true; });

    EXPECT_EQ(lamp->DestroyYourself(), 6);
    EXPECT_TRUE(lamp == nullptr);
    EXPECT_TRUE(heard);
    EXPECT_TRUE(pin->existedInItsEnd);
    EXPECT_EQ(pin->ends, 1);
    SweepObjects();
    EXPECT_EQ(destructions, 0);
    EXPECT_EQ(pin->brightness, 6);

    pin = {};
    SweepObjects();
    EXPECT_EQ(destructions, 1);
}

TEST(Object, MayBePinnedByAnyNumberOfTasks) {
    int destructions = 0;
    Ref<Lamp> lamp = New<Lamp>(&destructions);
    // 40,000 pins are more than a signed 16-bit counter could hold, whose limit is 32,767.
    std::vector<Pin<Lamp>> pins(40'000, Pin<Lamp>(lamp.Get()));
    DestroyNow(lamp);
    SweepObjects();
    EXPECT_EQ(destructions, 0);
    pins.clear();
    SweepObjects();
    EXPECT_EQ(destructions, 1);
}

TEST(Object, CirclesOfReferencesLeakNothing) {
    int destructions = 0;
    {
        Ref<Lamp> a = New<Lamp>(&destructions);
        Ref<Lamp> b = New<Lamp>(&destructions);
        // The two lamps keep each other referenced, so their counts alone would never reach zero.
        // Destroy ends them all the same.
        a->neighbour = b;
        b->neighbour = a;
        Destroy(a);
        Destroy(b);
    }
    SweepObjects();
    EXPECT_EQ(destructions, 2);
}

TEST(Object, AnAssetEndsWithItsLastReference) {
    int destructions = 0;
    Ref<Picture> picture = New<Picture>(&destructions);
    Picture* raw = picture.Get();
    // Dropping the last reference deletes nothing before the sweep, so the raw pointer may still
    // be turned into a reference.
    picture = nullptr;
    // Taken up again before the end of the frame.
    picture = raw;
    SweepObjects();
    EXPECT_EQ(destructions, 0);
    EXPECT_TRUE(picture != nullptr);

    // The last reference dies with the thread's function. Joining first makes sure that the sweep
    // sees the count at zero.
    std::thread([last = std::move(picture)] {}).join();
    SweepObjects();
    EXPECT_EQ(destructions, 1);

    picture = New<Picture>(&destructions);
    Destroy(picture);
    // Marking, ending and dropping the same picture must still destroy it only once, which takes
    // the count from 1 to 2.
    DestroyNow(picture);
    picture = nullptr;
    SweepObjects();
    EXPECT_EQ(destructions, 2);
}

TEST(Ref, MayBeCopiedAndDroppedOnAnyThread) {
    int destructions = 0;
    for (int round = 0; round < 50; round++) {
        std::vector<Ref<Picture>> pictures;
        for (int i = 0; i < 20; i++) pictures.push_back(New<Picture>(&destructions));
        std::vector<std::thread> threads;
        for (int i = 0; i < 3; i++)
            threads.emplace_back([pictures] {
                for (int j = 0; j < 50; j++) auto copies = pictures;
            });
        pictures.clear();
        // These sweeps run while the threads are still changing the counts. A picture may go in
        // any of them or in the last one after the join, but only once.
        for (int i = 0; i < 5; i++) SweepObjects();
        for (std::thread& thread : threads) thread.join();
        SweepObjects();
        ASSERT_EQ(destructions, 20 * (round + 1));
    }
}

}  // namespace
}  // namespace Engine
