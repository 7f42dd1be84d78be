#include <unistd.h>

#include "engine/base/Files.h"
#include "engine/base/tests/Allocations.h"
#include "engine/ui/Text.h"
#include "zelk/scene_objects/FindObjects.h"
#include "zelk/ui/covers/ScreenCover.h"
#include "zelk/ui/dialogs/DialogActions.h"
#include "zelk/ui/dialogs/DialogLayers.h"
#include "zelk/ui/dialogs/IScreenShotDialog.h"
#include "zelk/ui/dialogs/InformationView.h"
#include "zelk/ui/tests/LibraryUiTest.h"

namespace Zelk {
namespace {

/// Writes down what it is given to share.
class SharingDialog final : public Component, public IScreenShotDialog {
public:
    static const Type<SharingDialog> type;
    void StartCaptureScreenShot(const Ref<Texture2D>& picture) override {
        given = "a picture of " + std::to_string(picture->Width()) + " pixels";
    }
    void ShowYoutube(std::string_view url) override { given = url; }
    void ShowRecordedVideo(std::string_view text) override { given = text; }
    static inline std::string given;
};
const Type<SharingDialog> SharingDialog::type{"Zelk::Test::SharingDialog", Component::type};

/// What scenes and templates can do without code of their own.
class DialogActionsTest : public LibraryUiTest {
protected:
    void SetUp() override {
        Files::CreateFolder(folder + "/templates");
        for (const char* name : {"AdMovie", "OptionDialog"}) WriteTemplate(name, "");
        WriteTemplate("ScreenShotDialog", ", +SharingDialog: ");
        Assets::SetFolders({folder, Assets::FolderOfProgram()});
        LibraryUiTest::SetUp();
    }
    void TearDown() override {
        LibraryUiTest::TearDown();
        Assets::SetFolders({});
        Files::Delete(folder);
    }
    void WriteTemplate(const std::string& name, const std::string& components) {
        Files::Write(folder + "/templates/" + name + ".yaml", name + ": {rect: fill" + components + "}\n");
    }
    static Ref<SceneObject> Object(const std::string& name) { return TryFind("%" + name); }
    void Press(const std::string& name) {
        Tap(Object(name));
        StepSeconds(0.5);
    }

