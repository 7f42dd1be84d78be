#pragma once

#include <vector>

#include "engine/base/Function.h"
#include "engine/scene/Component.h"
#include "engine/ui/Fwd.h"
#include "zelk/input/Fwd.h"

namespace Zelk {

/// Small effects over the UI, such as sparks below a finger. Their objects are used again:
///
///     pool->Create([=](UIEffectPool::Entity& spark) {
///         spark.rect->SetAnchoredPosition(...);
///         return isStillSeen;
///     });
class UIEffectPool final : public Component {
public:
    static const Type<UIEffectPool> type;

    class Entity final : public Component {
    public:
        static const Type<Entity> type;

        Ref<CanvasGroup> cgroup;
        Ref<RectTransform> rect;

    private:
        friend class UIEffectPool;
        /// Rests, or works on, when the updater says so.
        bool Update();

        Function<bool(Entity&)> updater;
    };

    /// Calls the updater at once, and then in each frame until it answers false.
    Ref<Entity> Create(Function<bool(Entity&)> updater);

private:
    void OnUpdate() override;
    void OnDestroy() override;
    Ref<Entity> AddEntity() const;

    std::vector<Ref<Entity>> working;
    std::vector<Ref<Entity>> sleeping;
};

}  // namespace Zelk
