#include "samples/TicketOffice.h"

#include "engine/ui/Picture.h"
#include "engine/ui/Sprite.h"
#include "zelk/scene_objects/FindObjects.h"
#include "zelk/ui/animations/UIAnimUtil.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"

using namespace Zelk;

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
    BindProperties(this, {.nestCall = true});
    for (const Ref<SceneObject>& kind : ChildrenListPool(kinds))
        UISimpleButtonExt::OnClick(kind).Subscribe(this, [this, kind] { Sell(kind); });
    heart->OnChanged().Subscribe(this, [this](bool isOn) { guard->ChangeImage(isOn ? "Glad" : "Default"); });
    tickets->Clear(true);
    Count();
    StartTaskEndingWith(this, [this] { return guard->Show(); });
}

void TicketOffice::Sell(const Ref<SceneObject>& kind) {
    Ref<Ticket> ticket = tickets->AddItem();
    ticket->icon->SetSprite(Find<Picture>(kind, "Icon")->GetSprite());
    ticket->OnClick().Subscribe(ticket, [this, ticket] {
        tickets->RemoveItem(ticket);
        Count();
    });
    Count();
    guard->Speak();
}

void TicketOffice::Count() {
    int count = int(tickets->GetValues().size());
    stars->SetLessThen_OnOff(count);
    UIAnimUtil::UIAnim(arrow, count == 0);
}
