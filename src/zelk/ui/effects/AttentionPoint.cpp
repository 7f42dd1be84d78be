/*
 * Turns a point of interest of whatever kind into pixels, and pixels into shares of the screen.
 * ToScreen() looks the place up anew at each call, so a moving target or finger is followed; when
 * the camera, target or touch it needs is missing, the centre stands in.
 */
#include "zelk/ui/effects/AttentionPoint.h"

#include "engine/rendering/Camera.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/input/cameras/CameraHolder.h"
#include "zelk/input/touch/LastTouchPoint.h"

namespace Zelk {
namespace {

Vector2 ScreenSize() { return ScreenResolutionManager::RawSize().ToVector(); }

}  // namespace

const Type<AttentionPoint> AttentionPoint::type{"Zelk::AttentionPoint",
                                                {{"kind", &AttentionPoint::kind},
                                                 {"pos", &AttentionPoint::pos},
                                                 {"targetTransform", &AttentionPoint::targetTransform}}};

Vector2 AttentionPoint::ToScreen() const {
    Vector2 centre = ScreenSize() / 2;
    auto seen = [&](Vector3 place) -> Vector2 {
        const Ref<Camera>& camera = CameraHolder::Main();
        if (!camera) return centre;
        Vector3 point = camera->WorldToScreen(place);
        return {point.x, point.y};
    };
    switch (kind) {
        case Kind::Screen:
            return {pos.x, pos.y};
        case Kind::Screen01:
            return Vector2{pos.x, pos.y} * ScreenSize();
        case Kind::World:
            return seen(pos);
        case Kind::Transform:
            return targetTransform ? seen(targetTransform->Position()) : centre;
        case Kind::Touching:
            // Empty once TouchEffectInputEventManager has counted more than ten frames without a
            // touch.
            return LastTouchPoint::point.value_or(centre);
        case Kind::ScreenCenter:
            break;
    }
    return centre;
}

Vector2 AttentionPoint::ScreenToScreen01(Vector2 pixels) {
    Vector2 share = pixels / ScreenSize();
    // On a screen of 1920 by 1080, (2400, 540) gives (1.25, 0.5) and comes back as (1, 0.5).
    return {Clamp01(share.x), Clamp01(share.y)};
}

}  // namespace Zelk
