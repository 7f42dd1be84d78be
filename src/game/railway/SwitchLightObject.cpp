/*
 * Joins the layout's time with the lamp setting into one condition, which alone decides whether
 * the object is active.
 */
#include "game/railway/SwitchLightObject.h"

#include "engine/scene/SceneObject.h"
#include "game/railway/NowTimeSettings.h"
#include "zelk/rendering/materials/DeferredRenderingSettings.h"

using namespace Engine;

const Type<SwitchLightObject> SwitchLightObject::type{"SwitchLightObject", Component::type};

void SwitchLightObject::OnCreate() {
    auto shines = [this](LayoutTime time, bool hasLamps) { return hasLamps && Contains(ShowTime(), time); };
    // A change of either source is tested against the latest value of the other, so lamps switched
    // off at night hide the object too.
    CombineLatest(NowTimeSettings::Instance()->Value().Reader(), Zelk::DeferredRenderingSettings::Value(),
                  shines)
        .Subscribe(this, [this](bool shows) { GetSceneObject()->SetActive(shows); });
}
