/*
 * Moves a piece of UI, or its active children, in when it is enabled and out when asked.
 * OnEnable() starts Begin(), which waits, prepares the targets and hands over to ComeIn(); inState
 * tells how far this has got, and changing it during a wait stops Begin(). Leave() adds the way
 * out to its caller's sequence, and EndOut() then finishes the same targets. Both ways share
 * targets, which CollectTargets() fills anew for each.
 */
#include "zelk/ui/animations/UIAnim.h"

#include "engine/base/Time.h"
#include "engine/scene/RectTransform.h"
#include "zelk/app/time/FramerateManager.h"
#include "zelk/core/numbers/RandExt.h"
#include "zelk/core/numbers/Xor128.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/ui/animations/TweenUtil2.h"
#include "zelk/ui/animations/UIAnimUtil.h"

namespace Zelk {

// The key "type" belongs to the field pieces. Scenes are read by these keys, so they cannot be
// renamed as freely as the fields.
const Type<UIAnim> UIAnim::type{"Zelk::UIAnim",
                                UiComponent::type,
                                {{"behaviorType", &UIAnim::behaviorType},
                                 {"uianimType", &UIAnim::uianimType},
                                 {"ease", &UIAnim::ease},
                                 {"type", &UIAnim::pieces},
                                 {"childrenDelay", &UIAnim::childrenDelay},
                                 {"childrenDelayOut", &UIAnim::childrenDelayOut},
                                 {"delay", &UIAnim::delay},
                                 {"delayOut", &UIAnim::delayOut},
                                 {"duration", &UIAnim::duration},
                                 {"durationOut", &UIAnim::durationOut},
                                 {"autoOut", &UIAnim::autoOut},
                                 {"inFinishCallbacks", &UIAnim::inFinishCallbacks},
                                 {"outStartCallbacks", &UIAnim::outStartCallbacks},
                                 {"GoIn", &UIAnim::GoIn},
                                 {"GoOut", &UIAnim::GoOut}}};

void UIAnim::Activate(bool active, bool instant) { UIAnimUtil::UIAnim(this, active, instant); }

void UIAnim::AddInFinishCallback(Function<void()> action) {
    // Copied, not moved, as action may still be called below, when the way in is already over.
    inFinishActions.push_back(action);
    if (inState == InState::Finished) action();
}
void UIAnim::AddOutStartCallback(Function<void()> action) { outStartActions.push_back(std::move(action)); }

void UIAnim::CollectTargets() {
    targets.clear();
    if (pieces == UIAnimType::Current) {
        targets.push_back(&GetRect());
        return;
    }
    for (Transform* child : GetTransform()->Children())
        if (auto* rect = dynamic_cast<RectTransform*>(child); rect && rect->GetSceneObject()->IsActive())
            targets.push_back(rect);
}

TweenSequence UIAnim::CreateSequence() {
    TweenSequence sequence;
    sequence.SetUnscaled();
    if (const Ref<FramerateManager>& manager = FramerateManager::Instance()) {
        auto request = manager->RegisterUpper(true);
        // The lambda holds the request, which so lasts until the sequence is killed.
        sequence.OnKill([request] { request->Dispose(); });
    }
    return sequence;
}

float UIAnim::DelayOf(int index, bool isIn) const {
    // A negative childrenDelayOut, like a negative delayOut below, stands for the value of the way
    // in.
    float step = isIn || childrenDelayOut < 0 ? childrenDelay : childrenDelayOut;
    // Nothing moves while the program is still busy with itself.
    float start = isIn ? Clamp01(1 - float(Time::RealSinceStart())) : 0;
    if (pieces == UIAnimType::ChildrenRandom)
        return start + RandExt::Range(Xor128::Instance(), step * float(GetTransform()->ChildCount()));
    // With a delay of 0.2 and a step of 0.1, the third target (index 2) starts at 0.4. If the
    // program has run for just 0.25 seconds, the way in adds 0.75 to that.
    return start + (isIn || delayOut < 0 ? delay : delayOut) + float(index) * step;
}

// The way in.

void UIAnim::OnEnable() {
    inState = InState::Waiting;
    StartTaskEndingWith(this, [this] { return Begin(); });
}

Task<> UIAnim::Begin() {
    // The code that has shown the object may still be arranging it.
    co_await WaitAfterLateUpdate();
    // FinishIn() may have set None during the wait, and then nothing is to come in. The check
    // after the next wait does the same for Hidden.
    if (inState != InState::Waiting) co_return;
    inState = InState::Hidden;
    if (IsIn()) {
        CollectTargets();
        for (const Ref<RectTransform>& target : targets) uianimType->PreIn(target);
    }
    // The first frame of something large takes long.
    co_await WaitFrames(1);
    if (inState == InState::Hidden) ComeIn();
}

void UIAnim::ComeIn() {
    TweenSequence sequence = CreateSequence();
    sequence.EndWith(this);
    inState = InState::Moving;
    if (IsIn()) {
        std::erase(targets, nullptr);  // What has gone meanwhile.
        auto finish = [this] {
            // Inserted once for each target, but the first call sets Finished and so turns the
            // others away.
            if (inState != InState::Moving) return;
            inState = InState::Finished;
            inFinishCallbacks.Run();
            // Runs over a copy, as an action may add another and so move the vector. One added now
            // is called at once by AddInFinishCallback(), since inState is already Finished.
            for (const Function<void()>& action : std::vector(inFinishActions)) action();
        };
        for (int i = 0; i < int(targets.size()); i++) {
            float start = DelayOf(i, true);
            Tween motion = uianimType->In(targets[std::size_t(i)], duration, ease);
            if (motion.Exists()) sequence.Insert(start, motion);
            // Without a motion there is nothing to wait for: with a start of 0.2 and a duration of
            // 0.3 this comes at 0.2 instead of 0.5.
            sequence.InsertCallback(start + (motion.Exists() ? duration : 0), finish);
        }
    }
    if (autoOut > 0) {
        sequence.AppendInterval(autoOut);
        sequence.OnComplete([this] { UIAnimUtil::UIAnimOut(this); });
    }
    inSeq = sequence;
}

void UIAnim::FinishIn() {
    // Stops Begin() at its next check. Moving is left alone, as the callback in ComeIn() does
    // nothing in another state.
    if (inState == InState::Waiting || inState == InState::Hidden) inState = InState::None;
    inSeq.Complete();
}

void UIAnim::OnDisable() { FinishIn(); }

// The way out.

void UIAnim::Leave(TweenSequence& sequence, float start) {
    if (!IsOut() || !IsEnabled()) {
        // What has not begun to come still does: it may be called back.
        inSeq.Complete();
        return;
    }
    // Has to be read before FinishIn(), which changes inState.
    bool hasCome = inState == InState::Moving || inState == InState::Finished;
    FinishIn();
    CollectTargets();
    Ease outEase = behaviorType == BehaviorType::BOTH ? Mirrored(ease) : ease;
    for (int i = 0; i < int(targets.size()); i++) {
        const Ref<RectTransform>& target = targets[std::size_t(i)];
        if (!hasCome) {
            // What was never shown has no way out to play, so it is hidden at once.
            TweenUtil2::SetCanvasGroupAlpha(target, 0);
            continue;
        }
        Tween motion = uianimType->Out(target, durationOut < 0 ? duration : durationOut, outEase);
        if (motion.Exists()) sequence.Insert(start + DelayOf(i, false), motion);
    }
    // These run while the sequence is being set up, without waiting for start or the delays.
    outStartCallbacks.Run();
    for (const Function<void()>& action : std::vector(outStartActions)) action();
}

void UIAnim::EndOut() {
    if (!IsOut() || !IsEnabled()) return;
    // Uses the targets that Leave() collected, so it has to come after it, with no new
    // CollectTargets() in between.
    for (const Ref<RectTransform>& target : targets) uianimType->PostOut(target);
}

}  // namespace Zelk
