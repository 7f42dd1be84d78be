#include "zelk/rendering/capture/UICapture.h"

#include "engine/ui/Graphic.h"
#include "zelk/ui/tests/LibraryUiTest.h"

namespace Zelk {
namespace {

class UICaptureTest : public LibraryUiTest {};

TEST_F(UICaptureTest, ShowsTheCanvasAsItIsNow) {
    Read(R"(
UI:
  +Canvas:
  Sign:
    rect: centre 0 0 40 20
    Left: {rect: left 0 0 20 20, +Picture: {color: "#FF0000"}}
    Right: {rect: right 0 0 20 20, +Picture: {color: "#0000FF"}}
)");
    Ref<UICapture> capture =
        Find("Sign")->GetTransform()->Parent()->GetSceneObject()->AddComponent<UICapture>();
    auto colors = [&] {
        Ref<Texture2D> picture = capture->RenderToTexture2D();
        EXPECT_EQ(std::pair(picture->Width(), picture->Height()), std::pair(40, 20));
        return std::pair(picture->Pixels().Pixel(10, 10), picture->Pixels().Pixel(30, 10));
    };
    EXPECT_EQ(colors(), std::pair(Color32(255, 0, 0), Color32(0, 0, 255)));
    Get<Graphic>("Sign/Left").SetColor(Color(0, 1, 0));
    EXPECT_EQ(colors().first, Color32(0, 255, 0));
}

}  // namespace
}  // namespace Zelk
