#pragma once

#include "engine/base/Enumeration.h"
#include "engine/base/Stream.h"
#include "engine/scene/Component.h"
#include "game/puzzle/Fwd.h"
#include "zelk/scene_objects/TransformExt.h"

/// A part of a model kit: what the player takes out of the tray and puts into its place. In the kit's scene
/// it stands where it belongs, unscaled, below the object of its sub-assembly:
///
///     Roof: {+ModelParts: {partsName: やね, dependentList: [Walls], rot: Rot90}}
///
/// An object that is a ModelPartsBase as well is a sub-assembly for the parts below it, and one part of the
/// sub-assembly above it.
///
/// The set-up of the puzzle calls ReplaceParent, Setup and Build, each for all parts before the next. From
/// then on the part is in the tray or at its anchor, which stays where the part belongs, also when the model
/// is turned.
class ModelParts final : public Engine::Component {
public:
    static const Engine::Type<ModelParts> type;

    /// How the part lies in the tray: so many quarter turns away from the model as it stands at first. The
    /// player turns the model until they agree.
    enum class Rot { Rot0, Rot90, Rot180, Rot270 };
    /// Further turns at which it fits too: 2 for what looks the same after half a turn, 7 for what is round.
    enum class AcceptRot { None = 0, Rot90 = 1, Rot180 = 2, Rot270 = 4 };

    ModelParts();

    /// 32 hexadecimal digits; what the registry and the history know the part by.
    const std::string& Id() const { return id; }
    const std::string& PartsName() const { return partsName; }
    double Priority() const { return UIPriority; }
    Rot GetRotation() const { return rot; }
    AcceptRot GetAcceptRot() const { return acceptRot; }

    /// The sub-assembly that it is a part of. Null when there is none.
    const Engine::Ref<ModelPartsBase>& ParentModelBase();
    /// The sub-assembly that it is itself, or else the one that it is a part of.
    Engine::Ref<ModelPartsBase> SelfOrParentModelBase();

    // Where it belongs. Null and zero before the set-up.
    const Engine::Ref<Engine::SceneObject>& Dummy() const { return dummy; }
    /// The middle of what is seen of it, in the world.
    Engine::Vector3 BoundsCenter() const;
    /// The same of its ghost.
    Engine::Vector3 DummyBoundsCenter() const;
    /// As large as it is in the kit. The tray shows it in another size.
    Engine::Vector3 OriginalLossyScale() const { return originalLossyScale; }
    /// It has nothing to show; so has a part that is hidden, unless those count as well.
    bool IsEmptyParts(bool includeInactive = false) const;

    // The steps of the set-up.
    /// Hangs it below what it is glued to.
    void ReplaceParent();
    void Setup();
    void Build(const std::vector<Engine::Ref<ModelParts>>& allParts);

    /// Puts it to where it belongs.
    void AdjustDummyTransform();
    /// Takes it back to where it was before.
    void RevertAdjustDummyTransform();

    // Hints: marks over its glue tabs, and over the places where they go.
    void ShowHint(bool shows);
    bool IsShowedHint() const { return showedHint.Get(); }
    Engine::ReadOnlyValue<bool> ShowedHint() const { return showedHint; }
    /// Only those over the places.
    void ShowTargetHint(bool shows);
    /// Of the places on this part, those for the tabs of another one.
    void ShowGlueDestenation(bool shows, const Engine::Ref<ModelParts>& source, bool instant = false);

    // This run only.
    /// What must be placed before it.
    std::vector<Engine::Ref<ModelParts>> Dependents;
    /// What must not be placed before it.
    std::vector<Engine::Ref<ModelParts>> Obstacles;
    /// Others that look the same and may take its place.
    std::vector<Engine::Ref<ModelParts>> ExchangableItems;
    std::vector<Engine::Ref<ModelPartsGlue>> Glues;

private:
    void MakeDummy();
    void DrawGizmos();

    // Saved.
    std::string id;
    std::string sameId;     // The same for parts that may stand in for each other.
    std::string partsName;  // Its text is "parts/" and this.
    double UIPriority = 0;  // Of its place in the tray, the highest first.
    Rot rot = Rot::Rot0;
    AcceptRot acceptRot = AcceptRot::None;
    std::vector<Engine::Ref<ModelParts>> obstacleList;
    std::vector<Engine::Ref<ModelParts>> dependentList;
    Engine::Ref<Engine::Transform> parent;  // What it hangs below unless it is glued. May be null.

    // This run only.
    Engine::Ref<Engine::SceneObject> dummy;
    Engine::Ref<Engine::SceneObject> boundsCenter;
    Engine::Ref<Engine::SceneObject> dummyBoundsCenter;
    Engine::Ref<Engine::SceneObject> originalParent;
    Engine::Ref<Engine::Transform> dependTransform;  // What the anchor hangs below.
    Engine::ObservableValue<bool> showedHint;
    Engine::Ref<ModelPartsBase> parentModelBase;
    Engine::Ref<Engine::Transform> beforeParent;
    Zelk::TransformState beforeTransformState;
    Engine::Vector3 originalLossyScale;
};

template <>
inline const Engine::EnumerationNames<ModelParts::Rot> Engine::enumerationNames<ModelParts::Rot>{
    {{"Rot0", ModelParts::Rot::Rot0},
     {"Rot90", ModelParts::Rot::Rot90},
     {"Rot180", ModelParts::Rot::Rot180},
     {"Rot270", ModelParts::Rot::Rot270}}};
