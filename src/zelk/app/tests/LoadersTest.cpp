/*
 * Checks the loaders that share textures, sprites and other assets among several holders. A load
 * tells its holder at once that it waits, does its work in jobs and frames, and then reports
 * success or failure; Base64 texts and assets already loaded are answered within the call. A
 * loader can be cleaned only when its holders are gone. The tests write down what each holder
 * hears and compare the order where it is fixed.
 */
#include <unistd.h>

#include "engine/assets/TextAsset.h"
#include "engine/base/Files.h"
#include "engine/base/Jobs.h"
#include "engine/ui/Picture.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/Sprite.h"
#include "engine/ui/tests/UiTest.h"
#include "zelk/app/loading/CargonLoader.h"
#include "zelk/app/loading/LoaderUtility.h"
#include "zelk/app/loading/SpriteLoader.h"
#include "zelk/app/program/ApplicationUtil.h"
#include "zelk/app/time/TimeManager.h"
#include "zelk/core/numbers/HashExt.h"
#include "zelk/core/objects/SingletonUtil.h"

namespace Zelk {
namespace {

using testing::ElementsAre;

// Indexed by the number of an operation's state, so the order has to match the enum.
const char* const states[] = {"waits", "has", "misses", "loses"};

/// Content and files of its own: pictures of one colour each.
class LoadersTest : public UiTest {
protected:
    // The test's own folder is listed beside the program's, so the pictures here can also be
    // loaded by name, such as "Red", and not just by path.
    LoadersTest() {
        Files::CreateFolder(folder + "/pictures");
        Paint("Red", Color32(255, 0, 0));
        Paint("Blue", Color32(0, 0, 255));
        // Begins like a PNG but has no valid content, so the failure comes from decoding and not
        // from a missing file.
        Files::Write(folder + "/pictures/Broken.png", "\x89PNG and nothing else");
        Files::Write(folder + "/pictures/Note.txt", "Hello");
        Assets::SetFolders({folder, Assets::FolderOfProgram()});
    }
    // Singletons end before the folder they may have loaded from is deleted.
    ~LoadersTest() override {
        SingletonUtil::FinishAll();
        Files::Delete(folder);
    }

    static std::string Png(Color32 color) {
        Image image(2, 2);
        for (int i = 0; i < 4; i++) image.SetPixel(i % 2, i / 2, color);
        std::vector<std::byte> bytes = image.EncodePng();
        return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
    }
    void Paint(const std::string& name, Color32 color) {
        Files::Write(folder + "/pictures/" + name + ".png", Png(color));
    }
    static std::string Base64(const std::string& bytes) {
        return HashExt::ToBase64String({reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()});
    }
    // Jobs finish first; their results are then handed to the holders in the following frames.
    void Wait() {
        FinishJobs();
        for (int i = 0; i < 3; i++) Step();
    }
    /// Writes down what a holder hears.
    auto Hear(const std::string& holder) {
        // The holder's name is copied, since the callback can run long after Hear has returned.
        // The operation's type is left open, so one function serves loaders of different kinds.
        return [=, this](const auto& operation) {
            events.push_back(holder + " " + states[int(operation.state)]);
            // Waiting and failed operations carry no value and add nothing, so indices into loaded
            // count successes only.
            if (operation.value) loaded.push_back(operation.value);
        };
    }
    // Empties the list, so each check sees just what came since the one before.
    std::vector<std::string> TakeEvents() { return std::exchange(events, {}); }

