#pragma once

#include <memory>
#include <vector>

#include "engine/graphics/PropertyBlock.h"
#include "engine/lighting/Fwd.h"
#include "engine/math/Color.h"
#include "engine/scene/Component.h"

namespace Engine {

/// Lights the ground and the walls around it, as strongly as the environment says: not at all by day. Street
/// lamps, headlights, light from a shop. There may be any number of them.
class Lamp final : public Component {
public:
    static const Type<Lamp> type;

    static const std::vector<Lamp*>& Enabled();

    Color GetColor() const { return color; }
    void SetColor(Color newColor);
    /// For the shaders that draw it.
    const std::shared_ptr<PropertyBlock>& Properties();

    // Saved.
    /// How far its light reaches on the ground, in metres.
    float radius = 11;
    /// Radius of the glimmer around the lamp itself; 0 for one that is hidden.
    float halo = 0;

private:
    void OnEnable() override;
    void OnDisable() override;

    Color color = Color::Hex(0xFFD499);  // Saved.
    std::shared_ptr<PropertyBlock> properties;
};

}  // namespace Engine
