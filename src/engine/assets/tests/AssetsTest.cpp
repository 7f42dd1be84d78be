/*
 * Tests how assets are found, read and made, on real files in a folder of their own. Each test
 * writes its files, loads them by name through Assets or Scenes, and calls Step where the work is
 * spread over frames. Cards note the thread that read them and count the reads, which shows
 * whether files are read ahead and shared.
 */
#include "engine/assets/Assets.h"

#include <unistd.h>

#include <thread>

#include "engine/assets/Description.h"
#include "engine/assets/TextAsset.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/graphics/Cubemap.h"
#include "engine/rendering/tests/RenderingTest.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneFile.h"

namespace Engine {
namespace {

/// An asset that remembers how it was made.
struct Card final : Object {
    static const Type<Card> type;
    std::string text;
    std::thread::id reader;
    // Grows with each run of the read function below, so a test that sets it to 0 first can tell
    // how many files were truly read.
    static inline int reads = 0;
};
const Type<Card> Card::type{"Card"};

// Made in two steps: the first function only reads and notes its thread, the second builds the
// object from that pair. The split is what lets the reading happen away from the main thread.
const AssetLoader cards(
    TypeOf<Card>(), {"cards/*.txt"},
    [](const AssetFile& file) {
        Card::reads++;
        return std::pair(file.ReadText(), std::this_thread::get_id());
    },
    [](const AssetFile&, const auto& content) {
        Ref<Card> card = New<Card>();
        std::tie(card->text, card->reader) = content;
        return card;
    });

// Scene files know this component as "CardPlayer", the name it is registered under, and fill its
// card by the name of the asset.
struct Player final : Component {
    static const Type<Player> type;
    Ref<Card> card;
};
const Type<Player> Player::type{"CardPlayer", Component::type, {{"card", &Player::card}}};

/// A content folder that is made for each test.
class AssetsTest : public RenderingTest {
protected:
    // The frame loop is shut down and the list of folders emptied before the files under them are
    // deleted.
    ~AssetsTest() override {
        FrameLoop::Shutdown();
        Assets::SetFolders({});
        Files::Delete(folder);
    }

    // The file needs a folder in its name, since what stands before the last slash is created
    // first. Each call also sets the list of folders back to this one alone, so a test that wants
    // others must set them after its last Write.
    void Write(const std::string& file, std::string_view content) {
        Files::CreateFolder(folder + "/" + file.substr(0, file.rfind('/')));
        Files::Write(folder + "/" + file, content);
        Assets::SetFolders({folder});
    }

