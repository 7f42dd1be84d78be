#pragma once

#include "engine/math/Color.h"
#include "engine/scene/Component.h"
#include "game/puzzle/Fwd.h"

/// A glue tab: says onto what a part is glued. It stands on a child of the part and names an object of
/// another part, which then has to be placed first:
///
///     Walls:
///       +ModelParts:
///       Tab: {position: [3, 0, 3], +ModelPartsGlue: {target: Floor/Spot}}
///
/// A copy of the tab's object is left at the target. The marks of both have the same colour and angle.
class ModelPartsGlue final : public Engine::Component {
public:
    static const Engine::Type<ModelPartsGlue> type;

    /// The part that the target belongs to. Null when it lies in none.
    Engine::Ref<ModelParts> TargetParts() const;
    void CopyToTarget(const Engine::Ref<ModelParts>& source);
    /// Draws another angle and colour.
    void Randomize();
    /// Shows or hides the tab's mark.
    void Activate(bool active, bool instant = false);

    // Saved.
    Engine::Ref<Engine::SceneObject> target;
    float angle = 0;  // Degrees, as seen on the screen.
    /// Of its mark. While it is transparent, none has been chosen yet.
    Engine::Color color = Engine::Color::Clear();

private:
    void OnCreate() override;
};

/// What a glue tab has left at its target.
class ModelPartsGlueDestenation final : public Engine::Component {
public:
    static const Engine::Type<ModelPartsGlueDestenation> type;

    void Activate(bool active, bool instant = false);
    /// All on the object and below it that belong to tabs of that part.
    static void ActivateAll(const Engine::Ref<Engine::SceneObject>& object, bool active,
                            const Engine::Ref<ModelParts>& source);

    // This run only.
    Engine::Ref<ModelPartsGlue> GlueSource;
    Engine::Ref<ModelParts> Source;  // The part that is glued here.
};
