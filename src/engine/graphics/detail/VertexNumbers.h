#pragma once

#include "engine/graphics/Mesh.h"

namespace Engine::Detail {

/// Bytes of one vertex in a stream.
int Stride(std::span<const VertexElement> layout, int stream);
/// Where an attribute lies in the vertices.
struct VertexPlace {
    const VertexElement* element = nullptr;
    int offset = 0;
    int stride = 0;
    explicit operator bool() const { return element != nullptr; }
};
VertexPlace TryFind(std::span<const VertexElement> layout, VertexAttribute attribute);

/// One element of one vertex as shaders see it: missing numbers are 0, a missing fourth is 1.
Vector4 ReadNumbers(const std::byte* from, const VertexElement& element);

}  // namespace Engine::Detail
