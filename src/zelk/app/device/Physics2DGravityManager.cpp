/*
 * Applies the gravity chosen by the token table, and the default while no token is enabled.
 */
#include "zelk/app/device/Physics2DGravityManager.h"

#include "engine/physics/flat/Physics2D.h"

namespace Zelk {

const Type<Physics2DGravityManager> Physics2DGravityManager::type{
    "Zelk::Physics2DGravityManager", Object::type, {}, {.startUp = 0}};

const Ref<Physics2DGravityManager>& Physics2DGravityManager::Instance() {
    return SingletonUtil::Require<Physics2DGravityManager>();
}

// The default is read once, here; a gravity set elsewhere afterwards is lost at the next change of
// the table.
Physics2DGravityManager::Physics2DGravityManager() : defaultGravity(Physics2D::Gravity()) {
    list.OnAnyChanged().Subscribe(this, [this] { SetGravity(); });
}

void Physics2DGravityManager::SetGravity() {
    Physics2D::SetGravity(list.Enabled() ? list.Params() : defaultGravity);
}

}  // namespace Zelk
