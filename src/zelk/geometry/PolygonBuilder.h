#pragma once

#include <vector>

#include "engine/math/Vector.h"
#include "engine/physics/Fwd.h"
#include "engine/scene/Component.h"
#include "zelk/geometry/Fwd.h"

namespace Zelk {

/// Makes a solid out of an outline that is drawn on the object's own plane, with a collider of the same form.
///
///     Flower:
///       +PolygonBuilder:
///         Points: [[0, 0], [2, 0], [1, 2]]
///         PolygonMesh: {Extrude: 0.4, Elevation: 0.2}
///
/// Whoever changes the numbers later calls UpdateComponents.
class PolygonBuilder final : public Component {
public:
    static const Type<PolygonBuilder> type;

    struct ShapeData {
        static const Type<ShapeData> type;

        bool GenerateFront = true;
        bool GenerateBack = true;
        bool GenerateSides = true;
        /// How deep the solid is, along z.
        float Extrude = 1;
        /// How far its front stands before the object's plane.
        float Elevation = 0.5f;
        bool Enabled = true;
    };

    void UpdateComponents();

    /// A new mesh, empty for a shape that is not enabled. The outline must not cross itself; sides are made
    /// anyway.
    Ref<Mesh> GenerateMesh(const ShapeData& shape, Vector2 frontUVScale = {1, 1},
                           Vector2 backUVScale = {1, 1}, Vector2 sideUVScale = {1, 1}) const;

    // Saved.
    /// In either direction; the last one is joined to the first.
    std::vector<Vector2> Points;
    /// For tools that edit the points.
    std::vector<int> Selected;
    int InsertBefore = 0;
    /// The collider belongs to the flat physics.
    bool _2D = true;
    /// From so many degrees on, a corner is an edge.
    float SmoothAngle = 35;
    /// Texture for each metre.
    Vector2 FrontUVScale{0.25f, 0.25f};
    Vector2 BackUVScale{0.25f, 0.25f};
    Vector2 SideUVScale{0.25f, 0.25f};
    ShapeData PolygonMesh;
    ShapeData PolygonCollider;

private:
    void OnStart() override { UpdateComponents(); }
    void OnDestroy() override;

    // This run only.
    Ref<Mesh> generatedMesh;
    Ref<CollisionMesh> generatedSurface;
};

}  // namespace Zelk
