#include "engine/physics/Physics.h"

#include <benchmark/benchmark.h>
#include <btBulletCollisionCommon.h>
#include <malloc.h>

#include <random>

#include "engine/base/Time.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/MeshCollider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/physics/Solid.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
namespace {

/// A layout of 500 colliders along a winding track and the ground below them, as the engine has it and as
/// Bullet alone has it.
class Layout {
public:
    Layout() {
        Clock::Replace(&clock);
        FrameLoop::Step();
        for (int i = 0; i < 500; i++) {
            float angle = float(i) * 0.05f;
            Vector3 position{std::cos(angle) * (60 + angle * 4), 2, std::sin(angle) * (60 + angle * 4)};
            Vector3 size{number(2, 8), number(2, 6), number(2, 8)};
            Quaternion rotation = Quaternion::Euler({0, number(0, 360), 0});
            Ref<SceneObject> object = SceneObject::Create("Rail");
            object->GetTransform()->SetPose(position, rotation);
            Ref<BoxCollider> box = object->AddComponent<BoxCollider>();
            box->SetSize(size);
            colliders.push_back(box);
            places.push_back(position);
            Add(new btBoxShape({size.x / 2, size.y / 2, size.z / 2}), position, rotation);
        }
        constexpr int side = 50;
        for (int x = 0; x <= side; x++)
            for (int z = 0; z <= side; z++)
                vertices.push_back({float(x * 8 - side * 4), number(-1, 1), float(z * 8 - side * 4)});
        for (int x = 0; x < side; x++)
            for (int z = 0; z < side; z++)
                for (int step : {0, 1, side + 2, 0, side + 2, side + 1})
                    indices.push_back(x * (side + 1) + z + step);
        SceneObject::Create("Ground")->AddComponent<MeshCollider>()->SetMesh(vertices, indices);
        triangles = std::make_unique<btTriangleIndexVertexArray>(int(indices.size() / 3), indices.data(), 12,
                                                                 int(vertices.size()), &vertices[0].x, 12);
        Add(new btBvhTriangleMeshShape(triangles.get(), true), {}, {});

        for (int i = 0; i < 1000; i++) {
            Vector3 from{number(-150, 150), number(5, 60), number(-150, 150)};
            rays.push_back({from, Vector3{number(-150, 150), 0, number(-150, 150)} - from});
        }
    }

    ~Layout() {
        FrameLoop::Shutdown();
        Clock::Replace(nullptr);
        for (auto& object : objects) world.removeCollisionObject(object.get());
    }

    float number(float from, float to) { return std::uniform_real_distribution<float>(from, to)(random); }

    void Add(btCollisionShape* shape, Vector3 position, Quaternion rotation) {
        shapes.emplace_back(shape);
        objects.push_back(std::make_unique<btCollisionObject>());
        objects.back()->setCollisionShape(shape);
        objects.back()->setWorldTransform(btTransform({rotation.x, rotation.y, rotation.z, rotation.w},
                                                      {position.x, position.y, position.z}));
        world.addCollisionObject(objects.back().get());
    }

    std::mt19937 random{1};
    ManualClock clock;
    std::vector<Ref<BoxCollider>> colliders;
    std::vector<Vector3> places;
    std::vector<Ray> rays;

