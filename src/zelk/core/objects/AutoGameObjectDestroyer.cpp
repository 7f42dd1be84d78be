/*
 * Counts a public life down by game time in each update and destroys the scene object once it
 * falls below zero. Setting life again before then restarts the wait.
 */
#include "zelk/core/objects/AutoGameObjectDestroyer.h"

#include "engine/base/Time.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace Zelk {

const Type<AutoGameObjectDestroyer> AutoGameObjectDestroyer::type{
    "Zelk::AutoGameObjectDestroyer", Component::type, {{"life", &AutoGameObjectDestroyer::life}}};

void AutoGameObjectDestroyer::OnUpdate() {
    life -= Time::Delta();
    if (life < 0) Destroy(GetSceneObject());
}

const Type<AutoGameObjectDestroyerWithScale> AutoGameObjectDestroyerWithScale::type{
    "Zelk::AutoGameObjectDestroyerWithScale",
    Component::type,
    {{"life", &AutoGameObjectDestroyerWithScale::life},
     {"firstScale", &AutoGameObjectDestroyerWithScale::firstScale}}};

void AutoGameObjectDestroyerWithScale::OnUpdate() {
    life -= Time::Delta();
    if (life < 0)
        Destroy(GetSceneObject());
    else if (life < 0.25f)
        GetTransform()->SetLocalScale(firstScale * (life * 4));
}

}  // namespace Zelk
