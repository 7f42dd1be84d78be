/*
 * Checks which settings survive a restart and when the device overrules them. Restart saves,
 * releases the singletons and sweeps the objects, so the next Instance() has to read from the
 * recording device, which stays the same. Language, installation name and picture orientation are
 * each changed, restarted and read again. The device also lists the calls that it got, and so
 * shows what was asked of the screen.
 */
#include "engine/assets/Assets.h"
#include "engine/device/RecordingDevice.h"
#include "zelk/app/display/ScreenRotationSettings.h"
#include "zelk/app/program/ApplicationUtil.h"
#include "zelk/app/program/GUIDSaveData.h"
#include "zelk/app/program/LanguageSetting.h"
#include "zelk/app/program/LibrarySettings.h"
#include "zelk/app/program/LocalizeTextBase.h"
#include "zelk/core/tests/FrameFixture.h"
#include "zelk/ui/texts/TextManager.h"

namespace Zelk {
namespace {

using testing::ElementsAre;
using namespace std::string_literals;

class DeviceSettingsTest : public FrameFixture {
protected:
    DeviceSettingsTest() {
        Device::Replace(&device);
        Assets::SetFolders({Assets::FolderOfProgram()});
    }
    // Singletons may still use the device while they finish, so it is replaced after them.
    ~DeviceSettingsTest() override {
        SingletonUtil::FinishAll();
        Device::Replace(nullptr);
        Assets::SetFolders({});
    }
    /// The program ends, after it has saved what has changed, and begins again.
    static void Restart() {
        SaveDataManager::Instance()->NotifySave(SaveDataManager::Importance::Medium);
        SingletonUtil::FinishAll();
        SweepObjects();
    }
    static SystemLanguage Language() { return LanguageSetting::Instance()->Language(); }

    RecordingDevice device;
};

TEST_F(DeviceSettingsTest, TheLanguageIsTheDevicesUntilThePlayerChooses) {
    device.locale = {"fr", "FR"};
    EXPECT_EQ(Language(), SystemLanguage::French);
    // The name is matched without regard to capitals.
    LanguageSetting::Instance()->SetLanguage("JaPanese");
    Restart();
    EXPECT_EQ(Language(), SystemLanguage::Japanese);
    // The device belongs to somebody else now.
    device.locale = {"ko", "KR"};
    // The choice was made on a French device. It counts only while the device's language stays the
    // same, so Japanese is dropped here, and Korean leads to English.
    Restart();
    EXPECT_EQ(Language(), SystemLanguage::English);
    LanguageSetting::Instance()->SetLanguage(SystemLanguage::Japanese);
    device.locale = {"en", "US"};
    // The same rule again: Japanese was chosen under Korean, and the device now says English.
    Restart();
    EXPECT_EQ(Language(), SystemLanguage::English);
    device.locale = {"de", "DE"};
    Restart();
    EXPECT_EQ(Language(), SystemLanguage::German);
    EXPECT_EQ(LanguageSetting::StrToLang("Klingon"), SystemLanguage::English);
}

class LocalizedSign final : public LocalizeTextBase {
public:
    static const Type<LocalizedSign> type;
    void OnChangedLanguage() override { text = TextManager::Instance()->ChoiceLanguage("駅"s, "Station"s); }
    std::string text;
};
const Type<LocalizedSign> LocalizedSign::type{"TestSign", LocalizeTextBase::type};

TEST_F(DeviceSettingsTest, TextsFollowThePlayersLanguage) {
    Ref<LocalizedSign> sign = SceneObject::Create("LocalizedSign")->AddComponent<LocalizedSign>();
    // Creating the manager is enough to give the sign its first text; nobody calls the sign
    // directly.
    TextManager::Instance();
    EXPECT_EQ(sign->text, "Station");
    LanguageSetting::Instance()->SetLanguage(SystemLanguage::Japanese);
    EXPECT_EQ(sign->text, "駅");
    EXPECT_EQ(TextManager::Instance()->CurrentLanguage(), "ja");
}

TEST_F(DeviceSettingsTest, AnInstallationKeepsItsName) {
    std::string first = GUIDSaveData::Instance()->Guid();
    EXPECT_THAT(first, testing::MatchesRegex("[0-9a-f]{32}"));
    Restart();
    EXPECT_EQ(GUIDSaveData::Instance()->Guid(), first);
    // Puts a saved name in place that is not 32 hexadecimal digits. It must be replaced by a new
    // one when it is read, not handed out.
    SaveDataManager::Instance()->SetData(GUIDSaveData::Instance()->GetSaveDataNamespaceAndKey(),
                                         SaveRawData(ByteRange(R"({"guidString":"no name"})")), 0);
    SingletonUtil::FinishAll();
    std::string second = GUIDSaveData::Instance()->Guid();
    EXPECT_THAT(second, testing::MatchesRegex("[0-9a-f]{32}"));
    EXPECT_NE(second, first);
}

TEST_F(DeviceSettingsTest, ThePictureTurnsAsThePlayerWants) {
    auto setOrientation = [](ScreenOrientationState state) {
        LibrarySettings::Instance()->screenOrientaion = state;
    };
    setOrientation(ScreenOrientationState::StartPortrait);
    ApplicationUtil::Initialize();
    Ref<ScreenRotationSettings> settings = ScreenRotationSettings::Instance();
    Step();
    // TakeCalls also empties the list, so each check sees just the calls since the one before.
    EXPECT_THAT(device.TakeCalls(), ElementsAre("AllowRotation Portrait PortraitUpsideDown"));
    auto film = settings->RegisterForceLandscape(true);
    // The turn is asked for at once, while the allowed directions follow in the next step.
    EXPECT_THAT(device.TakeCalls(), ElementsAre("SetOrientation LandscapeLeft"));
    Step();
    EXPECT_THAT(device.TakeCalls(), ElementsAre("AllowRotation LandscapeLeft LandscapeRight"));
    film->Dispose();
    Restart();
    setOrientation(ScreenOrientationState::StartPortrait);
    // The request is disposed, so landscape comes from the last run: StartPortrait decides only
    // when nothing is remembered.
    EXPECT_TRUE(ScreenRotationSettings::Instance()->IsLandscape());
    Restart();
    setOrientation(ScreenOrientationState::PortraitOnly);
    // PortraitOnly outweighs the remembered landscape.
    EXPECT_FALSE(ScreenRotationSettings::Instance()->IsLandscape());
}

}  // namespace
}  // namespace Zelk
