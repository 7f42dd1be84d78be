/*
 * Follows the gravity through two requests that are switched off and on: the weaker pull wins, and
 * without an enabled request the earlier gravity returns.
 */
#include "app/device/Physics2DGravityManager.h"
#include "core/tests/FrameFixture.h"
#include "engine/physics/flat/Physics2D.h"

namespace Zelk {
namespace {

using Physics2DGravityTest = FrameFixture;

TEST_F(Physics2DGravityTest, TheWeakestWishCounts) {
    Vector2 before = Physics2D::Gravity();
    Ref<Physics2DGravityManager> manager = Physics2DGravityManager::Instance();
    auto earth = manager->Register({0, -9}, true), moon = manager->Register({0, -1.62f}, true);
    EXPECT_EQ(Physics2D::Gravity().y, -1.62f);
    moon->SetEnabled(false);
    EXPECT_EQ(Physics2D::Gravity().y, -9);
    earth->SetEnabled(false);
    EXPECT_EQ(Physics2D::Gravity(), before);
    moon->SetEnabled();
    EXPECT_EQ(Physics2D::Gravity().y, -1.62f);
    // The moon's request is still enabled here, so it is the manager's end that must bring the old
    // gravity back.
    SingletonUtil::Delete<Physics2DGravityManager>();
    EXPECT_EQ(Physics2D::Gravity(), before);
}

}  // namespace
}  // namespace Zelk
