#pragma once

#include "engine/base/Enumeration.h"
#include "engine/base/Task.h"
#include "engine/ui/UiComponent.h"
#include "engine/ui/events/MethodCalls.h"
#include "zelk/scene_objects/IActivable.h"
#include "zelk/ui/animations/UIAnimType.h"

namespace Zelk {

/// Moves its object, or the children of that, whenever they are shown and hidden:
///
///     Keys: {+UIAnim: {type: Children, uianimType: {SlideUIAnim: {paramValue: [0, -200, 0]}}}, ...}
///
/// Coming happens by itself when the object becomes active. To hide it, call UIAnimOut or one of its sisters
/// (UIAnimUtil.h) for the object or anything above it: it moves away first, and is switched off then. All
/// this goes by real time.
class UIAnim final : public UiComponent, public IActivable {
public:
    static const Type<UIAnim> type;
    enum class BehaviorType : unsigned char { NONE, IN, OUT, BOTH };
    /// The object itself, or its active children, one after the other or as chance will have it.
    enum class UIAnimType : unsigned char { Current, Children, ChildrenRandom };

    // For a button of the scene to call.
    void GoIn() { Activate(true, false); }
    void GoOut() { Activate(false, false); }
    void Activate(bool active, bool instant) override;

    /// Runs whenever the first piece has come; also at once when that has happened.
    void AddInFinishCallback(Function<void()> action);
    void AddOutStartCallback(Function<void()> action);

    bool IsIn() const { return int(behaviorType) & int(BehaviorType::IN); }
    bool IsOut() const { return int(behaviorType) & int(BehaviorType::OUT); }

    // Saved.
    BehaviorType behaviorType = BehaviorType::BOTH;
    std::shared_ptr<IUIAnimType> uianimType = std::make_shared<FadeUIAnim>();
    /// Going away takes the mirrored one, if both directions move.
    Ease ease = Ease::OutCubic;
    UIAnimType pieces = UIAnimType::Current;  // "type" in files.
    // In seconds. Less than 0 means the same on the way out as on the way in.
    float childrenDelay = 0.05f;
    float childrenDelayOut = -1;
    float delay = 0;
    float delayOut = -1;
    float duration = 0.2f;
    float durationOut = -1;
    /// Hides the object so long after it has come; never when less than 0.
    float autoOut = -1;

private:
    friend class UIOutAnimFlag;
    enum class InState : unsigned char { None, Waiting, Hidden, Moving, Finished };

    /// By real time, with as many frames as the display can show.
    static TweenSequence CreateSequence();

    void OnEnable() override;
    void OnDisable() override;
    Task<> Begin();
    void ComeIn();
    void FinishIn();
    /// Adds the way out to a sequence, or hides what has not come yet at once.
    void Leave(TweenSequence& sequence, float start);
    /// After that, when the object is hidden.
    void EndOut();

    void CollectTargets();
    /// When each target begins to move, counted from now.
    float DelayOf(int index, bool isIn) const;

    // Saved.
    MethodCalls inFinishCallbacks;
    MethodCalls outStartCallbacks;

    // This run only.
    InState inState = InState::None;
    Tween inSeq;
    std::vector<Ref<RectTransform>> targets;
    std::vector<Function<void()>> inFinishActions;
    std::vector<Function<void()>> outStartActions;
};

}  // namespace Zelk

template <>
inline const Engine::EnumerationNames<Zelk::UIAnim::BehaviorType>
    Engine::enumerationNames<Zelk::UIAnim::BehaviorType>{{{"NONE", Zelk::UIAnim::BehaviorType::NONE},
                                                          {"IN", Zelk::UIAnim::BehaviorType::IN},
                                                          {"OUT", Zelk::UIAnim::BehaviorType::OUT},
                                                          {"BOTH", Zelk::UIAnim::BehaviorType::BOTH}}};
template <>
inline const Engine::EnumerationNames<Zelk::UIAnim::UIAnimType>
    Engine::enumerationNames<Zelk::UIAnim::UIAnimType>{
        {{"Current", Zelk::UIAnim::UIAnimType::Current},
         {"Children", Zelk::UIAnim::UIAnimType::Children},
         {"ChildrenRandom", Zelk::UIAnim::UIAnimType::ChildrenRandom}}};
