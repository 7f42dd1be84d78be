#include "zelk/app/scenes/EventSystemManager.h"

#include "engine/assets/Assets.h"
#include "engine/scene/Instantiate.h"
#include "zelk/core/objects/SingletonUtil.h"

namespace Zelk {

const Type<EventSystemManager> EventSystemManager::type{"Zelk::EventSystemManager", Component::type};

const Ref<EventSystemManager>& EventSystemManager::Instance() {
    return SingletonUtil::Require<EventSystemManager>();
}

void EventSystemManager::OnUpdate() {
    if (isLending) Lend();
    constexpr int usual = 30;
    if (Ref<EventSystem> events = EventSystem::Current())
        events->SetDragThreshold(float(table.Enabled() ? table.Params() : usual));
}

void EventSystemManager::Activate() {
    isLending = true;
    Lend();
}

void EventSystemManager::Lend() {
    if (EventSystem::Current() || eventSystem) return;
    eventSystem = Instantiate(Assets::TryLoad<SceneObject>("EventSystem"));
    eventSystem->Persist();
}

void EventSystemManager::Deactivate() {
    isLending = false;
    DestroyNow(eventSystem);
}

}  // namespace Zelk
