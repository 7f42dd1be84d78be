/*
 * Chooses the scale factor of a CanvasScaler, in pixels to a unit, from the density of the display
 * and the size of the safe area. OnApply starts from the density, bounds the result once by width
 * and once by height, and writes the smaller one. The base class calls it through Apply().
 */
#include "zelk/ui/layers/CanvasScaleAdjuster.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/CanvasScaler.h"
#include "zelk/app/display/ScreenResolutionManager.h"

namespace Zelk {

const Type<CanvasScaleAdjuster> CanvasScaleAdjuster::type{
    "Zelk::CanvasScaleAdjuster",
    UIRectTransformBase::type,
    {{"PixelPerCM", &CanvasScaleAdjuster::PixelPerCM},
     {"MinWidthPixel", &CanvasScaleAdjuster::MinWidthPixel},
     {"MinWidthPercent", &CanvasScaleAdjuster::MinWidthPercent},
     {"MaxWidthPixel", &CanvasScaleAdjuster::MaxWidthPixel},
     {"MaxWidthPercent", &CanvasScaleAdjuster::MaxWidthPercent},
     {"MinHeightPixel", &CanvasScaleAdjuster::MinHeightPixel},
     {"MinHeightPercent", &CanvasScaleAdjuster::MinHeightPercent},
     {"MaxHeightPixel", &CanvasScaleAdjuster::MaxHeightPixel},
     {"MaxHeightPercent", &CanvasScaleAdjuster::MaxHeightPercent}},
    {.needs = &CanvasScaler::type}};

void CanvasScaleAdjuster::OnApply() {
    float perCentimetre = PixelPerCM == 0 ? 80 : PixelPerCM;
    // Pixels to a centimetre divided by units to a centimetre: 160 pixels and 80 units give 2
    // pixels to a unit.
    float base = perCentimetre < 0 ? 1 : ScreenResolutionManager::CMToScreen(1) / perCentimetre;
    // Raises the scale until `least` units fill their part of the room, then lowers it until
    // `most` units fit into theirs. The upper bound comes last, so it wins if the two conflict.
    // With the default values a room of 1000 pixels allows 0.5 to 1.9, so a base of 2 becomes 1.9.
    auto fit = [base](float room, float least, float leastPart, float most, float mostPart) {
        float scale = std::max(base, room * leastPart / least);
        return std::min(scale, room * mostPart / most);
    };
    Vector2 room = ScreenResolutionManager::GetSafeArea().Size();
    // Taking the smaller result keeps the upper bound in both directions, though the lower bound
    // of one of them may then be missed.
    GetSceneObject()->GetComponent<CanvasScaler>().factor =
        std::min(fit(room.x, MinWidthPixel, MinWidthPercent, MaxWidthPixel, MaxWidthPercent),
                 fit(room.y, MinHeightPixel, MinHeightPercent, MaxHeightPixel, MaxHeightPercent));
}

}  // namespace Zelk
