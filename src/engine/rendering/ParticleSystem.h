#pragma once

#include "engine/base/Type.h"
#include "engine/rendering/Renderer.h"

namespace Engine {

/// Where particles begin, in the object's space, and which way they fly. Forward is the object's z axis.
enum class EmitterShape : unsigned char {
    Point,   // Forward.
    Cone,    // From a disc of `radius`, forward, up to `angle` degrees aside.
    Sphere,  // From inside a ball of `radius`, outward.
    Box,     // From inside `box`, forward.
};
template <>
inline const EnumerationNames<EmitterShape> enumerationNames<EmitterShape>{{{"Point", EmitterShape::Point},
                                                                            {"Cone", EmitterShape::Cone},
                                                                            {"Sphere", EmitterShape::Sphere},
                                                                            {"Box", EmitterShape::Box}}};

/// Particles that come at once.
struct ParticleBurst {
    static const Type<ParticleBurst> type;
    /// Seconds after the start.
    float time = 0;
    int count = 10;
};

/// Many small pictures that come, move and go: smoke, sparkles, confetti. The material says what each looks
/// like ("Smoke", "Sparkle", or one with a texture). Moves after the late updates, in game time, and needs no
/// new memory while it plays.
///
/// The saved members may be written directly. Ranges are from the least to the most; seconds, metres and
/// degrees throughout.
class ParticleSystem final : public Renderer {
public:
    static const Type<ParticleSystem> type;

    ParticleSystem();

    /// From the beginning, unless it plays.
    void Play();
    /// No new ones come; those that are there live on.
    void Stop() { isPlaying = false; }
    void Clear() { particles.clear(); }

    bool IsPlaying() const { return isPlaying; }
    /// It plays or has particles left; so does any system below it.
    bool IsAlive() const;
    int Count() const { return int(particles.size()); }

    Matrix4x4 DrawnAt() const override;
    Ref<Mesh> DrawnMesh() const override;
    Bounds WorldBounds() const override {
        return particles.empty() ? Bounds{GetTransform()->Position(), {}} : bounds;
    }

    // Saved.
    /// How long new ones come; then it begins anew if it loops.
    float duration = 5;
    bool loops = true;
    /// New ones in a second.
    float rate = 10;
    std::vector<ParticleBurst> bursts;
    /// There are never more at a time. Memory is taken for so many once.
    int limit = 200;

    EmitterShape shape = EmitterShape::Cone;
    float radius = 0.1f;
    float angle = 15;
    Vector3 box = Vector3::One();

    Vector2 lifetime{2, 3};
    Vector2 speed{1, 1.5f};
    /// Width, which is also the height.
    Vector2 size{0.5f, 0.8f};
    /// Degrees in a second, either way.
    Vector2 spin{0, 0};
    /// Gravity, wind and the like: what is added to their speed in each second, in the world's space.
    Vector3 acceleration;
    /// The part of their speed that they lose in a second.
    float drag = 0;
    /// Spread evenly over the life of each; nothing changes without any.
    std::vector<Color> colorOverLife;
    std::vector<float> sizeOverLife;

    /// They move along with the object. Otherwise they stay behind, like the smoke of a train.
    bool movesWithObject = false;
    bool playsAtOnce = true;
    /// The same seed gives the same particles.
    unsigned seed = 1;
    float playbackSpeed = 1;

private:
    struct Particle {
        Vector3 position;
        Vector3 velocity;
        float age;
        float lifetime;
        float size;
        float rotation;  // Degrees.
        float spin;
    };

    void OnCreate() override;
    void OnEnable() override;
    /// When it is switched on again, it begins anew, maybe in another place.
    void OnDisable() override;
    void OnLateUpdate() override;
    void EmitDuring(float seconds);
    /// One that left some time ago, when the emitter was there.
    void EmitOne(float age, Vector3 place);
    void Move(Particle& particle, float seconds) const;
    void Build();
    float Random(float least, float most);
    float Random(Vector2 range) { return Random(range.x, range.y); }

    // This run only.
    bool isPlaying = false;
    float time = 0;        // Since the start.
    float unfinished = 0;  // The part of the next particle that is due.
    std::uint32_t random = 1;
    Vector3 lastPlace;                // Of the emitter.
    std::vector<Particle> particles;  // The oldest first, so that they are drawn first.
    Bounds bounds;                    // Of what was drawn last.
    Ref<Mesh> mesh;
};

}  // namespace Engine
