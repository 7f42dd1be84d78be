/*
 * Offers the simple bodies and surfaces of MeshBuilderUtil as builders that scene files can fill
 * in. A type object gives each class its name, its base and its members by key, and MakeMesh hands
 * those members to one function of MeshBuilderUtil. That function replaces what the mesh had, so
 * MakeMesh can run again on the same mesh.
 */
#include "zelk/geometry/MeshBuilders.h"

#include "engine/rendering/MeshRenderer.h"
#include "zelk/debug/MemberMarks.h"
#include "zelk/geometry/MeshBuilderUtil.h"

namespace Zelk {
namespace {

/// More would not fit into one mesh.
int Limited(int detail) { return std::clamp(detail, 1, 5); }

}  // namespace

// Lists `pivot` and `invert` once for the types below that name this one as their base. It stands
// above them because statics of one file are built from top to bottom, and a base must be there
// first.
const Type<BodyMeshBuilder> BodyMeshBuilder::type{
    "Zelk::BodyMeshBuilder",
    MeshBuilderBase::type,
    {{"pivot", &BodyMeshBuilder::pivot}, {"invert", &BodyMeshBuilder::invert}}};

const Type<ConeMeshBuilder> ConeMeshBuilder::type{"Zelk::ConeMeshBuilder",
                                                  BodyMeshBuilder::type,
                                                  {{"height", &ConeMeshBuilder::height},
                                                   {"topRadius", &ConeMeshBuilder::topRadius},
                                                   {"bottomRadius", &ConeMeshBuilder::bottomRadius},
                                                   {"sides", &ConeMeshBuilder::sides},
                                                   {"heightSeg", &ConeMeshBuilder::heightSeg}}};
void ConeMeshBuilder::MakeMesh(Mesh& mesh) {
    MeshBuilderUtil::CreateCone(mesh, height, topRadius, bottomRadius, sides, heightSeg, pivot, invert);
}

const Type<CylinderMeshBuilder> CylinderMeshBuilder::type{"Zelk::CylinderMeshBuilder",
                                                          BodyMeshBuilder::type,
                                                          {{"height", &CylinderMeshBuilder::height},
                                                           {"radius", &CylinderMeshBuilder::radius},
                                                           {"sides", &CylinderMeshBuilder::sides},
                                                           {"heightSeg", &CylinderMeshBuilder::heightSeg}}};
void CylinderMeshBuilder::MakeMesh(Mesh& mesh) {
    MeshBuilderUtil::CreateCylinder(mesh, height, radius, sides, heightSeg, pivot, invert);
}

const Type<EggshellMeshBuilder> EggshellMeshBuilder::type{
    "Zelk::EggshellMeshBuilder",
    BodyMeshBuilder::type,
    {{"radius", &EggshellMeshBuilder::radius},
     {"detail", &EggshellMeshBuilder::detail, Limits{1, 5}},
     {"factorA", &EggshellMeshBuilder::factorA},
     {"factorB", &EggshellMeshBuilder::factorB}}};
void EggshellMeshBuilder::MakeMesh(Mesh& mesh) {
    // The clamp holds for what is built, not for the field, which code can set to any number: a
    // detail of 9 builds as 5 and one of 0 as 1.
    MeshBuilderUtil::CreateEggshell(mesh, radius, Limited(detail), factorA, factorB, pivot, invert);
}

const Type<SphereMeshBuilder> SphereMeshBuilder::type{
    "Zelk::SphereMeshBuilder",
    BodyMeshBuilder::type,
    {{"radius", &SphereMeshBuilder::radius}, {"detail", &SphereMeshBuilder::detail, Limits{1, 5}}},
    {.needs = &MeshRenderer::type}};
void SphereMeshBuilder::MakeMesh(Mesh& mesh) {
    MeshBuilderUtil::CreateSphere(mesh, radius, Limited(detail), pivot, invert);
}

const Type<VisibleRangeMeshBuilder> VisibleRangeMeshBuilder::type{
    "Zelk::VisibleRangeMeshBuilder",
    BodyMeshBuilder::type,
    {{"height", &VisibleRangeMeshBuilder::height}, {"bottomSize", &VisibleRangeMeshBuilder::bottomSize}}};
void VisibleRangeMeshBuilder::MakeMesh(Mesh& mesh) {
    // With four sides the cone is a pyramid, and its top is a tiny square rather than a point.
    // `bottomSize` goes in as a radius, from the middle of the base to a corner: 1 makes each side
    // about 1.41 long.
    MeshBuilderUtil::CreateCone(mesh, height, 0.001f, bottomSize, 4, 0, pivot, invert);
}

const Type<TriCircleXZMeshBuilder> TriCircleXZMeshBuilder::type{
    "Zelk::TriCircleXZMeshBuilder",
    MeshBuilderBase::type,
    {{"radius", &TriCircleXZMeshBuilder::radius}, {"detail", &TriCircleXZMeshBuilder::detail}}};
void TriCircleXZMeshBuilder::MakeMesh(Mesh& mesh) {
    // `detail` divides the disc into rings here and does not multiply triangles by four, so it
    // goes on without Limited.
    MeshBuilderUtil::CreateTriCircle(mesh, radius, detail, MeshBuilderUtil::Plane::XZ);
}

const Type<CubeMeshBuilder> CubeMeshBuilder::type{
    "Zelk::CubeMeshBuilder", MeshBuilderBase::type, {{"Size", &CubeMeshBuilder::Size}}};
void CubeMeshBuilder::MakeMesh(Mesh& mesh) { MeshBuilderUtil::CreateCube(mesh, Size); }

}  // namespace Zelk
