#include "zelk/rendering/capture/UIHiddenManager.h"

#include "engine/ui/Canvas.h"
#include "zelk/core/objects/SingletonUtil.h"

namespace Zelk {

const Type<UIHiddenManager> UIHiddenManager::type{"Zelk::UIHiddenManager", Object::type};

const Ref<UIHiddenManager>& UIHiddenManager::Instance() { return SingletonUtil::Require<UIHiddenManager>(); }

UIHiddenManager::UIHiddenManager() {
    table.OnEnabled().Subscribe(this, [](bool isHidden) { Canvas::SetAllHidden(isHidden); });
}

void UIHiddenManager::OnEnd() { Canvas::SetAllHidden(false); }

}  // namespace Zelk
