#include "zelk/core/objects/SortingLayerSettings.h"

#include "engine/rendering/MeshRenderer.h"
#include "engine/scene/SceneObject.h"

namespace Zelk {

const Type<SortingLayerSettings> SortingLayerSettings::type{
    "Zelk::SortingLayerSettings",
    Component::type,
    {{"sortingLayerName", &SortingLayerSettings::SortingLayerName,
      &SortingLayerSettings::SetSortingLayerName},
     {"sortingOrder", &SortingLayerSettings::SortingOrder, &SortingLayerSettings::SetSortingOrder}}};

void SortingLayerSettings::SetSortingLayerName(std::string_view name) {
    int layer = SortingLayers::Find(name);
    sortingLayerName = name;
    GetSceneObject()->ForEachComponent<Renderer>([&](Renderer& renderer) { renderer.sortingLayer = layer; });
}

void SortingLayerSettings::SetSortingOrder(int order) {
    sortingOrder = order;
    GetSceneObject()->ForEachComponent<Renderer>([&](Renderer& renderer) { renderer.sortingOrder = order; });
}

void SortingLayerSettings::OnCreate() {
    if (auto renderer = GetSceneObject()->TryGetComponent<Renderer>()) {
        sortingLayerName = SortingLayers::Name(renderer->sortingLayer);
        sortingOrder = renderer->sortingOrder;
        return;
    }
    GetSceneObject()->AddComponent<MeshRenderer>();
    SetSortingLayerName(sortingLayerName);
    SetSortingOrder(sortingOrder);
}

}  // namespace Zelk
