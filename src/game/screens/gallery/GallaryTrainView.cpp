#include "game/screens/gallery/GallaryTrainView.h"

#include "engine/base/Text.h"
#include "engine/ui/Text.h"
#include "game/common/elements/ButtonElement.h"
#include "game/master_data/MTrain.h"
#include "game/master_data/MTrainCompany.h"
#include "game/master_data/MTrainSeries.h"
#include "zelk/scene_objects/BindExt.h"
#include "zelk/ui/texts/TextManager.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Engine;
using namespace Zelk;

using TrainView = Gallary::GallaryTrainView;

const Type<TrainView> TrainView::type{
    "Gallary.GallaryTrainView",
    Component::type,
    {{"details", &TrainView::details, Bind{"%Details"}},
     {"carriagesPanel", &TrainView::carriagesPanel, Bind{"%CarriageIcons%Content"}},
     {"switchButton", &TrainView::switchButton, Bind{"%SwitchButton"}}}};
const Type<TrainView::DetailsPanel> TrainView::DetailsPanel::type{
    "Gallary.GallaryTrainView.DetailsPanel",
    Component::type,
    {{"name", &DetailsPanel::name, Bind{"%Name"}},
     {"cname", &DetailsPanel::cname, Bind{"%車両名"}},
     {"company", &DetailsPanel::company, Bind{"%運用会社"}},
     {"line", &DetailsPanel::line, Bind{"%運用路線"}},
     {"begin", &DetailsPanel::begin, Bind{"%運航開始年"}},
     {"elect", &DetailsPanel::elect, Bind{"%動力方式"}},
     {"maxSpeed", &DetailsPanel::maxSpeed, Bind{"%最高速度"}},
     {"comment", &DetailsPanel::comment, Bind{"%Comment"}},
     {"nameOnly", &DetailsPanel::nameOnly, Bind{"%NameOnly"}}}};
const Type<TrainView::CarriagesPanel> TrainView::CarriagesPanel::type{
    "Gallary.GallaryTrainView.CarriagesPanel",
    Component::type,
    {{"Item", &CarriagesPanel::Item, Bind{"%Carriage"}}}};
const Type<TrainView::CarriagesPanel::ItemElement> TrainView::CarriagesPanel::ItemElement::type{
    "Gallary.GallaryTrainView.CarriagesPanel.Item",
    PrototypeElement::type,
    {{"Text", &ItemElement::Text, Bind{"%Text"}}, {"Now", &ItemElement::Now, Bind{"%Now"}}}};

void TrainView::Init() {
    if (!std::exchange(init, true)) BindProperties(this, {.nestCall = true});
}

// Facts.

void TrainView::DetailsPanel::Show(const MTrainSeries& series) {
    TextUtil::SetText(name, series.GetName());
    TextUtil::SetText(cname, "");
    TextUtil::SetText(nameOnly, "");
    TextUtil::SetText(company, MTrainCompany::FromId(series.TrainCompanyId).GetName());
    TextUtil::SetText(line, series.GetTrainRoute());
    TextUtil::SetText(begin, Format(TextManager::Instance()->GetText("A.D. {0}"), series.ServiceStart));
    TextUtil::SetText(elect, series.GetPowerSystem());
    TextUtil::SetText(maxSpeed, std::string(series.MaxSpeed) + "km/h");
    TextUtil::SetText(comment, series.GetDescription());
}

void TrainView::DetailsPanel::Show(const MTrain& car) {
    TextUtil::SetText(cname, car.GetName());
    TextUtil::SetText(nameOnly, car.GetName());
}

// The keys of the cars.

void TrainView::CarriagesPanel::Clear() { DestroyChildrenWithoutPrototypeElement(this); }

Ref<SceneObject> TrainView::CarriagesPanel::AddItem(std::string_view name, std::string_view /*thumbnail*/) {
    Ref<ItemElement> item = InstantiatePrototype(Item, this);
    BindProperties(item.Get());
    TextUtil::SetText(item->Text, name);
    return item->GetSceneObject();
}

void TrainView::CarriagesPanel::Mark(int index) {
    int place = 0;
    for (const Ref<SceneObject>& item : GetChildrenWithoutPrototypeElement(this))
        item->GetComponent<ItemElement>().Now->SetActive(place++ == index);
}

Ref<SceneObject> TrainView::CarriagesPanel::TryGetItem(int index) const {
    ObjectList items = GetChildrenWithoutPrototypeElement(GetSceneObject());
    return index >= 0 && index < int(items->size()) ? (*items)[std::size_t(index)] : nullptr;
}
