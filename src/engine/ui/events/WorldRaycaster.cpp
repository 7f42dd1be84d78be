#include "engine/ui/events/WorldRaycaster.h"

#include <algorithm>

#include "engine/rendering/Camera.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
namespace {

std::vector<WorldRaycaster*>& Enabled() {
    static std::vector<WorldRaycaster*> enabled;
    return enabled;
}

float DepthOf(const WorldRaycaster* raycaster) {
    Ref<Camera> camera = raycaster->GetSceneObject()->TryGetComponent<Camera>();
    return camera ? camera->depth : 0;
}

}  // namespace

const Type<WorldRaycaster> WorldRaycaster::type{"WorldRaycaster",
                                                Component::type,
                                                {{"layers", &WorldRaycaster::layers}},
                                                {.needs = &Camera::type, .onePerObject = true}};

const std::vector<WorldRaycaster*>& WorldRaycaster::InOrder() {
    std::ranges::sort(Enabled(), std::ranges::greater(), DepthOf);
    return Enabled();
}

void WorldRaycaster::OnEnable() { Enabled().push_back(this); }
void WorldRaycaster::OnDisable() { std::erase(Enabled(), this); }

}  // namespace Engine
