#include <gmock/gmock.h>

#include <algorithm>
#include <filesystem>

#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/graphics/Material.h"
#include "engine/models/ModelFile.h"
#include "engine/physics/Physics.h"
#include "engine/rendering/MeshRenderer.h"
#include "engine/rendering/Model.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "game/master_data/MStructure.h"
#include "game/master_data/MTrain.h"
#include "zelk/app/program/ProjectSettings.h"
#include "zelk/scene_objects/FindObjects.h"

namespace Engine {
namespace {

/// All that the game ships, as the build makes it. Whatever is wrong in a file is logged with its line, and
/// fails the test.
class ContentTest : public testing::Test {
protected:
    ContentTest() {
        Assets::SetFolders({content});
        Shader::SetFolder(content + "/shaders");
        firstScene = Zelk::ProjectSettings::Apply(content + "/settings/Project.yaml");
    }
    ~ContentTest() override {
        FrameLoop::Shutdown();
        Assets::SetFolders({});
        Layers::SetNames({});
        Physics::SetTouchingLayers({});
        Scenes::SetBuildOrder({});
    }

    std::vector<std::string> NamesIn(const std::string& folder) const {
        std::vector<std::string> names;
        if (!Files::Exists(content + "/" + folder)) return names;
        for (const std::string& file : Files::ListAll(content + "/" + folder))
            names.push_back(std::filesystem::path(file).replace_extension().string());
        return names;
    }

    /// What the components below describe as bound must be there, or the screen fails when the player opens
    /// it.
    static void ExpectBoundObjects(const Ref<SceneObject>& root, const std::string& file) {
        for (const Ref<Component>& component : root->GetComponentsInChildren<Component>(true))
            for (const Member* member : component->GetType().AllMembers()) {
                const Bind* bind = member->TryGetBind();
                // Paths that lead out of the file are for the scene that it will be in.
                if (!bind || bind->optional || bind->path.starts_with(':') || bind->path.starts_with(".."))
                    continue;
                std::vector<std::string> paths = bind->oldnames;
                paths.push_back(bind->path);
                auto leadsSomewhere = [&](const std::string& path) {
                    return bool(Zelk::TryFind(component, path));
                };
                EXPECT_TRUE(std::ranges::any_of(paths, leadsSomewhere))
                    << file << ": " << component->GetType().Name() << " finds no " << bind->path << " below "
                    << component->GetSceneObject()->Name();
            }
    }

    std::string content = Assets::FolderOfProgram();
    std::string firstScene;
};

TEST_F(ContentTest, EveryFileCanBeRead) {
    for (const std::string& name : NamesIn("materials")) EXPECT_TRUE(Assets::TryLoad<Material>(name)) << name;
    for (const std::string& name : NamesIn("models")) EXPECT_TRUE(Assets::TryLoad<Model>(name)) << name;
    for (const std::string& name : NamesIn("templates")) {
        Ref<SceneObject> object = Assets::TryLoad<SceneObject>(name);
        ASSERT_TRUE(object) << name;
        ExpectBoundObjects(object, name);
    }

    // Read, but not run.
    std::vector<std::shared_ptr<SceneLoad>> loads;
    for (const std::string& name : NamesIn("scenes"))
        loads.push_back(Scenes::Load(name, {.isHeldBack = true}));
    for (const auto& load : loads) {
        for (int i = 0; i < 1000 && !load->IsReady(); i++) FrameLoop::Step();
        ASSERT_TRUE(load->IsReady()) << load->Name();
        for (const Ref<SceneObject>& root : load->GetScene()->Roots()) ExpectBoundObjects(root, load->Name());
        DestroyNow(load->GetScene());
    }
    loads.clear();

    // The templates are no longer needed. Some are used by others, which have to go first.
    for (int i = 0; i < 5; i++) {
        Assets::UnloadUnused();
        FrameLoop::Step();
    }
    for (const Ref<SceneObject>& left : Scenes::Templates()->Roots())
        ADD_FAILURE() << left->Name() << " is never unloaded";
}

TEST_F(ContentTest, WhatThePaletteOffersCanBePlaced) {
    std::vector<std::string> models;
    for (const MStructure* structure : MStructure::All()) models.emplace_back(structure->ModelName);
    for (const MTrain* car : MTrain::All()) models.emplace_back(car->ModelName);
    EXPECT_THAT(models, testing::Contains("person_photographer"));
    for (const std::string& name : models) {
        Ref<SceneObject> object = Assets::TryLoad<SceneObject>(name);
        EXPECT_TRUE(object && !object->GetComponentsInChildren<MeshRenderer>(true).empty()) << name;
    }
}

/// What hangs below a floor reaches into the car, where its hull hides it from all but those who sit there.
TEST_F(ContentTest, NothingStandsInTheAislesOfCars) {
    int cars = 0;
    for (const std::string& name : NamesIn("models")) {
        ModelFile model = ModelFile::Read(Files::Read(content + "/models/" + name + ".glb"), name);
        const ModelNode* interior = model.TryFind("Interior");
        if (!interior) continue;
        cars++;
        // Without the ends, where noses are narrow.
        Bounds aisle = interior->bounds;
        aisle.extents = aisle.extents * Vector3{0.95f, 0.95f, 0.5f};
        for (const ModelNode& node : model.nodes) {
            if (&node == interior) continue;
            Matrix4x4 place = model.GetPlace(*interior).Inverse() * model.GetPlace(node);
            for (const ModelMesh* mesh : {&node.near, &node.far})
                for (std::uint32_t corner : mesh->triangles) {
                    Vector3 at = place.Point(mesh->vertices[corner].position);
                    ASSERT_FALSE(aisle.Contains(at)) << name << " " << at.x << " " << at.y << " " << at.z;
                }
        }
    }
    EXPECT_GE(cars, 6);
}

TEST_F(ContentTest, ScenesOfTheProjectExist) {
    std::vector<std::string> names = Scenes::BuildOrder();
    names.push_back(firstScene);
    for (const std::string& name : names)
        EXPECT_TRUE(Files::Exists(content + "/scenes/" + name + ".yaml")) << name;
}

}  // namespace
}  // namespace Engine
