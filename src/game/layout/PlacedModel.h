#pragma once

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"
#include "game/layout/Fwd.h"
#include "game/master_data/Fwd.h"
#include "game/railway/Fwd.h"

/// A structure of the layout: where it stands, and whether a track is in its way. Comes onto the structure's
/// object when the player takes it from the palette, or the layout is loaded.
class PlacedModel final : public Engine::Component {
public:
    static const Engine::Type<PlacedModel> type;

    enum class Mode {
        None,
        /// It follows the finger.
        Placing,
        Placed,
    };

    /// It is closer to a track than its category may be. Kept up to date by the fixed steps, and only while
    /// the structure has a rigidbody.
    bool Colliding() const { return collidingCount > 0; }
    const MStructureCategory& Category();
    /// A home or a shop.
    bool IsHouse();

    // This run only; saved with the layout.
    Engine::Ref<Structure> structure;
    /// Its row in MStructure.
    std::int32_t itemId = 0;
    /// In degrees, clockwise from above.
    float rotation = 0;
    /// Of the ground that it leans with; up for what stands upright.
    Engine::Vector3 normal = Engine::Vector3::Up();
    /// No other structure of the layout has it.
    std::int64_t uniqueId = 0;
    /// Of the structure that it was last put onto; 0 when it never was.
    std::int64_t onUniqueId = 0;
    /// How many of the boxes along the tracks it touches.
    std::int32_t collidingCount = 0;
    Mode mode = Mode::None;

private:
    void OnTriggerEnter(const Engine::Ref<Engine::Component>& collider) override;
    void OnTriggerExit(const Engine::Ref<Engine::Component>& collider) override;
    /// Nobody tells what it leaves then.
    void OnDisable() override { collidingCount = 0; }
    bool Minds(const Engine::Component& collider);

    const MStructureCategory* mcategory = nullptr;  // Looked up when first asked for.
};
