#include "engine/input/InputActions.h"

#include <algorithm>

#include "engine/assets/Description.h"
#include "engine/base/Log.h"

namespace Engine {
namespace {

/// Maps whose actions may move, those that were disabled included until they have come to rest.
std::vector<std::shared_ptr<InputActionMap>> working;

const AssetLoader loader(TypeOf<InputActions>(), {"settings/*.yaml"},
                         [](const AssetFile& file) -> Ref<Object> {
                             return InputActions::FromData(ReadDescription(file));
                         });

}  // namespace

const Type<InputActions> InputActions::type{"InputActions"};

InputAction::InputAction(std::string_view map, std::string_view name, std::vector<InputBinding> bindings,
                         bool isButton)
    : map(map), name(name), bindings(std::move(bindings)), isButton(isButton) {}

std::string InputAction::ToText() const {
    std::string controls;
    for (const InputBinding& binding : bindings) controls += (controls.empty() ? "" : ",") + binding.ToText();
    return map + "/" + name + "[" + controls + "]";
}

float InputAction::Value() const { return std::min(Length(value), 1.0f); }

Vector2 InputAction::Read() const {
    Vector2 furthest;
    for (const InputBinding& binding : bindings)
        if (Vector2 moved = binding.Read(); Length(moved) > Length(furthest)) furthest = moved;
    return furthest;
}

void InputAction::BeginFrame(bool isEnabled) {
    valueBefore = value;
    wasPressed = isPressed;
    value = isEnabled ? Read() : Vector2();
    if (awaitsRest) {
        awaitsRest = value != Vector2();
        value = {};
    }
    // A trigger that trembles half way is pressed once.
    isPressed = Length(value) >= (wasPressed ? 0.4f : 0.5f);
}

void InputAction::TellChanges() const {
    bool isMoved = value != Vector2();
    bool wasMoved = valueBefore != Vector2();
    bool isPerformed = isButton ? WasPressedThisFrame() : isMoved && value != valueBefore;
    auto tell = [this](const Subject<>& stream) {
        try {
            stream.Push();
        } catch (...) {
            Log::Exception(std::current_exception(), "The action " + ToText());
        }
    };
    if (isMoved && !wasMoved) tell(started);
    if (isPerformed) tell(performed);
    if (!isMoved && wasMoved) tell(canceled);
}

bool InputAction::IsAtRest() const {
    return value == Vector2() && valueBefore == Vector2() && !isPressed && !wasPressed;
}

void InputActionMap::Enable() {
    if (users++ > 0) return;
    for (const auto& action : actions) action->awaitsRest = action->isButton && action->Read() != Vector2();
    if (std::ranges::find(working, shared_from_this()) == working.end())
        working.push_back(shared_from_this());
}

void InputActionMap::Disable() { users = std::max(users - 1, 0); }

bool InputActionMap::IsAtRest() const {
    return std::ranges::all_of(actions, [](const auto& action) { return action->IsAtRest(); });
}

std::shared_ptr<InputAction> InputActions::TryFindAction(std::string_view name) const {
    for (const auto& map : maps)
        for (const auto& action : map->actions)
            if (action->name == name || action->map + "/" + action->name == name) return action;
    return nullptr;
}

std::shared_ptr<InputActionMap> InputActions::TryFindMap(std::string_view name) const {
    auto found = std::ranges::find(maps, name, &InputActionMap::name);
    return found == maps.end() ? nullptr : *found;
}

Ref<InputActions> InputActions::FromData(const Data& data) {
    Ref<InputActions> asset = New<InputActions>();
    for (const Data& mapData : data.Items()) {
        if (!mapData.IsMap()) mapData.Fail("a map of actions is wanted here");
        auto map = std::make_shared<InputActionMap>(mapData.Name());
        for (const Data& actionData : mapData.Items()) {
            const Data* value = actionData.IsMap() ? actionData.TryFind("value") : nullptr;
            const Data& controls = value ? *value : actionData;
            std::vector<InputBinding> bindings;
            if (controls.IsList())
                for (const Data& control : controls.Items())
                    bindings.push_back(InputBinding::FromData(control));
            else
                bindings.push_back(InputBinding::FromData(controls));
            map->actions.push_back(
                std::make_shared<InputAction>(map->name, actionData.Name(), std::move(bindings), !value));
        }
        asset->maps.push_back(std::move(map));
    }
    return asset;
}

void InputActions::BeginFrame() {
    for (const auto& map : working)
        for (const auto& action : map->actions) action->BeginFrame(map->users > 0);
    // Listeners may enable other maps.
    for (std::size_t i = 0; i < working.size(); i++) {
        std::shared_ptr<InputActionMap> map = working[i];
        for (const auto& action : map->actions) action->TellChanges();
    }
    std::erase_if(working, [](const auto& map) { return map->users == 0 && map->IsAtRest(); });
}

}  // namespace Engine
