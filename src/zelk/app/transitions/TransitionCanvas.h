#pragma once

#include <map>
#include <optional>
#include <vector>

#include "engine/audio/AudioListener.h"
#include "engine/base/Stream.h"
#include "engine/base/Task.h"
#include "engine/graphics/Material.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/events/Handlers.h"
#include "zelk/app/transitions/TransitionCanvasParams.h"
#include "zelk/core/tokens/ControlToken.h"
#include "zelk/rendering/targets/RenderTarget.h"

namespace Zelk {

/// Plays one transition of the screen: waits a moment, covers the old picture, stays covered until what comes
/// next is ready, and shows that. Its streams tell all of it. SceneTransitionManager has a stock of these.
///
///     const Ref<TransitionCanvas>& canvas = manager->ReadyTransitionCanvas(params);
///     canvas->OnEndFadeout().Subscribe(this, [this] { Rebuild(); });
///     canvas->OnFadinPred([this] { return IsRebuilt(); });
///     canvas->Begin();
///
/// A later Begin, Finish or Cancel ends a run; nothing of the old run is heard after that, but for what its
/// end itself tells.
class TransitionCanvas final : public Component, public PressHandler {
public:
    static const Type<TransitionCanvas> type;
    enum class Phase { Idle = -1, PreFadeout, Fadeout, Covered, Fadein, Finished };
    enum class HookId : int {};

    /// Set while a picture is taken that shall not show busy marks.
    static inline bool IsCapturing = false;

    /// Ends what plays, and starts from the beginning.
    void Begin();
    /// Ends what plays and hides the canvas.
    void Finish();
    /// From the next frame on: back to the old picture while that is still being covered, straight to the new
    /// one later.
    void Cancel();
    /// The clock stands still.
    void Pause() { isPaused = true; }
    void Resume() { isPaused = false; }
    /// Whether the canvas hides itself at the end. Begin sets it again.
    void SetAutoFinish(bool finishes) { autoFinish = finishes; }
    /// For a transition during which the player goes on: touches reach what lies below. Until ClearParams.
    void LetTouchesThrough();
    bool LetsTouchesThrough() const { return letsTouchesThrough; }
    void SetStartPoint(const AttentionPoint& point) { overrideStartPoint = point; }
    /// Forgets what was said for an earlier run. Its streams end.
    void ClearParams();

    /// For whoever sets the time in each frame: phases begin when the clock says so, not when the one before
    /// has got through, so that the picture always belongs to that time. Begin takes it back.
    void SetPunctual(bool punctual) { isPunctual = punctual; }

    /// For the next run.
    TransitionCanvasParams param;
    /// Shown instead of a copy of the screen.
    Ref<Texture> sourceTexture;
    /// The scenes change while the screen is covered.
    bool IsSceneChange = false;
    /// Shows the picture. Without it, only the streams and the values of shaders tell of the transition.
    bool useCanvas = true;
    /// The picture is made with at most so much of the width and height that the canvas has.
    float captureMaxRate = 1;

    /// Nothing plays, and nothing of the last run is left to be told.
    bool IsFree() const { return !present && !IsTransitionNow(); }

    bool IsTransitionNow() const { return GetSceneObject()->IsActiveInHierarchy(); }
    bool IsStartedFadeout() const { return startedFadeout; }
    bool IsEndedFadeout() const { return endedFadeout; }
    bool IsStartedFadein() const { return startedFadein; }
    bool IsEndedFadein() const { return endedFadein; }
    /// What is left of it, in seconds.
    float FadeinTime() const { return (1 - fadein) * param.fadeinTime; }

    /// The clock of the run, in seconds. Set back into an earlier phase, it starts that one anew.
    float Time() const { return realTime; }
    void SetTime(float time);
    /// Leads the fade-out by hand, from 0 to 1.
    void SetFadeoutRate(float rate) { SetTime(param.fadeStartTime + param.fadeoutTime * rate); }
    float Length() const {
        return param.fadeStartTime + param.fadeoutTime + param.fadeingTime + param.fadeinTime;
    }
    /// What the picture is shown with; null while nothing plays.
    Ref<Material> GetMaterial() const { return targetImage ? targetImage->GetMaterial() : nullptr; }

    // In the order in which they come. Progress goes from 0 to 1.
    Observable<> OnStartPreFadeout() const { return streams->startPreFadeout; }
    Observable<float> OnPreFadeoutProgress() const { return streams->preFadeoutProgress; }
    Observable<> OnEndPreFadeout() const { return streams->endPreFadeout; }
    Observable<> OnStartFadeout() const { return streams->startFadeout; }
    Observable<float> OnFadeoutProgress() const { return streams->fadeoutProgress; }
    Observable<> OnEndFadeout() const { return streams->endFadeout; }
    /// In place of the end of the fade-out and all that follows.
    Observable<> OnCancelFadeout() const { return streams->cancelFadeout; }
    Observable<> OnStartFadein() const { return streams->startFadein; }
    Observable<float> OnFadeinProgress() const { return streams->fadeinProgress; }
    Observable<> OnEndFadein() const { return streams->endFadein; }

