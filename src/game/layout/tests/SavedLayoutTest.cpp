#include <gmock/gmock.h>

#include "engine/base/Errors.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Saved.h"
#include "engine/device/Application.h"
#include "engine/device/RecordingDevice.h"
#include "engine/graphics/Texture2D.h"
#include "engine/ui/Sprite.h"
#include "game/layout/LayoutModeSaveDataManager.h"
#include "game/layout/detail/StructureStream.h"
#include "game/railway/tests/RailwayTest.h"
#include "zelk/save_data/boxes/FileBox.h"

using namespace Engine;
using SaveData = LayoutModeSaveDataManager::SaveData;
using Structures = LayoutModeSaveDataManager::Structures;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

constexpr int house = 101, tree = 401;

Structures MakeTown() {
    return {{{.id = house,
              .uniqueId = 3,
              .onUniqueId = 0,
              .position = {1.5f, 0, -2},
              .rotation = 90,
              .normal = {0, 1, 0}},
             {.id = tree,
              .uniqueId = 1LL << 40,
              .onUniqueId = 3,
              .position = {0.1f, 2, 4},
              .rotation = -15,
              .normal = {0.6f, 0.8f, 0}}}};
}

/// A 2 x 1 picture.
Image MakeImage(Color32 left, Color32 right) {
    Image image(2, 1);
    image.SetPixel(0, 0, left);
    image.SetPixel(1, 0, right);
    return image;
}

class SavedLayoutTest : public RailwayTest {
protected:
    SavedLayoutTest() { Device::Replace(&device); }
    ~SavedLayoutTest() override {
        Zelk::SingletonUtil::FinishAll();
        Application::Reset();
        Device::Replace(nullptr);
    }
    std::vector<std::string> TakeLog() { return std::exchange(log, {}); }

    RecordingDevice device;  // With a folder for saves.
    std::vector<std::string> log;
    Log::Listener listener{[this](const Log::Entry& entry) {
        if (entry.level != Log::Level::Information) log.push_back(entry.text);
    }};
};

TEST_F(SavedLayoutTest, StructuresComeBackAsTheyWere) {
    for (const Structures& town : {MakeTown(), Structures()})
        EXPECT_EQ(StructureStream::Read(StructureStream::Write(town)).items, town.items);
}

TEST_F(SavedLayoutTest, ReadsWhatOtherProgramsWrite) {
    // A list with room for four, of which the last three are null; the structure stands inside the array, and
    // its members in another order, beside one that is new.
    std::vector<std::uint8_t> bytes;
    auto put = [&]<class V>(V value) {
        auto raw = std::bit_cast<std::array<std::uint8_t, sizeof(V)>>(value);
        bytes.insert(bytes.end(), raw.begin(), raw.end());
    };
    auto text = [&](std::string_view value) {
        put(std::uint8_t(value.size()));
        bytes.insert(bytes.end(), value.begin(), value.end());
    };
    auto byte = [&](int value) { put(std::uint8_t(value)); };
    byte(0), put(1), put(-1), put(1), put(0);
    byte(12), put(2), text("Town");
    byte(5), put(1), text("Town.Structures"), put(1), text("items"), byte(3), text("List`1"), put(2);
    byte(9), put(3);
    byte(4), put(3), text("List`1"), put(3), text("_items"), text("_size"), text("_version");
    byte(4), byte(0), byte(0), text("Item[]"), put(2), byte(8), byte(8), byte(9), put(4), put(1), put(7);
    byte(7), put(4), byte(0), put(1), put(4), byte(4), text("Item"), put(2);
    byte(5), put(5), text("Item"), put(7);
    for (const char* name : {"normal", "colour", "id", "uniqueId", "onUniqueId", "position", "rotation"})
        text(name);
    for (int kind : {4, 0, 0, 0, 0, 4, 0}) byte(kind);
    text("Vector"), put(2), byte(8), byte(8), byte(9), byte(9), text("Vector"), put(2), byte(11), put(2);
    byte(5), put(-1), text("Vector"), put(3), text("x"), text("y"), text("z");
    byte(0), byte(0), byte(0), byte(11), byte(11), byte(11), put(2), put(0.f), put(1.f), put(0.f);
    put(77), put(house), put(std::int64_t(6)), put(std::int64_t(0));
    byte(1), put(-2), put(-1), put(4.f), put(5.f), put(6.f);
    put(45.f);
    byte(13), byte(3);
    byte(11);
    EXPECT_THAT(StructureStream::Read(bytes).items,
                ElementsAre(Structures::Item{house, 6, 0, {4, 5, 6}, 45, {0, 1, 0}}));
}

TEST_F(SavedLayoutTest, DamagedStructuresDoNoHarm) {
    const std::vector<std::uint8_t> whole = StructureStream::Write(MakeTown());
    auto read = [](std::vector<std::uint8_t> bytes) {
        try {
            return int(StructureStream::Read(bytes).items.size());
        } catch (const FormatError&) {
            return -1;
        }
    };
    for (std::size_t i = 0; i < whole.size(); i++) {
        EXPECT_EQ(read({whole.begin(), whole.begin() + std::ptrdiff_t(i)}), -1) << i;
        for (int value : {0, 1, 5, 14, 127, 128, 255}) {
            std::vector<std::uint8_t> changed = whole;
            changed[i] = std::uint8_t(value);
            EXPECT_LE(read(changed), 2) << i;
        }
    }
    TakeLog();

    // What is wrong with one costs that one only.
    Structures town = MakeTown();
    town.items[0].position.x = std::numeric_limits<float>::quiet_NaN();
    Structures::Item unknown = town.items[1];
    unknown.id = 99999;
    town.items.push_back(unknown);
    SaveData layout;
    layout.SetStructures(town);
    EXPECT_THAT(layout.StructuresDecoded().items, ElementsAre(town.items[1]));
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("it is nowhere"), HasSubstr("99999")));
    EXPECT_EQ(layout.GetTotalCost(), 5);

    std::unique_ptr<SaveData> damaged = FromJson<SaveData>(R"({"structures": "AAAA"})");
    EXPECT_THAT(damaged->StructuresDecoded().items, IsEmpty());
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("cannot be read")));
}

