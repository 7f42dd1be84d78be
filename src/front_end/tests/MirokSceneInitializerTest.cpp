/*
 * Checks that InitUI makes canvas scalers follow the shape of the screen.
 */
#include "front_end/start/MirokSceneInitializer.h"

#include "engine/ui/CanvasScaler.h"
#include "ui/tests/LibraryUiTest.h"

using namespace Zelk;

namespace {

class MirokSceneInitializerTest : public LibraryUiTest {};

TEST_F(MirokSceneInitializerTest, FitsCanvasesToTheShapeOfTheScreen) {
    // The second canvas is inactive. FindAll is asked for such ones too, so it must be fitted like
    // the first.
    Read("UI: {+Canvas: , +CanvasScaler: }\nLater: {active: false, +Canvas: , +CanvasScaler: }");
    struct Case {
        PixelSize screen;
        float match;
    };
    MirokSceneInitializer::InitUI();
    // 2400 / 1080 is 2.22 and wants 1; 1920 / 1080, 1.78, and 2048 / 1536, 1.33, want 0.
    for (const Case& each : {Case{{2400, 1080}, 1}, Case{{1920, 1080}, 0}, Case{{2048, 1536}, 0}}) {
        SetScreen(each.screen.width, each.screen.height);
        Step(2);
        for (const Ref<CanvasScaler>& scaler : Scenes::FindAll<CanvasScaler>(true))
            EXPECT_EQ(scaler->match, each.match)
                << each.screen.width << " " << scaler->GetSceneObject()->Name();
    }
}

}  // namespace