    std::vector<Vector3> vertices;
    std::vector<int> indices;
    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher{&configuration};
    btDbvtBroadphase broadphase;
    btCollisionWorld world{&dispatcher, &broadphase, &configuration};
    std::unique_ptr<btTriangleIndexVertexArray> triangles;
    std::vector<std::unique_ptr<btCollisionShape>> shapes;
    std::vector<std::unique_ptr<btCollisionObject>> objects;
};

template <class Ask>
void ForEachRay(benchmark::State& state, Layout& layout, Ask ask) {
    std::size_t next = 0;
    int hits = 0;
    for (auto _ : state) {
        hits += ask(layout.rays[next]);
        next = (next + 1) % layout.rays.size();
    }
    state.counters["hits"] = benchmark::Counter(hits, benchmark::Counter::kAvgIterations);
}

void NearestHit(benchmark::State& state) {
    Layout layout;
    ForEachRay(state, layout, [](const Ray& ray) { return Physics::Raycast(ray, {.length = 500}) ? 1 : 0; });
}
BENCHMARK(NearestHit);

btVector3 EndOf(const Ray& ray) {
    Vector3 end = ray.origin + Normalized(ray.direction) * 500;
    return {end.x, end.y, end.z};
}

void NearestHitOfBulletAlone(benchmark::State& state) {
    Layout layout;
    ForEachRay(state, layout, [&](const Ray& ray) {
        btVector3 from(ray.origin.x, ray.origin.y, ray.origin.z), to = EndOf(ray);
        btCollisionWorld::ClosestRayResultCallback callback(from, to);
        layout.world.rayTest(from, to, callback);
        return callback.hasHit() ? 1 : 0;
    });
}
BENCHMARK(NearestHitOfBulletAlone);

void AllHits(benchmark::State& state) {
    Layout layout;
    std::vector<CastHit> buffer(100);
    ForEachRay(state, layout,
               [&](const Ray& ray) { return Physics::RaycastAll(ray, buffer, {.length = 500}); });
}
BENCHMARK(AllHits);

void AllHitsOfBulletAlone(benchmark::State& state) {
    Layout layout;
    btVector3 any(0, 0, 0);
    btCollisionWorld::AllHitsRayResultCallback callback(any, any);
    ForEachRay(state, layout, [&](const Ray& ray) {
        callback.m_rayFromWorld = {ray.origin.x, ray.origin.y, ray.origin.z};
        callback.m_rayToWorld = EndOf(ray);
        callback.m_collisionObjects.resize(0);
        callback.m_hitNormalWorld.resize(0);
        callback.m_hitPointWorld.resize(0);
        callback.m_hitFractions.resize(0);
        callback.m_closestHitFraction = 1;
        layout.world.rayTest(callback.m_rayFromWorld, callback.m_rayToWorld, callback);
        return callback.m_collisionObjects.size();
    });
}
BENCHMARK(AllHitsOfBulletAlone);

void SphereCast(benchmark::State& state) {
    Layout layout;
    ForEachRay(state, layout, [](const Ray& ray) {
        return Physics::Cast(Solid::Sphere(ray.origin, 1), ray.direction, {.length = 500}) ? 1 : 0;
    });
}
BENCHMARK(SphereCast);

/// One fixed step with 500 triggers that stand still and 50 cars that run through them.
void SteadyFrame(benchmark::State& state) {
    Layout layout;
    for (auto& collider : layout.colliders) collider->SetTrigger(true);
    std::vector<Ref<SceneObject>> cars;
    for (int i = 0; i < 50; i++) {
        cars.push_back(SceneObject::Create("Car"));
        cars.back()->AddComponent<Rigidbody>();
        cars.back()->AddComponent<BoxCollider>()->SetSize({3.2f, 4, 10});
    }
    int frame = 0;
    auto step = [&] {
        frame++;
        for (std::size_t i = 0; i < cars.size(); i++) {
            Vector3 from = layout.places[i * 9], to = layout.places[i * 9 + 1];
            cars[i]->GetTransform()->SetPosition(Mix(from, to, float(frame % 100) / 100));
        }
        layout.clock.Advance(Time::FixedStep() * 1.0001);
        FrameLoop::Step();
    };
    for (int i = 0; i < 200; i++) step();
    for (auto _ : state) step();
}
BENCHMARK(SteadyFrame)->Unit(benchmark::kMicrosecond);

void CharacterMove(benchmark::State& state) {
    Layout layout;
    Ref<SceneObject> walker = SceneObject::Create("Walker");
    CharacterController& controller = *walker->AddComponent<CharacterController>();
    walker->GetTransform()->SetPosition({0, 3, 0});
    int frame = 0;
    for (auto _ : state) controller.Move({0.1f * float(++frame / 1000 % 2 * 2 - 1), -0.1f, 0.05f});
}
BENCHMARK(CharacterMove)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Engine
