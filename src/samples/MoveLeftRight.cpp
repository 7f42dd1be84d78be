#include "engine/base/Time.h"
#include "engine/scene/Transform.h"

namespace Zelk::Internal {
namespace {

using namespace Engine;

/// Goes to and fro through the middle of the world: something that moves, for scenes that want to see it.
class MoveLeftRight final : public Component {
public:
    static const Type<MoveLeftRight> type;

private:
    void OnUpdate() override {
        GetTransform()->SetPosition({4 * std::sin(float(Time::SinceSceneLoad())), 0, 0});
    }
};
const Type<MoveLeftRight> MoveLeftRight::type{"Zelk::Internal::MoveLeftRight", Component::type};

}  // namespace
}  // namespace Zelk::Internal
