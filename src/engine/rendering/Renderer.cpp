/*
 * Keeps the enabled renderers in one list, in which each knows its own index, and hands out
 * materials either as they were set or as copies made once for the renderer alone.
 */
#include "engine/rendering/Renderer.h"

#include "engine/base/Time.h"

namespace Engine {
namespace {

std::vector<Renderer*>& List() {
    static std::vector<Renderer*> enabled;
    return enabled;
}

}  // namespace

const Type<Renderer> Renderer::type{
    "Renderer",
    Component::type,
    {
        {"materials", &Renderer::SharedMaterials, &Renderer::SetSharedMaterials},
        {"castsShadows", &Renderer::castsShadows},
        {"sortingLayer", &Renderer::sortingLayer},
        {"sortingOrder", &Renderer::sortingOrder},
    }};

const std::vector<Renderer*>& Renderer::Enabled() { return List(); }

void Renderer::SetSharedMaterials(std::vector<Ref<Material>> newMaterials) {
    materials = std::move(newMaterials);
    // The new ones may be shared, so the next OwnMaterials has to copy again.
    ownsMaterials = false;
}

const std::vector<Ref<Material>>& Renderer::OwnMaterials() {
    if (!std::exchange(ownsMaterials, true))
        for (Ref<Material>& material : materials)
            if (material) material = New<Material>(material);
    return materials;
}

bool Renderer::IsVisible() const { return seenIn + 1 == Time::RenderedFrame(); }

PropertyBlock& Renderer::Properties() {
    if (!properties) properties = std::make_shared<PropertyBlock>();
    return *properties;
}

void Renderer::OnEnable() {
    slot = int(List().size());
    List().push_back(this);
}

void Renderer::OnDisable() {
    // The last one moves into the freed slot, so nothing else shifts: when A leaves A, B, C, C
    // goes to 0. Its slot must be set before the pop. If the last one itself leaves, both lines
    // change nothing.
    List().back()->slot = slot;
    List()[std::size_t(slot)] = List().back();
    List().pop_back();
}

}  // namespace Engine
