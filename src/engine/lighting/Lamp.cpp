/*
 * Keeps the list of enabled lamps, which LampLight walks to draw them, and the shader properties
 * of each lamp. The properties are built when first asked for and dropped when the colour changes.
 */
#include "engine/lighting/Lamp.h"

namespace Engine {
namespace {

std::vector<Lamp*>& List() {
    static std::vector<Lamp*> enabled;
    return enabled;
}

}  // namespace

// The colour goes through its setter, so that loading one drops the old properties, too.
const Type<Lamp> Lamp::type{"Lamp",
                            Component::type,
                            {
                                {"radius", &Lamp::radius},
                                {"halo", &Lamp::halo},
                                {"color", &Lamp::GetColor, &Lamp::SetColor},
                            }};

// This is the live list: enabling or disabling a lamp while walking it would invalidate the
// iterators.
const std::vector<Lamp*>& Lamp::Enabled() { return List(); }

void Lamp::SetColor(Color newColor) {
    color = newColor;
    properties = nullptr;
}

const std::shared_ptr<PropertyBlock>& Lamp::Properties() {
    if (!properties) {
        properties = std::make_shared<PropertyBlock>();
        properties->SetColor("_Color", ToLinear(color));
    }
    return properties;
}

void Lamp::OnEnable() { List().push_back(this); }
void Lamp::OnDisable() { std::erase(List(), this); }

}  // namespace Engine
