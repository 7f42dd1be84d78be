#include "zelk/rendering/capture/WithoutScreenshot.h"

#include "engine/rendering/Renderer.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Graphic.h"

namespace Zelk {
namespace {

bool hidden = false;

/// What a picture has changed, to be changed back.
struct Changed {
    std::vector<Ref<Graphic>> graphics;
    std::vector<Ref<Renderer>> renderers;
};
Changed hiddenParts, shownParts;

/// Hides or shows what the mark on this object is about.
void SetVisible(const SceneObject& object, bool isVisible, Changed* changed) {
    object.ForEachComponent<Graphic>([&](Graphic& graphic) {
        if (graphic.IsCulled() != isVisible) return;
        graphic.SetCulled(!isVisible);
        if (changed) changed->graphics.push_back(&graphic);
    });
    object.ForEachComponent<Renderer>([&](Renderer& renderer) {
        if (renderer.IsEnabled() == isVisible) return;
        renderer.SetEnabled(isVisible);
        if (changed) changed->renderers.push_back(&renderer);
    });
    for (Transform* child : object.GetTransform()->Children())
        if (!child->GetSceneObject()->TryGetComponent<WithoutScreenshot>())
            SetVisible(*child->GetSceneObject(), isVisible, changed);
}

void PrepareForPicture() {
    for (const Ref<WithoutScreenshot>& mark : Scenes::FindAll<WithoutScreenshot>(true))
        SetVisible(*mark->GetSceneObject(), mark->invert, mark->invert ? &shownParts : &hiddenParts);
}

// Something may appear before the picture is taken.
const FrameStep prepareAgain(FrameMoment::Layout, -1, [] {
    if (hidden) PrepareForPicture();
});

void SetBack(Changed& changed, bool isVisible) {
    for (const Ref<Graphic>& graphic : changed.graphics)
        if (graphic) graphic->SetCulled(!isVisible);
    for (const Ref<Renderer>& renderer : changed.renderers)
        if (renderer) renderer->SetEnabled(isVisible);
    changed = {};
}

}  // namespace

const Type<WithoutScreenshot> WithoutScreenshot::type{
    "Zelk::WithoutScreenshot", Component::type, {{"invert", &WithoutScreenshot::invert}}};

void WithoutScreenshot::OnCreate() {
    if (invert) SetVisible(*GetSceneObject(), false, nullptr);
}

void WithoutScreenshot::Hide() {
    Show();
    hidden = true;
    PrepareForPicture();
}

void WithoutScreenshot::Show() {
    if (!std::exchange(hidden, false)) return;
    SetBack(shownParts, false);
    SetBack(hiddenParts, true);
}

bool WithoutScreenshot::IsHidden() { return hidden; }

}  // namespace Zelk
