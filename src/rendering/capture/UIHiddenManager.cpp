/*
 * Culls the graphics it finds when the first request comes and lists just those, so that Show
 * brings back no others.
 */
#include "rendering/capture/UIHiddenManager.h"

#include "core/objects/SingletonUtil.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Graphic.h"

namespace Zelk {

const Type<UIHiddenManager> UIHiddenManager::type{"Zelk::UIHiddenManager", Object::type};

const Ref<UIHiddenManager>& UIHiddenManager::Instance() { return SingletonUtil::Require<UIHiddenManager>(); }

UIHiddenManager::UIHiddenManager() {
    table.OnEnabled().Subscribe(this, [this](bool isHidden) { isHidden ? Hide() : Show(); });
}

void UIHiddenManager::Hide() {
    for (const Ref<Graphic>& graphic : Scenes::FindAll<Graphic>(true)) {
        // Something else culled it, or an earlier Hide did: it stays off the list, so Show leaves
        // it alone.
        if (graphic->IsCulled()) continue;
        graphic->SetCulled(true);
        culled.push_back(graphic);
    }
}

void UIHiddenManager::Show() {
    for (const Ref<Graphic>& graphic : culled)
        if (graphic) graphic->SetCulled(false);
    culled.clear();
}

UIHiddenManager::Lifted::Lifted() {
    if (auto manager = SingletonUtil::TryGet<UIHiddenManager>()) manager->Show();
}

UIHiddenManager::Lifted::~Lifted() {
    auto manager = SingletonUtil::TryGet<UIHiddenManager>();
    // Requests may still be on. Show emptied the list, so Hide fills it anew.
    if (manager && manager->IsHidden()) manager->Hide();
}

}  // namespace Zelk
