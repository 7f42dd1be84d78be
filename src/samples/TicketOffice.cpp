/*
 * Runs a small shop screen: a tap on one of the kinds puts a ticket with that kind's icon into a
 * list, and a tap on a ticket takes it out again. OnStart binds the parts, connects the taps and
 * starts two tasks, one that shows the guard and one that waits for the news. Whatever adds or
 * removes a ticket calls Count afterwards, because the stars and the arrow are brought up to date
 * there.
 */
#include "engine/ui/Picture.h"
#include "engine/ui/Sprite.h"
#include "game/common/MirokAudioManager.h"
#include "game/common/SeButton.h"
#include "game/common/elements/AdventureCharactor.h"
#include "game/common/elements/ButtonElement.h"
#include "game/common/elements/NewFlags.h"
#include "game/common/elements/ScrollElement.h"
#include "game/common/elements/SelectiveChildrenElement.h"
#include "game/common/elements/ToggleButtonElement.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/scene_objects/FindObjects.h"
#include "zelk/ui/animations/UIAnimUtil.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"

using namespace Zelk;

/// A sample: the scene "TicketOffice". Shows how a screen finds its parts, and fills a list.
class TicketOffice final : public Component {
public:
    static const Type<TicketOffice> type;

    class Ticket final : public ButtonElement {
    public:
        static const Type<Ticket> type;
        Ref<Picture> icon;
    };

private:
    void OnStart() override;
    void Sell(const Ref<SceneObject>& kind);
    /// Says thank you, or no longer.
    void Count();
    /// At first, and whenever somebody wants to hear them again.
    Task<> TellNews();

    Ref<ScrollElement<Ticket>> tickets;
    Ref<SelectiveChildrenElement> stars;
    Ref<AdventureCharactor> guard;
    Ref<ToggleButtonElement> heart;
    Ref<SceneObject> kinds;
    Ref<SceneObject> arrow;
};

const Type<TicketOffice::Ticket> TicketOffice::Ticket::type{
    "TicketOffice.Ticket", ButtonElement::type, {{"icon", &Ticket::icon, Bind{"Icon"}}}};
const Type<TicketOffice> TicketOffice::type{"TicketOffice",
                                            Component::type,
                                            {{"tickets", &TicketOffice::tickets, Bind{"%Tickets"}},
                                             {"stars", &TicketOffice::stars, Bind{"%Stars"}},
                                             {"guard", &TicketOffice::guard, Bind{"%Guard"}},
                                             {"heart", &TicketOffice::heart, Bind{"%Heart"}},
                                             {"kinds", &TicketOffice::kinds, Bind{"%Kinds"}},
                                             {"arrow", &TicketOffice::arrow, Bind{"%Arrow"}}}};

void TicketOffice::OnStart() {
    // Has to come first: the lines below already use kinds, heart, tickets and guard, which the
    // bindings in the type table fill.
    BindProperties(this, {.nestCall = true});
    for (const Ref<SceneObject>& kind : ChildrenListPool(kinds))
        UISimpleButtonExt::OnClick(kind).Subscribe(this, [this, kind] { Sell(kind); });
    heart->OnChanged().Subscribe(this, [this](bool isOn) { guard->ChangeImage(isOn ? "Glad" : "Default"); });
    // Clearing comes before Count, so that the stars and the arrow start from the emptied list.
    tickets->Clear(true);
    Count();
    AsyncForget(this, [this] { return guard->Show(); });
    AsyncForget(this, [this] { return TellNews(); });
}

Task<> TicketOffice::TellNews() {
    constexpr auto news = NewFlags::FlagsMask::News;
    // Each pass waits until TakeRecheck returns true for the news, then sets their flag again and
    // goes back to waiting, so a later request is served too.
    for (;;) {
        co_await WaitUntil([] { return NewFlags::Instance()->TakeRecheck(news); });
        NewFlags::Instance()->Flags().Set(news);
    }
}

void TicketOffice::Sell(const Ref<SceneObject>& kind) {
    Ref<Ticket> ticket = tickets->AddItem();
    // The picture comes from the tapped kind itself, so another kind needs a picture named "Icon"
    // but no code here.
    ticket->icon->SetSprite(Find<Picture>(kind, "Icon")->GetSprite());
    // Subscribed for the ticket and not for the screen, as it concerns this one entry.
    ticket->OnClick().Subscribe(ticket, [this, ticket] {
        tickets->RemoveItem(ticket);
        Count();
    });
    Count();
    guard->Speak();
    // The new one rings, and whoever has it knows the news.
    if (!kind->TryGetComponent<SeButton>()) return;
    // Reached just for kinds that carry a SeButton; the others are sold with the guard's words
    // alone.
    MirokAudioManager::Instance()->Play("s_fit");
    NewFlags::Instance()->Flags().Set(NewFlags::FlagsMask::None);
}

void TicketOffice::Count() {
    int count = int(tickets->GetValues().size());
    // The stars get the number, the arrow whether the list is empty: 2 tickets give 2 and false,
    // none give 0 and true.
    stars->SetLessThen_OnOff(count);
    UIAnimUtil::UIAnim(arrow, count == 0);
}
