/*
 * Sets up the type's runtime description and gets the one shared instance, which
 * SingletonUtil::Require supplies.
 */
#include "zelk/app/device/VibrationManager.h"

#include "zelk/core/objects/SingletonUtil.h"

namespace Zelk {

const Type<VibrationManager> VibrationManager::type{"Zelk::VibrationManager", Object::type};

const Ref<VibrationManager>& VibrationManager::Instance() {
    return SingletonUtil::Require<VibrationManager>();
}

}  // namespace Zelk
