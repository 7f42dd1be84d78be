#include "zelk/input/marks/UIEffectPool.h"

#include "engine/scene/RectTransform.h"
#include "engine/ui/CanvasGroup.h"
#include "zelk/ui/layers/CanvasManagers.h"

namespace Zelk {

const Type<UIEffectPool> UIEffectPool::type{"Zelk::UIEffectPool", Component::type};
const Type<UIEffectPool::Entity> UIEffectPool::Entity::type{"Zelk::UIEffectPoolEntity", Component::type};

bool UIEffectPool::Entity::Update() {
    if (updater(*this)) return true;
    GetSceneObject()->SetActive(false);
    updater = nullptr;
    return false;
}

Ref<UIEffectPool::Entity> UIEffectPool::AddEntity() const {
    using Layer = TopLevelCanvasManager;
    auto entity = Layer::AddUI<Entity>("UIEffectPool", Layer::MatchParent::MatchParentChild,
                                       TopLevelPriority::TouchEffect);
    entity->cgroup = entity->GetSceneObject()->AddComponent<CanvasGroup>();
    entity->rect = &entity->cgroup->GetRect();
    return entity;
}

Ref<UIEffectPool::Entity> UIEffectPool::Create(Function<bool(Entity&)> updater) {
    if (sleeping.empty()) sleeping.push_back(AddEntity());
    Ref<Entity> entity = sleeping.back();
    sleeping.pop_back();
    entity->cgroup->SetInteractable(false);
    entity->cgroup->SetAlpha(1);
    entity->GetSceneObject()->SetActive(true);
    entity->updater = std::move(updater);
    (entity->Update() ? working : sleeping).push_back(entity);
    return entity;
}

void UIEffectPool::OnUpdate() {
    // An effect may begin others, which have had their first update.
    for (std::size_t i = working.size(); i-- > 0;) {
        Ref<Entity> entity = working[i];
        if (entity->Update()) continue;
        working[i] = working.back();
        working.pop_back();
        sleeping.push_back(entity);
    }
}

void UIEffectPool::OnDestroy() {
    for (std::vector<Ref<Entity>>* list : {&working, &sleeping})
        for (const Ref<Entity>& entity : *list)
            if (entity) Destroy(entity->GetSceneObject());
}

}  // namespace Zelk
