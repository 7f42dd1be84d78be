#pragma once

#include "engine/ui/Fwd.h"
#include "zelk/ui/lists/PrototypeElement.h"

/// The tab of a category in a tray.
class TabUI final : public Zelk::PrototypeElement {
public:
    static const Engine::Type<TabUI> type;

    /// Once.
    void Init(const std::string& name);
    const std::string& Category() const { return category; }
    void SetSelected(bool selected);

private:
    std::string category;  // This run only.

    // Bound.
    Engine::Ref<Engine::SceneObject> on, off;
    Engine::Ref<Engine::Text> onText, offText;
};
