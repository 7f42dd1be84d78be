#include "engine/scene/Instantiate.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Sprite.h"
#include "game/common/elements/AdventureCharactor.h"
#include "game/common/elements/MultipleTargetGraphicsButton.h"
#include "game/common/elements/NewFlags.h"
#include "game/common/elements/ThumbnailExpandViewer.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/ui/tests/LibraryUiTest.h"
#include "zelk/ui/texts/TextManager.h"

using namespace Zelk;

namespace {

class SmallWidgetsTest : public LibraryUiTest {
protected:
    /// All is there before the first callback, as in a scene that is loaded.
    static void Show(const std::string& text) {
        Instantiate(SceneFile::ReadTemplate(ReadYaml("UI:\n  +Canvas:\n" + text, "test.yaml")))
            ->SetName("UI");
    }
};

TEST_F(SmallWidgetsTest, ABadgeIsThereWhileAllOfItsFlagsAreRaised) {
    Show(R"(  Always: {rect: fill, +NewDisplay: {flags: None}}
  Gallary: {rect: fill, +NewDisplay: {flags: Gallary}}
  Both: {rect: fill, +NewDisplay: {flags: 24}}  # News and Gallary
)");
    auto shown = [] {
        std::string result;
        for (const char* name : {"Always", "Gallary", "Both"}) result += Find(name)->IsActive() ? 'x' : '.';
        return result;
    };
    Step();
    EXPECT_EQ(shown(), "x..");
    using Mask = NewFlags::FlagsMask;
    NewFlags::Instance()->Flags().Set(Mask::Mission | Mask::Gallary);
    Step();
    EXPECT_EQ(shown(), "xx.");
}

TEST_F(SmallWidgetsTest, AKeyThatHasJumpedIsAsLargeAsBefore) {
    Show(R"(  Key:
    rect: centre 0 0 40 40
    +TouchArea:
    +Button:
    +ButtonClickedAction:
    Pad: {rect: fill, +GamepadIconButton: {ButtonKey: Jump}, GamepadIcon: {}}
)");
    Step(3);
    const Ref<Transform>& key = Find("Key")->GetTransform();
    for (int pause : {0, 3, 7, 20}) {
        Get<Button>("Key").Click();
        Step(2 + pause);
    }
    Get<Button>("Key").Click();
    Step(4);
    EXPECT_GT(key->LocalScale().x, 1);
    StepSeconds(0.3);
    EXPECT_EQ(key->LocalScale(), Vector3::One());
    // A carousel may turn meanwhile.
    Get<Button>("Key").Click();
    Step(4);
    key->SetLocalScale({0.5f, 0.5f, 1});
    StepSeconds(0.3);
    EXPECT_EQ(key->LocalScale(), Vector3(0.5f, 0.5f, 1));
}

TEST_F(SmallWidgetsTest, AButtonColoursAllOfItsGraphicsTogether) {
    Show(R"(  Key:
    rect: centre 0 0 40 40
    +Picture:
    +MultipleTargetGraphicsButton: {colors: {disabled: [1, 0, 0, 1], fade: 0.1}}
    A: {rect: fill, +Picture: {}}
    B: {rect: fill, C: {rect: fill, +Picture: {}}}
)");
    Step();
    Get<Button>("Key").SetInteractable(false);
    StepSeconds(0.2);
    for (const char* name : {"Key", "Key/A", "Key/B/C"})
        EXPECT_EQ(Get<Picture>(name).Tint(), Color(1, 0, 0, 1)) << name;
}

TEST_F(SmallWidgetsTest, WidgetsFollowTheLayerOfInputAndTheLanguage) {
    Show(R"(  Screen: {rect: fill, +ActiveUI: {activeType: Default}}
  Flag: {rect: fill, +Picture: , +LocalizeImage: {japanese: Icons/Heart, english: Icons/Moon}}
  Half: {rect: fill, +Picture: , +LocalizeImage: {japanese: Icons/Heart}}
  Sign: {rect: fill, +LocalizeObject: {japanese: Kana, english: Letters}, Kana: {}, Letters: {}}
)");
    Step();
    auto canBeUsed = [] { return CanvasGroup::StateOf(*Find("Screen")).isInteractable; };
    EXPECT_TRUE(canBeUsed());
    auto dialog = InputMonitor::Instance()->RegisterDialog(true);
    EXPECT_FALSE(canBeUsed());
    dialog->Dispose();
    EXPECT_TRUE(canBeUsed());

    auto sprite = [](const char* name) { return Get<Picture>(name).GetSprite(); };
    TextManager::Instance()->ChangeLanguage("ja", "JP");
    Ref<Sprite> heart = Assets::TryLoad<Sprite>("Icons/Heart");
    EXPECT_EQ(sprite("Flag"), heart);
    EXPECT_FALSE(Find("Sign/Letters")->IsActive());
    TextManager::Instance()->ChangeLanguage("en", "US");
    EXPECT_EQ(sprite("Flag"), Assets::TryLoad<Sprite>("Icons/Moon"));
    EXPECT_EQ(sprite("Half"), heart);
    EXPECT_TRUE(Find("Sign/Letters")->IsActive() && !Find("Sign/Kana")->IsActive());
}

TEST_F(SmallWidgetsTest, APanelUnfoldsAndFoldsUp) {
    Show(R"(  Panel:
    rect: fill
    +ExpandablePanel: {onButton: More, offButton: Less, view: View, showObjectWhenOff: Hint, firstOn: false}
    More: {rect: left 0 0 40 40, +Picture: }
    Less: {rect: right 0 0 40 40, +Picture: }
    View: {rect: centre 0 0 20 20}
    Hint: {rect: centre 0 0 20 20}
)");
    Step();
    auto shown = [] {
        std::string names;
        for (const char* name : {"More", "Hint", "Less", "View"})
            if (Find("Panel/" + std::string(name))->IsActive()) names += name;
        return names;
    };
    EXPECT_EQ(shown(), "MoreHint");
    Tap(Find("Panel/More"));
    StepSeconds(0.5);
    EXPECT_EQ(shown(), "LessView");
    Tap(Find("Panel/Less"));
    StepSeconds(0.5);
    EXPECT_EQ(shown(), "MoreHint");
}

TEST_F(SmallWidgetsTest, ATouchShowsAPictureLargeButNoStandIn) {
    Show("  Photo: {rect: left 0 0 40 40, +Picture: {sprite: Icons/Heart}, +ThumbnailExpandViewer: }\n");
    Step();
    auto isLarge = [] { return bool(Zelk::TryFind("%ExpandImage")); };
    Tap(Find("Photo"));
    StepSeconds(0.5);
    EXPECT_FALSE(isLarge());
    Get<ThumbnailExpandViewer>("Photo").SetEnable(true);
    Tap(Find("Photo"));
    StepSeconds(0.5);
    EXPECT_TRUE(isLarge());
}

TEST_F(SmallWidgetsTest, ACharacterMakesFacesAndComesAndGoes) {
    Show(
        R"(  Guard: {rect: fill, +AdventureCharactor: , Images: {rect: centre 0 0 20 20, Default: {rect: fill}, Glad: {rect: fill}}}
)");
    Step();
    auto& guard = Get<AdventureCharactor>("Guard");
    EXPECT_FALSE(Find("Guard")->IsActive());
    auto face = [] { return Find("Guard/Images/Glad")->IsActive() ? "Glad" : "Default"; };
    guard.ChangeImage("Glad");
    EXPECT_STREQ(face(), "Glad");
    guard.ChangeImage("Sad");
    EXPECT_STREQ(face(), "Default");

    Do(guard.Show());
    guard.Speak();
    StepSeconds(0.08);
    EXPECT_GT(Find("Guard/Images")->GetTransform()->LocalPosition().y, 20);
    guard.Speak();
    StepSeconds(1);
    EXPECT_EQ(Find("Guard/Images")->GetTransform()->LocalPosition(), Vector3());
    // Whoever is called back while he goes stays.
    Task<> leaving = guard.Hide();
    Step(3);
    Task<> coming = guard.Show();
    StepSeconds(1);
    EXPECT_TRUE(Find("Guard")->IsActive());
    Do(guard.Hide());
    EXPECT_FALSE(Find("Guard")->IsActive());
}

TEST_F(SmallWidgetsTest, ACharacterWhoIsHiddenInHisSceneComesToo) {
    Show(
        R"(  Guard: {active: false, rect: fill, +AdventureCharactor: , Images: {rect: fill, Default: {rect: fill}, Glad: {rect: fill}}}
)");
    Get<AdventureCharactor>("Guard").ChangeImage("Glad");
    Do(Get<AdventureCharactor>("Guard").Show());
    EXPECT_TRUE(Find("Guard")->IsActive());
    EXPECT_TRUE(Find("Guard/Images/Glad")->IsActive());
    EXPECT_FALSE(Find("Guard/Images/Default")->IsActive());
}

}  // namespace
