/*
 * Builds a menu that plays the entries of a list of screen transitions, alone or all in a row, and
 * swaps two images while the screen is covered. A row calls Click, which starts PlayAll or PlayOne
 * as a task that nobody waits for, and both go through Play. The menu's switch and slider write to
 * two observable values, which are read afresh for each transition, so a new setting counts from
 * the next one.
 */
#include <vector>

#include "engine/assets/Assets.h"
#include "engine/base/Text.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Sprite.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/app/transitions/TransitionCanvasParams.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/debug/SimpleMenuDialog.h"
#include "zelk/save_data/records/SaveDataManager.h"
#include "zelk/ui/animations/UIAnimUtil.h"

using namespace Engine;
using namespace Zelk;

/// A sample: a menu with every transition of the screen. Behind each, day and night change places. Shows how
/// SimpleMenuDialog is filled with rows of all kinds, and how a transition is played without a change of
/// scene.
class TestTransition final : public Component {
public:
    static const Type<TestTransition> type;

    /// Plays all of them for 1, one for each number from 2 on, and nothing for 0.
    void Click(int index);

private:
    void OnStart() override;
    void FillMenu();
    Task<> PlayAll();
    Task<> PlayOne(int index);
    Task<> Play(int index, bool hidesDialog);
    void ChangeImage();

    // Saved.
    Ref<SceneObject> image1;
    Ref<SceneObject> image2;
    bool changeImage = true;
    std::vector<MaterialOrShader> transitionList;
    /// Times and whatever else all have in common.
    TransitionCanvasParams transition;
    Ref<SimpleMenuDialog> dialog;

    // What the menu changes.
    ObservableValue<bool> changes;
    ObservableValue<int> tenths;  // Of a second, for each half.
};

const Type<TestTransition> TestTransition::type{"TestTransition",
                                                Component::type,
                                                {{"image1", &TestTransition::image1},
                                                 {"image2", &TestTransition::image2},
                                                 {"changeImage", &TestTransition::changeImage},
                                                 {"transitionList", &TestTransition::transitionList,
                                                  MaterialOrShaderSearchPatternAttribute{"Transition"}},
                                                 {"transition", &TestTransition::transition},
                                                 {"dialog", &TestTransition::dialog}}};

/// The stations of a line and, behind the semicolon, of its branch.
static const std::string stations =
    "harbour:lighthouse:greenvalley:cherryhill:bakerystreet:windmill:toytown:riverbridge:tunnelmouth:meadow:"
    "pinewood:marketplace:lakeside:clocktower:gardengate:mountainpass:seaview;riverside";

void TestTransition::OnStart() {
    // Any bytes can be saved under a name of their own, without a record that has members.
    SaveDataManager::Instance()->SetData({"g1", "key4"}, SaveRawData(ByteRange(stations)), 0);
    // The observables take over the saved settings before FillMenu builds the rows that read them.
    changes.Set(changeImage);
    // Rounded to tenths: 0.75 s becomes 8 and is then played as 0.8 s.
    tenths.Set(int(std::lround(transition.fadeoutTime * 10)));
    FillMenu();
    dialog->VanishCloseButton();
    dialog->ShowPanel("top");
    // ChangeImage flips both images, so they must start out opposite: with image2 active, image1
    // has to be off.
    image1->SetActive(false);
}

void TestTransition::FillMenu() {
    dialog->AddCategoryPanel("top", {"text/えらんでね", "Select"});
    dialog->AddMenuButton("top", Assets::TryLoad<Sprite>("Icons/Movie"), {"text/きりかわり", "Transitions"},
                          "transitions");
    dialog->AddMenuLine("top");
    dialog->AddMenuToggle(
        "top", Assets::TryLoad<Sprite>("Icons/DayNight"), {"text/ひるとよる", "Day and night"},
        [this] { return changes.Get(); }, [this](bool isOn) { changes.Set(isOn); }, changes.Reader());
    dialog->AddMenuLabel("top", {"text/かかるじかん", "Duration"});
    // The slider offers 2 to 20 tenths, so 0.2 to 2 seconds for each half; a value of 7 reads "0.7
    // s".
    dialog->AddMenuSlider(
        "top", [this] { return SimpleMenuDialog::SliderState{2, 20, tenths.Get()}; },
        [this](int value) { tenths.Set(value); }, [](int value) { return FixedText(value / 10.0, 1) + " s"; },
        tenths.Reader());
    dialog->AddMenuTextArea("top", {"text/うしろでいれかわるよ", "Day and night change places behind each."});

    dialog->AddCategoryPanel("transitions", {"text/きりかわり", "Transitions"});
    dialog->AddMenuButton("transitions", nullptr, {"text/全部", "All"}, [this] { Click(1); });
    for (int i = 0; i < int(transitionList.size()); i++) {
        std::string name = transitionList[std::size_t(i)].DisplayName();
        // Keeps what follows the last slash: "A/B/Fade" becomes "Fade". Without a slash rfind
        // gives npos, which wraps to 0 when 1 is added, so nothing is erased.
        name.erase(0, name.rfind('/') + 1);
        // Click takes the 2 off again, so the first row sends 2 and plays entry 0. The index is
        // captured by value, because the loop is long over when the row is clicked.
        dialog->AddMenuButton("transitions", nullptr, {"", name}, [this, i] { Click(i + 2); });
    }
}

void TestTransition::Click(int index) {
    if (index == 1)
        AsyncForget(this, [this] { return PlayAll(); });
    else if (index > 1)
        AsyncForget(this, [this, index] { return PlayOne(index - 2); });
}

Task<> TestTransition::PlayAll() {
    // The menu leaves before the first transition and returns after the last, so Play is told not
    // to hide it.
    UIAnimUtil::UIAnimOut(dialog);
    for (int i = 0; i < int(transitionList.size()); i++) {
        co_await Play(i, false);
        co_await WaitUnscaledMilliseconds(500);
    }
    UIAnimUtil::UIAnimIn(dialog);
}

Task<> TestTransition::PlayOne(int index) {
    // Here the menu stays until the screen is covered, and comes back once the fade-in has ended.
    co_await Play(index, true);
    UIAnimUtil::UIAnimIn(dialog);
    co_await WaitUnscaledMilliseconds(500);
}

Task<> TestTransition::Play(int index, bool hidesDialog) {
    // The shared parameters are overwritten for each run, the saved fade-in time included. An
    // index past the end of the list makes at() throw.
    transition.transition = transitionList.at(std::size_t(index));
    transition.fadeoutTime = transition.fadeinTime = float(tenths.Get()) / 10;
    Ref<TransitionCanvas> canvas = SceneTransitionManager::Instance()->Execute(transition);
    // The swap waits for the end of the fade-out, so that it is not seen. The subscription is a
    // local and lives until the wait below is over.
    Subscription covered = canvas->OnEndFadeout().Subscribe([this, hidesDialog] {
        if (hidesDialog) UIAnimUtil::UIAnimOut(dialog);
        ChangeImage();
    });
    co_await First(canvas->OnEndFadein());
}

void TestTransition::ChangeImage() {
    if (!changes.Get()) return;
    for (const Ref<SceneObject>& image : {image1, image2}) image->SetActive(!image->IsActive());
}
