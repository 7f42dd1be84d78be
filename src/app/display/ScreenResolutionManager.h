#pragma once

#include "core/Fwd.h"
#include "core/numbers/Size2D.h"
#include "engine/base/Object.h"
#include "engine/base/Stream.h"
#include "engine/math/Shapes.h"
#include "engine/scene/Fwd.h"

namespace Zelk {

/// The sizes of the pictures that the game draws and shows, and the part of the screen that the UI may use.
/// Main thread only.
class ScreenResolutionManager final : public Object {
public:
    static const Type<ScreenResolutionManager> type;
    static const Ref<ScreenResolutionManager>& Instance();
    ScreenResolutionManager();

    /// What the device shows, in pixels.
    static Size2D RawSize();
    /// What cameras draw: less than RawSize where the game draws less finely.
    static Size2D GameSize();
    /// Pixels of RawSize per inch.
    static float Dpi();

    // The safe area: free of notches, round corners and banners.

    /// In pixels of RawSize from the bottom left.
    static Rect GetSafeArea();
    /// The part of the screen that the UI uses: within the safe area, and at most 16:9. In fractions of the
    /// screen.
    static Rect CalcSafeAreaRate();
    /// Fills that part of a parent that is as large as the screen.
    static void ApplySafeArea(const Ref<RectTransform>& rect);
    /// The safe area's size, now and after each change.
    ReadOnlyValue<Size2D> SafeAreaResolution() const { return safeAreaResolution; }

    /// Kept free for a banner at the lower edge, in pixels.
    float AdBannerSpace() const { return adBannerSpace; }
    void SetAdBannerSpace(float pixels);

private:
    float adBannerSpace = 0;
    ObservableValue<Size2D> safeAreaResolution;
};

}  // namespace Zelk
