#pragma once

#include <vector>

#include "engine/scene/Component.h"
#include "engine/ui/Modifiers.h"
#include "zelk/core/tokens/ControlTokenTable.h"
#include "zelk/ui/covers/BehaviourDisabler.h"

namespace Zelk {

/// Cuts holes into a cover, each in the shape of something below it. Stands on the object above the cover's
/// picture.
class ScreenCoverHoles final : public Component, public RaycastFilter {
public:
    static const Type<ScreenCoverHoles> type;
    using Token = ControlToken<Ref<SceneObject>>;

    std::shared_ptr<Token> Register(const Ref<SceneObject>& target, bool enable);
    /// It is the target of a hole, or stands on it.
    bool Shows(const SceneObject& object) const;
    bool Takes(Vector2 screenPoint, const Ref<Camera>& camera) const override;

private:
    struct Hole {
        Ref<SceneObject> target;
        /// Above its parts.
        Ref<SceneObject> object;
    };

    void OnCreate() override;
    void OnUpdate() override { Cut(); }
    /// Makes the holes that are wanted now, and closes the others.
    void Cut();
    Ref<SceneObject> Make(const Ref<SceneObject>& target);
    /// Only what can be seen through holes can be used.
    void ChooseSelectables();

    ControlTokenTable<Ref<SceneObject>> table;
    std::vector<Hole> holes;
    BehaviourDisablerList disableSelectables;
    Ref<RectMask> mask;  // What the holes are cut out of.
};

}  // namespace Zelk
