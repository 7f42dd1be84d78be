#include "engine/base/Log.h"
#include "engine/base/Task.h"
#include "engine/base/Tween.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

using namespace Engine;

namespace {

/// A sample: goes from place to place, and tells the log of each. Shows how a task waits for movements, and
/// what it can rely on when its object is destroyed on the way.
class TestTween final : public Component {
public:
    static const Type<TestTween> type;

private:
    void OnStart() override {
        StartTaskEndingWith(this, [this] { return Go(); });
    }

    Task<> Go() {
        // Whatever is released like this comes to its end with the task, however that ends.
        struct Finish {
            ~Finish() { Log::Information("Finish"); }
        } finish;
        const Ref<Transform>& transform = GetTransform();
        for (std::size_t i = 0; i < places.size(); i++) {
            co_await Tween::To(transform, &Transform::Position, &Transform::SetPosition, places[i], seconds)
                .EndWith(this);
            Log::Information("Step" + std::to_string(i + 1));
        }
    }

    // Saved.
    std::vector<Vector3> places{{0, 5, 0}, {5, 5, 0}};
    float seconds = 3;
};
const Type<TestTween> TestTween::type{
    "TestTween", Component::type, {{"places", &TestTween::places}, {"seconds", &TestTween::seconds}}};

}  // namespace
