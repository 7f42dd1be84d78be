/*
 * Opens one shared template for a picture, a link or a recorded film. The set-up function given to
 * ShowFromResources picks the kind, by the method it calls on the dialog's root.
 */
#include "zelk/ui/dialogs/DialogLayer.h"

#include "zelk/rendering/capture/ScreenShotManager.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/ui/dialogs/IScreenShotDialog.h"

namespace Zelk {

Task<> DialogLayer::ShowScreenShotDialog() {
    // The picture has to be finished before the dialog is requested, or the dialog's own cover and
    // marks could appear in it.
    Ref<Texture2D> picture = co_await ScreenShotManager::Instance()->StartScreenShot();
    co_await ShowFromResources("ScreenShotDialog", [picture](const Ref<SceneObject>& dialog) {
        ExpectComponent<IScreenShotDialog>(dialog)->StartCaptureScreenShot(picture);
    });
}
Task<> DialogLayer::ShowYoutubeDialog(std::string url) {
    // The lambda keeps its own copy of the text, because the set-up runs after this function has
    // returned.
    return ShowFromResources("ScreenShotDialog", [url](const Ref<SceneObject>& dialog) {
        ExpectComponent<IScreenShotDialog>(dialog)->ShowYoutube(url);
    });
}
Task<> DialogLayer::ShowRecordedVideoDialog(std::string text) {
    return ShowFromResources("ScreenShotDialog", [text](const Ref<SceneObject>& dialog) {
        ExpectComponent<IScreenShotDialog>(dialog)->ShowRecordedVideo(text);
    });
}

}  // namespace Zelk
