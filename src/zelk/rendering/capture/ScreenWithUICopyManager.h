#pragma once

#include "zelk/app/time/FramerateTimingWatch.h"
#include "zelk/core/tokens/ControlTokenTable.h"
#include "zelk/rendering/capture/ScreenWithUIRequests.h"
#include "zelk/rendering/targets/RenderTarget.h"

namespace Zelk {

/// Copies the finished frame from texture to texture. Copies have their top row first. Once there is one,
/// shaders read it as `_Zelk_ScreenTexWithUI`, and `ZELK_SCREEN_TEXTURE_WITH_UI` is on.
class ScreenWithUICopyManager final : public ScreenWithUIRequests {
public:
    static const Type<ScreenWithUICopyManager> type;
    static const Ref<ScreenWithUICopyManager>& Instance();
    ScreenWithUICopyManager();

    /// At least so many copies a second. Less than 0 means one of every frame, unless another request says
    /// how many. Any change of such a request begins the count of copies anew.
    std::shared_ptr<ControlToken<int>> Register(int fps, bool enable = false);

    const RenderTarget& GetRenderTarget() const { return renderTargetCopy; }
    /// The copy can be seen by shaders.
    bool IsRendered() const { return rendered; }

private:
    void OnEnd() override;
    Ref<Texture> Take() override;
    bool IsTiming() override;
    void SetRendered(bool value);

    ControlTokenTable<int> enableRecordingCopy{[](int fps) { return fps; }};
    FramerateTimingWatch recordingCopyTiming{30};
    RenderTarget renderTargetCopy{"ScreenCopyWithUIManager"};
    bool rendered = false;
};

}  // namespace Zelk
