#pragma once

#include "engine/math/Vector.h"
#include "zelk/geometry/MeshBuilderBase.h"

namespace Zelk {

// Simple bodies for scene files, like the building blocks of `./run --scene Workshop`; MeshBuilderUtil
// explains the numbers.
//
//     Ball:
//       +MeshRenderer:
//       +SphereMeshBuilder: {radius: 0.5}

/// Base of those that have an inside.
class BodyMeshBuilder : public MeshBuilderBase {
public:
    static const Type<BodyMeshBuilder> type;
    Vector3 pivot{0.5f, 0.5f, 0.5f};
    bool invert = false;
};

class ConeMeshBuilder final : public BodyMeshBuilder {
public:
    static const Type<ConeMeshBuilder> type;
    float height = 1, topRadius = 1, bottomRadius = 1;
    int sides = 16, heightSeg = 0;

private:
    void MakeMesh(Mesh& mesh) override;
};

class CylinderMeshBuilder final : public BodyMeshBuilder {
public:
    static const Type<CylinderMeshBuilder> type;
    float height = 1, radius = 1;
    int sides = 16, heightSeg = 0;

private:
    void MakeMesh(Mesh& mesh) override;
};

class EggshellMeshBuilder final : public BodyMeshBuilder {
public:
    static const Type<EggshellMeshBuilder> type;
    float radius = 1, factorA = 0.7f, factorB = 0.1f;
    int detail = 4;

private:
    void MakeMesh(Mesh& mesh) override;
};

class SphereMeshBuilder final : public BodyMeshBuilder {
public:
    static const Type<SphereMeshBuilder> type;
    float radius = 1;
    int detail = 4;

private:
    void MakeMesh(Mesh& mesh) override;
};

/// A pyramid with four sides: the range that can be seen from its top.
class VisibleRangeMeshBuilder final : public BodyMeshBuilder {
public:
    static const Type<VisibleRangeMeshBuilder> type;
    float height = 1, bottomSize = 1;

private:
    void MakeMesh(Mesh& mesh) override;
};

/// A disc that lies flat.
class TriCircleXZMeshBuilder final : public MeshBuilderBase {
public:
    static const Type<TriCircleXZMeshBuilder> type;
    float radius = 1;
    int detail = 4;

private:
    void MakeMesh(Mesh& mesh) override;
};

class CubeMeshBuilder final : public MeshBuilderBase {
public:
    static const Type<CubeMeshBuilder> type;
    Vector3 Size{1, 1, 1};

private:
    void MakeMesh(Mesh& mesh) override;
};

}  // namespace Zelk
