/*
 * Measures what the command buffer costs for each draw, against bare OpenGL as the lower bound.
 * The fixture records 500 draws of tiny triangles; one benchmark replays them, one also records
 * them anew, and one issues the equivalent calls by hand. All report draws as items, so their
 * rates can be compared directly.
 */
#include <benchmark/benchmark.h>
#include <epoxy/gl.h>

#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"

namespace Engine {
namespace {

constexpr int draws = 500;
constexpr std::uint16_t triangle[] = {0, 1, 2};
// Far smaller than a pixel when drawn without scaling, so filling costs almost nothing.
constexpr Vector3 corners[] = {{0, 0, 0}, {0, .001f, 0}, {.001f, 0, 0}};

/// Draws of next to nothing, so that handing them over is what takes the time.
class DrawBenchmark : public benchmark::Fixture {
public:
    void SetUp(benchmark::State&) override {
        // The device is started once and stays up for the later benchmarks.
        if (!GraphicsDevice::IsRunning()) GraphicsDevice::Start({.width = 16, .height = 16});
        material = New<Material>(Shader::FromText(R"(shader Plain
vertex
void main() { gl_Position = ViewProjection * ObjectToWorld * vec4(Position, 1.0); }
fragment
out vec4 result;
void main() { result = vec4(1.0); }
)",
                                                  "plain"));
        for (int i = 0; i < 50; i++) {
            meshes.push_back(New<Mesh>());
            meshes.back()->Set(VertexAttribute::Position, corners);
            meshes.back()->SetTriangles(std::vector<int>{0, 1, 2});
        }
        Record();
        // Run once untimed, so that first-use work such as uploading is not measured.
        Graphics::Execute(commands);
    }
    void TearDown(benchmark::State&) override {
        // Recording, meshes and material are let go first, so that the sweep finds them unused.
        commands.Clear();
        meshes.clear();
        material = nullptr;
        Graphics::Reset();
        SweepObjects();
    }

protected:
    void Record() {
        commands.Clear();
        // Neighbouring draws use different meshes, so the vertex array changes with each; every
        // mesh comes up 10 times.
        for (int i = 0; i < draws; i++) commands.DrawMesh(meshes[i % meshes.size()], {}, material);
    }

    CommandBuffer commands;
    std::vector<Ref<Mesh>> meshes;
    Ref<Material> material;
};

BENCHMARK_F(DrawBenchmark, Execute)(benchmark::State& state) {
    for (auto _ : state) {
        Graphics::Execute(commands);
        // Waits for the driver to finish, or work still queued would escape the timing.
        glFinish();
    }
    state.SetItemsProcessed(state.iterations() * draws);
}

BENCHMARK_F(DrawBenchmark, RecordAndExecute)(benchmark::State& state) {
    for (auto _ : state) {
        Record();
        Graphics::Execute(commands);
        glFinish();
    }
    state.SetItemsProcessed(state.iterations() * draws);
}

/// The same calls in a plain loop, with what the device has bound already.
BENCHMARK_F(DrawBenchmark, BareOpenGL)(benchmark::State& state) {
    // Leaves the shader's program bound, which the loop below draws with.
    Graphics::Execute(commands);
    GLint program = 0, array = 0;
    glGetIntegerv(GL_CURRENT_PROGRAM, &program);
    glGetIntegerv(GL_VERTEX_ARRAY_BINDING, &array);
    GLuint arrays[50], buffers[100];
    glGenVertexArrays(50, arrays);
    glGenBuffers(100, buffers);
    for (int i = 0; i < 50; i++) {
        glBindVertexArray(arrays[i]);
        glBindBuffer(GL_ARRAY_BUFFER, buffers[i]);
        glBufferData(GL_ARRAY_BUFFER, sizeof corners, corners, GL_STATIC_DRAW);
        // The index buffer binding is stored in the vertex array, so the array must be bound
        // before it.
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[50 + i]);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, sizeof triangle, triangle, GL_STATIC_DRAW);
        glEnableVertexAttribArray(0);
        glVertexAttribPointer(0, 3, GL_FLOAT, GL_FALSE, 0, nullptr);
    }
    GLint matrix = glGetUniformLocation(GLuint(program), "ObjectToWorld");
    Matrix4x4 identity;
    for (auto _ : state) {
        for (int i = 0; i < draws; i++) {
            // Sent for each draw though it never changes, as objects with places of their own
            // would need.
            glUniformMatrix4fv(matrix, 1, GL_FALSE, identity.Data());
            glBindVertexArray(arrays[i % 50]);
            glDrawElements(GL_TRIANGLES, 3, GL_UNSIGNED_SHORT, nullptr);
        }
        glFinish();
    }
    state.SetItemsProcessed(state.iterations() * draws);
    glBindVertexArray(GLuint(array));
    glDeleteVertexArrays(50, arrays);
    glDeleteBuffers(100, buffers);
}

}  // namespace
}  // namespace Engine
