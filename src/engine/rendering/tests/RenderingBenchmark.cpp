/*
 * Measures what the engine costs when it draws many balls, once against the same OpenGL calls made
 * by hand and once with the graphics device shut down. Fill builds the balls and the camera. The
 * sun's pass joins a frame while shadowMap is set, which AgainstBareOpenGL does and TearDown
 * undoes. That benchmark renders one frame, reads back what the engine had bound, replays it in a
 * bare loop, and takes times once both give the same picture.
 */
#include <benchmark/benchmark.h>
#include <epoxy/gl.h>

#include <algorithm>
#include <chrono>
#include <numeric>

#include "engine/assets/Assets.h"
#include "engine/device/Device.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/ToyVertex.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/MeshRenderer.h"
#include "engine/rendering/RenderList.h"
#include "engine/rendering/RenderPass.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
namespace {

constexpr int width = 1280, height = 720, shadowSize = 1024;

// Kept outside the fixture because the pass and its feature live as long as the program and have
// to reach them.
Ref<RenderTexture> shadowMap;
Ref<Material> shadowMaterial;
Matrix4x4 sunView, sunProjection;

/// Everything casts a shadow in every frame.
class ShadowPass final : public RenderPass {
public:
    ShadowPass() : RenderPass(PassEvent::BeforeRendering) {}
    void Execute(PassContext& context) override {
        // The list keeps its items after the frame, and the benchmark reads them to build its bare
        // loop.
        casters.Find({.view = sunView, .projection = sunProjection});
        // No colour target: the shadow map takes depth alone.
        context.commands.SetRenderTarget({}, shadowMap);
        context.commands.SetViewProjection(sunView, sunProjection);
        context.commands.ClearRenderTarget();
        casters.DrawOpaque(context.commands, shadowMaterial);
    }
    RenderList casters;
};
ShadowPass shadowPass;
const RenderFeature shadows(0, [](Camera&, std::vector<RenderPass*>& passes) {
    if (shadowMap) passes.push_back(&shadowPass);
});

class RenderingBenchmark : public benchmark::Fixture {
public:
    void SetUp(benchmark::State&) override { Device::Current().SetResolution({width, height}, false); }
    void TearDown(benchmark::State&) override {
        shadowMap = nullptr;
        shadowMaterial = nullptr;
        // The references held here go first, so that the sweep at the end can collect what they
        // kept.
        objects.clear();
        FrameLoop::Shutdown();
        Graphics::Reset();
        SweepObjects();
    }

protected:
    /// A ball of about 700 triangles.
    static Ref<Mesh> MakeBall() {
        // 20 rows of 20 points make 400 vertices. The 19 bands between them have 40 triangles
        // each, 760 in all, of which the 40 with two corners at the same pole have no area.
        constexpr int around = 20, up = 19;
        std::vector<ToyVertex> vertices;
        std::vector<int> triangles;
        for (int row = 0; row <= up; row++)
            for (int i = 0; i < around; i++) {
                // Row 0 looks to one pole at -90 degrees and row 19 to the other at 90. The vector
                // has length 1, so it serves as position and as normal.
                Vector3 out = Quaternion::Euler({float(row) * 180 / up - 90, float(i) * 360 / around, 0}) *
                              Vector3::Forward();
                vertices.push_back({.position = out, .normal = ToyVertex::Pack(out), .color = {200, 90, 60}});
                // The last column joins the first again: after 19 comes 0.
                int next = (i + 1) % around, here = row * around;
                // The first row adds its points but has no row before it to join. For row 1 and
                // column 0 the corners are 20, 0, 1 and 20, 1, 21.
                if (row == 0) continue;
                for (int corner : {here + i, here + i - around, here + next - around, here + i,
                                   here + next - around, here + next})
                    triangles.push_back(corner);
            }
        Ref<Mesh> mesh = New<Mesh>();
        mesh->SetLayout(int(vertices.size()), ToyVertex::layout);
        mesh->SetVertexData(std::as_bytes(std::span(vertices)));
        mesh->SetTriangles(triangles);
        return mesh;
    }

