#pragma once

#include "engine/scene/Component.h"
#include "zelk/ui/lists/PrototypeElement.h"
#include "zelk/ui/lists/VirtualListScrollController.h"

/// A sample: fills the long list of the scene "Lists". All else there needs no code.
class ListShow final : public Engine::Component {
public:
    static const Engine::Type<ListShow> type;

private:
    void OnStart() override;
    Engine::Ref<Engine::SceneObject> MakeRow(int index, const Engine::Ref<Engine::Transform>& parent) const;

    // Saved.
    int count = 10000;
    Engine::Ref<Zelk::VirtualListScrollController> list;
    Engine::Ref<Zelk::PrototypeElement> row;
};