    const std::string folder = testing::TempDir() + "Loaders" + std::to_string(getpid());
    std::vector<std::string> events;
    std::vector<Ref<Object>> loaded;
};

TEST_F(LoadersTest, ATextureIsReadOnceForAll) {
    Texture2DLoader loader(1, 2);
    loader.SetBasePath(folder);
    auto first = loader.LoadFromFile("pictures/Red.png", Hear("first"));
    auto second = loader.LoadFromFile("pictures/Red.png", Hear("second"));
    EXPECT_THAT(TakeEvents(), ElementsAre("first waits", "second waits"));
    Wait();
    EXPECT_THAT(TakeEvents(), ElementsAre("first has", "second has"));
    EXPECT_EQ(loaded.at(0), loaded.at(1));
    // Clean refuses while a holder is left. The references kept in loaded do not count, as the
    // later success shows.
    EXPECT_FALSE(loader.Clean());
    first->Dispose();
    second->Dispose();
    EXPECT_TRUE(loader.Clean());
}

TEST_F(LoadersTest, WhatIsNoPictureFailsAndIsTriedAgain) {
    Texture2DLoader loader(1, 2);
    loader.SetBasePath(folder);
    for (const char* name : {"pictures/Broken.png", "pictures/Note.txt", "pictures/Missing.png"}) {
        SCOPED_TRACE(name);
        auto holder = loader.LoadFromFile(name, Hear("it"));
        Wait();
        EXPECT_THAT(TakeEvents(), ElementsAre("it waits", "it misses"));
    }
    // This holder is kept through its failure. When the file has appeared and another holder asks
    // for it, the load is tried again and the early one hears of the success too.
    auto early = loader.LoadFromFile("pictures/Missing.png", Hear("early"));
    Wait();
    Paint("Missing", Color32(0, 255, 0));
    TakeEvents();
    auto late = loader.LoadFromFile("pictures/Missing.png", Hear("late"));
    Wait();
    // Matched as a set, because neither the order of the two holders nor further events between
    // are fixed.
    EXPECT_THAT(TakeEvents(), testing::IsSupersetOf({"early waits", "early has", "late waits", "late has"}));
}

TEST_F(LoadersTest, AfterItsEndNobodyHearsOfALoad) {
    {
        Texture2DLoader loader(1, 2);
        loader.SetBasePath(folder);
        // The loader ends before the job's result can be handed over. The holder hears that it
        // loses the picture, and nothing more after the Wait.
        loader.LoadFromFile("pictures/Red.png", Hear("it"));
    }
    Wait();
    EXPECT_THAT(TakeEvents(), ElementsAre("it waits", "it loses"));
}

TEST_F(LoadersTest, PicturesOfDifferentKindsAreNeverMixedUp) {
    SpriteLoader loader(10, 20);
    loader.SetBasePath(folder + "/pictures");
    Paint("Same", Color32(1, 2, 3));
    // The same text "Red.png" is a path for one load and an address for the other, so they must
    // not share a result. As an address it fails, because addresses have no file ending, as "Blue"
    // shows.
    std::vector<SpriteLoader::Holder> holders{loader.LoadFromFile("Red.png", Hear("file")),
                                              loader.LoadFromCargon("Red.png", Hear("address")),
                                              loader.LoadFromCargon("Blue", Hear("other address"))};
    Wait();
    EXPECT_THAT(TakeEvents(), testing::IsSupersetOf({"file has", "address misses", "other address has"}));

    // Texts are there at once, and equal ones are one.
    std::string red = Base64(Png(Color32(255, 0, 0))), blue = Base64(Png(Color32(0, 0, 255)));
    loaded.clear();
    for (const std::string& data : {red, blue, red})
        holders.push_back(loader.LoadFromBase64String(data, Hear("data")));
    // There was no Wait: the callbacks have already run inside the calls.
    ASSERT_EQ(loaded.size(), 3);
    EXPECT_EQ(loaded[0], loaded[2]);
    EXPECT_NE(loaded[0], loaded[1]);
    TakeEvents();
    for (const char* data : {"", "no letters of that kind: !", "bm8gcGljdHVyZQ=="})
        holders.push_back(loader.LoadFromBase64String(data, Hear("nothing")));
    // Text that gives no picture fails within the call as well, without an exception.
    EXPECT_THAT(TakeEvents(), ElementsAre("nothing waits", "nothing misses", "nothing waits",
                                          "nothing misses", "nothing waits", "nothing misses"));
    for (const auto& holder : holders) holder->Dispose();
}

TEST_F(LoadersTest, APictureComesOntoTheUiInPlaceOfItsStandIn) {
    SpriteLoader loader(10, 20);
    Read("UI: {+Canvas: , Thumb: {rect: bottom-left 0 0 64 32, +Picture: }}");
    Ref<SceneObject> thumb = Find("Thumb");
    auto show = [&](const std::string& address) {
        // The last argument names the picture shown until the wanted one has come.
        loader.LoadAndSetUI(ImageLoadType::FromCargon, address, thumb, "Black");
    };
    auto shown = [&] { return thumb->GetComponent<Picture>().GetSprite(); };
    // The mark for loading is a child of the object, and Thumb has no other children.
    auto hasMark = [&] { return thumb->GetTransform()->ChildCount() == 1; };
    show("");
    EXPECT_EQ(shown(), LoaderUtility::BlackSprite());
    EXPECT_FALSE(hasMark());

    show("Red");
    EXPECT_EQ(shown(), LoaderUtility::BlackSprite());
    EXPECT_TRUE(hasMark());
    // Another is wanted before that has come.
    show("Blue");
    Wait();
    EXPECT_EQ(shown(), Assets::TryLoad<Sprite>("Blue"));
    EXPECT_FALSE(hasMark());

    show("Missing");
    Wait();
    EXPECT_EQ(shown(), LoaderUtility::BlackSprite());
    EXPECT_FALSE(hasMark());

    // What comes while the object sleeps is there when it wakes.
    thumb->SetActive(false);
    show("Red");
    Wait();
    thumb->SetActive(true);
    // No frame passes between waking and this check, so the sprite is set on waking itself.
    EXPECT_EQ(shown(), Assets::TryLoad<Sprite>("Red"));
    EXPECT_FALSE(loader.Clean());
    // The loader's hold on the picture is tied to the object, so destroying it frees the sprite
    // for cleaning.
    DestroyNow(thumb);
    EXPECT_TRUE(loader.Clean());
}

TEST_F(LoadersTest, OtherGraphicsShowAPictureThroughTheirMaterial) {
    Read("UI: {+Canvas: , Pane: {rect: fill, +RawImage: }}");
    Ref<Material> material = Fill("result = texture(_ImageTex, uv);", "texture _ImageTex");
    Get<RawImage>("Pane").SetMaterial(material);
    Ref<Texture2D> sheet = New<Texture2D>(8, 4);
    SpriteLoader::SetImage(Find("Pane"), New<Sprite>(sheet, Rect{4, 0, 4, 2}), false);
    EXPECT_EQ(material->GetTexture("_ImageTex"), sheet);
    // The sprite's rectangle is given as fractions of the 8 x 4 sheet: 4 / 8 = 0.5 for its left
    // edge and width, 2 / 4 = 0.5 for its height.
    EXPECT_EQ(material->GetTextureRect("_ImageTex"), (Rect{0.5f, 0, 0.5f, 0.5f}));
}

TEST_F(LoadersTest, ATextureFadesIn) {
    TimeManager::Instance();
    ApplicationUtil::Initialize();
    Read("UI: {+Canvas: , Pane: {rect: fill, +RawImage: }}");
    RawImage& pane = Get<RawImage>("Pane");
    Texture2DLoader loader(1, 2);
    loader.SetBasePath(folder);
    auto holder = loader.LoadAndSetUI("pictures/Red.png", &pane);
    Wait();
    // The file has been read by now, but the pane fades out before it gets the texture. It is
    // fully visible again 15 frames later.
    EXPECT_FALSE(pane.GetTexture());
    EXPECT_LT(pane.GetColor().a, 1);
    for (int i = 0; i < 15; i++) Step();
    EXPECT_TRUE(pane.GetTexture());
    EXPECT_EQ(pane.GetColor().a, 1);
}

TEST_F(LoadersTest, AssetsAreLoadedOnceForAll) {
    CargonLoader loader(1, 2);
    std::vector<std::string> log;
    Log::Listener listener([&](const Log::Entry& entry) { log.push_back(entry.text); });
    auto holder = loader.Load<TextAsset>("Note", Hear("note"));
    // The form with two callbacks: the first is for success and must not run here, the second is
    // for failure.
    auto missing = loader.Load<TextAsset>(
        "Nowhere", [](const Ref<TextAsset>&) { ADD_FAILURE(); }, [&] { events.push_back("failure"); });
    Wait();
    EXPECT_THAT(TakeEvents(), ElementsAre("note waits", "note has", "failure"));
    EXPECT_THAT(log, ElementsAre("NowhereのCargonのアセットが見つかりません"));
    auto late = loader.Load<TextAsset>("Note", Hear("late"));
    // The first holder still keeps the asset, so the late one gets it at once and never waits.
    EXPECT_THAT(TakeEvents(), ElementsAre("late has"));

    CargonSmallDataLoader small;
    // Loads without callbacks and gives the same object. A missing asset is null, but one of
    // another type throws.
    EXPECT_EQ(small.Load<TextAsset>("Note"), loaded.at(0));
    EXPECT_FALSE(small.Load<TextAsset>("Nowhere"));
    EXPECT_THROW(small.Load<Sprite>("Note"), InvalidCastError);
}

TEST_F(LoadersTest, SmallPicturesAreThereAtOnce) {
    EXPECT_EQ(LoaderUtility::GetSprite(""), LoaderUtility::GetSprite("Transparent"));
    EXPECT_EQ(LoaderUtility::GetSprite("Black")->GetTexture(), LoaderUtility::BlackTexture());
    EXPECT_EQ(LoaderUtility::GetSprite("Red"), Assets::TryLoad<Sprite>("Red"));
    EXPECT_FALSE(LoaderUtility::GetSprite("Nowhere"));

    std::vector<std::uint8_t> file =
        HashExt::FromBase64String(LoaderUtility::TextureToBase64Jpeg(Assets::TryLoad<Texture2D>("Blue")));
    Image image = Image::Decode(std::as_bytes(std::span(file)), "copy");
    EXPECT_EQ(image.Width(), 2);
    // JPEG loses detail, but a picture of a single colour comes back exactly, so the pixel can be
    // compared without a tolerance.
    EXPECT_EQ(image.Pixel(1, 0), Color32(0, 0, 255));
}

}  // namespace
}  // namespace Zelk
