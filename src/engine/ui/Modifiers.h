#pragma once

#include "engine/base/Object.h"
#include "engine/graphics/Fwd.h"
#include "engine/math/Vector.h"
#include "engine/rendering/Fwd.h"
#include "engine/ui/Fwd.h"

namespace Engine {

// Components with these interfaces work on the graphics of their own object, in the order in which they
// stand there, while they are active and enabled. Mark the graphic when what they do changes.

class MeshModifier {
public:
    /// Each time the graphic has been built anew. A text is one mesh: uv0.xy are places in the picture of its
    /// letters, and letters.glsl draws them even when nothing else is left.
    virtual void ModifyMesh(MeshBuffer& mesh) = 0;

protected:
    ~MeshModifier() = default;
};

class MaterialModifier {
public:
    /// The given material, which is null for the UI's own, or another one in its place. One that asks
    /// something of the stencil keeps that; others are given what the masks above them want.
    virtual Ref<Material> ModifyMaterial(const Ref<Material>& material) = 0;

protected:
    ~MaterialModifier() = default;
};

/// Lets touches through to what lies below. Asked for the graphics on its object and below it.
class RaycastFilter {
public:
    /// The camera is null for canvases on the screen.
    virtual bool Takes(Vector2 screenPoint, const Ref<Camera>& camera) const = 0;

protected:
    ~RaycastFilter() = default;
};

}  // namespace Engine
