/*
 * Checks what comes out when models and materials are loaded by name through Assets. The fixture
 * points Assets at the program's own folder, so the tests of the windmill, the train and Glass
 * read real content. ReadMaterial writes a file into a temporary folder and points Assets there
 * instead, so a test that also needs the program's content has to ask for that first.
 */
#include <unistd.h>

#include <filesystem>

#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/rendering/Model.h"
#include "engine/rendering/tests/RenderingTest.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneFile.h"

namespace Engine {
namespace {

/// Models and materials as the game finds them: by name.
class ModelTest : public RenderingTest {
protected:
    ModelTest() {
        std::filesystem::create_directories(folder / "materials");
        content = Assets::FolderOfProgram();
        Assets::SetFolders({content});
    }
    ~ModelTest() override {
        // The list of folders outlives the test, so it is emptied before the temporary folder is
        // deleted.
        Assets::SetFolders({});
        std::filesystem::remove_all(folder);
    }

    // Each call overwrites the same file and loads it under the same name. The result is empty
    // when the text has a mistake.
    Ref<Material> ReadMaterial(const std::string& text) {
        Files::Write(folder / "materials/Test.yaml", text);
        Assets::SetFolders({folder});
        return Assets::TryLoad<Material>("Test");
    }

    std::string content;
    // The process number keeps test programs that run side by side out of each other's files.
    std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("rendering-test-" + std::to_string(getpid()));
};

TEST_F(ModelTest, ModelsHavePartsThatMove) {
    Ref<Scene> scene = Scenes::Create("Test");
    SceneFile::ReadScene(
        ReadYaml("Mill: {layer: Default, model: windmill, position: [5, 0, 0]}", "test.yaml"), *scene);
    Ref<SceneObject> mill = scene->Roots().at(0);
    Bounds body = mill->GetComponent<MeshRenderer>().WorldBounds();
    EXPECT_NEAR(body.center.x, 5, .5f);
    EXPECT_GT(body.Max().y, 7);

    Ref<Transform> sails = mill->GetTransform()->TryFindChild("Sails");
    // The lines below follow this reference, so the test has to stop here if the model has no such
    // child.
    ASSERT_TRUE(sails);
    MeshRenderer& cloth = sails->GetSceneObject()->GetComponent<MeshRenderer>();
    Vector3 upright = cloth.WorldBounds().Size();
    // Multiplied on the right, the turn is about the sails' own axis. The bounds lie along the
    // world's axes and so change in size: a square of side 2 turned by 45 degrees needs a box
    // about 2.83 wide.
    sails->SetLocalRotation(sails->LocalRotation() * Quaternion::AngleAxis(45, Vector3::Forward()));
    EXPECT_GT(Length(cloth.WorldBounds().Size() - upright), .5f);

    // Copies share the meshes.
    Ref<SceneObject> copy = Instantiate(mill);
    EXPECT_EQ(
        copy->GetTransform()->TryFindChild("Sails")->GetSceneObject()->GetComponent<MeshRenderer>().GetMesh(),
        cloth.GetMesh());
    EXPECT_EQ(copy->GetComponent<MeshRenderer>().SharedMaterials(),
              mill->GetComponent<MeshRenderer>().SharedMaterials());
}

TEST_F(ModelTest, AModelMayHaveAnotherMaterial) {
    Ref<Scene> scene = Scenes::Create("Test");
    SceneFile::ReadScene(ReadYaml("Mill: {model: {use: windmill, material: Glass}}", "test.yaml"), *scene);
    // The expected list has one entry, so a part that kept another material beside Glass would
    // fail as well.
    for (const Ref<MeshRenderer>& part : scene->Roots().at(0)->GetComponentsInChildren<MeshRenderer>())
        EXPECT_EQ(part->SharedMaterials(), std::vector{Assets::TryLoad<Material>("Glass")});
}

/// One pose for each part that others look for by name.
TEST_F(ModelTest, TrainsHaveWhatTheGameLooksFor) {
    Ref<SceneObject> train = SceneObject::Create("Train");
    Assets::TryLoad<Model>("train_red_head")->ShowOn(train);
    std::map<std::string, int> parts;
    // Counts direct children by name. A name that none of them has reads as 0 below, so a missing
    // part fails its check.
    for (const Transform* part : train->GetTransform()->Children()) parts[part->GetSceneObject()->Name()]++;
    EXPECT_EQ(parts["Bogie"], 2);
    EXPECT_EQ(parts["Cab"], 1);
    EXPECT_GT(parts["HeadLight"], 0);
    EXPECT_GT(parts["TailLamp"], 0);
}

TEST_F(ModelTest, MaterialsAreReadFromFiles) {
    Ref<Material> toy = ReadMaterial("shader: Zelk/Toy\nqueue: 2450\n_Color: \"#FF8000\"\n");
    ASSERT_TRUE(toy);
    EXPECT_EQ(toy->GetShader(), Shader::TryFind("Zelk/Toy"));
    EXPECT_EQ(toy->GetRenderQueue(), 2450);
    // Compared as bytes, since 0x80 is 128 and has no exact value as a fraction of 255.
    EXPECT_EQ(Color32(toy->GetColor("_Color")), Color32(255, 128, 0));
    // The name Test is loaded again below, so the first material is let go and swept before that.
    toy = nullptr;
    SweepObjects();

    Image sea(2, 1);
    sea.SetPixel(1, 0, {0, 0, 255});
    std::filesystem::create_directories(folder / "textures");
    // The picture has to be on disk before the material that names it is read.
    sea.SavePng(folder / "textures/Sea.png");
    Ref<Material> poster = ReadMaterial("shader: Zelk/Toy\n_MainTex: Sea\n");
    ASSERT_TRUE(poster);
    EXPECT_EQ(poster->MainTexture()->Width(), 2);
    EXPECT_EQ(poster->MainTexture()->Name(), "Sea");
}

TEST_F(ModelTest, MistakesInMaterialsAreTold) {
    struct Case {
        const char* text;
        const char* reason;
    };
    for (const Case& each :
         {Case{"shader: Zelk/Tpy\n", "Test.yaml:1: there is no shader 'Zelk/Tpy'"},
          Case{"shader: Zelk/Toy\n_Colour: red\n", "Test.yaml:2: the shader has no property '_Colour'"},
          Case{"shader: Zelk/Toy\n_MainTex: Nowhere\n", "Test.yaml:2: there is no texture 'Nowhere'"}}) {
        std::string logged;
        // Declared after the string it writes to, so it is gone before the string is. A later
        // entry replaces an earlier one, so the reason has to be the last thing logged.
        Log::Listener listener([&](const Log::Entry& entry) { logged = entry.text; });
        EXPECT_FALSE(ReadMaterial(each.text));
        // Only the end is compared, as the folder's path changes with the process.
        EXPECT_THAT(logged, testing::EndsWith(each.reason));
    }
}

}  // namespace
}  // namespace Engine
