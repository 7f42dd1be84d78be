#pragma once

#include "engine/assets/Assets.h"
#include "engine/base/Data.h"
#include "engine/base/Time.h"
#include "engine/graphics/tests/GraphicsTest.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneFile.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"

namespace Engine {

/// An overlay canvas on a screen of 64 x 32 pixels, and scenes written as people write them.
class UiTest : public GraphicsTest {
protected:
    UiTest() {
        Clock::Replace(&clock);
        Assets::SetFolders({Assets::FolderOfProgram()});
    }
    ~UiTest() override {
        FrameLoop::Shutdown();
        Assets::SetFolders({});
    }
    void SetUp() override { SetScreen(64, 32); }

    static void SetScreen(int width, int height) { Device::Current().SetResolution({width, height}, false); }

    void Step() {
        clock.Advance(1 / 60.0);
        FrameLoop::Step();
    }

    /// Adds the objects to the active scene.
    static void Read(const std::string& text) {
        SceneFile::ReadScene(ReadYaml(text, "test.yaml"), *Scenes::Active());
    }
    /// Below the canvas that the test has called "UI".
    static Ref<SceneObject> Find(std::string_view path) {
        for (const Ref<SceneObject>& root : Scenes::Active()->Roots())
            if (root->Name() == "UI")
                if (Ref<Transform> found = root->GetTransform()->TryFindChild(path))
                    return found->GetSceneObject();
        ADD_FAILURE() << "There is no " << path;
        return nullptr;
    }
    template <class T>
    static T& Get(std::string_view path) {
        return Find(path)->GetComponent<T>();
    }

    static Color32 Shown(int x, int y) { return Graphics::ReadFrame().Pixel(x, y); }

    ManualClock clock;
};

}  // namespace Engine
