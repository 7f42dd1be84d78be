#pragma once

namespace Engine::Detail {

/// What the driver calls the graphics side of an object. It belongs to one run of the device and means
/// nothing to the next.
struct GpuName {
    unsigned name = 0;
    unsigned run = 0;
    bool isCube = false;
};

/// The graphics side of a mesh, and what it has not heard of yet.
struct GpuMesh {
    GpuName vertexArray;
    unsigned vertexBuffers[4] = {};
    unsigned indexBuffer = 0;
    bool isLayoutStale = true;
    bool areVerticesStale = true;
    bool areIndicesStale = true;
    unsigned highestIndex = 0;
    bool hasComplained = false;
};

}  // namespace Engine::Detail
