#include <gmock/gmock.h>
#include <sys/resource.h>

#include <csignal>

#include "Player.h"
#include "engine/base/Errors.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/device/Application.h"
#include "engine/device/Device.h"
#include "engine/device/RecordingDevice.h"
#include "engine/device/TemporaryDataFolder.h"
#include "engine/graphics/Texture2D.h"
#include "engine/lighting/Environment.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Solid.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Plate.h"
#include "engine/ui/Sprite.h"
#include "game/common/scenes/SceneChanger.h"
#include "game/layout/LayoutMode.h"
#include "game/layout/PlacedModel.h"
#include "game/layout/watching/ViewState.h"
#include "game/master_data/MLayoutBase.h"
#include "game/railway/IRail.h"
#include "game/railway/NowTimeSettings.h"
#include "game/railway/StructureList.h"
#include "game/railway/TrainCoach.h"
#include "game/railway/TrainController.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/app/time/PlayingTimeSaveData.h"
#include "zelk/input/cameras/VirtualCameraManager.h"
#include "zelk/save_data/boxes/FileBox.h"
#include "zelk/ui/covers/MarkBase.h"

using namespace Engine;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// Of the master data.
constexpr int greenValley = 3, house = 101, tree = 401, redHead = 10, redMiddle = 11;

using Item = LayoutModeSaveDataManager::Structures::Item;
using SaveData = LayoutModeSaveDataManager::SaveData;

/// While it is there, no file can be longer than that.
class FullDisk {
public:
    explicit FullDisk(std::size_t longest = 0) {
        std::signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &before);
        rlimit full{longest, before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &full);
    }
    FullDisk(const FullDisk&) = delete;
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &before); }

private:
    rlimit before;
};

class SavedLayoutPlayTest : public testing::Test {
protected:
    static LayoutMode& Layout() { return *Scenes::TryFindFirst<LayoutMode>(); }
    static Ref<LayoutModeSaveDataManager> Record() {
        return LayoutModeSaveDataManager::GetInstance(greenValley);
    }

    void Open(int base = greenValley) {
        LayoutMode::CreateParameters(base)->PushScene();
        player.WaitUntil("the layout", [] {
            return Scenes::TryFindFirst<LayoutMode>() && Layout().CurrentStateIs<LayoutMode::ViewState>() &&
                   !Zelk::SceneTransitionManager::Instance()->IsTransitionNow();
        });
    }
    void Leave() {
        player.Tap("BackButton");
        player.WaitForScene("SelectLayout");
    }
    Ref<PlacedModel> Place(Item item) {
        Task<Ref<SceneObject>> making = StructureList::Instance()->Instatiate(item.id);
        player.WaitUntil("a structure", [&] { return making.IsDone(); });
        return Layout().PlaceToy(making.await_resume(), item);
    }
    static std::vector<Item> Placed() {
        std::vector<Item> items;
        for (const Ref<PlacedModel>& model : Layout().PlacedModels())
            items.push_back(LayoutMode::Describe(*model));
        return items;
    }
    static std::vector<int> CarsOn(std::size_t track) {
        std::vector<int> ids;
        if (Ref<TrainController> train = Layout().Rails()[track]->Train())
            for (const Ref<TrainCoach>& coach : train->GetTrainCoachs()) ids.push_back(coach->Id);
        return ids;
    }

    /// The share of all places for a house that nothing stands on yet.
    static float FreeLand() {
        const Vector3 size{4.5f, 3.4f, 4};
        unsigned fixed = Layers::Mask({"Default", "Rail", "RailCollider"}), placed = Layers::Mask({"Parts"});
        int places = 0, free = 0;
        for (float x = -82; x <= 82; x += 2)
            for (float z = -46; z <= 46; z += 2) {
                Solid house = Solid::Box({x, 3.6f, z}, size);
                bool isLevel =
                    Physics::RaycastAny({{x, 3, z}, -Vector3::Up()}, {.layers = fixed, .length = 3.3f});
                if (!isLevel || Physics::OverlapAny(house, {.layers = fixed, .hitsTriggers = true})) continue;
                places++;
                free += !Physics::OverlapAny(house, {.layers = placed});
            }
        return float(free) / float(places);
    }

