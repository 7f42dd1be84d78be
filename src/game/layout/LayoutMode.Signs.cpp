#include "game/layout/LayoutMode.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "zelk/ui/animations/UIAnimUtil.h"
#include "zelk/ui/lists/UIFrame.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Engine;
using namespace Zelk;

static void ShowSign(const Ref<SceneObject>& sign, const Ref<SceneObject>& label, std::string_view text) {
    if (text.empty()) {
        // A moment later: who moves a model may take the sign away and show it again in each frame, and it
        // shall not flicker.
        constexpr float pause = 0.05f;
        UIAnimUtil::UIAnimOut(sign, pause);
        return;
    }
    UIAnimUtil::UIAnimIn(sign);
    TextUtil::SetText(label, text);
}

void LayoutMode::ShowMessage(std::string_view text) { ShowSign(message, messageText, text); }

void LayoutMode::SetBan(std::string_view text) {
    ShowMessage(text);
    selectedUI.BanMark->SetActive(true);
}

void LayoutMode::ClearBan() {
    ShowMessage({});
    selectedUI.BanMark->SetActive(false);
}

bool LayoutMode::IsBan() const { return selectedUI.BanMark->IsActive(); }

void LayoutMode::KeepFrameInSight() const {
    // Below, there may be the gamepad's hints. What stands on them knows when.
    const auto& lower = dynamic_cast<const RectTransform&>(*editButtons->GetTransform()->Parent());
    bool hasHints = lower.OffsetMin().y > 0;
    // Above, there are the keys of the screen.
    selectedUI.object->GetComponent<UIFrame>().KeepOnScreen(Vector4{64, hasHints ? 184.f : 64.f, 64, 200});
}

void LayoutMode::ShowPartsName(std::string_view text) { ShowSign(partsInfo, partsInfoText, text); }

bool LayoutMode::IsShowedPartsName() const { return !TextUtil::GetText(partsInfoText).empty(); }
