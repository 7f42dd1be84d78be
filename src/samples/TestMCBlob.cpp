/*
 * Simulates each small ball as a damped spring around its home and turns all of them into one mesh
 * by marching cubes. Each ball exists three times: as a `Blob`, as a sphere collider on this
 * object and as an amount in the field. `MoveBlob` keeps the three in step, so position and radius
 * should change only through it. In each frame the large ball is placed, `Push` changes velocities
 * through a physics cast, `Swing` turns them into movement, and the mesh is filled last.
 */
#include <unordered_map>
#include <vector>

#include "engine/base/Time.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Solid.h"
#include "engine/physics/SphereCollider.h"
#include "engine/rendering/MeshRenderer.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "zelk/core/numbers/RandExt.h"
#include "zelk/core/numbers/Xor128.h"
#include "zelk/geometry/fields/MarchingCubes.h"

using namespace Engine;
using namespace Zelk;

/// A sample: a ball of jelly, made of thousands of small ones that melt into each other. An unseen box pushes
/// in those at its border, from another side in each frame, and they swing back; a large one goes round them.
/// The jelly fills a box of one metre; the object's scale makes it larger.
class TestMCBlob final : public Component {
public:
    static const Type<TestMCBlob> type;

    /// In the space of the object.
    void MoveBlob(int index, Vector3 pos, float radius);

private:
    struct Blob {
        Vector3 pos;
        float radius = 0;
        Ref<SphereCollider> collider;
        Vector3 home;
        Vector3 offset;  // From there. `pos` follows in steps that can be seen.
        Vector3 velocity;
    };

    void OnStart() override;
    void OnUpdate() override;
    void Push();
    void Swing();

    // Saved.
    int count = 10000;
    // Read again in each frame, while `count` matters only in `OnStart`.
    float threshold = 0.01f;

    // This run only.
    std::unique_ptr<MarchingCubes> field;
    std::vector<Blob> blobs;
    // From a collider that the cast has hit to its index in `blobs`. The indices stay valid
    // because no blob is ever taken out.
    std::unordered_map<Ref<Collider>, int> colliderMap;
    Ref<Mesh> mesh;
    Xor128 random{3};
};

const Type<TestMCBlob> TestMCBlob::type{
    "TestMCBlob",
    Component::type,
    {{"count", &TestMCBlob::count}, {"threshold", &TestMCBlob::threshold}},
    {.needs = &MeshRenderer::type}};

namespace {

// Draws from the cube around the ball until a point lies inside, which spreads the points evenly.
// About half of the tries succeed.
Vector3 PointInBall(Xor128& random) {
    while (true) {
        Vector3 point{RandExt::Range(random, -1.f, 1.f), RandExt::Range(random, -1.f, 1.f),
                      RandExt::Range(random, -1.f, 1.f)};
        if (SquaredLength(point) <= 1) return point;
    }
}

}  // namespace

void TestMCBlob::OnStart() {
    Vector3 corner{0.5f, 0.5f, 0.5f};
    field = std::make_unique<MarchingCubes>(CellFieldBox(-corner, corner, {50, 50, 50}));
    for (int i = 0; i < count; i++) {
        Blob& blob = blobs.emplace_back();
        blob.pos = blob.home = PointInBall(random) * 0.2f;
        blob.radius = 0.05f;
        blob.collider = GetSceneObject()->AddComponent<SphereCollider>();
        blob.collider->SetCenter(blob.pos);
        blob.collider->SetRadius(blob.radius);
        colliderMap[blob.collider] = i;
        field->Add(blob.pos, blob.radius);
    }
    mesh = New<Mesh>("Jelly");
    GetSceneObject()->GetComponent<MeshRenderer>().SetMesh(mesh);
}

void TestMCBlob::MoveBlob(int index, Vector3 pos, float radius) {
    Blob& blob = blobs.at(std::size_t(index));
    blob.collider->SetCenter(pos);
    blob.collider->SetRadius(radius);
    // Has to come before `pos` and `radius` are overwritten: what is taken out must be what was
    // once added, or a remainder stays in the field.
    field->Remove(blob.pos, blob.radius);
    field->Add(pos, radius);
    blob.pos = pos;
    blob.radius = radius;
}

void TestMCBlob::OnUpdate() {
    if (blobs.empty()) return;
    float time = Time::SinceSceneLoad();
    // Blob 0 is the large one. Its path of 0.3 and its radius of 0.2 together just reach the side
    // of the field at 0.5.
    MoveBlob(0, Vector3{std::cos(time), std::sin(time), 0} * 0.3f, 0.2f);
    Push();
    Swing();
    field->FillMesh(*mesh, threshold);
}

void TestMCBlob::Push() {
    const Matrix4x4& toWorld = GetTransform()->LocalToWorld();
    Matrix4x4 toLocal = toWorld.Inverse();
    // The box starts at a distance of 1 from the centre, in the object's space, and goes three
    // quarters of the way in. So its middle stops at 0.25, which is as far as the small balls
    // reach at rest: 0.2 + 0.05.
    Vector3 from = Normalized(PointInBall(random)), way = toWorld.Direction(-from);
    Solid box = Solid::Box(toWorld.Point(from), toWorld.LossyScale() * 0.1f, Quaternion::LookRotation(way));
    CastHit hits[512];
    int found = Physics::CastAll(box, way, hits, {.length = Length(way) * 0.75f});
    for (const CastHit& hit : std::span(hits, std::size_t(found))) {
        auto blob = colliderMap.find(hit.collider);
        // The cast may also hit colliders of other objects.
        if (blob == colliderMap.end()) continue;
        blobs[std::size_t(blob->second)].velocity -= toLocal.Direction(hit.normal) * (hit.distance * 0.6f);
    }
}

void TestMCBlob::Swing() {
    constexpr float stiffness = 160, friction = 5, smallestStep = 0.004f;
    // After a long frame a full step could throw the springs further out than they were, so time
    // is cut here.
    float time = std::min(Time::Delta(), 1 / 30.f);
    // Starts at 1, since `OnUpdate` places blob 0 itself.
    for (std::size_t i = 1; i < blobs.size(); i++) {
        Blob& blob = blobs[i];
        blob.velocity -= (blob.offset * stiffness + blob.velocity * friction) * time;
        blob.offset += blob.velocity * time;
        Vector3 pos = blob.home + blob.offset;
        // Measured from where the ball was last put, so small movements add up until they count.
        // From rest at an offset of 0.1, a frame of 1/60 second gives a velocity of -0.267 and a
        // step of 0.0044, just enough to move it.
        if (Distance(pos, blob.pos) > smallestStep) MoveBlob(int(i), pos, blob.radius);
    }
}
