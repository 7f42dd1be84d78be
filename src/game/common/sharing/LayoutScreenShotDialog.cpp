/*
 * Takes a screenshot while game time stands still, writes it to a temporary PNG, offers that to
 * the device for sharing and reports the outcome in a dialog. TakePicture keeps the stopped time
 * and the captured texture until its scope ends, and awaits Show within it. Show works on the
 * borrowed texture and copies the pixels for the dialog.
 */
#include "game/common/sharing/LayoutScreenShotDialog.h"

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/graphics/Texture2D.h"
#include "game/common/MirokAudioManager.h"
#include "game/common/dialogs/MirokDialogManager.h"
#include "zelk/app/program/AchievementsManager.h"
#include "zelk/app/program/ApplicationPath.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/app/time/TimeScaleManager.h"
#include "zelk/core/changes/TemporaryChange.h"
#include "zelk/core/objects/ObjectDestroyer.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/rendering/capture/ScreenShotManager.h"
#include "zelk/rendering/targets/RenderTextureUtil.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Engine;
using namespace Zelk;

Task<> LayoutScreenShotDialog::TakePicture(Function<void(bool isHidden)> hideKeys) {
    // The keys are still there for a moment.
    static bool isTaking = false;
    if (isTaking) co_return;
    // Resets the flag when the scope ends, also after an exception; if it stayed true, each later
    // call would return at once.
    TemporaryChange turn(false, [](bool value) { isTaking = value; });
    isTaking = true;
    MirokAudioManager::Instance()->Play("s_shutter");

    constexpr double aboveAll = 2147483747;
    ObjectDestroyer atEnd;
    atEnd.AddDispose(TimeScaleManager::Instance()->Register({.timeScale = 0, .priority = aboveAll}, true));
    Ref<Texture2D> picture = atEnd.AddDestroy(co_await ScreenShotManager::Instance()->StartScreenShot());
    SceneTransitionManager::Instance()->Execute("Shutter");
    // Time has a scale of 0 here, so a wait in scaled time would not end.
    co_await WaitSecUnscaled(0.8f);
    // Added before the keys are hidden, so that they come back even if Show throws.
    atEnd.AddPostProcess([hideKeys] { hideKeys(false); });
    hideKeys(true);
    co_await Show(picture);
    AchievementsManager::Instance()->IncStats("TakePictureCount");
}

Task<> LayoutScreenShotDialog::Show(Ref<Texture2D> picture) {
    std::string path = ApplicationPath::internalTemporaryCachePath() + "/sharedimage.png";
    bool isThere = false;
    Log::Guard("Keeping a photo", [&] {
        RenderTextureUtil::SavePNG(picture, path);
        isThere = Device::Current().ShareFile(path, TextUtil::Localized("text/ShareMessage"));
    });
    // On a phone, another program may still want to read it.
    if (!isThere || !Device::Current().IsHandheld())
        Log::Guard("Tidying up after a photo", [&] { Files::Delete(path); });
    Log::Information(std::string("Share result: ") + (isThere ? "Shared" : "Failed") +
                     ", selected app: none");
    // The dialog outlives the caller's picture.
    Ref<Texture2D> photo = isThere ? New<Texture2D>(picture->Pixels()) : nullptr;
    // Not awaited, so that TakePicture can end and bring back time and keys while the dialog is
    // still open.
    AsyncForget([photo] {
        return photo ? MirokDialogManager::ShowPhotoDialog(photo,
                                                           TextUtil::Localized("text/しゃしんをとりました"))
                     : MirokDialogManager::ShowMessageDialog(
                           TextUtil::Localized("text/しゃしんをしまえませんでした"));
    });
    co_return;
}