    // The process id keeps test runs that go on at the same time out of each other's files.
    std::string folder = testing::TempDir() + "assets" + std::to_string(getpid());
};

TEST_F(AssetsTest, MistakesNameTheFileThatOneEdits) {
    Write("scenes/Own.yaml", "A: {}");
    AssetFile own = Assets::FindFile("scenes/*.yaml", "Own");
    EXPECT_EQ(ReadDescription(own).Place(), folder + "/scenes/Own.yaml:1");
    // From here on the file comes from the program's own content, which must have a scene called
    // Home.
    Assets::SetFolders({Assets::FolderOfProgram()});
    AssetFile copy = Assets::FindFile("scenes/*.yaml", "Home");
    EXPECT_THAT(ReadDescription(copy).Place(), testing::StartsWith("content/scenes/Home.yaml:"));
}

TEST_F(AssetsTest, AssetsOfDifferentKindsMayShareAName) {
    Write("materials/Yard.yaml", "shader: Zelk/Toy");
    Write("templates/Yard.yaml", "Template: {}");
    Write("scenes/Yard.yaml", "Scene: {}");
    Write("master/Yard.txt", "Text");
    EXPECT_EQ(Assets::TryLoad<Material>("Yard")->GetShader()->Name(), "Zelk/Toy");
    EXPECT_EQ(Assets::TryLoad<SceneObject>("Yard")->Name(), "Template");
    EXPECT_EQ(Assets::TryLoad<TextAsset>("Yard")->Content(), "Text");
    // The type that is asked for decides which files count, and none of the four is a picture.
    EXPECT_FALSE(Assets::TryLoad<Texture>("Yard"));
    Scenes::Load("Yard");
    Step();
    EXPECT_EQ(Scenes::Active()->Roots().at(0)->Name(), "Scene");
}

TEST_F(AssetsTest, AnEarlierFolderHidesLaterOnes) {
    Write("texts/Sign.txt", "new");
    std::string older = folder + "/older";
    Write("older/texts/Sign.txt", "old");
    Write("older/texts/Other.txt", "other");
    // Set only now, because each Write above has put the single folder back.
    Assets::SetFolders({folder, older});
    EXPECT_EQ(Assets::TryLoad<TextAsset>("Sign")->Content(), "new");
    EXPECT_EQ(Assets::TryLoad<TextAsset>("Other")->Content(), "other");
}

// The scene names Joker itself, but Ace only by way of the template, so reading ahead has to
// follow names through both files.
TEST_F(AssetsTest, FilesAreReadOnAnotherThreadWithAllThatTheyName) {
    Write("cards/Ace.txt", "of hearts");
    Write("cards/Joker.txt", "and fool");
    Write("templates/Player.yaml", "Player: {+CardPlayer: {card: Ace}}");
    Write("scenes/Table.yaml", "Left: {use: Player}\nRight: {use: Player, +CardPlayer: {card: Joker}}");
    Card::reads = 0;
    Scenes::Load("Table");
    Step();
    std::vector<Ref<Player>> players = Scenes::FindAll<Player>();
    ASSERT_EQ(players.size(), 2u);
    EXPECT_EQ(players[0]->card->text, "of hearts");
    EXPECT_EQ(players[1]->card->text, "and fool");
    for (const Ref<Player>& player : players) EXPECT_NE(player->card->reader, std::this_thread::get_id());
    // Asking for a card that is still in use must give the same object, without a third read: the
    // count stays at 2, one for Ace and one for Joker.
    auto load = Assets::Load(TypeOf<Card>(), "Ace");
    Step();
    EXPECT_EQ(load->Result(), players[0]->card);
    EXPECT_EQ(Card::reads, 2);
}

/// A scene whose files are all damaged is told so and still shows that something is there.
TEST_F(AssetsTest, DamagedFilesAreToldAndSomethingStandsIn) {
    Write("models/House.glb", "glTF, but not really");
    Write("textures/Poster.png", "\x89PNG, but not really");
    Write("materials/Poster.yaml", "shader: Zelk/Toy\n_MainTex: Poster");
    Write("materials/Wall.yaml", "shader: Zelk/Wool");
    Write("scenes/Street.yaml",
          "House: {model: House, position: [0, -1, 5]}\n"
          "Poster: {model: House, position: [3, -1, 5], +MeshRenderer: {materials: [Poster]}}\n"
          "Wall: {model: House, position: [-3, -1, 5], +MeshRenderer: {materials: [Wall]}}");
    std::vector<std::string> logged;
    {
        // Listens only within this block, so that the drawing below adds nothing to the list.
        Log::Listener listener([&](const Log::Entry& entry) { logged.push_back(entry.text); });
        Scenes::Load("Street");
        Step();
    }
    using testing::AllOf, testing::HasSubstr;
    // Exactly four lines, in any order: three houses share one damaged model, yet it is told once.
    // The last is about the third line of the scene, where Wall stands.
    EXPECT_THAT(
        logged,
        testing::UnorderedElementsAre(
            AllOf(HasSubstr("The Model 'House' cannot be loaded"), HasSubstr("House.glb")),
            AllOf(HasSubstr("The Texture2D 'Poster' cannot be loaded"), HasSubstr("Poster.png")),
            AllOf(HasSubstr("Wall.yaml:1: there is no shader 'Zelk/Wool'")), HasSubstr("Street.yaml:3")));
    MakeCamera({.fieldOfView = 60});
    Step();
    // Something is there when red exceeds green by more than 60, or when the pixel is black: 200
    // against 100 passes, 120 against 100 does not.
    for (int x : {1, 4, 6}) {
        Color32 shown = Shown(x);
        EXPECT_TRUE(shown.r > shown.g + 60 || shown == black)
            << x << ": " << int(shown.r) << " " << int(shown.g);
    }
}

// The strip of 12 by 2 holds six squares of 2 by 2, so the width of the cubemap is that of one
// side, 2. The ".cube" in the file's name is not part of the asset's name.
TEST_F(AssetsTest, SixSquaresAreACubemap) {
    Image strip(12, 2);
    std::vector<std::byte> png = strip.EncodePng();
    Write("textures/Sky.cube.png", {reinterpret_cast<const char*>(png.data()), png.size()});
    Ref<Texture> sky = Assets::TryLoad<Texture>("Sky");
    ASSERT_TRUE(dynamic_cast<Cubemap*>(sky.Get()));
    EXPECT_EQ(sky->Width(), 2);
}

}  // namespace
}  // namespace Engine
