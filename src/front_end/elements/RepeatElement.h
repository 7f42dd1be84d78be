#pragma once

#include "ui/lists/PrototypeElement.h"

/// A list whose entries are copies of a pattern. The pattern "Item" stands somewhere below it, and the
/// entries go into "Content".
class RepeatElement : public Engine::Component {
public:
    static const Engine::Type<RepeatElement> type;

    /// Called when its fields are bound.
    void InitializeBinded();
    void Clear();
    Engine::Ref<Zelk::PrototypeElement> AddItem();

private:
    Engine::Ref<Engine::SceneObject> Content;
    Engine::Ref<Zelk::PrototypeElement> Item;
};
