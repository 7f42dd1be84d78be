/*
 * Moves, removes, emits and draws the particles of one emitter on the CPU. Each late update first
 * ages those already there, drops the dead, lets new ones out for the time that has passed and
 * then writes one mesh with four vertices for each particle. A particle is kept in the object's
 * space or in the world's, depending on movesWithObject, and emission, DrawnAt and the bounds must
 * agree on that. Play resets the clock and the random state, which all later draws advance in
 * turn.
 */
#include "engine/rendering/ParticleSystem.h"

#include "engine/assets/Assets.h"
#include "engine/base/Time.h"
#include "engine/graphics/Mesh.h"
#include "engine/rendering/detail/Along.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
namespace {

/// All four corners lie in the middle; the shader moves them apart.
struct ParticleVertex {
    // Fields follow the layout below in order and size: 12, 4, 8 and 8 bytes. A change to one
    // needs the same change to the other.
    Vector3 middle;
    Color32 color;
    /// To the right and up, as the camera sees it.
    Vector2 corner;
    Vector2 uv;

    // The shader gets the corner as Uv0 and the place in the texture as Uv1.
    static constexpr VertexElement layout[] = {{VertexAttribute::Position, VertexFormat::Float32, 3},
                                               {VertexAttribute::Color, VertexFormat::UNorm8, 4},
                                               {VertexAttribute::Uv0, VertexFormat::Float32, 2},
                                               {VertexAttribute::Uv1, VertexFormat::Float32, 2}};
};

}  // namespace

const Type<ParticleBurst> ParticleBurst::type{
    "ParticleBurst", {{"time", &ParticleBurst::time}, {"count", &ParticleBurst::count}}};

const Type<ParticleSystem> ParticleSystem::type{"ParticleSystem",
                                                Renderer::type,
                                                {
                                                    {"duration", &ParticleSystem::duration},
                                                    {"loops", &ParticleSystem::loops},
                                                    {"rate", &ParticleSystem::rate},
                                                    {"bursts", &ParticleSystem::bursts},
                                                    {"limit", &ParticleSystem::limit},
                                                    {"shape", &ParticleSystem::shape},
                                                    {"radius", &ParticleSystem::radius},
                                                    {"angle", &ParticleSystem::angle},
                                                    {"box", &ParticleSystem::box},
                                                    {"lifetime", &ParticleSystem::lifetime},
                                                    {"speed", &ParticleSystem::speed},
                                                    {"size", &ParticleSystem::size},
                                                    {"spin", &ParticleSystem::spin},
                                                    {"acceleration", &ParticleSystem::acceleration},
                                                    {"drag", &ParticleSystem::drag},
                                                    {"colorOverLife", &ParticleSystem::colorOverLife},
                                                    {"sizeOverLife", &ParticleSystem::sizeOverLife},
                                                    {"movesWithObject", &ParticleSystem::movesWithObject},
                                                    {"playsAtOnce", &ParticleSystem::playsAtOnce},
                                                    {"seed", &ParticleSystem::seed},
                                                    {"playbackSpeed", &ParticleSystem::playbackSpeed},
                                                },
                                                {.order = 1000}};

ParticleSystem::ParticleSystem() { castsShadows = false; }

void ParticleSystem::OnCreate() {
    // Materials that are already set stay; the default only fills an empty list.
    if (SharedMaterials().empty()) SetSharedMaterials({Assets::TryLoad<Material>("Smoke")});
}

void ParticleSystem::OnEnable() {
    Renderer::OnEnable();
    // Without this the first frame would spread its particles along a line from wherever the
    // emitter was last.
    lastPlace = GetTransform()->Position();
    if (playsAtOnce) Play();
}

void ParticleSystem::OnDisable() {
    Renderer::OnDisable();
    Stop();
    Clear();
}

void ParticleSystem::Play() {
    // While it plays, another call changes neither the clock nor the random state. After Stop it
    // begins anew, but particles still alive stay.
    if (std::exchange(isPlaying, true)) return;
    time = unfinished = 0;
    random = seed;
}

bool ParticleSystem::IsAlive() const {
    bool isAlive = false;
    GetSceneObject()->ForEachComponentInChildren<ParticleSystem>(
        [&](const ParticleSystem& each) { isAlive |= each.isPlaying || !each.particles.empty(); });
    return isAlive;
}

