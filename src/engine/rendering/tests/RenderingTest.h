/*
 * Gives rendering tests a clock that they move by hand, and short ways to make a camera, a
 * material and a square and to read a pixel of the result. A test places its objects, calls Step
 * for a whole frame and compares what Shown returns.
 */
#pragma once

#include "engine/base/Time.h"
#include "engine/graphics/tests/GraphicsTest.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/MeshRenderer.h"
#include "engine/rendering/RenderPass.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

/// Scenes of plain squares on a screen of 8 x 4 pixels, without smoothed edges.
class RenderingTest : public GraphicsTest {
protected:
    RenderingTest() { Clock::Replace(&clock); }
    ~RenderingTest() override { FrameLoop::Shutdown(); }

    void Step() {
        // The clock moves before the frame runs, so 60 steps make one second.
        clock.Advance(1 / 60.0);
        FrameLoop::Step();
    }

    /// At the origin, looking along z, with a black background.
    static Ref<Camera> MakeCamera(const CameraSettings& settings = {}) {
        Ref<Camera> camera = SceneObject::Create("Camera")->AddComponent<Camera>();
        camera->SetSettings(settings);
        // These two changes come after SetSettings, which would otherwise overwrite them.
        if (settings.clearMode == ClearMode::Skybox) camera->clearMode = ClearMode::Color;
        camera->smoothsEdges = false;
        return camera;
    }

    // The extra lines go into the head of the shader, before its vertex part. The text that
    // follows begins with a line break, so the last of them needs none.
    static Ref<Material> Paint(Color color, const std::string& lines = {}) {
        Ref<Material> material = New<Material>(Shader::FromText("shader Paint\ncolour _Color\n" + lines + R"(
vertex
void main() { gl_Position = ViewProjection * ObjectToWorld * vec4(Position, 1.0); }
fragment
out vec4 result;
void main() { result = _Color; }
)",
                                                                "paint.shader"));
        material->SetColor("_Color", color);
        return material;
    }

    /// Two metres wide and high, facing a viewer who looks along z.
    static Ref<Mesh> Square() {
        Ref<Mesh> mesh = New<Mesh>();
        mesh->Set(VertexAttribute::Position,
                  std::vector<Vector3>{{-1, -1, 0}, {-1, 1, 0}, {1, 1, 0}, {1, -1, 0}});
        // Two triangles along the diagonal from corner 0 to corner 2, both clockwise for that
        // viewer.
        mesh->SetTriangles(std::vector<int>{0, 1, 2, 0, 2, 3});
        return mesh;
    }

    static Ref<MeshRenderer> MakeSquare(Vector3 place, const Ref<Material>& material, float scale = 1) {
        Ref<SceneObject> object = SceneObject::Create("Square");
        object->GetTransform()->SetPosition(place);
        object->GetTransform()->SetLocalScale({scale, scale, scale});
        Ref<MeshRenderer> renderer = object->AddComponent<MeshRenderer>();
        renderer->SetMesh(Square());
        renderer->SetSharedMaterials({material});
        return renderer;
    }

    // By default a pixel that touches the middle of the screen.
    static Color32 Shown(int x = 4, int y = 2) { return Graphics::ReadFrame().Pixel(x, y); }

    static constexpr Color32 red{255, 0, 0}, green{0, 255, 0}, blue{0, 0, 255}, black{0, 0, 0};
    ManualClock clock;
};

}  // namespace Engine
