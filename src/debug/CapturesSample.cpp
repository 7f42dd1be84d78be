// What makes the scene "Captures" go: the village behind a panel of glass.
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "rendering/ScreenCopyManager.h"

namespace Zelk {
namespace {

class CapturesSample final : public Component {
public:
    static const Type<CapturesSample> type;

private:
    void OnCreate() override {
        Scenes::Load("Village", {.isAdditive = true});
        ScreenCopyManager::Instance()->Register(20, true)->BindTo(this);
    }
};
const Type<CapturesSample> CapturesSample::type{"Zelk::CapturesSample", Component::type};

}  // namespace
}  // namespace Zelk
