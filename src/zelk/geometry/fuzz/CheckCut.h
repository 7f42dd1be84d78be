#pragma once

#include <cstring>

#include "engine/base/Errors.h"
#include "engine/graphics/Mesh.h"
#include "zelk/geometry/MeshCutter.h"

namespace Zelk {

/// Takes any bytes as a plane and a mesh: first corners, then the triangles between them. Each half has the
/// vertices that its triangles name. Answers what is wrong, or null.
inline const char* CheckCut(const std::uint8_t* bytes, std::size_t size) {
    auto next = [&] {
        if (size == 0) return std::uint8_t(0);
        size--;
        return *bytes++;
    };
    // Mostly small whole numbers, which make corners that meet or lie on the plane.
    auto nextNumber = [&]() -> float {
        std::uint8_t byte = next();
        if (byte < 250) return float(byte % 16) - 8;
        std::uint8_t raw[4] = {next(), next(), next(), next()};
        float number = 0;
        std::memcpy(&number, raw, 4);
        return number;
    };
    auto nextVector = [&] {
        float x = nextNumber(), y = nextNumber();
        return Vector3{x, y, nextNumber()};
    };
    Plane blade{nextVector(), nextNumber()};
    std::vector<Vector3> places(next() % 16u), normals;
    for (Vector3& place : places) place = nextVector();
    for (std::size_t i = 0; i < places.size(); i++) normals.push_back(i % 2 ? Vector3::Up() : nextVector());
    int faceCount = next() % 8;
    std::vector<std::uint16_t> corners;
    while (size > 0) corners.push_back(next() % 17);

    Ref<Mesh> mesh = New<Mesh>();
    mesh->Set(VertexAttribute::Position, places);
    if (!places.empty()) mesh->Set(VertexAttribute::Normal, normals);
    mesh->SetIndexLayout(int(corners.size()), IndexFormat::UInt16);
    mesh->SetIndexData(std::as_bytes(std::span(corners)));
    mesh->SetSubMesh(0, {.count = int(corners.size())});
    const char* fault = nullptr;
    try {
        auto [positive, negative] = MeshCutter().Cut(mesh, blade, faceCount);
        for (const Ref<Mesh>& half : {positive, negative})
            for (int part = 0; half && part < half->SubMeshCount(); part++)
                for (int corner : half->Indices(part))
                    if (corner < 0 || corner >= half->VertexCount()) fault = "a corner that does not exist";
    } catch (const IndexOutOfRangeError&) {
        // The mesh names corners that it does not have.
    }
    return fault;
}

}  // namespace Zelk