    /// Rows of balls, all in view.
    void Fill(int count, const Ref<Material>& material) {
        // Meshes of the same shape but each its own object, so the draws don't all share one
        // vertex array.
        std::vector<Ref<Mesh>> meshes(20);
        std::ranges::generate(meshes, MakeBall);
        for (int number = 0; number < count; number++) {
            // Visits each place once as long as count shares no factor with 387, which is 9 * 43.
            // That holds for 200 and 1000. With 200 the places begin 0, 187, 174.
            int i = number * 387 % count;  // In no order.
            Ref<SceneObject> object = SceneObject::Create("Ball");
            // 25 in a row, from x = -24 to 24, and the rows 3 apart. Place 187 is column 12 of row
            // 7, at x = 0 and z = 51.
            object->GetTransform()->SetPosition({float(i % 25 - 12) * 2, 0, float(i / 25) * 3 + 30});
            objects.push_back(object->AddComponent<MeshRenderer>());
            objects.back()->SetMesh(meshes[std::size_t(i) % meshes.size()]);
            objects.back()->SetSharedMaterials({material});
        }
        Ref<SceneObject> eye = SceneObject::Create("Camera");
        eye->GetTransform()->SetPose({0, 16, 0}, Quaternion::Euler({20, 0, 0}));
        camera = eye->AddComponent<Camera>();
        camera->clearMode = ClearMode::Color;
        // The bare loop draws into a plain target, so smoothed edges would make the pictures
        // differ.
        camera->smoothsEdges = false;
    }

    Ref<Camera> camera;
    std::vector<Ref<MeshRenderer>> objects;
};

// Milliseconds on a clock that is never set back.
double Time(auto&& action) {
    auto begin = std::chrono::steady_clock::now();
    action();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - begin).count();
}

/// Other work on the machine only ever makes things slower.
double CalmestTenth(std::vector<double> times) {
    std::ranges::sort(times);
    std::size_t count = std::max<std::size_t>(times.size() / 10, 1);
    return std::accumulate(times.begin(), times.begin() + std::ptrdiff_t(count), 0.0) / double(count);
}

