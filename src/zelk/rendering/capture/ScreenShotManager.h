#pragma once

#include "engine/base/Task.h"
#include "engine/graphics/Texture2D.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// What is left out of a picture of the screen.
enum class ScreenShotUI {
    None,
    /// All that is marked with WithoutScreenshot. Inverted marks bring in what is only for pictures.
    Recommended,
    /// The whole UI.
    All
};

/// Takes pictures of the screen, one after the other. What is hidden for a picture comes back in any case,
/// also after an error.
///
///     Ref<Texture2D> picture = co_await ScreenShotManager::Instance()->StartScreenShot();
class ScreenShotManager final : public Object {
public:
    static const Type<ScreenShotManager> type;
    static const Ref<ScreenShotManager>& Instance();

    /// This frame as the player sees it, without the device's borders. Touches and game time stand still
    /// meanwhile.
    Task<Ref<Texture2D>> StartScreenShot(CancellationToken token = {},
                                         ScreenShotUI ui = ScreenShotUI::Recommended);
    /// 15 frames in one, so that lights draw lines. Begins half a second after the call.
    Task<Ref<Texture2D>> StartScreenShotSlowShutter(CancellationToken token = {},
                                                    ScreenShotUI ui = ScreenShotUI::Recommended);

private:
    Task<> WaitForTurn(CancellationToken token);

    bool isTaking = false;
};

}  // namespace Zelk
