#include "engine/assets/Assets.h"

#include <unistd.h>

#include "engine/assets/TextAsset.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/graphics/Cubemap.h"
#include "engine/rendering/tests/RenderingTest.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneFile.h"

namespace Engine {
namespace {

/// A content folder that is made for each test.
class AssetsTest : public RenderingTest {
protected:
    ~AssetsTest() override {
        FrameLoop::Shutdown();
        Assets::SetFolders({});
        Files::Delete(folder);
    }

    void Write(const std::string& file, std::string_view content) {
        Files::CreateFolder(folder + "/" + file.substr(0, file.rfind('/')));
        Files::Write(folder + "/" + file, content);
        Assets::SetFolders({folder});
    }

    std::string folder = testing::TempDir() + "assets" + std::to_string(getpid());
};

TEST_F(AssetsTest, AssetsOfDifferentKindsMayShareAName) {
    Write("materials/Yard.yaml", "shader: Zelk/Toy");
    Write("templates/Yard.yaml", "Template: {}");
    Write("scenes/Yard.yaml", "Scene: {}");
    Write("master/Yard.txt", "Text");
    EXPECT_EQ(Assets::TryLoad<Material>("Yard")->GetShader()->Name(), "Zelk/Toy");
    EXPECT_EQ(Assets::TryLoad<SceneObject>("Yard")->Name(), "Template");
    EXPECT_EQ(Assets::TryLoad<TextAsset>("Yard")->Content(), "Text");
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
    Assets::SetFolders({folder, older});
    EXPECT_EQ(Assets::TryLoad<TextAsset>("Sign")->Content(), "new");
    EXPECT_EQ(Assets::TryLoad<TextAsset>("Other")->Content(), "other");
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
        Log::Listener listener([&](const Log::Entry& entry) { logged.push_back(entry.text); });
        Scenes::Load("Street");
        Step();
    }
    using testing::AllOf, testing::HasSubstr;
    EXPECT_THAT(
        logged,
        testing::UnorderedElementsAre(
            AllOf(HasSubstr("The Model 'House' cannot be loaded"), HasSubstr("House.glb")),
            AllOf(HasSubstr("The Texture 'Poster' cannot be loaded"), HasSubstr("Poster.png")),
            AllOf(HasSubstr("Wall.yaml:1: there is no shader 'Zelk/Wool'")), HasSubstr("Street.yaml:3")));
    MakeCamera({.fieldOfView = 60});
    Step();
    for (int x : {1, 4, 6}) {
        Color32 shown = Shown(x);
        EXPECT_TRUE(shown.r > shown.g + 60 || shown == black)
            << x << ": " << int(shown.r) << " " << int(shown.g);
    }
}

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
