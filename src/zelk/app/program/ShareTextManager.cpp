#include "zelk/app/program/ShareTextManager.h"

#include "zelk/core/objects/SingletonUtil.h"

namespace Zelk {

const Type<ShareTextManager> ShareTextManager::type{"Zelk::ShareTextManager", Object::type};

const Ref<ShareTextManager>& ShareTextManager::Instance() {
    return SingletonUtil::Require<ShareTextManager>();
}

}  // namespace Zelk