/// 200 models of 700 triangles with shadows, through the engine and in a bare loop by turns. The ratio should
/// stay below 1.25.
BENCHMARK_F(RenderingBenchmark, AgainstBareOpenGL)(benchmark::State& state) {
    // OwnShare leaves the device shut down, and the two may run in either order.
    if (!GraphicsDevice::IsRunning()) GraphicsDevice::Start();
    Shader::SetFolder(Assets::FolderOfProgram() + "/shaders");
    Ref<Material> toy = New<Material>(Shader::TryFind("Zelk/Toy"));
    shadowMaterial = New<Material>(Shader::TryFind("Zelk/Light/Shadow"));
    shadowMap = New<RenderTexture>(RenderTextureDescription{shadowSize, shadowSize, 16, RenderFormat::Depth});
    Fill(200, toy);
    sunView = Matrix4x4::LookAt({0, 40, 40}, {0, 0, 45});
    sunProjection = Matrix4x4::Orthographic(-40, 40, -40, 40, 0, 100);
    Graphics::Globals().SetTexture("_ShadowMap", shadowMap);
    // Read from right to left: from the world into the sun's view, through its projection, then
    // from -1..1 to the 0..1 of a texture. -1 becomes 0 and 1 becomes 1.
    Graphics::Globals().SetMatrix(
        "_ShadowMatrix",
        Matrix4x4::Translate({.5f, .5f, .5f}) * Matrix4x4::Scale({.5f, .5f, .5f}) * sunProjection * sunView);
    auto drawWithEngine = [&] {
        camera->Render();
        // Waits for the graphics card, so that its work falls within the measured time.
        glFinish();
    };
    // Has to come before the lists are read below, as this frame fills the one of the shadow pass.
    drawWithEngine();

    // What the engine has bound for each of them.
    struct Bound {
        GLint program = 0, framebuffer = 0, matrix = 0;
        std::vector<GLint> arrays;
        // Goes with the array at the same index.
        std::vector<Matrix4x4> places;
    };
    // Draws each item by itself and asks OpenGL what is bound afterwards. Program and frame buffer
    // are read once, after the loop, since all items of a call share material and targets.
    auto look = [&](const RenderList& list, const Ref<Material>& material, const Ref<RenderTexture>& color,
                    const Ref<RenderTexture>& depth, const Matrix4x4& view, const Matrix4x4& projection) {
        Bound bound;
        for (const RenderItem& item : list.Opaque()) {
            CommandBuffer commands;
            commands.SetRenderTarget(color, depth);
            commands.SetViewProjection(view, projection);
            commands.DrawMesh(item.mesh, item.renderer->DrawnAt(), material);
            Graphics::Execute(commands);
            glGetIntegerv(GL_VERTEX_ARRAY_BINDING, &bound.arrays.emplace_back());
            bound.places.push_back(item.renderer->DrawnAt());
        }
        glGetIntegerv(GL_CURRENT_PROGRAM, &bound.program);
        glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &bound.framebuffer);
        bound.matrix = glGetUniformLocation(GLuint(bound.program), "ObjectToWorld");
        return bound;
    };
    RenderList visible;
    visible.Find({.view = camera->View(), .projection = camera->Projection()});
    Ref<RenderTexture> picture = New<RenderTexture>(width, height, 24);
    Bound casters = look(shadowPass.casters, shadowMaterial, nullptr, shadowMap, sunView, sunProjection);
    Bound shown = look(visible, toy, picture, nullptr, camera->View(), camera->Projection());
    // One count serves all draws because the balls have the same triangles.
    GLint count = objects[0]->GetMesh()->GetSubMesh(0).count;

    auto drawBare = [&] {
        auto draw = [&](const Bound& bound, int targetWidth, int targetHeight) {
            glBindFramebuffer(GL_FRAMEBUFFER, GLuint(bound.framebuffer));
            glViewport(0, 0, targetWidth, targetHeight);
            glUseProgram(GLuint(bound.program));
            glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
            // What changes from ball to ball is just the matrix and the vertex array.
            for (std::size_t i = 0; i < bound.arrays.size(); i++) {
                glUniformMatrix4fv(bound.matrix, 1, GL_FALSE, bound.places[i].Data());
                glBindVertexArray(GLuint(bound.arrays[i]));
                // The vertex array brings its index buffer, so the null pointer means its
                // beginning. 400 vertices fit into 16 bits.
                glDrawElements(GL_TRIANGLES, count, GL_UNSIGNED_SHORT, nullptr);
            }
        };
        glClearColor(0, 0, 0, 1);
        glColorMask(false, false, false, false);
        glEnable(GL_POLYGON_OFFSET_FILL);
        glPolygonOffset(1.5f, 2);
        draw(casters, shadowSize, shadowSize);
        glDisable(GL_POLYGON_OFFSET_FILL);
        // Clearing obeys the mask too, so colours have to be switched on before the second draw.
        glColorMask(true, true, true, true);
        draw(shown, width, height);
        // As the engine leaves its picture in the frame buffer.
        Graphics::Blit(picture, TargetId::FrameBuffer());
        glFinish();
    };

    auto pictureOf = [](auto& draw) {
        draw();
        Image frame = Graphics::ReadFrame();
        return std::vector<std::uint8_t>(frame.Bytes().begin(), frame.Bytes().end());
    };
    // Times are worth comparing only when both ways do the same work, so a difference ends the
    // benchmark before the loop.
    if (pictureOf(drawWithEngine) != pictureOf(drawBare)) {
        state.SkipWithError("The two pictures differ.");
        return;
    }
    std::vector<double> engine, bare;
    // Taken by turns, so a slow spell of the machine falls on both.
    for (auto _ : state) {
        engine.push_back(Time(drawWithEngine));
        bare.push_back(Time(drawBare));
    }
    state.counters["engine_ms"] = CalmestTenth(engine);
    state.counters["bare_ms"] = CalmestTenth(bare);
    state.counters["ratio"] = CalmestTenth(engine) / CalmestTenth(bare);
}

/// 1,000 visible objects, without the driver.
BENCHMARK_F(RenderingBenchmark, OwnShare)(benchmark::State& state) {
    GraphicsDevice::Shutdown();
    Fill(1000, New<Material>(Shader::FromText("shader Plain\nfragment\nvoid main() {}\n", "plain")));
    // There is no shadow map here, so the shadow pass stays out of these frames.
    for (auto _ : state) camera->Render();
}

}  // namespace
}  // namespace Engine
