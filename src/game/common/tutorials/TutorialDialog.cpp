#include "game/common/tutorials/TutorialDialog.h"

#include "engine/base/Text.h"
#include "game/common/MirokAudioManager.h"
#include "game/common/MirokLoadManagerExt.h"
#include "game/common/dialogs/MirokDialogManager.h"
#include "game/master_data/MTutorial.h"
#include "game/master_data/Tables.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/scene_objects/BindExt.h"
#include "zelk/ui/animations/UIAnimUtil.h"
#include "zelk/ui/back/BackButtonManager.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"
#include "zelk/ui/layers/SafeAreaStyles.h"
#include "zelk/ui/texts/Localize.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Zelk;
using UISimpleButtonExt::OnClick;

const Type<TutorialDialog> TutorialDialog::type{
    "TutorialDialog",
    Component::type,
    {{"safeArea", &TutorialDialog::safeArea, Bind{"%SafeArea"}},
     {"tutorialImage", &TutorialDialog::tutorialImage, Bind{"%TutorialImage"}},
     {"tutorialText", &TutorialDialog::tutorialText, Bind{"%TutorialText"}},
     {"tutorialProgress", &TutorialDialog::tutorialProgress, Bind{"%TutorialProgress%Text"}},
     {"nextButton", &TutorialDialog::nextButton, Bind{"%NextButton"}},
     {"backButton", &TutorialDialog::backButton, Bind{"%BackButton"}}}};

static std::vector<std::string> SplitPages(std::string_view text) {
    std::vector<std::string> pages;
    for (std::string_view page : Split(text, "--")) pages.emplace_back(Trim(page));
    return pages;
}

/// Those that are not empty.
static void Replace(std::vector<std::string>& pages, std::string_view others) {
    std::vector<std::string> split = SplitPages(others);
    for (std::size_t i = 0; i < std::min(pages.size(), split.size()); i++)
        if (!split[i].empty()) pages[i] = split[i];
}

Task<> TutorialDialog::Show(std::string key) {
    return MirokDialogsLayer::Instance()->ShowFromResources(
        "TutorialDialog",
        [key](const Ref<SceneObject>& dialog) { dialog->GetComponent<TutorialDialog>().SetUp(key); });
}

void TutorialDialog::SetUp(const std::string& key) {
    try {
        BindProperties(this);
        RequireComponent<MatchParentBoundSafeAreaStyle>(safeArea);
        const MTutorial& tutorial = MTutorial::FromId(key);
        texts = SplitPages(tutorial.GetText());
        images = SplitPages(tutorial.GetImage());
        const MTutorial* forGamepad = MTutorial::Table().TryFindByKey(key + "Gamepad");
        if (forGamepad && InputMonitor::Instance()->IsGamePadMode()) {
            Replace(texts, forGamepad->GetText());
            Replace(images, forGamepad->GetImage());
        }
        ShowPage(0);
        OnClick(nextButton).Subscribe(this, [this] {
            index + 1 < int(texts.size()) ? ShowPage(index + 1) : Close();
        });
        OnClick(backButton).Subscribe(this, [this] { ShowPage(index - 1); });
        // Before the first page there is only the screen that it explains.
        auto leave = [this] {
            if (index > 0) return;
            MirokAudioManager::Instance()->Play("s_cancel");
            Close();
        };
        BackButtonManager::Instance()->Register(leave, GetSceneObject(), -1);
        InputMonitor::Instance()->RegisterPrioritySelectable(true, nextButton, 1);
    } catch (...) {
        Close();
        throw;
    }
}

void TutorialDialog::ShowPage(int page) {
    int last = int(texts.size()) - 1;
    index = std::clamp(page, 0, last);
    TextUtil::SetText(tutorialText, texts[std::size_t(index)]);
    if (index < int(images.size())) {
        const std::string& image = images[std::size_t(index)];
        MirokLoadManagerExt::LoadImage(tutorialImage, image);
        tutorialImage->SetActive(!image.empty());  // With its frame.
    }
    TextUtil::SetText(tutorialProgress, Engine::Format("{0}/{1}", index + 1, last + 1));
    UIAnimUtil::UIAnim(backButton, index > 0);
    // One button for all pages: who turns them quickly also means the last one.
    nextButton->TryGetComponentInChildren<Localize>()->SetTextID(
        {index < last ? "text/つぎへ" : "text/わかった！", ""});
}

void TutorialDialog::Close() { DialogLayer::Close(GetSceneObject()); }