    /// The screen stays covered until each of these has answered true once.
    HookId OnFadinPred(Function<bool()> isReady) { return Add(hooks.fadein, std::move(isReady)); }
    /// The same, asked when the new picture has begun to live, but is still covered.
    HookId OnFadinAfterPred(Function<bool()> isReady) { return Add(hooks.fadeinAfter, std::move(isReady)); }
    /// The fade-out waits for these, one after the other.
    HookId OnStartFadeoutAsync(Function<Task<>()> hook) { return Add(hooks.startFadeout, std::move(hook)); }
    /// Takes one of them back. Nothing waits for it any more.
    void RemoveHook(HookId hook);

private:
    struct Streams {
        Subject<> startPreFadeout, endPreFadeout, startFadeout, endFadeout, cancelFadeout, startFadein,
            endFadein;
        Subject<float> preFadeoutProgress, fadeoutProgress, fadeinProgress;
    };
    template <class Result>
    using HookList = std::map<HookId, Function<Result()>>;  // In the order in which they came.
    struct Hooks {
        HookList<bool> fadein, fadeinAfter;
        HookList<Task<>> startFadeout;
    };
    /// From one Begin to the end. Only the present one may change the canvas.
    struct Run {
        CancellationSource cancelling;
        /// Phases up to this one only tell that they begin and end.
        Phase skipTo = Phase::Idle;
        bool IsSkipped(Phase phase) const { return skipTo >= phase; }
    };
    /// What the transition is drawn on, in pixels of the screen.
    struct Area {
        Vector2 min, max;
        Vector2 Size() const { return max - min; }
    };
    /// Of the pictures that it is made with.
    Vector2 WorkingSize() const { return area.Size() * rate; }

    void OnPointerDown(PointerEvent&) override { touched = true; }
    void OnPointerUp(PointerEvent&) override {}
    void OnDestroy() override;

    void Start(Phase skipTo);
    Task<> Play(std::shared_ptr<Run> run);
    Task<> PlayPreFadeout(std::shared_ptr<Run> run);
    Task<> PlayFadeout(std::shared_ptr<Run> run);
    Task<> PlayCovered(std::shared_ptr<Run> run);
    Task<> PlayFadein(std::shared_ptr<Run> run);
    void StartFadein();
    void EndFadein();
    void StopSound();
    /// Throws when a listener has begun another run, of which the present one may tell nothing.
    template <class T, class... Value>
    void Tell(Subject<T>& stream, Value... value);
    /// What a run says and does when it ends before its time.
    void BreakOff();
    Task<> NextStep(std::shared_ptr<Run> run, bool updatesMaterial = true);
    template <class Result>
    HookId Add(HookList<Result>& list, Function<Result()> hook) {
        lastHook = HookId(int(lastHook) + 1);
        list.emplace(lastHook, std::move(hook));
        return lastHook;
    }
    Task<> WaitFor(std::shared_ptr<Run> run, HookList<bool> Hooks::* list);
    Task<> CopyScreen(std::shared_ptr<Run> run, std::vector<Ref<Material>> users);
    void ThrowIfOver(const std::shared_ptr<Run>& run) const;
    Phase PhaseAt(float time) const;
    /// Where the phase that begins now has its start on the clock.
    float StartOf(Phase phase) const;

    // TransitionCanvas.Drawing.cpp
    void UpdateMaterial();
    void ChooseArea();
    /// Slow devices draw transitions less finely.
    void ChooseRate(const Material& transition);
    void SetShaderValue(CommandBuffer& commands) const;
    TargetId DrawStage(CommandBuffer& commands, const Ref<Material>& material, const TargetId& source,
                       RenderTarget (&targets)[2]) const;
    /// Behind what the transition has drawn, and as finely as it was.
    void ShowOldPicture(const Material& transition, const Ref<Material>& effect) const;
    void ReleaseTargets();

    std::unique_ptr<Streams> streams = std::make_unique<Streams>();
    Hooks hooks;
    HookId lastHook{};
    std::shared_ptr<Run> present;
    std::optional<AttentionPoint> overrideStartPoint;
    AttentionPoint confirmedStartPoint;

    Phase current = Phase::Idle;
    float realTime = 0;
    float prevRealTime = -1;
    bool isPaused = false;
    bool isPunctual = false;
    bool autoFinish = true;
    bool touched = false;
    bool letsTouchesThrough = false;
    float fadeout = 0, fadeing = 0, fadein = 0;
    bool startedFadeout = false, endedFadeout = false, startedFadein = false, endedFadein = false;
    bool isSecondHalf = false;  // Drawn by `fadeinTransition`, if there is one.

    std::shared_ptr<ControlToken<float>> framerateHandle;
    Ref<AudioListener> listener;
    Ref<AudioSource> sound;  // Of the present run. Null when it is over.
    float beginVolume = 1;   // Of that.

    Ref<RawImage> targetImage;
    Vector2 randomValue;
    int updateCounter = 0;
    Area area;
    float rate = 1;
    RenderTarget captured{"Captured"};
    RenderTarget capturedDepth{"CapturedDepth_cc"};
    RenderTarget transitionTargets[2]{RenderTarget{"Transition1"}, RenderTarget{"Transition2"}};
    RenderTarget changerTargets[2]{RenderTarget{"Changer1"}, RenderTarget{"Changer2"}};
};

}  // namespace Zelk
