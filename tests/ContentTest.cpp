#include <filesystem>

#include "app/ProjectSettings.h"
#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/graphics/Material.h"
#include "engine/physics/Physics.h"
#include "engine/rendering/Model.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"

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

    std::string content = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content";
    std::string firstScene;
};

TEST_F(ContentTest, EveryFileCanBeRead) {
    for (const std::string& name : NamesIn("materials")) EXPECT_TRUE(Assets::TryLoad<Material>(name)) << name;
    for (const std::string& name : NamesIn("models")) EXPECT_TRUE(Assets::TryLoad<Model>(name)) << name;
    for (const std::string& name : NamesIn("templates"))
        EXPECT_TRUE(Assets::TryLoad<SceneObject>(name)) << name;

    // Read, but not run.
    std::vector<std::shared_ptr<SceneLoad>> loads;
    for (const std::string& name : NamesIn("scenes"))
        loads.push_back(Scenes::Load(name, {.isHeldBack = true}));
    FrameLoop::Step();
    for (const auto& load : loads) {
        EXPECT_TRUE(load->IsReady()) << load->Name();
        DestroyNow(load->GetScene());
    }
}

TEST_F(ContentTest, ScenesOfTheProjectExist) {
    std::vector<std::string> names = Scenes::BuildOrder();
    names.push_back(firstScene);
    for (const std::string& name : names)
        EXPECT_TRUE(Files::Exists(content + "/scenes/" + name + ".yaml")) << name;
}

}  // namespace
}  // namespace Engine