    TemporaryDataFolder data;
    Player player{"SelectLayout", {480, 270}};
};

TEST_F(SavedLayoutPlayTest, WhoClosesTheWindowWhileHeBuildsLosesNothing) {
    Open();
    player.Tap("EditButton");
    player.WaitUntil("the editor", [&] { return player.Sees("StructureButton"); });
    std::size_t before = Layout().PlacedModels().size();
    Place({.id = house, .uniqueId = 900, .position = {20, 0, 10}, .normal = Vector3::Up()});
    Layout().changed = true;
    Application::RequestQuit();
    player.Wait(2);
    EXPECT_FALSE(Application::IsQuitting());
    player.WaitUntil("the end", [] { return Application::IsQuitting(); });
    ASSERT_TRUE(Record()->IsEdited());
    EXPECT_EQ(Record()->Load(greenValley)->StructuresDecoded().items.size(), before + 1);
}

TEST_F(SavedLayoutPlayTest, TheWindowClosesWhenWhatIsBeingSavedIsSafe) {
    Open();
    Ref<PlacedModel> model = Place({house, 300, 0, {4, 0, 5}, 33, {0, 1, 0}});
    Layout().changed = true;
    Task<> save = Layout().Save();
    model->rotation = 44;
    Layout().changed = true;
    Application::RequestQuit();
    player.WaitUntil("the end", [] { return Application::IsQuitting(); });
    EXPECT_TRUE(save.IsDone());
    ASSERT_TRUE(Record()->IsEdited());
    EXPECT_EQ(Record()->Load(greenValley)->StructuresDecoded().items.back().rotation, 44);
}

TEST_F(SavedLayoutPlayTest, ALayoutComesBackAsItWasLeft) {
    auto town = std::make_shared<SaveData>();
    town->trains = {{10, {redHead, redMiddle}}};
    Record()->Save(town);
    Open();
    EXPECT_THAT(CarsOn(0), ElementsAre(redHead, redMiddle, redHead));
    std::vector<Item> items{{house, 3, 0, {4, 0, 5}, 90, {0, 1, 0}},
                            {tree, 4, 3, {-6, 0, 12}, -15, {0, 1, 0}}};
    for (const Item& item : items) Place(item);
    player.Do(Layout().ChangeTimeWithTransition(LayoutTime::Night));
    player.WaitSeconds(1);
    player.Look("SavedNight");
    Layout().changed = true;
    player.Do(Layout().Save());
    EXPECT_FALSE(Layout().changed);

    player.WaitSeconds(0.3);
    Leave();
    // On its card the dark town has a dark sky.
    Image cards = player.Look("SavedNightCard");
    Rect photo = player.Get<Plate>("Layout06_pA/Face/Backdrop").ScreenArea();
    Color32 sky = cards.Pixel(int(photo.Center().x), int(photo.y + 0.95f * photo.height));
    EXPECT_LT(int(sky.r) + sky.g + sky.b, 350);
    Open();
    EXPECT_EQ(Placed(), items);
    EXPECT_THAT(CarsOn(0), ElementsAre(redHead, redMiddle, redHead));
    EXPECT_THAT(CarsOn(1), ElementsAre());
    EXPECT_EQ(Layout().TakeUniqueId(), 5);
    EXPECT_EQ(NowTimeSettings::Instance()->Value().Get(), LayoutTime::Night);
    EXPECT_TRUE(Scenes::TryFind("LayoutSceneBaseNight"));

    // The picture shows the board, and nothing around it.
    Ref<Sprite> sprite = Record()->Load(greenValley)->ThumbnailSprite();
    ASSERT_TRUE(sprite);
    const Image& picture = dynamic_cast<Texture2D&>(*sprite->GetTexture()).Pixels();
    EXPECT_EQ(picture.Pixel(picture.Width() / 2, picture.Height() / 2).a, 255);
    EXPECT_EQ(picture.Pixel(2, picture.Height() - 3).a, 0);
    if (const char* folder = std::getenv("PICTURES")) picture.SavePng(std::string(folder) + "/Thumbnail.png");
}

