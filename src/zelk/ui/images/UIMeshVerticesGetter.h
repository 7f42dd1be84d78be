#pragma once

#include "engine/graphics/Mesh.h"
#include "engine/ui/MeshBuffer.h"
#include "zelk/core/pools/ListPool.h"

namespace Zelk {

/// Takes a finished mesh apart and adds it to a graphic's mesh. `channels` are those of the canvas: the
/// second texture coordinates, normals and tangents come along when they are among them.
class UIMeshVerticesGetter {
public:
    explicit UIMeshVerticesGetter(int channels);

    void Fetch(const Mesh& mesh);
    void Store(MeshBuffer& mesh) const;

private:
    bool Has(int channel) const { return channels & channel; }

    int channels;
    ListPool<Vector3>::Handle vertices = ListPool<Vector3>::Rent();
    ListPool<Color32>::Handle colors = ListPool<Color32>::Rent();
    ListPool<Vector2>::Handle uv0 = ListPool<Vector2>::Rent();
    ListPool<Vector2>::Handle uv1 = ListPool<Vector2>::Rent();
    ListPool<Vector3>::Handle normals = ListPool<Vector3>::Rent();
    ListPool<Vector4>::Handle tangents = ListPool<Vector4>::Rent();
    ListPool<int>::Handle indices = ListPool<int>::Rent();
};

}  // namespace Zelk
