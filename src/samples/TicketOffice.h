#pragma once

#include "engine/ui/Fwd.h"
#include "game/common/elements/AdventureCharactor.h"
#include "game/common/elements/ButtonElement.h"
#include "game/common/elements/ScrollElement.h"
#include "game/common/elements/SelectiveChildrenElement.h"
#include "game/common/elements/ToggleButtonElement.h"

/// A sample: the scene "TicketOffice". Shows how a screen finds its parts, and fills a list.
class TicketOffice final : public Engine::Component {
public:
    static const Engine::Type<TicketOffice> type;

    class Ticket final : public ButtonElement {
    public:
        static const Engine::Type<Ticket> type;
        Engine::Ref<Engine::Picture> icon;
    };

private:
    void OnStart() override;
    void Sell(const Engine::Ref<Engine::SceneObject>& kind);
    /// Says thank you, or no longer.
    void Count();

    Engine::Ref<ScrollElement<Ticket>> tickets;
    Engine::Ref<SelectiveChildrenElement> stars;
    Engine::Ref<AdventureCharactor> guard;
    Engine::Ref<ToggleButtonElement> heart;
    Engine::Ref<Engine::SceneObject> kinds;
    Engine::Ref<Engine::SceneObject> arrow;
};
