/*
 * Checks who hears a log entry and how exceptions turn into entries. Listeners form a stack in
 * which the newest living one alone hears an entry, and they may be destroyed in any order.
 */
#include "engine/base/Log.h"

#include <gmock/gmock.h>

#include "engine/base/Errors.h"

namespace Engine {
namespace {

TEST(Log, TheNewestListenerHearsInWhateverOrderTheyGo) {
    std::string heard;
    auto listen = [&](char mark) {
        return std::make_unique<Log::Listener>(
            [&, mark](const Log::Entry& entry) { heard += mark + entry.text; });
    };
    auto a = listen('a');
    auto b = listen('b');
    auto c = listen('c');
    Log::Information("1");
    b.reset();
    Log::Information("2");
    // With b already gone, the end of c makes a the newest again, so "3" goes to a.
    c.reset();
    Log::Information("3");
    EXPECT_EQ(heard, "c1c2a3");
}

TEST(Log, CancellationsAreNoErrors) {
    std::vector<std::string> heard;
    Log::Listener listener([&](const Log::Entry& entry) { heard.push_back(entry.text); });
    Log::Exception(std::make_exception_ptr(OperationCancelled()), "Loading");
    Log::Exception(std::make_exception_ptr(IoError("no disk")), "Loading");
    // A thrown int has no message, so a fixed text stands in for it.
    Log::Exception(std::make_exception_ptr(5), "Loading");
    EXPECT_THAT(heard, testing::ElementsAre("Loading: no disk", "Loading: something that is no exception"));
}

}  // namespace
}  // namespace Engine