// Particles that stay behind are stored in world space and need no matrix. Switching
// movesWithObject while some are alive makes their stored places count in the other space.
Matrix4x4 ParticleSystem::DrawnAt() const { return movesWithObject ? Renderer::DrawnAt() : Matrix4x4(); }

// Build does not run without particles, so the mesh still holds the last picture; null keeps it
// from being drawn.
Ref<Mesh> ParticleSystem::DrawnMesh() const { return particles.empty() ? nullptr : mesh; }

void ParticleSystem::OnLateUpdate() {
    float seconds = Time::Delta() * playbackSpeed;
    // This comes before emission because EmitOne moves each new particle to the end of the frame
    // itself; the other way round they would age twice.
    for (Particle& particle : particles) Move(particle, seconds);
    // The dead go first to make room under the limit. The others keep their order.
    std::erase_if(particles, [](const Particle& particle) { return particle.age >= particle.lifetime; });
    EmitDuring(seconds);
    lastPlace = GetTransform()->Position();
    if (!particles.empty()) Build();
}

// Walks through the frame in steps that end at the end of a round, so one long frame can cover
// several rounds. After each step, left is the time from its end to the end of the frame.
void ParticleSystem::EmitDuring(float seconds) {
    Vector3 place = GetTransform()->Position();
    float left = seconds;
    // What leaves between two frames leaves on the way between them, or fast trains would puff in lumps.
    auto emit = [&](float age) { EmitOne(age, Mix(place, lastPlace, seconds > 0 ? age / seconds : 0)); };
    while (isPlaying && left > 0) {
        // The least duration of 0.01 makes each round use up time; with 0 a looping system would
        // never leave this loop. The lower bound of 0 covers a duration that was shortened below
        // the current time.
        float step = std::clamp(std::max(duration, 0.01f) - time, 0.f, left), end = time + step;
        left -= step;
        for (const ParticleBurst& burst : bursts)
            if (burst.time >= time && burst.time < end)
                for (int i = 0; i < burst.count; i++) emit(left + end - burst.time);
        // More than the limit would find no room.
        unfinished = std::min(unfinished + rate * step, float(std::max(limit, 1)));
        while (unfinished >= 1) emit(left + --unfinished / rate);

        time = end;
        if (time < duration) continue;
        time = 0;
        // A new round keeps the random state and the unfinished part, so rounds differ from each
        // other.
        isPlaying = loops;
    }
}

void ParticleSystem::EmitOne(float age, Vector3 place) {
    if (int(particles.size()) >= limit) return;
    // Takes memory at the first particle; later calls do nothing unless the limit has grown.
    particles.reserve(std::size_t(limit));

    float turn = Random(0, 2 * pi);
    Vector3 aside{std::cos(turn), std::sin(turn), 0}, start, way = Vector3::Forward();
    if (shape == EmitterShape::Cone) {
        // The root spreads starts evenly over the disc instead of crowding its middle. A draw of
        // 0.25 gives part 0.5: with radius 0.1 and angle 15 it starts 0.05 aside and tilts by 7.5
        // degrees.
        float part = std::sqrt(Random(0, 1)), tilt = Radians(angle) * part;
        start = aside * (radius * part);
        way = aside * std::sin(tilt) + way * std::cos(tilt);
    } else if (shape == EmitterShape::Sphere) {
        // An even height along the axis gives even directions over the ball, and the cube root
        // below fills its volume evenly: a draw of 0.125 lands at half the radius.
        float height = Random(-1, 1);
        way = aside * std::sqrt(1 - height * height) + way * height;
        start = way * (radius * std::cbrt(Random(0, 1)));
    } else if (shape == EmitterShape::Box) {
        for (int axis = 0; axis < 3; axis++) start[axis] = Random(-0.5f, 0.5f) * box[axis];
    }
    if (!movesWithObject) {
        // The place between the frames stands in for the object's own position. The way is only
        // rotated, so that it keeps length 1 and the speed means what it says.
        start = place + GetTransform()->LocalToWorld().Direction(start);
        way = GetTransform()->Rotation() * way;
    }

    float side = Random(0, 1) < 0.5f ? -1 : 1;
    // The values are drawn in the order written here, after the side. Reordering them, or adding a
    // draw, changes what a given seed looks like.
    Particle particle{.position = start,
                      .velocity = way * Random(speed),
                      .age = 0,
                      .lifetime = Random(lifetime),
                      .size = Random(size),
                      .rotation = Random(0, 360),
                      .spin = Random(spin) * side};
    Move(particle, age);
    // In a long frame it may have come and gone already. Build relies on age being below lifetime
    // when it divides by it.
    if (particle.age < particle.lifetime) particles.push_back(particle);
}

