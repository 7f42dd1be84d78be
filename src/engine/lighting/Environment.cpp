/*
 * Keeps the enabled environments in the order in which they were enabled, and picks the one whose
 * settings light the picture. Enabling and disabling edit the list, Main() chooses from it, and
 * Current() falls back to a shared plain day when it is empty. The sun's two angles become a
 * direction here, too.
 */
#include "engine/lighting/Environment.h"

#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace Engine {
namespace {

std::vector<Environment*>& List() {
    static std::vector<Environment*> enabled;
    return enabled;
}

}  // namespace

// The members are inherited from EnvironmentSettings. The table is written by hand, so a new
// setting there needs its own entry here.
const Type<Environment> Environment::type{"Environment",
                                          Component::type,
                                          {
                                              {"sunAzimuth", &Environment::sunAzimuth},
                                              {"sunHeight", &Environment::sunHeight},
                                              {"sunColor", &Environment::sunColor},
                                              {"sunStrength", &Environment::sunStrength},
                                              {"ambientSky", &Environment::ambientSky},
                                              {"ambientEquator", &Environment::ambientEquator},
                                              {"ambientGround", &Environment::ambientGround},
                                              {"reflection", &Environment::reflection},
                                              {"skyTop", &Environment::skyTop},
                                              {"skyHorizon", &Environment::skyHorizon},
                                              {"sunGlow", &Environment::sunGlow},
                                              {"stars", &Environment::stars},
                                              {"haze", &Environment::haze},
                                              {"lampStrength", &Environment::lampStrength},
                                              {"emissionStrength", &Environment::emissionStrength},
                                              {"glassBright", &Environment::glassBright},
                                              {"area", &Environment::area},
                                          }};

// A single environment counts even if its scene is not the active one. Of several in the active
// scene, the one enabled first is taken.
Ref<Environment> Environment::Main() {
    if (List().size() > 1) {
        Ref<Scene> active = Scenes::Active();
        for (Environment* environment : List())
            if (environment->GetSceneObject()->GetScene() == active) return environment;
    }
    return List().empty() ? nullptr : List().back();
}

EnvironmentSettings& Environment::Current() {
    static EnvironmentSettings plainDay;
    Ref<Environment> main = Main();
    if (!main) return plainDay;
    // Reset only by a call made while there is an environment: one that comes and goes between two
    // calls leaves the changed plain day as it was.
    plainDay = {};
    return *main;
}

void Environment::OnEnable() { List().push_back(this); }
void Environment::OnDisable() { std::erase(List(), this); }

// The minus lifts the forward vector above the horizon instead of below it. Azimuth 90 with height
// 0 gives +x.
Vector3 SunDirection(const EnvironmentSettings& settings) {
    return Quaternion::Euler({-settings.sunHeight, settings.sunAzimuth, 0}) * Vector3::Forward();
}

}  // namespace Engine
