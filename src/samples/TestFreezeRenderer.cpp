#include "engine/scene/SceneObject.h"
#include "zelk/rendering/effects/FreezeRenderCamera.h"

using namespace Engine;

namespace {

/// Has the scene's camera draw an object only once, and another one in each frame again: those that its
/// members name, whenever they do.
class TestFreezeRenderer final : public Component {
public:
    static const Type<TestFreezeRenderer> type;

private:
    void OnUpdate() override {
        using namespace Zelk::FreezeRenderCameraExtension;
        if (dtarget) UnfreezeRenderObject(std::exchange(dtarget, nullptr));
        if (target) FreezeRenderObject(std::exchange(target, nullptr));
    }

    // Saved.
    Ref<SceneObject> target;
    Ref<SceneObject> dtarget;
};
const Type<TestFreezeRenderer> TestFreezeRenderer::type{
    "TestFreezeRenderer",
    Component::type,
    {{"target", &TestFreezeRenderer::target}, {"dtarget", &TestFreezeRenderer::dtarget}}};

}  // namespace
