#include "game/layout/LayoutMode.h"
#include "engine/scene/SceneObject.h"
#include "game/common/elements/AboveGamepadHints.h"
#include "zelk/input/gamepad/GamepadInformationBar.h"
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
    constexpr float margin = 64, keysAbove = 200;
    float hintsBelow = AboveGamepadHints::rowHeight * float(GamepadInformationBarManager::Instance()->Rows());
    selectedUI.object->GetComponent<UIFrame>().KeepOnScreen(
        Vector4{margin, margin + hintsBelow, margin, keysAbove});
}

void LayoutMode::ShowPartsName(std::string_view text) { ShowSign(partsInfo, partsInfoText, text); }

bool LayoutMode::IsShowedPartsName() const { return !TextUtil::GetText(partsInfoText).empty(); }
