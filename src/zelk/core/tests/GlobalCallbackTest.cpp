/*
 * Two callbacks are registered at namespace scope, each together with an attribute object, and a
 * lookup by attribute type must return the matching callback with its own attribute.
 */
#include "zelk/core/lookups/GlobalCallback.h"

#include <gmock/gmock.h>

namespace Zelk {
namespace {

struct WhenItRings : GlobalCallbackAttribute {
    explicit WhenItRings(int hour) : hour(hour) {}
    int hour;
};
struct WhenNothingHappens : GlobalCallbackAttribute {};

std::string called;
const GlobalCallbackMark noon([] { called += "noon"; }, WhenItRings(12));
const GlobalCallbackMark other([] { called += "other"; }, GlobalCallbackAttribute());

TEST(GlobalCallback, IsFoundByItsMark) {
    for (const auto& callback : TypeUtil::GetAllGlobalCallbacks<WhenItRings>()) {
        EXPECT_EQ(callback.attr->hour, 12);
        callback.minfo();
    }
    EXPECT_EQ(called, "noon");
    // Without a type argument both marks are found, including the one that carries the plain base
    // attribute.
    EXPECT_EQ(TypeUtil::GetAllGlobalCallbacks().size(), 2);
    EXPECT_TRUE(TypeUtil::GetAllGlobalCallbacks<WhenNothingHappens>().empty());
}

}  // namespace
}  // namespace Zelk
