/*
 * Lays a white picture over the screen and counts the dark rows above it in a finished frame, so
 * that the banner's space is measured in what is drawn. The same number has to come from the safe
 * area.
 */
#include "zelk/app/ads/AdBannerManager.h"

#include "engine/scene/RectTransform.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RawImage.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/ui/tests/LibraryUiTest.h"

namespace Zelk {
namespace {

class AdBannerManagerTest : public LibraryUiTest {
protected:
    /// Of the white UI below, in pixels.
    int Hidden() {
        Step(2);
        Image picture = Graphics::ReadFrame();
        int height = 0;
        while (height < picture.Height() && picture.Pixel(96, height).r < 128) height++;
        EXPECT_EQ(ScreenResolutionManager::GetSafeArea().y, float(height));
        return height;
    }
};

TEST_F(AdBannerManagerTest, TheUIMakesRoomForTheBanner) {
    Ref<RawImage> paper =
        SceneObject::CreateRect("Screen")->AddComponent<Canvas>()->GetSceneObject()->AddComponent<RawImage>();
    Ref<AdBannerManager> banner = AdBannerManager::Instance();
    float dpi = ScreenResolutionManager::Dpi();
    // The size is given for a density: at half the screen's dpi each unit takes two pixels, so 320
    // by 10 becomes 640 by 20.
    banner->SetSize(320, 10, dpi / 2);
    EXPECT_EQ(banner->Size(), Size2D(640, 20));
    EXPECT_EQ(Hidden(), 0);
    // The request to hide wins though the one to show is newer and also enabled; the banner's 20
    // rows appear once it is disposed.
    auto hide = banner->Register(false, true);
    auto show = banner->Register(true, true);
    EXPECT_EQ(Hidden(), 0);
    hide->Dispose();
    EXPECT_EQ(Hidden(), 20);
    banner->SetSize(320, 10, dpi);
    EXPECT_EQ(Hidden(), 10);
    SetScreen(384, 216);
    Application::TellResize();
    EXPECT_EQ(Hidden(), 10) << "in a larger window";
    show->SetEnabled(false);
    EXPECT_EQ(Hidden(), 0);
}

}  // namespace
}  // namespace Zelk
