/*
 * Plays a transition as one coroutine that goes through waiting, covering, staying covered and
 * showing, and tells listeners of each step. The clock realTime belongs to the canvas and moves on
 * in NextStep once a frame, which also redraws the picture; the phases read it to work out their
 * progress from 0 to 1. Each start makes a new Run and stores it in `present`, and after a wait or
 * a push to listeners the older coroutine sees that it has been replaced and stops without
 * touching the canvas. A cancelled run that is still the present one goes through BreakOff
 * instead, so that listeners hear an ending.
 */
#include "zelk/app/transitions/TransitionCanvas.h"

#include "engine/ui/CanvasGroup.h"
#include "zelk/app/time/FramerateManager.h"
#include "zelk/app/time/TimeManager.h"
#include "zelk/app/transitions/TransitionScreenCopies.h"
#include "zelk/core/changes/TemporaryChange.h"
#include "zelk/core/numbers/RandExt.h"
#include "zelk/core/numbers/Xor128.h"
#include "zelk/debug/MemberMarks.h"
#include "zelk/scene_objects/GameObjectExt.h"

namespace Zelk {

const Type<TransitionCanvasParams> TransitionCanvasParams::type{
    "Zelk::TransitionCanvasParams",
    {{"transition", &TransitionCanvasParams::transition,
      MaterialOrShaderSearchPatternAttribute{"Transition"}},
     {"fadeinTransition", &TransitionCanvasParams::fadeinTransition,
      MaterialOrShaderSearchPatternAttribute{"Transition"}},
     {"effect", &TransitionCanvasParams::effect},
     {"fadeStartTime", &TransitionCanvasParams::fadeStartTime},
     {"fadeoutTime", &TransitionCanvasParams::fadeoutTime},
     {"fadeingTime", &TransitionCanvasParams::fadeingTime},
     {"fadeinTime", &TransitionCanvasParams::fadeinTime},
     {"startPoint", &TransitionCanvasParams::startPoint},
     {"audioSource", &TransitionCanvasParams::audioSource},
     {"skippable", &TransitionCanvasParams::skippable}}};
const Type<TransitionCanvas> TransitionCanvas::type{"Zelk::TransitionCanvas",
                                                    Component::type,
                                                    {{"param", &TransitionCanvas::param},
                                                     {"useCanvas", &TransitionCanvas::useCanvas},
                                                     {"captureMaxRate", &TransitionCanvas::captureMaxRate},
                                                     {"TestRun", &TransitionCanvas::Begin, CallButton{}}}};

// New Streams drop all earlier subscriptions, so subscribe after this. lastHook goes on counting,
// so that an id from before can't remove a hook added later. `param` keeps its values.
void TransitionCanvas::ClearParams() {
    overrideStartPoint.reset();
    streams = std::make_unique<Streams>();
    hooks = {};
    IsSceneChange = false;
    letsTouchesThrough = false;
}

// Ids come from one counter for all three lists, so at most one of these erases finds something,
// and an unknown id does nothing.
void TransitionCanvas::RemoveHook(HookId hook) {
    hooks.fadein.erase(hook);
    hooks.fadeinAfter.erase(hook);
    hooks.startFadeout.erase(hook);
}

void TransitionCanvas::LetTouchesThrough() {
    letsTouchesThrough = true;
    RequireComponent<CanvasGroup>(this)->SetBlocksRaycasts(false);
}

void TransitionCanvas::Begin() {
    Finish();
    autoFinish = true;
    GetSceneObject()->SetActive(true);
    // Registered once and kept for later runs.
    if (!framerateHandle)
        framerateHandle = FramerateManager::Instance()->RegisterUpper(30, true)->BindTo(GetSceneObject());
    targetImage = RequireComponent<RawImage>(this);
    targetImage->SetEnabled(useCanvas);
    targetImage->SetMaterial(nullptr);
    // Nothing is to be seen until UpdateMaterial sets the picture and makes the colour white.
    targetImage->SetColor(Color::White().WithAlpha(0));
    // Stays the same for the whole run, while SetShaderValue adds two fresh numbers at each
    // drawing.
    randomValue = {RandExt::NextFloat(Xor128::Instance()), RandExt::NextFloat(Xor128::Instance())};
    realTime = 0;
    isPaused = isPunctual = false;
    Start(Phase::Idle);
}

// Replacing `present` is what silences the run before. The clock is left alone, so that a time
// given to SetTime holds; prevRealTime becomes -1 so that the next step draws even if the clock
// hasn't moved.
void TransitionCanvas::Start(Phase skipTo) {
    StopSound();
    present = std::make_shared<Run>();
    present->skipTo = skipTo;
    current = Phase::Idle;
    prevRealTime = -1;
    StartTaskEndingWith(present->cancelling.Token(),
                        [self = Ref<TransitionCanvas>(this), run = present] { return self->Play(run); });
}

void TransitionCanvas::Finish() {
    Cancel();
    GetSceneObject()->SetActive(false);
}

void TransitionCanvas::Cancel() {
    if (present) present->cancelling.Cancel();
}

// `present` is emptied before cancelling, so the run finds itself replaced and skips BreakOff,
// which would use a canvas that is going away. The two captured pictures outlive single runs and
// are released only here.
void TransitionCanvas::OnDestroy() {
    if (std::shared_ptr<Run> run = std::exchange(present, nullptr)) run->cancelling.Cancel();
    ReleaseTargets();
    captured.Release();
    capturedDepth.Release();
}

// Set forward, the clock restarts nothing: the loops of the present run read realTime and run out
// by themselves.
void TransitionCanvas::SetTime(float time) {
    realTime = time;
    if (Phase phase = PhaseAt(time); phase < current) Start(phase);
}

// Takes the length of each phase off in turn. With lengths 1, 2, 0.5 and 1, time 3.2 becomes 2.2,
// then 0.2, then -0.3, which is Covered. A border belongs to the later phase, and a phase of
// length 0 is never the answer.
TransitionCanvas::Phase TransitionCanvas::PhaseAt(float time) const {
    if ((time -= param.fadeStartTime) < 0) return Phase::PreFadeout;
    if ((time -= param.fadeoutTime) < 0) return Phase::Fadeout;
    if ((time -= param.fadeingTime) < 0) return Phase::Covered;
    return time < param.fadeinTime ? Phase::Fadein : Phase::Finished;
}

// Normally a phase starts now, however late the one before ended. When punctual, the start is the
// sum of the lengths before it: with 1, 2 and 0.5, Covered starts at 3 and Fadein at 3.5.
float TransitionCanvas::StartOf(Phase phase) const {
    if (!isPunctual) return realTime;
    float start = param.fadeStartTime;
    if (phase > Phase::Fadeout) start += param.fadeoutTime;
    if (phase > Phase::Covered) start += param.fadeingTime;
    return start;
}

void TransitionCanvas::ThrowIfOver(const std::shared_ptr<Run>& run) const {
    if (present != run) throw OperationCancelled();
    run->cancelling.Token().ThrowIfCancelled();
}

Task<> TransitionCanvas::Play(std::shared_ptr<Run> run) {
    std::exception_ptr error;
    try {
        // A restart from SetTime tells nothing until a frame later, and nothing at all if it is
        // replaced by then.
        if (run->skipTo > Phase::Idle) co_await WaitFrames(1);
        ThrowIfOver(run);
        co_await PlayPreFadeout(run);
        co_await PlayFadeout(run);
        co_await PlayCovered(run);
        co_await PlayFadein(run);
    } catch (...) {
        error = std::current_exception();
    }
    // Another run owns the canvas now, so neither its state nor its visibility may be changed
    // here.
    if (present != run) co_return;
    if (error) Log::Guard("A transition that ends early", [&] { BreakOff(); });
    // Asked again, because a listener called by BreakOff may have begun a new run.
    if (present != run) co_return;
    present = nullptr;
    current = Phase::Idle;
    if (autoFinish) GetSceneObject()->SetActive(false);
    if (error) std::rethrow_exception(error);
}

// The run is held during the push, so comparing the pointers afterwards is reliable. A mere Cancel
// by a listener doesn't throw here; the next ThrowIfOver notices it.
template <class T, class... Value>
void TransitionCanvas::Tell(Subject<T>& stream, Value... value) {
    std::shared_ptr<Run> run = present;
    stream.Push(value...);
    if (present != run) throw OperationCancelled();
}

// Until the screen is covered, the old picture comes back and cancelFadeout is told. Later there
// is no way back, so the missing start and end of the fade-in are told at once.
void TransitionCanvas::BreakOff() {
    if (current <= Phase::Fadeout) {
        if (current == Phase::PreFadeout) Tell(streams->endPreFadeout);
        endedFadeout = true;
        Destroy(listener);
        StopSound();
        ReleaseTargets();
        Tell(streams->cancelFadeout);
    } else {
        if (current == Phase::Covered) StartFadein();
        if (!endedFadein) EndFadein();
    }
}

Task<> TransitionCanvas::NextStep(std::shared_ptr<Run> run, bool updatesMaterial) {
    bool isHurried = touched && param.skippable == TransitionCanvasParams::Skippable::Touch;
    if (!isPaused) realTime += TimeManager::SmoothUnscaledDeltaTimef() * (isHurried ? 10 : 1);
    // While the clock stands still, the last picture stays and costs nothing.
    if (updatesMaterial && realTime != prevRealTime) {
        UpdateMaterial();
        prevRealTime = realTime;
    }
    co_await WaitFrames(1);
    ThrowIfOver(run);
}

Task<> TransitionCanvas::WaitFor(std::shared_ptr<Run> run, HookList<bool> Hooks::* list) {
    HookList<bool> waiting = hooks.*list;
    while (!waiting.empty()) {
        // Works on a copy, so hooks may add or remove others while they are asked. One that has
        // answered true isn't asked again, a removed one is dropped, and one added meanwhile isn't
        // waited for here.
        std::erase_if(waiting,
                      [&](const auto& hook) { return !(hooks.*list).contains(hook.first) || hook.second(); });
        co_await NextStep(run);
    }
}

Task<> TransitionCanvas::PlayPreFadeout(std::shared_ptr<Run> run) {
    current = Phase::PreFadeout;
    fadeout = fadeing = fadein = 0;
    startedFadeout = endedFadeout = startedFadein = endedFadein = isSecondHalf = touched = false;
    Tell(streams->startPreFadeout);
    confirmedStartPoint = overrideStartPoint.value_or(param.startPoint);
    // Fixes the place of the touch now, so that the centre doesn't follow the finger.
    if (confirmedStartPoint.kind == AttentionPoint::Kind::Touching)
        confirmedStartPoint = AttentionPoint::FromScreen(confirmedStartPoint.ToScreen());
    if (!run->IsSkipped(Phase::PreFadeout)) {
        while (realTime < param.fadeStartTime) {
            Tell(streams->preFadeoutProgress, std::max(realTime / param.fadeStartTime, 0.f));
            co_await NextStep(run, false);
        }
        Tell(streams->preFadeoutProgress, 1);
        co_await NextStep(run, false);
    }
    Tell(streams->endPreFadeout);
}

Task<> TransitionCanvas::CopyScreen(std::shared_ptr<Run> run, std::vector<Ref<Material>> users) {
    auto isWanted = [&](PropertyId property) {
        return std::ranges::any_of(
            users, [&](const Ref<Material>& each) { return each && each->HasProperty(property); });
    };
    bool wantsColour = isWanted("_MainTex") || isWanted("_OldStays"), wantsDepth = isWanted("_DepthTex");
    if (sourceTexture || !(wantsColour || wantsDepth)) co_return;
    TemporaryChange capturing{false, [](bool value) { IsCapturing = value; }};
    if (IsSceneChange) {
        // Busy marks hide meanwhile.
        IsCapturing = true;
        // Gives the marks a frame to see the flag before the picture is taken.
        co_await WaitFrames(1);
    }
    if (wantsColour)
        co_await TransitionScreenCopyRenderTextureHolder::Instance()->CaptureAsync(captureMaxRate);
    if (wantsDepth) TransitionScreenCopyDepthRenderTextureHolder::Instance()->Capture();
    ThrowIfOver(run);
}

Task<> TransitionCanvas::PlayFadeout(std::shared_ptr<Run> run) {
    current = Phase::Fadeout;
    bool isSkipped = run->IsSkipped(Phase::Fadeout);
    if (!isSkipped) {
        std::vector<Ref<Material>> users{param.transition.GetMaterial()};
        if (!param.fadeinTransition.IsEmpty()) users.push_back(param.fadeinTransition.GetMaterial());
        if (!param.effect.IsEmpty()) users.push_back(param.effect.GetMaterial());
        co_await CopyScreen(run, std::move(users));
    }
    if (param.audioSource) {
        sound = param.audioSource;
        beginVolume = sound->Volume();
        sound->Play();
        listener = RequireComponent<AudioListener>(this);
    }
    // Counter 0 makes UpdateMaterial choose area and rate again and take over the new copy. This
    // first picture is up before the hooks below run, however long they take.
    updateCounter = 0;
    UpdateMaterial();
    // Goes through a copy, since a hook may change the list; the check leaves out those removed
    // meanwhile.
    for (const auto& [id, hook] : HookList<Task<>>(hooks.startFadeout)) {
        if (hooks.startFadeout.contains(id)) co_await hook();
        ThrowIfOver(run);
    }
    startedFadeout = true;
    Tell(streams->startFadeout);
    if (!isSkipped) {
        // The start is taken after the hooks, so unless the run is punctual their waiting doesn't
        // shorten the fade.
        for (float start = StartOf(Phase::Fadeout); realTime < start + param.fadeoutTime;) {
            // The clock can be set back to before the start without leaving the phase, hence the
            // floor at 0.
            fadeout = std::max((realTime - start) / param.fadeoutTime, 0.f);
            Tell(streams->fadeoutProgress, fadeout);
            co_await NextStep(run);
        }
        fadeout = 1;
        Tell(streams->fadeoutProgress, 1);
        co_await NextStep(run);
    }
    fadeout = 1;
    endedFadeout = true;
    // Set before listeners are told: if one of them throws, BreakOff goes on to the new picture,
    // not back to the old one.
    current = Phase::Covered;
    Tell(streams->endFadeout);
}

Task<> TransitionCanvas::PlayCovered(std::shared_ptr<Run> run) {
    if (!run->IsSkipped(Phase::Covered)) {
        // Taken before the wait, so fadeingTime is a minimum that includes it: with 0.5 seconds
        // and hooks that need 2, nothing is added.
        float start = StartOf(Phase::Covered);
        co_await WaitFor(run, &Hooks::fadein);
        while (realTime < start + param.fadeingTime) {
            fadeing = std::max((realTime - start) / param.fadeingTime, 0.f);
            co_await NextStep(run);
        }
        co_await NextStep(run);
    }
    fadeing = 1;
}

void TransitionCanvas::StartFadein() {
    current = Phase::Fadein;
    Destroy(listener);
    startedFadein = true;
    Tell(streams->startFadein);
}

Task<> TransitionCanvas::PlayFadein(std::shared_ptr<Run> run) {
    StartFadein();
    co_await NextStep(run);
    co_await WaitFor(run, &Hooks::fadeinAfter);
    if (param.fadeinTime > 0) {
        if (!param.fadeinTransition.IsEmpty()) {
            std::vector<Ref<Material>> users{param.fadeinTransition.GetMaterial()};
            co_await CopyScreen(run, std::move(users));
            // It begins with what covers the screen now.
            isSecondHalf = true;
            // Makes UpdateMaterial take over the new copy instead of the one from the fade-out.
            updateCounter = 0;
        }
        LetTouchesThrough();
        for (float start = StartOf(Phase::Fadein); realTime < start + param.fadeinTime;) {
            fadein = std::max((realTime - start) / param.fadeinTime, 0.f);
            // Stays loud for long and drops late: at 0.5 the factor is still 0.9375, at 0.9 about
            // 0.34.
            if (sound) sound->SetVolume((1 - std::pow(fadein, 4.f)) * beginVolume);
            Tell(streams->fadeinProgress, fadein);
            co_await NextStep(run);
        }
        fadein = 1;
        Tell(streams->fadeinProgress, 1);
        co_await NextStep(run);
    }
    EndFadein();
}

// Taking `sound` out first makes further calls do nothing, so the volume is put back just once.
void TransitionCanvas::StopSound() {
    Ref<AudioSource> ended = std::exchange(sound, nullptr);
    if (!ended) return;
    ended->Stop();
    ended->SetVolume(beginVolume);
}

// The image lets go of its texture before the targets are released. endedFadein is set before the
// telling, so that a listener that throws doesn't make BreakOff end the fade-in a second time.
void TransitionCanvas::EndFadein() {
    StopSound();
    fadein = 1;
    endedFadein = true;
    current = Phase::Finished;
    targetImage->SetTexture(nullptr);
    targetImage->SetMaterial(nullptr);
    targetImage->SetColor(Color::Black().WithAlpha(0));
    ReleaseTargets();
    Tell(streams->endFadein);
}

}  // namespace Zelk