/// The game may be ended at any moment after that.
TEST_F(SavedLayoutPlayTest, InTheBackgroundAnOpenLayoutIsSafe) {
    Open();
    Place({house, 300, 0, {4, 0, 5}, 33, {0, 1, 0}});
    Layout().changed = true;
    Application::SetPaused(true);
    Application::SetPaused(false);
    Record()->Reload();
    EXPECT_EQ(Record()->Load(greenValley)->StructuresDecoded().items.back().rotation, 33);
    EXPECT_TRUE(Layout().changed) << "its picture is still to be taken";
}

TEST_F(SavedLayoutPlayTest, WhatCannotBeReadCostsNothingElse) {
    auto town = std::make_shared<SaveData>();
    town->SetStructures({{{house, 1, 0, {4, 0, 5}, 0, {0, 1, 0}}, {99999, 2, 0, {}, 0, {0, 1, 0}}}});
    town->trains = {{10, {redHead, 99999, redMiddle}}, {11, std::vector<int>(7, redHead)}, {77, {redHead}}};
    Record()->Save(town);
    std::vector<std::string> log;
    Log::Listener listener([&](const Log::Entry& entry) {
        if (entry.level != Log::Level::Information) log.push_back(entry.text);
    });
    Open();
    EXPECT_EQ(Placed().size(), 1);
    EXPECT_THAT(CarsOn(0), ElementsAre(redHead, redMiddle, redHead));
    EXPECT_THAT(CarsOn(1), ElementsAre());
    EXPECT_THAT(log,
                ElementsAre(HasSubstr("structure 99999"), HasSubstr("car 99999"), HasSubstr("track 77")));
    player.WaitUntil("the message", [&] { return player.Sees("OKButton"); });
    EXPECT_THAT(player.TextOf("InformationText"), HasSubstr("2"));
    player.Tap("OKButton");
    player.WaitSeconds(0.5);
    Leave();
}

TEST_F(SavedLayoutPlayTest, ALayoutOpensWithoutItsLight) {
    player.AddContent("scenes/LayoutSceneBaseDaytime.yaml", "{");
    std::string log;
    Log::Listener listener([&](const Log::Entry& entry) {
        if (entry.level != Log::Level::Information) log += entry.text;
    });
    Open();
    EXPECT_THAT(log, HasSubstr("'LayoutSceneBaseDaytime' is missing"));
    EXPECT_TRUE(player.Sees("EditButton"));
}

TEST_F(SavedLayoutPlayTest, WhatTheDiskRefusesIsSavedLater) {
    Open();
    player.Tap("EditButton");
    player.WaitUntil("the editor", [&] { return player.Sees("StructureButton"); });
    player.WaitSeconds(0.5);
    std::vector<std::string> log;
    Layout().changed = true;
    {
        Log::Listener listener([&](const Log::Entry& entry) {
            if (entry.level != Log::Level::Information) log.push_back(entry.text);
        });
        {
            FullDisk disk;
            player.Tap("BackButton");
            player.WaitUntil("the message", [&] { return player.Sees("OKButton"); });
        }
        player.WaitSeconds(0.5);
        EXPECT_TRUE(Zelk::SavingMark::Instance()->OnShow().Get()) << "not yet safe";
        player.Look("SavingRefused");
        player.Tap("OKButton");
        player.WaitUntil("the way out", [] { return Layout().CurrentStateIs<LayoutMode::ViewState>(); });
    }
    EXPECT_FALSE(log.empty());
    player.WaitSeconds(0.5);
    Leave();  // Nobody is kept here by a full disk.
    EXPECT_TRUE(Zelk::SaveDataManager::Instance()->Commit(10000));
}

TEST_F(SavedLayoutPlayTest, WhoLeavesInAHurryIsAskedAboutWhatTheDiskRefuses) {
    Open();
    player.Tap("EditButton");
    player.WaitUntil("the editor", [&] { return player.Sees("StructureButton"); });
    player.WaitSeconds(0.5);
    Log::Listener quiet([](const Log::Entry&) {});
    FullDisk disk;
    Layout().changed = true;
    player.Tap("BackButton");
    RecordingDevice window;
    window.screenSize = Device::Current().ScreenSize();
    Device::Replace(&window);
    Application::RequestQuit();
    player.WaitUntil("the question", [&] { return player.Sees("CancelButton"); });
    player.WaitSeconds(0.5);
    EXPECT_FALSE(Application::IsQuitting());
    EXPECT_THAT(window.TakeCalls(), Contains("RaiseWindow")) << "he may have minimised it";
    player.Tap("OKButton");
    player.WaitUntil("the end", [] { return Application::IsQuitting(); });
}

