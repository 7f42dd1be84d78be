#include "engine/physics/Rigidbody.h"

#include "engine/physics/detail/ColliderWorld.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

const Type<Rigidbody> Rigidbody::type{"Rigidbody", Component::type, {}, {.onePerObject = true}};

void Rigidbody::OnEnable() { Detail::ColliderWorld::AddBody(*GetSceneObject()); }
void Rigidbody::OnDisable() { Detail::ColliderWorld::RemoveBody(*GetSceneObject()); }

}  // namespace Engine
