#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "zelk/app/time/FramerateManager.h"
#include "zelk/ui/lists/UsePoolListElement.h"
#include "zelk/ui/lists/VariableTileLayoutGroup.h"

using namespace Engine;
using namespace Zelk;

namespace {

/// A sample: adds tiles to a group that may have others already. Of each there is only its place while it is
/// out of view, so there may be any number.
class TestVariableTileGroup final : public Component {
public:
    static const Type<TestVariableTileGroup> type;

private:
    void OnStart() override {
        // Nothing moves here by itself.
        FramerateManager::Instance()->RegisterLower(0.1f, true)->BindTo(GetSceneObject());
        Ref<GameObjectPool> pool = GameObjectPool::Create(GetSceneObject(), image);
        for (int i = 0; i < count; i++) UsePoolListElement::AddToContent(pool, group->GetTransform());
    }

    // Saved.
    Ref<VariableTileLayoutGroup> group;
    Ref<SceneObject> image;  // What they are copies of.
    int count = 100;
};
const Type<TestVariableTileGroup> TestVariableTileGroup::type{"TestVariableTileGroup",
                                                              Component::type,
                                                              {{"group", &TestVariableTileGroup::group},
                                                               {"image", &TestVariableTileGroup::image},
                                                               {"count", &TestVariableTileGroup::count}}};

}  // namespace