TEST_F(SavedLayoutPlayTest, WhatTheDiskRefusesIsNotForgottenInOtherScenes) {
    Open();
    Log::Listener quiet([](const Log::Entry&) {});
    {
        FullDisk disk;
        Place({house, 300, 0, {4, 0, 5}, 33, {0, 1, 0}});
        Layout().changed = true;
        player.Tap("BackButton");
        player.WaitUntil("the message", [&] { return player.Sees("OKButton"); });
        player.WaitSeconds(0.5);
        player.Tap("OKButton");
        player.WaitForScene("SelectLayout");
        Application::RequestQuit();
        player.WaitUntil("the question", [&] { return player.Sees("CancelButton"); });
        player.WaitSeconds(0.5);
    }
    player.Look("QuittingUnsaved");
    player.Tap("CancelButton");
    player.WaitSeconds(0.5);
    EXPECT_FALSE(Application::IsQuitting());
    // Meanwhile the player has made room.
    Application::RequestQuit();
    player.WaitUntil("the end", [] { return Application::IsQuitting(); });
    Record()->Reload();
    EXPECT_EQ(Record()->Load(greenValley)->StructuresDecoded().items.back().rotation, 33);
    EXPECT_TRUE(Record()->Load(greenValley)->ThumbnailSprite());
}

TEST_F(SavedLayoutPlayTest, AFullDiskKeepsATownWithoutItsPicture) {
    Record()->SetDirty();
    Record()->SaveChanges();
    ASSERT_TRUE(Zelk::SaveDataManager::Instance()->Commit(10000));
    Open();
    Place({house, 300, 0, {4, 0, 5}, 33, {0, 1, 0}});
    Layout().changed = true;
    Log::Listener quiet([](const Log::Entry&) {});
    FullDisk disk(Files::Read(Zelk::FileBox::GetPath(Device::Current().PersistentFolder(), "")).size());
    Application::RequestQuit();
    player.WaitUntil("the end", [] { return Application::IsQuitting(); });
    Record()->Reload();
    EXPECT_EQ(Record()->Load(greenValley)->StructuresDecoded().items.back().rotation, 33);
    EXPECT_FALSE(Record()->Load(greenValley)->ThumbnailSprite()) << "its card shows the empty base";
}

// The disk refuses only the settings.
TEST_F(SavedLayoutPlayTest, ARailwayThatWasSavedIsNotCalledLost) {
    Open();
    player.Tap("EditButton");
    player.WaitUntil("the editor", [&] { return player.Sees("StructureButton"); });
    player.WaitSeconds(0.5);
    const std::string settings = Zelk::FileBox::GetPath(Device::Current().PersistentFolder(), "Zelk");
    Files::Delete(settings);
    Files::CreateFolder(settings);
    std::vector<std::string> log;
    {
        Log::Listener listener([&](const Log::Entry& entry) {
            if (entry.level != Log::Level::Information) log.push_back(entry.text);
        });
        Zelk::PlayingTimeSaveData::Instance()->Save();
        Layout().changed = true;
        player.Tap("BackButton");
        player.WaitUntil("the way out", [&] {
            return player.Sees("OKButton") || Layout().CurrentStateIs<LayoutMode::ViewState>();
        });
        player.WaitSeconds(0.5);
        EXPECT_FALSE(player.Sees("OKButton"));
        Files::Delete(settings);
    }
    EXPECT_THAT(log, Contains(HasSubstr("Is a directory")));
}