TEST_F(SavedLayoutTest, PicturesKeepTheirTransparency) {
    Image picture = MakeImage({200, 200, 200, 255}, {200, 200, 200, 255});
    Image alpha = MakeImage({0, 0, 0, 10}, {0, 0, 0, 250});
    struct Case {
        const char* name;
        Image alpha;
        int left, right;
    };
    const Case cases[] = {{"with alpha", alpha, 10, 250}, {"alone", {}, 255, 255}};
    for (const Case& test : cases) {
        SCOPED_TRACE(test.name);
        SaveData layout;
        layout.SetThumbnail(picture, test.alpha);
        Ref<Sprite> sprite = layout.ThumbnailSprite();
        ASSERT_TRUE(sprite);
        const Image& shown = dynamic_cast<Texture2D&>(*sprite->GetTexture()).Pixels();
        EXPECT_EQ(shown.Pixel(0, 0).a, test.left);
        EXPECT_EQ(shown.Pixel(1, 0).a, test.right);
        EXPECT_NEAR(shown.Pixel(1, 0).r, 200, 3);
        layout.Dispose();
        EXPECT_FALSE(sprite);
    }

    SaveData layout;
    EXPECT_FALSE(layout.ThumbnailSprite());
    layout.SetThumbnail(picture, Image(1, 1));
    EXPECT_FALSE(layout.ThumbnailSprite());
    layout.SetThumbnail(Image(4096, 2048), {});
    EXPECT_FALSE(layout.ThumbnailSprite());
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("another size"), HasSubstr("too large")));
}

TEST_F(SavedLayoutTest, EachBaseKeepsItsLayout) {
    auto open = [](int base) { return LayoutModeSaveDataManager::GetInstance(base); };
    EXPECT_FALSE(open(3)->IsEdited());
    EXPECT_EQ(open(3)->GetSaveDataNamespaceAndKey().key, "LayoutModeSaveDataManager.3");

    auto first = std::make_shared<SaveData>();
    first->SetThumbnail(MakeImage({1, 2, 3, 255}, {}), {});
    open(3)->Save(first);
    // The next one has no picture, and is there all the same.
    auto town = std::make_shared<SaveData>();
    town->SetStructures(MakeTown());
    town->trains = {{10, {10, 11}}};
    town->time = LayoutTime::Night;
    open(3)->Save(town);
    Zelk::SaveDataManager::Instance()->NotifySave(Zelk::SaveDataManager::Importance::Medium);
    Zelk::SingletonUtil::FinishAll();
    SweepObjects();

    std::shared_ptr<SaveData> loaded = open(3)->Load(3);
    EXPECT_TRUE(open(3)->IsEdited());
    EXPECT_FALSE(open(1)->IsEdited());
    EXPECT_EQ(loaded->StructuresDecoded().items, MakeTown().items);
    ASSERT_EQ(loaded->trains.size(), 1);
    EXPECT_EQ(loaded->trains[0].railId, 10);
    EXPECT_THAT(loaded->trains[0].coachs, ElementsAre(10, 11));
    EXPECT_EQ(loaded->time, LayoutTime::Night);
    EXPECT_EQ(loaded->ThumbnailSprite()->Size(), Vector2(2, 1));
    open(3)->Delete();
    EXPECT_FALSE(open(3)->IsEdited());
}

TEST_F(SavedLayoutTest, ACopyStaysOfWhatThisVersionDoesNotKnow) {
    auto open = [] { return LayoutModeSaveDataManager::GetInstance(3); };
    auto restart = [] {
        Zelk::SaveDataManager::Instance()->NotifySave(Zelk::SaveDataManager::Importance::None);
        Zelk::SingletonUtil::FinishAll();
        SweepObjects();
    };
    const std::string path = Zelk::FileBox::GetPath(device.PersistentFolder(), "");

    // A newer version has saved a structure that is new. Looking at the layout loses nothing.
    Structures newer = MakeTown();
    newer.items[0].id = 99999;
    auto town = std::make_shared<SaveData>();
    town->SetStructures(newer);
    open()->Save(town);
    for (int round = 0; round < 2; round++) {
        restart();
        EXPECT_EQ(open()->Load(3)->StructuresDecoded().items.size(), 1);
        EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("99999")));
    }
    EXPECT_FALSE(Files::Exists(path + ".damaged"));
    const std::string before = Files::Read(path);
    open()->Save(std::make_shared<SaveData>());
    EXPECT_TRUE(Files::Read(path + ".damaged") == before);

    // Later it may save layouts in a form of its own.
    Zelk::SaveDataManager::Instance()->SetData(
        open()->GetSaveDataNamespaceAndKey(),
        Zelk::SaveRawData(Zelk::ByteRange(R"({"savedata":["a new form"]})")), 0);
    Zelk::SingletonUtil::FinishAll();
    SweepObjects();
    const std::string later = Files::Read(path);
    EXPECT_FALSE(open()->IsEdited());
    EXPECT_THAT(TakeLog(), testing::Contains(HasSubstr("The layout cannot be read")));
    restart();
    EXPECT_TRUE(Files::Read(path + ".damaged2") == later);
}

}  // namespace
