/*
 * Registers a single request, switched off, and then in each update turns it on or off by whether
 * a Renderer on the same object is visible.
 */
#include "zelk/app/time/FramerateKeeperWhenVisible.h"

#include "engine/rendering/Renderer.h"
#include "engine/scene/SceneObject.h"
#include "zelk/app/time/FramerateManager.h"

namespace Zelk {

const Type<FramerateKeeperWhenVisible> FramerateKeeperWhenVisible::type{
    "Zelk::FramerateKeeperWhenVisible",
    Component::type,
    {{"framerate", &FramerateKeeperWhenVisible::framerate}}};

void FramerateKeeperWhenVisible::OnEnable() {
    // Enabling the component again keeps the token it already has, so requests do not pile up.
    if (!token) token = FramerateManager::Instance()->RegisterUpper(float(framerate), false)->BindTo(this);
}

void FramerateKeeperWhenVisible::OnUpdate() {
    Ref<Renderer> renderer = GetSceneObject()->TryGetComponent<Renderer>();
    token->SetEnabled(renderer && renderer->IsVisible());
}

}  // namespace Zelk