void ParticleSystem::Move(Particle& particle, float seconds) const {
    particle.age += seconds;
    particle.velocity += acceleration * seconds;
    // A power of the time makes the loss independent of the frame rate: with drag 0.2, one second
    // leaves 0.8, and so do two halves. The bound at 0 keeps the base from turning negative when
    // drag is above 1.
    particle.velocity *= std::pow(std::max(1 - drag, 0.f), seconds);
    particle.position += particle.velocity * seconds;
    particle.rotation += particle.spin * seconds;
}

void ParticleSystem::Build() {
    if (!mesh) mesh = New<Mesh>("Particles");
    // The limit may be lower by now.
    if (int places = std::max(limit, Count()) * 4; mesh->VertexCount() != places) {
        // Room is made for the whole limit, so the layout and the indices are written again only
        // when that number changes.
        mesh->SetLayout(places, ParticleVertex::layout);
        std::vector<std::uint32_t> indices;
        for (std::uint32_t i = 0; i < std::uint32_t(places); i += 4)
            indices.insert(indices.end(), {i, i + 1, i + 2, i, i + 2, i + 3});
        mesh->SetIndexLayout(int(indices.size()), IndexFormat::UInt32);
        mesh->SetIndexData(std::as_bytes(std::span(indices)));
    }
    // Only the living are drawn, six indices each; the vertices behind them are left over from
    // earlier frames.
    mesh->SetSubMesh(0, {.count = Count() * 6});

    Vector3 min = particles[0].position, max = min;
    float widest = 0;
    for (int i = 0; i < Count(); i++) {
        const Particle& particle = particles[std::size_t(i)];
        float life = particle.age / particle.lifetime;
        float width = particle.size * Detail::Along(sizeOverLife, life, 1.f);
        Color32 color(Detail::Along(colorOverLife, life, Color::White()));
        float turn = Radians(particle.rotation);
        // Half the width along the turned picture, and the same a quarter turn further. At
        // rotation 0 and width 0.5 they are (0.25, 0) and (0, 0.25).
        Vector2 right = Vector2{std::cos(turn), std::sin(turn)} * (width / 2), up{-right.y, right.x};
        ParticleVertex corners[] = {{particle.position, color, -right - up, {0, 0}},
                                    {particle.position, color, up - right, {0, 1}},
                                    {particle.position, color, right + up, {1, 1}},
                                    {particle.position, color, right - up, {1, 0}}};
        // The offset is in bytes, 128 for each particle.
        mesh->SetVertexData(std::as_bytes(std::span(corners)), 0, i * int(sizeof corners));

        widest = std::max(widest, width);
        for (int axis = 0; axis < 3; axis++) {
            min[axis] = std::min(min[axis], particle.position[axis]);
            max[axis] = std::max(max[axis], particle.position[axis]);
        }
    }
    // The box holds only the middles, so it is widened afterwards by the farthest that a corner
    // can reach at any turn: for a width of 0.8, by 0.568.
    bounds = DrawnAt().Box(Bounds::FromCorners(min, max));
    bounds.extents += Vector3::One() * (widest * 0.71f);  // Half a diagonal.
}

float ParticleSystem::Random(float least, float most) {
    // Unsigned overflow wraps and is part of the generator. The low 8 bits are dropped as they
    // repeat soonest; the 24 left fit a float exactly and give a fraction from 0 to below 1. Seed
    // 1 first gives about 0.236.
    random = random * 1664525 + 1013904223;
    return least + (most - least) * float(random >> 8) / float(1 << 24);
}

}  // namespace Engine
