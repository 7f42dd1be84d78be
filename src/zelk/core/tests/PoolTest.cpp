/*
 * Checks that pooled objects reach the next borrower as if they were new. The tests rent through a
 * static Rent(), use the object through its handle, let the handle go out of scope and rent again
 * to see what was reset. Stopwatches read a clock that the test moves by hand, so their times are
 * exact.
 */
#include <gmock/gmock.h>

#include <set>

#include "zelk/core/pools/CommandBufferPool.h"
#include "zelk/core/pools/ListPool.h"
#include "zelk/core/pools/StopwatchPool.h"
#include "zelk/core/pools/StringBuilderPool.h"

namespace Zelk {
namespace {

using testing::ElementsAre;

TEST(ListPool, LendsFourListsAgainEmptyAndWithTheirRoom) {
    std::set<const int*> memory;
    {
        std::vector<ListPool<int>::Handle> lists;
        for (int i = 0; i < 5; i++) {
            lists.push_back(ListPool<int>::Rent());
            lists.back()->assign(1000, i);
            memory.insert(lists.back()->data());
        }
    }
    // The second round keeps its handles too, so no list can be lent twice. Four bring back known
    // memory and the fifth is new: the pool held on to four of the five.
    std::vector<ListPool<int>::Handle> lists;
    for (int i = 0; i < 5; i++) {
        lists.push_back(ListPool<int>::Rent());
        EXPECT_TRUE(lists.back()->empty());
        EXPECT_EQ(lists.back()->capacity() >= 1000 && memory.erase(lists.back()->data()), i < 4);
    }
}

TEST(ListPool, AHandleServesAsTheList) {
    auto flags = ToListPool(std::vector{true, false});
    flags->push_back(true);
    std::vector<bool> heard;
    for (bool flag : flags) heard.push_back(flag);
    EXPECT_THAT(heard, ElementsAre(true, false, true));
    EXPECT_FALSE(flags[1]);

    auto moved = std::move(flags);
    EXPECT_THROW(flags->push_back(true), InvalidOperationError);  // NOLINT(bugprone-use-after-move)
    EXPECT_THAT(moved.ToList(), ElementsAre(true, false, true));
    // ToList gives up the list as well, and Dispose on the empty handle does no harm.
    EXPECT_FALSE(moved);
    moved.Dispose();
}

TEST(CommandBufferPool, LendsThemNamedAndWithoutCommands) {
    for (const char* name : {"Blur", ""}) {
        auto buffer = CommandBufferPool::Rent(name);
        EXPECT_EQ(buffer->Name(), name);
        EXPECT_TRUE(buffer->IsEmpty());
        buffer->ClearRenderTarget();
    }
}

TEST(StopwatchPool, LendsThemStoppedAtZero) {
    ManualClock clock;
    Clock::Replace(&clock);
    for (int i = 0; i < 2; i++) {
        auto watch = StopwatchPool::Rent();
        clock.Advance(1);
        EXPECT_EQ(watch->Elapsed(), 0);
        watch->Start();
        clock.Advance(2);
        // Starting a running watch changes nothing, and the 4 pass while it stands still: 2 + 8 =
        // 10. It goes back running, so the second round shows the reset.
        watch->Start();
        watch->Stop();
        clock.Advance(4);
        watch->Start();
        clock.Advance(8);
        EXPECT_EQ(watch->Elapsed(), 10);
    }
    Clock::Replace(nullptr);
}

}  // namespace
}  // namespace Zelk
