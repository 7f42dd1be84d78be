/*
 * Lets a touch switch a flag in the data map, and lets the lamp follow that flag. The click does
 * not touch the light itself: it writes the opposite value and plays the sound, while the
 * subscription made in OnStart sets the light and the glow of the glass from whatever value
 * arrives.
 */
#include "samples/VillageLamp.h"

#include "engine/audio/AudioSource.h"
#include "engine/rendering/MeshRenderer.h"
#include "zelk/json_datamap/maps/DynamicDataMap.h"

using namespace Engine;
using namespace Zelk;

const Type<VillageLamp> VillageLamp::type{"VillageLamp",
                                          Component::type,
                                          {{"flag", &VillageLamp::flag}, {"light", &VillageLamp::light}},
                                          {.needs = &AudioSource::type}};

void VillageLamp::OnStart() {
    DynamicDataMap::OnValue(GetSceneObject(), flag).Subscribe(this, [this](const AnyValue& isLit) {
        light->SetActive(isLit.ToBool());
        // Otherwise its glass shines like a window.
        GetSceneObject()->GetComponent<MeshRenderer>().Properties().SetFloat("_EmissionStrength",
                                                                             isLit.ToBool() ? 3 : 0.8f);
    });
}

void VillageLamp::OnPointerClick(PointerEvent&) {
    DataMapValue isLit = DynamicDataMap::Find(GetSceneObject(), flag);
    // Reverses the stored value, even if something else has set it since the last click.
    isLit.SetBool(!isLit.GetValue().ToBool());
    GetSceneObject()->GetComponent<AudioSource>().Play();
}
