#include "engine/ui/detail/Reach.h"

#include <algorithm>
#include <limits>

#include "engine/device/Device.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/controls/Selectable.h"
#include "engine/ui/events/EventSystem.h"

namespace Engine::Detail {
namespace {

/// Controls that stand together, and the room that they take on the screen.
struct Group {
    std::vector<Selectable*> controls;
    Rect area;

    void Add(const Group& other) {
        Vector2 min = other.area.Min(), max = other.area.Max();
        if (!controls.empty()) {
            min = {std::min(min.x, area.x), std::min(min.y, area.y)};
            max = {std::max(max.x, area.Max().x), std::max(max.y, area.Max().y)};
        }
        area = Rect::FromCorners(min, max);
        controls.insert(controls.end(), other.controls.begin(), other.controls.end());
    }
};

/// The first row is what lies beside the topmost group, and so on.
void SortByRows(std::vector<Group>& groups) {
    std::ranges::stable_sort(groups, std::ranges::greater(),
                             [](const Group& each) { return each.area.Max().y; });
    for (auto row = groups.begin(); row != groups.end();) {
        float bottom = row->area.y;
        auto next = std::find_if(row + 1, groups.end(),
                                 [&](const Group& each) { return each.area.Center().y < bottom; });
        std::stable_sort(row, next, [](const Group& a, const Group& b) { return a.area.x < b.area.x; });
        row = next;
    }
}

Group GroupOf(const SceneObject& object) {
    Group group;
    if (!object.IsActiveInHierarchy()) return group;
    if (Ref<Selectable> control = object.TryGetComponent<Selectable>();
        control && control->GetNavigation().mode != Navigation::Mode::None &&
        ReachOf(*control) != Reach::Never)
        group.Add({{control.Get()}, control->ScreenArea()});
    std::vector<Group> parts;
    for (const Transform* child : object.GetTransform()->Children())
        if (Group part = GroupOf(*child->GetSceneObject()); !part.controls.empty())
            parts.push_back(std::move(part));
    SortByRows(parts);
    for (const Group& part : parts) group.Add(part);
    return group;
}

/// It lies over the canvas of the object, as a dialog does.
bool IsAbove(const Ref<SceneObject>& hit, const SceneObject& object) {
    const std::vector<Canvas*>& order = Canvas::InOrder();
    auto place = [&](const SceneObject& each) {
        return std::ranges::find(order, each.TryGetComponentInParents<Canvas>().Get());
    };
    return hit->TryGetComponentInParents<Canvas>() && place(*hit) > place(object);
}

}  // namespace

Reach ReachOf(const Selectable& control) {
    if (!control.IsActiveAndEnabled() || !control.IsInteractable()) return Reach::Never;
    const SceneObject& object = *control.GetSceneObject();
    Vector2 middle = control.ScreenArea().Center();
    static std::vector<PointerHit> hits;
    EventSystem::RaycastAll(middle, hits);
    auto isPart = [&](const PointerHit& hit) {
        return hit.object->GetTransform()->IsChildOf(*object.GetTransform());
    };
    auto found = std::ranges::find_if(hits, isPart);
    if (found != hits.end()) return found == hits.begin() ? Reach::Direct : Reach::Never;
    if (Ref<ScrollView> scroll = object.TryGetComponentInParents<ScrollView>()) {
        middle = scroll->ScreenArea().Center();
        EventSystem::RaycastAll(middle, hits);
    }
    PixelSize screen = Device::Current().ScreenSize();
    bool isOnScreen = Rect{0, 0, float(screen.width), float(screen.height)}.Contains(middle);
    bool isCovered = !hits.empty() && IsAbove(hits.front().object, object);
    return isOnScreen && !isCovered ? Reach::Indirect : Reach::Never;
}

Ref<SceneObject> NearestInView(const Ref<SceneObject>& object) {
    Ref<Selectable> control = object->TryGetComponent<Selectable>();
    Ref<ScrollView> scroll = object->TryGetComponentInParents<ScrollView>();
    if (!control || !scroll || ReachOf(*control) != Reach::Indirect) return object;
    Ref<SceneObject> nearest = object;
    float least = std::numeric_limits<float>::infinity();
    for (const Selectable* other : Selectable::Enabled()) {
        float distance = Distance(other->ScreenArea().Center(), control->ScreenArea().Center());
        if (distance >= least || other->GetSceneObject()->TryGetComponentInParents<ScrollView>() != scroll ||
            ReachOf(*other) != Reach::Direct)
            continue;
        least = distance;
        nearest = other->GetSceneObject();
    }
    return nearest;
}

std::vector<Selectable*> ReachableInOrder() {
    std::vector<Group> scenes;
    std::vector<Ref<Scene>> loaded = Scenes::Loaded();
    loaded.push_back(Scenes::Persistent());
    for (const Ref<Scene>& scene : loaded)
        for (const Ref<SceneObject>& root : scene->Roots())
            if (Group group = GroupOf(*root); !group.controls.empty()) scenes.push_back(std::move(group));
    SortByRows(scenes);
    Group all;
    for (const Group& scene : scenes) all.Add(scene);
    return all.controls;
}

}  // namespace Engine::Detail
