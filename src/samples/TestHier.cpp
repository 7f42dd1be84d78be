#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "zelk/debug/GizmosDraw.h"
#include "zelk/debug/GizmosUtil.h"
#include "zelk/scene_objects/FindObjects.h"

using namespace Engine;
using namespace Zelk;

namespace {

/// A sample: writes the names of all objects below its own into the picture, and gives an exclamation mark to
/// those that a path finds. Shows how several objects are found by a pattern.
class TestHier final : public Component {
public:
    static const Type<TestHier> type;

private:
    void OnStart() override {
        for (const Ref<SceneObject>& found : FindAllListPool(this, path)) found->SetName(found->Name() + "!");
    }
    void OnLateUpdate() override {
        gizmos.Begin();
        for (const Ref<SceneObject>& object : DescendantsListPool(this))
            GizmosUtil::HandleLabel(object->GetTransform()->Position() + offset, object->Name(), 0.9f);
        gizmos.End();
    }

    // Saved.
    std::string path;
    Vector3 offset;  // From an object to its name.

    GizmosDraw gizmos{Color::Hex(0x5A4636)};
};
const Type<TestHier> TestHier::type{
    "TestHier", Component::type, {{"path", &TestHier::path}, {"offset", &TestHier::offset}}};

}  // namespace
