#include "zelk/ui/layers/SafeAreaStyles.h"

#include "engine/scene/RectTransform.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/scene_objects/RectTransformExt.h"

namespace Zelk {
namespace {

/// What the safe area leaves of the screen, in units of the canvas.
struct Insets {
    explicit Insets(const Ref<RectTransform>& rect) {
        Rect area = ScreenResolutionManager::CalcSafeAreaRate();
        float height = float(ScreenResolutionManager::RawSize().height) / GetCanvasScale(rect);
        bottom = area.y * height;
        top = (1 - area.Max().y) * height;
    }
    float bottom, top;
};

/// In the safe area, with its corners moved by so much.
void Lay(const Ref<RectTransform>& rect, Vector2 lowerLeft, Vector2 upperRight) {
    if (!rect->Parent()) return;
    ScreenResolutionManager::ApplySafeArea(rect);
    rect->SetOffsetMin(lowerLeft);
    rect->SetOffsetMax(upperRight);
}

}  // namespace

const Type<MatchParentBoundSafeAreaStyle> MatchParentBoundSafeAreaStyle::type{
    "Zelk::MatchParentBoundSafeAreaStyle",
    UIRectTransformBase::type,
    {{"margin", &MatchParentBoundSafeAreaStyle::margin}}};
const Type<MatchParentBoundSafeAreaHeaderBGStyle> MatchParentBoundSafeAreaHeaderBGStyle::type{
    "Zelk::MatchParentBoundSafeAreaHeaderBGStyle", UIRectTransformBase::type};
const Type<MatchParentBoundSafeAreaFooterBGStyle> MatchParentBoundSafeAreaFooterBGStyle::type{
    "Zelk::MatchParentBoundSafeAreaFooterBGStyle", UIRectTransformBase::type};

void MatchParentBoundSafeAreaStyle::SetMargin(const Sides& newMargin) {
    margin = newMargin;
    Apply();
}

void MatchParentBoundSafeAreaStyle::OnApply() { Lay(&GetRect(), {}, {margin.right, margin.bottom}); }

// A little more than to the end, and a little over the content.
void MatchParentBoundSafeAreaHeaderBGStyle::OnApply() {
    Insets insets(&GetRect());
    Lay(&GetRect(), {0, -0.05f * insets.bottom}, {0, 1.05f * insets.top});
}

void MatchParentBoundSafeAreaFooterBGStyle::OnApply() {
    Insets insets(&GetRect());
    Lay(&GetRect(), {0, -1.1f * insets.bottom}, {0, 0.1f * insets.top});
}

}  // namespace Zelk
