#include "samples/TestTransition.h"

#include "app/scenes/SceneTransitionManager.h"
#include "engine/scene/SceneObject.h"
#include "ui/animations/UIAnimUtil.h"

using namespace Engine;
using namespace Zelk;

const Type<TestTransition> TestTransition::type{"TestTransition",
                                                Component::type,
                                                {{"image1", &TestTransition::image1},
                                                 {"image2", &TestTransition::image2},
                                                 {"changeImage", &TestTransition::changeImage},
                                                 {"transitionList", &TestTransition::transitionList},
                                                 {"transition", &TestTransition::transition},
                                                 {"dialog", &TestTransition::dialog}}};

void TestTransition::OnStart() {
    dialog->AddCategoryPanel("top", {"text/えらんでね", "Select"});
    dialog->AddCategoryPanel("transitions", {"text/きりかわり", "Transitions"});
    dialog->AddMenuButton("top", nullptr, {"text/きりかわり", "Transitions"}, "transitions");
    dialog->AddMenuButton("transitions", nullptr, {"text/全部", "All"}, [this] { Click(1); });
    for (int i = 0; i < int(transitionList.size()); i++) {
        std::string name = transitionList[std::size_t(i)].DisplayName();
        name.erase(0, name.rfind('/') + 1);
        dialog->AddMenuButton("transitions", nullptr, {"", name}, [this, i] { Click(i + 2); });
    }
    dialog->VanishCloseButton();
    dialog->ShowPanel("top");
    image1->SetActive(false);
}

void TestTransition::Click(int index) {
    if (index == 1)
        StartTaskEndingWith(this, [this] { return PlayAll(); });
    else if (index > 1)
        StartTaskEndingWith(this, [this, index] { return PlayOne(index - 2); });
}

Task<> TestTransition::PlayAll() {
    UIAnimUtil::UIAnimOut(dialog);
    for (int i = 0; i < int(transitionList.size()); i++) {
        co_await Play(i, false);
        co_await WaitUnscaledMilliseconds(500);
    }
    UIAnimUtil::UIAnimIn(dialog);
}

Task<> TestTransition::PlayOne(int index) {
    co_await Play(index, true);
    UIAnimUtil::UIAnimIn(dialog);
    co_await WaitUnscaledMilliseconds(500);
}

Task<> TestTransition::Play(int index, bool hidesDialog) {
    transition.transition = transitionList.at(std::size_t(index));
    Ref<TransitionCanvas> canvas = SceneTransitionManager::Instance()->Execute(transition);
    Subscription covered = canvas->OnEndFadeout().Subscribe([this, hidesDialog] {
        if (hidesDialog) UIAnimUtil::UIAnimOut(dialog);
        ChangeImage();
    });
    co_await First(canvas->OnEndFadein());
}

void TestTransition::ChangeImage() {
    if (!changeImage) return;
    for (const Ref<SceneObject>& image : {image1, image2}) image->SetActive(!image->IsActive());
}
