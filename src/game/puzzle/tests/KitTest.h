/*
 * Gives the puzzle tests a running engine and a way to build a kit from a few lines of YAML. Open
 * reads the text into the active scene and prepares every part; after that, Part finds parts by
 * name and Place puts them where they belong. Until Open has run, the kit is empty.
 */
#pragma once

#include "engine/assets/Assets.h"
#include "engine/base/Data.h"
#include "engine/base/Log.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/Shader.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneFile.h"
#include "game/puzzle/ModelParts.h"
#include "game/puzzle/ModelPartsBase.h"
#include "game/puzzle/PuzzleKit.h"
#include "game/puzzle/PuzzleModeModelPlacedManager.h"
#include "zelk/app/program/ProjectSettings.h"
#include "zelk/core/tests/FrameFixture.h"

/// The game's layers and models, and a kit that the test writes. Any error that is logged fails the test,
/// unless it takes it from `errors`.
class KitTest : public Zelk::FrameFixture {
protected:
    // The folders come first, as the shaders and the project settings are found below them. The
    // device is started only once and then serves the following tests.
    KitTest() {
        std::string content = Engine::Assets::FolderOfProgram();
        Engine::Assets::SetFolders({content});
        Engine::Shader::SetFolder(content + "/shaders");
        if (!Engine::GraphicsDevice::IsRunning()) Engine::GraphicsDevice::Start();
        Zelk::ProjectSettings::Apply(content + "/settings/Project.yaml");
    }
    // The errors are checked before anything is torn down, so messages from the clean-up do not
    // count. The rest puts global settings back for the next test.
    ~KitTest() override {
        EXPECT_THAT(errors, testing::IsEmpty());
        Engine::Physics::SetTouchingLayers({});
        Engine::Scenes::SetBuildOrder({});
        Zelk::SingletonUtil::FinishAll();
        Engine::FrameLoop::Shutdown();
        Engine::Layers::SetNames({});
        Engine::Assets::SetFolders({});
    }

    void Open(const std::string& text) {
        Engine::SceneFile::ReadScene(Engine::ReadYaml(text, "Kit.yaml"), *Engine::Scenes::Active());
        kit = PuzzleKit::Open();
        // Each part gets the whole list, as it may refer to parts that come later in it.
        for (const auto& part : kit.partsList) part->Build(kit.partsList);
        registry->SetCurrentBase(kit.root);
    }

    Engine::Ref<ModelParts> Part(std::string_view name) const {
        for (const auto& part : kit.partsList)
            if (part->GetSceneObject()->Name() == name) return part;
        ADD_FAILURE() << "The kit has no part " << name;
        return nullptr;
    }
    // Moves the part first and then registers it, without asking whether it may be placed.
    void Place(std::string_view name) const {
        Part(name)->AdjustDummyTransform();
        registry->AddPlaced(Part(name));
    }

    const Engine::Ref<PuzzleModeModelPlacedManager>& registry = PuzzleModeModelPlacedManager::Instance();
    PuzzleKit kit;
    std::vector<std::string> errors;

private:
    // Declared after errors, so it is destroyed before the list that it writes to. Warnings count
    // as well, not only errors.
    Engine::Log::Listener listener{[this](const Engine::Log::Entry& entry) {
        if (entry.level != Engine::Log::Level::Information) errors.push_back(entry.text);
    }};
};
