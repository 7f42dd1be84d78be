#include "zelk/app/scenes/SceneDontUnloadManager.h"

#include "zelk/core/objects/SingletonUtil.h"

namespace Zelk {

const Type<SceneDontUnloadManager> SceneDontUnloadManager::type{"Zelk::SceneDontUnloadManager", Object::type};

const Ref<SceneDontUnloadManager>& SceneDontUnloadManager::Instance() {
    return SingletonUtil::Require<SceneDontUnloadManager>();
}

}  // namespace Zelk
