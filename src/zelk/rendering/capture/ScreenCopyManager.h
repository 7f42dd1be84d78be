#pragma once

#include "engine/base/Task.h"
#include "engine/scene/Component.h"
#include "zelk/app/time/FramerateTimingWatch.h"
#include "zelk/core/changes/ChangeCounter.h"
#include "zelk/core/tokens/ControlTokenTable.h"
#include "zelk/rendering/passes/IPass.h"
#include "zelk/rendering/targets/RenderTarget.h"

namespace Zelk {

/// A picture that has just been taken, and the commands that took it. The commands run after all callbacks
/// have returned, so a callback can add draws that use the picture.
struct ScreenCopy {
    RenderTarget* target = nullptr;
    CommandBuffer* commands = nullptr;
};

/// Copies the scene, as the main camera shows it, without the UI. What lies behind dialogs, in transitions
/// and in effects is made of the copy, whose level 1 is soft and level 2 strongly blurred. Shaders read it as
/// `_Zelk_ScreenTex` while `ZELK_SCREEN_TEXTURE` and `ZELK_SCREEN_BLURED_TEXTURE` are on; otherwise it is
/// white.
///
///     ScreenCopyManager::Instance()->Register(20, true)->BindTo(this);
///
/// Nothing is copied while no registration is enabled; single requests wait until then.
class ScreenCopyManager final : public Component, public IPass {
public:
    static const Type<ScreenCopyManager> type;
    static const Ref<ScreenCopyManager>& Instance();

    /// At least so many copies a second. Less than 0 means one in every frame.
    std::shared_ptr<ControlToken<float>> Register(int fps, bool enable = false);
    /// While one of these is enabled, shaders that read between two levels get a mixture of them.
    std::shared_ptr<ControlToken<>> RegisterTrilinear() { return enableTrilinerCopy.Register(); }

    /// Calls the function once, with the next copy. Dropping the subscription withdraws the request.
    Subscription RequestRender(Function<void(const ScreenCopy&)> callback);
    /// The next copy. The task goes on while draws can still be added to the copy's commands.
    Task<ScreenCopy> WaitRenderAsync();

    const RenderTarget& GetRenderTarget() const { return renderTargetCopy; }
    /// Gives its memory back until the next copy.
    void DestroyTex();
    /// The size of the game's picture, rounded to multiples of 4.
    static Size2D TargetSize();
    /// The copy can be seen by shaders.
    bool IsRendered() const { return rendered; }
    /// Counts the copies for registrations, not those for single requests.
    StructChangeCounter GetRenderedChangedCounter() const { return renderedChanged; }

    void GetPasses(std::vector<RenderPassBase*>& passes) override;

    // Materials that copy pictures with the top row first, such as copies of the frame buffer. The second one
    // takes only the part between the corners `_BlitRect`.
    static Ref<Material> CopyRGBFlipV();
    static Ref<Material> CopyRGBFlipVRect();

private:
    class CopyScreenPass final : public RenderPassBase {
    public:
        explicit CopyScreenPass(ScreenCopyManager& parent) : RenderPassBase(PassEvent(502)), parent(parent) {}
        void Execute(PassContext& context) override;

    private:
        ScreenCopyManager& parent;
    };

    void OnCreate() override;
    void OnUpdate() override;
    void OnDestroy() override;
    /// Whether this frame is to be copied.
    bool IsTiming();
    void SetRendered(bool value);

    ControlTokenTable<float> enableRecordingCopy{[](float fps) { return fps; }};
    ControlTokenTable<> enableTrilinerCopy;
    Subject<ScreenCopy> requests;

    CopyScreenPass copyScreenPass{*this};
    RenderTarget renderTargetCopy{"RecordingCopy"};
    FramerateTimingWatch recordingCopyTiming{30};
    StructChangeCounter renderedChanged;
    bool rendered = false;
};

}  // namespace Zelk
