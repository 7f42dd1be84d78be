/*
 * Queues short notices and shows them one at a time. ShowTopText() only appends to topTextList; a
 * single ShowTop() loop, begun in OnCreate(), takes from its front, so callers never wait for a
 * notice. What is added before the panel has loaded stays in the list until the loop gets there.
 */
#include "zelk/ui/dialogs/InformationView.h"

#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"
#include "zelk/core/lookups/CargonUtil.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/rendering/capture/WithoutScreenshot.h"
#include "zelk/scene_objects/FindObjects.h"
#include "zelk/scene_objects/TransformExt.h"
#include "zelk/ui/animations/UIAnimUtil.h"
#include "zelk/ui/layers/CanvasManagers.h"
#include "zelk/ui/texts/TextUtil.h"

namespace Zelk {

const Type<InformationView> InformationView::type{"Zelk::InformationView", Component::type};

const Ref<InformationView>& InformationView::Instance() {
    return SystemDialogCanvasManager::AddSingletonManager<InformationView>(
        nullptr, CanvasLayer::MatchParent::MatchSafeAreaParent);
}

void InformationView::OnCreate() {
    RequireComponent<WithoutScreenshot>(this);
    AsyncForget(this, [this] { return ShowTop(); });
}

void InformationView::ShowTopText(std::string_view text) {
    // Compares with waiting texts alone. The one on the screen has already left the list, so the
    // same text can be queued again behind it.
    if (std::ranges::find(topTextList, text) == topTextList.end()) topTextList.emplace_back(text);
}
void InformationView::ShowSuccessedMessage() {
    ShowTopText(TextUtil::Localized("Zelk/Settings/Successed", "成功"));
}
void InformationView::ShowSuccessedMessage(bool successed) {
    successed ? ShowSuccessedMessage() : ShowFailedMessage();
}
void InformationView::ShowFailedMessage() {
    ShowTopText(TextUtil::Localized("Zelk/Settings/Failed", "失敗"));
}

Task<> InformationView::ShowTop() {
    constexpr float shown = 3, pause = 0.3f;
    Ref<SceneObject> panel =
        Instantiate(co_await CargonUtil::LoadAsset<SceneObject>("InformationPanel"), GetTransform());
    MatchParent(RequireComponent<RectTransform>(panel));
    panel->SetActive(false);
    panel->SetLayerRecursively(GetSceneObject()->Layer());
    Ref<SceneObject> topText = Find(panel, "BG/Text");
    // The pause stands in the loop's step so that continue passes through it too; otherwise an
    // empty list would spin without a break. Three waiting notices begin about 0, 3.3 and 6.6
    // seconds in.
    for (;; co_await WaitSecUnscaled(pause)) {
        if (topTextList.empty()) continue;
        std::string text = std::move(topTextList.front());
        topTextList.pop_front();
        UIAnimUtil::UIAnimIn(panel);
        TextUtil::SetText(topText, text);
        co_await WaitSecUnscaled(shown);
        UIAnimUtil::UIAnimOut(panel);
    }
}

}  // namespace Zelk
