#include <gtest/gtest.h>

#include <map>

#include "Player.h"
#include "engine/cameras/CameraBrain.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/graphics/Mesh.h"
#include "engine/physics/CollisionMesh.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/Renderer.h"
#include "layout_view/TrainCoach.h"

using namespace Engine;

namespace {

/// Finds what is drawn right before a camera, solid or not. Trains do not count: cameras ride in them.
class Sight {
public:
    bool IsBlocked(Vector3 from, Vector3 to) {
        for (const Renderer* renderer : Renderer::Enabled()) {
            if (!renderer->WorldBounds().Contains(to) || !renderer->DrawnMesh()) continue;
            if (renderer->GetSceneObject()->TryGetComponentInParents<TrainCoach>()) continue;
            Matrix4x4 toMesh = renderer->GetTransform()->WorldToLocal();
            float fraction = 0;
            Vector3 normal;
            if (FormOf(*renderer->DrawnMesh())
                    .Raycast(toMesh.Point(from), toMesh.Point(to), fraction, normal))
                return true;
        }
        return false;
    }

private:
    const CollisionMesh& FormOf(const Mesh& mesh) {
        Ref<CollisionMesh>& form = forms[&mesh];
        if (!form) {
            std::vector<int> indices;
            for (int i = 0; i < mesh.SubMeshCount(); i++)
                for (int index : mesh.Indices(i)) indices.push_back(index);
            form = New<CollisionMesh>(mesh.Positions(), indices);
        }
        return *form;
    }

    std::map<const Mesh*, Ref<CollisionMesh>> forms;
};

TEST(TrainPreviewPlayTest, NothingStandsRightBeforeTheCamera) {
    Player player("TrainPreview", {64, 36});
    Camera& camera = player.Get<Camera>("Camera");
    camera.SetEnabled(false);  // Its place is enough, and much quicker.
    Sight sight;
    std::map<std::string, int> seen;
    for (int i = 0; i < 720; i++) {
        player.Wait(10);
        std::string view = player.Get<CameraBrain>("Camera").Live()->GetSceneObject()->Name();
        seen[view]++;
        for (Vector2 point : {Vector2{.5f, .5f}, {.2f, .2f}, {.8f, .2f}, {.2f, .8f}, {.8f, .8f}}) {
            Ray ray = camera.ViewportToRay(point);
            ASSERT_FALSE(sight.IsBlocked(ray.origin, ray.origin + Normalized(ray.direction) * 2))
                << view << " after " << i / 6.0 << " seconds";
        }
    }
    EXPECT_GE(seen.size(), 8u);
}

}  // namespace