TEST_F(SavedLayoutPlayTest, FirstLayoutsKeepToTheRules) {
    for (const MLayoutBase* base : MLayoutBase::All()) {
        SCOPED_TRACE(std::string(base->ModelName));
        Open(base->LayoutBaseId);
        player.Look(std::string(base->ModelName));
        EXPECT_EQ(Layout().Rails().size(), 2);
        EXPECT_GT(CarsOn(0).size(), 2);
        EXPECT_GT(Layout().PlacedModels().size(), 30);
        EXPECT_GT(FreeLand(), 0.5f);
        for (const Ref<PlacedModel>& model : Layout().PlacedModels())
            LayoutMode::RequirePlacingModel(model->GetSceneObject(), false);
        player.Wait(3);
        for (const Ref<PlacedModel>& model : Layout().PlacedModels())
            EXPECT_FALSE(model->Colliding())
                << model->GetSceneObject()->Name() << " at " << model->GetTransform()->Position().x << ", "
                << model->GetTransform()->Position().z;
        Leave();
    }
}

TEST_F(SavedLayoutPlayTest, TimesOfDayFollowEachOther) {
    Open();
    Task<> night = Layout().ChangeTime(LayoutTime::Night), evening = Layout().ChangeTime(LayoutTime::Evening);
    player.Do(std::move(night));
    player.Do(std::move(evening));
    player.Wait();
    std::vector<std::string> scenes;
    for (const Ref<Scene>& scene : Scenes::Loaded()) scenes.push_back(scene->Name());
    EXPECT_THAT(scenes, ElementsAre("LayoutSceneBase", "Layout06_pA", "LayoutSceneBaseEvening"));
    EXPECT_EQ(NowTimeSettings::Instance()->Value().Get(), LayoutTime::Evening);

    EnvironmentSettings outside = Environment::Current();
    EXPECT_EQ(outside.emissionStrength, 1.5f);
    Layout().SetTrainInnerLightingSetting();
    EXPECT_EQ(Environment::Current().emissionStrength, 2);
    EXPECT_NE(Environment::Current().reflection, outside.reflection);
    EXPECT_EQ(Environment::Current().glassBright, outside.glassBright) << "of the town's windows";
    Layout().SetTrainOuterLightingSetting();
    EXPECT_EQ(Environment::Current(), outside);

    player.Do(Layout().ChangeTime(LayoutTime(77)));
    EXPECT_EQ(NowTimeSettings::Instance()->Value().Get(), LayoutTime::Daytime) << "damaged";
}

TEST_F(SavedLayoutPlayTest, ALayoutIsShownBehindAnotherScreen) {
    Ref<Scene> screen = Scenes::Active();
    std::shared_ptr<SceneLoad> load = Scenes::Load("Layout06_pA", {.isAdditive = true});
    auto show = [load]() -> Task<> {
        co_await First(load->Completed());
        co_await Layout().InitViewOnly(greenValley);
    };
    player.Do(show());
    player.WaitSeconds(1);
    EXPECT_GT(Placed().size(), 30);
    EXPECT_GT(CarsOn(0).size(), 2);
    EXPECT_FALSE(player.TryFind("LayoutUI/EditButton"));
    Ref<VirtualCamera> before = Zelk::VirtualCameraManager::Instance()->ActiveVC();
    auto isHouseSeen = [](const Ref<PlacedModel>& model) {
        Vector3 roof = model->GetTransform()->Position() + Vector3::Up() * 5;
        Vector3 seen = Camera::Main()->WorldToViewport(roof);
        return model->IsHouse() && seen.z > 0 && Rect{0, 0, 1, 1}.Contains(seen.Xy());
    };
    EXPECT_TRUE(std::ranges::any_of(Layout().PlacedModels(), isHouseSeen))
        << before->GetSceneObject()->Name();
    Layout().Review();
    player.WaitUntil("another view",
                     [&] { return Zelk::VirtualCameraManager::Instance()->ActiveVC() != before; });

    // One train for the catalogue.
    player.Do(Layout().InitTrainViwer(Camera::Main()));
    for (std::string cars : {"8,9,9", "10,11"}) player.Do(Layout().SetTrain(cars));
    EXPECT_THAT(CarsOn(0), ElementsAre(redHead, redMiddle, redHead));
    EXPECT_EQ(Layout().Rails()[0]->Train()->Acceleration(), 1);
    EXPECT_THROW(Layout().SetTrain("10,").await_resume(), FormatError);
    EXPECT_EQ(CarsOn(0).size(), 3);

    Scenes::Unload(load->GetScene());
    player.Wait(2);
    EXPECT_THAT(Scenes::Loaded(), ElementsAre(screen));
}

}  // namespace
