#pragma once

#include <memory>
#include <vector>

#include "engine/graphics/CommandBuffer.h"
#include "engine/graphics/Material.h"
#include "engine/scene/Transform.h"

namespace Engine {

class DetailGroup;

/// What a scene object shows to cameras: a mesh (MeshRenderer), a line, particles. Opaque surfaces are drawn
/// by shader, texture and distance, transparent ones by sorting layer, order in it, and from back to front.
class Renderer : public Component, public Drawable {
public:
    static const Type<Renderer> type;

    /// Those that are active and enabled, in no particular order.
    static const std::vector<Renderer*>& Enabled();

    /// One for each sub-mesh; the last one serves for the rest. They may be shared with other renderers.
    const std::vector<Ref<Material>>& SharedMaterials() const { return materials; }
    void SetSharedMaterials(std::vector<Ref<Material>> newMaterials);
    /// Copies that belong to this renderer, made at the first call.
    const std::vector<Ref<Material>>& OwnMaterials();

    /// Values for this renderer alone.
    PropertyBlock& Properties();
    const PropertyBlock* DrawnWith() const override { return properties.get(); }
    const std::shared_ptr<PropertyBlock>& SharedProperties() const { return properties; }

    Matrix4x4 DrawnAt() const override { return GetTransform()->LocalToWorld(); }
    /// The last picture shows it, or its shadow.
    bool IsVisible() const;
    /// A box around all that it draws, in the world.
    virtual Bounds WorldBounds() const = 0;
    /// The mesh for a distance at which one metre fills that share of the picture's height.
    virtual Ref<Mesh> MeshFor(float /*metre*/) const { return DrawnMesh(); }

    // Saved.
    bool castsShadows = true;
    int sortingLayer = 0;  // SortingLayers has their names.
    int sortingOrder = 0;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class DetailGroup;
    friend class RenderList;

    std::vector<Ref<Material>> materials;  // Saved.
    bool ownsMaterials = false;
    std::shared_ptr<PropertyBlock> properties;  // Shared with recorded commands.
    Ref<DetailGroup> detailGroup;               // Decides whether it is drawn. Null without one.
    int slot = -1;                              // Its place among the enabled ones.
    std::int64_t seenIn = -1;                   // The number of the picture.
};

}  // namespace Engine