    const std::string folder = testing::TempDir() + "DialogActions" + std::to_string(getpid());
};

TEST_F(DialogActionsTest, ADialogThatStandsStillNeedsNoMemory) {
    Task<> telling = OverlayDialogLayer::Instance()->ShowMessageOKDialog("Message");
    StepSeconds(3);
    ASSERT_TRUE(Object("OkButton"));
    Allocations allocations;
    Step(10);
    EXPECT_EQ(allocations.Count(), 0);
    Press("OkButton");
    EXPECT_TRUE(telling.IsDone());
}

TEST_F(DialogActionsTest, AQuestionThatGoesWithoutAnAnswerIsNotAgreedTo) {
    bool answer = true;
    auto ask = [&]() -> Task<> {
        answer = co_await OverlayDialogLayer::Instance()->ShowMessageOKCancelDialog("Clear everything?");
    };
    Task<> asking = ask();
    StepSeconds(0.5);
    DestroyNow(Object("MessageDialog"));
    Step(3);
    EXPECT_TRUE(asking.IsDone());
    EXPECT_FALSE(answer);
}

TEST_F(DialogActionsTest, ButtonsShowAndHideThings) {
    Read(R"(
Screen:
  +Canvas:
  Panel: {rect: top-left 0 0 20 20}
  A: {active: false, rect: top-left 0 0 20 20}
  B: {active: false, rect: top-left 0 0 20 20}
  C: {rect: top-left 0 0 20 20}
  Keys:
    rect: fill
    each: {+RawImage: }
    Close: {rect: bottom-left 0 0 20 20, +DestroyAction: {target: Panel}, +Button: {onClick: Close.DestroyAction.Execute}}
    Switch: {rect: bottom-left 30 0 20 20, +SwitchVisibleAction: {target: A}, +Button: {onClick: Switch.SwitchVisibleAction.Execute}}
    Swap: {rect: bottom-left 60 0 20 20, +ActiveObjectButton: {toActiveList: [A, B], toInactiveList: [B, C]}}
    Other: {rect: bottom-left 90 0 20 20, +ActiveObjectButton: {autoRegisterSelf: false, toActiveList: [C]}}
)");
    Ref<SceneObject> a = Object("A"), b = Object("B"), c = Object("C");
    Step(2);
    Press("Close");
    EXPECT_FALSE(Object("Panel"));
    Press("Switch");
    EXPECT_TRUE(a->IsActive());
    Press("Switch");
    EXPECT_FALSE(a->IsActive());
    Press("Swap");
    EXPECT_TRUE(a->IsActive());
    EXPECT_FALSE(b->IsActive());  // Hiding comes last.
    EXPECT_FALSE(c->IsActive());
    Press("Other");
    EXPECT_FALSE(c->IsActive());
    Object("Other")->GetComponent<ActiveObjectButton>().Action();
    EXPECT_TRUE(c->IsActive());
}

TEST_F(DialogActionsTest, ButtonsOpenDialogs) {
    Read(R"(
Screen:
  +Canvas:
  each: {+RawImage: }
  Options: {rect: top-left 0 0 20 20, +OptionViewButton: }
  Film: {rect: top-left 30 0 20 20, +AdMovieAction: , +Button: {onClick: Film.AdMovieAction.Execute}}
)");
    Step(2);
    Press("Options");
    EXPECT_TRUE(Object("OptionDialog"));
    EXPECT_EQ(Time::Scale(), 0);
    DialogLayer::Close(Object("OptionDialog"));
    StepSeconds(0.5);
    EXPECT_EQ(Time::Scale(), 1);
    Press("Film");
    EXPECT_TRUE(AdDialogLayer::Instance()->IsCover().Get());
    EXPECT_TRUE(Object("AdMovie"));
    DialogLayer::Close(Object("AdMovie"));
    StepSeconds(0.5);
    EXPECT_FALSE(AdDialogLayer::Instance()->IsCover().Get());
}

static Task<Ref<SceneObject>> BringTemplate() {
    co_await WaitFrames(30);
    co_return Assets::TryLoad<SceneObject>("OptionDialog");
}

TEST_F(DialogActionsTest, ATemplateMayTakeItsTime) {
    Task<> dialog = OverlayDialogLayer::Instance()->ShowFromPrototype([] { return BringTemplate(); });
    StepSeconds(0.3);
    EXPECT_FALSE(Object("OptionDialog"));
    EXPECT_TRUE(ScreenCover::Instance()->IsCover().Get());
    StepSeconds(0.5);
    EXPECT_FALSE(ScreenCover::Instance()->IsCover().Get());
    DialogLayer::Close(Object("OptionDialog"));
    StepSeconds(0.5);
    EXPECT_TRUE(dialog.IsDone());
}

TEST_F(DialogActionsTest, NoticesComeOneAfterTheOtherAndStopNothing) {
    const Ref<InformationView>& view = InformationView::Instance();
    for (const char* text : {"A", "B", "A"}) view->ShowTopText(text);
    std::string seen;
    for (int i = 0; i < 80; i++, StepSeconds(0.1)) {
        Ref<SceneObject> shown = TryFind(view, "%BG/Text");
        std::string text =
            shown && shown->IsActiveInHierarchy() ? shown->GetComponent<Text>().GetText() : "-";
        if (!seen.ends_with(text)) seen += text;
        if (i == 20) view->ShowTopText("A");  // Still to be seen, but no longer waiting.
        EXPECT_EQ(Time::Scale(), 1);
    }
    EXPECT_EQ(seen, "-A-B-A");
}

TEST_F(DialogActionsTest, PicturesAndFilmsComeIntoTheDialogForSharing) {
    const Ref<OverlayDialogLayer>& layer = OverlayDialogLayer::Instance();
    auto expectGiven = [&](Task<> dialog, const std::string& given) {
        SharingDialog::given = "nothing";
        StepSeconds(0.5);
        EXPECT_EQ(SharingDialog::given, given);
        EXPECT_FALSE(dialog.IsDone());
        DialogLayer::Close(Object("ScreenShotDialog"));
        StepSeconds(0.5);
        EXPECT_TRUE(dialog.IsDone());
    };
    expectGiven(layer->ShowYoutubeDialog("https://example.org/film"), "https://example.org/film");
    expectGiven(layer->ShowRecordedVideoDialog("The evening train"), "The evening train");
    expectGiven(layer->ShowScreenShotDialog(), "a picture of 192 pixels");
}

}  // namespace
}  // namespace Zelk
