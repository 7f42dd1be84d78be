#pragma once

#include "core/numbers/Size2D.h"
#include "engine/base/Object.h"
#include "engine/base/Stream.h"
#include "engine/math/Shapes.h"
#include "engine/scene/Fwd.h"
#include "scene_objects/BoundsExt.h"

namespace Zelk {

/// How large the pictures are that the game is made of, and which part of the screen the UI may use. Main
/// thread only.
class ScreenResolutionManager final : public Object {
public:
    static const Type<ScreenResolutionManager> type;
    static const Ref<ScreenResolutionManager>& Instance();
    ScreenResolutionManager();

    /// What the device shows, in pixels.
    static Size2D RawSize();
    /// What cameras draw, which may be less fine.
    static Size2D GameSize();

    // The safe area: free of notches, round corners and banners.

    /// In pixels of RawSize from the bottom left.
    static Rect GetSafeArea();
    /// Its corners as shares of the screen, for anchors. Never wider than 16 to 9.
    static MinMax CalcSafeAreaRate();
    /// Has the rectangle, whose parent fills the screen, fill the safe area.
    static void ApplySafeArea(const Ref<RectTransform>& rect);
    /// Its size, now and after each change.
    ReadOnlyValue<Size2D> SafeAreaResolution() const { return safeAreaResolution; }

    /// Kept free for a banner at the lower edge, in pixels.
    float AdBannerSpace() const { return adBannerSpace; }
    void SetAdBannerSpace(float pixels);

private:
    float adBannerSpace = 0;
    ObservableValue<Size2D> safeAreaResolution;
};

}  // namespace Zelk
