#pragma once

#include "engine/math/Color.h"
#include "zelk/geometry/MeshBuilderBase.h"

/// The ring that is printed on parts where they are glued together. It lies in the plane of its object's x
/// and y axes, and is open at one side, so that one sees how two rings belong together.
///
/// Both edges lie on the unit circle; the shader draws them apart by what is in the second texture
/// coordinates: how wide the ring is, and 1 for the outer edge.
class ModelPartsGlueSimplePolygon final : public Zelk::MeshBuilderBase {
public:
    static const Engine::Type<ModelPartsGlueSimplePolygon> type;
    ModelPartsGlueSimplePolygon();

    // Saved. Call Validate after a change.
    float size = 0.25f;
    Engine::Color color = Engine::Color::White();
    float rot;  // Of the ring, in degrees. Drawn by lot until one is chosen.
    bool show = true;

protected:
    void MakeMesh(Engine::Mesh& mesh) override;
};
