/*
 * Runs a scene whose state lives in data maps, not in this component. OnStart binds the controls
 * and subscribes to the night's number, the lamps' flags and `bright`; a change of the first two
 * makes WriteSign read the values afresh. BeginNextNight files the map's saved data under the
 * number of the night and starts from an empty record, and GoBackOneNight loads such a record into
 * the map again.
 */
#include "engine/audio/AudioSource.h"
#include "engine/base/Text.h"
#include "engine/scene/Component.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Button.h"
#include "samples/VillageLamp.h"
#include "zelk/json_datamap/maps/DataMap.h"
#include "zelk/json_datamap/maps/DataMapKey.h"
#include "zelk/save_data/records/SaveDataManager.h"
#include "zelk/scene_objects/BindExt.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Engine;
using namespace Zelk;

/// A sample: a village whose lamps the player lights, night after night. Shows flags and variables: the scene
/// file says which there are and what depends on them, and they are saved by themselves. Each night that is
/// over is kept as a record of its own, from which it comes back.
class Lamplighter final : public Component {
public:
    static const Type<Lamplighter> type;

private:
    void OnStart() override;
    void BeginNextNight();
    void GoBackOneNight();
    void WriteSign();

    // Saved.
    DataMapKey night;
    DataMapKey bright;
    Ref<AudioClip> fanfare;

    // Bound.
    Ref<Text> sign;
    Ref<Button> nextButton;
    Ref<Button> backButton;
};

const Type<Lamplighter> Lamplighter::type{"Lamplighter",
                                          Component::type,
                                          {{"night", &Lamplighter::night},
                                           {"bright", &Lamplighter::bright},
                                           {"fanfare", &Lamplighter::fanfare},
                                           {"sign", &Lamplighter::sign, Bind{"%Sign%Label"}},
                                           {"nextButton", &Lamplighter::nextButton, Bind{"%Next"}},
                                           {"backButton", &Lamplighter::backButton, Bind{"%Back"}}},
                                          {.needs = &AudioSource::type}};

namespace {

// Shared by saving and going back, so that both name the same record: night 3 is "Night3".
SaveDataManager::Key RecordOf(int night) { return {"Lamplighter", "Night" + std::to_string(night)}; }

}  // namespace

void Lamplighter::OnStart() {
    // Comes first, because the buttons used next are among the bound fields.
    BindProperties(this);
    nextButton->OnClick().Subscribe(this, [this] { BeginNextNight(); });
    backButton->OnClick().Subscribe(this, [this] { GoBackOneNight(); });
    auto write = [this](const AnyValue&) { WriteSign(); };
    DynamicDataMap::OnValue(GetSceneObject(), night).Subscribe(this, write);
    // The lamps are looked up once here, so they must be in the scene by now for their flags to
    // renew the sign.
    for (const Ref<VillageLamp>& lamp : Scenes::FindAll<VillageLamp>())
        DynamicDataMap::OnValue(GetSceneObject(), lamp->Flag()).Subscribe(this, write);
    // The first value is dropped, so the fanfare answers to later changes and not to the state
    // found at the start.
    DynamicDataMap::OnValue(GetSceneObject(), bright)
        .Skip(1)
        .Subscribe(this, [this](const AnyValue& isBright) {
            if (isBright.ToBool()) GetSceneObject()->GetComponent<AudioSource>().PlayOnce(fanfare);
        });
}

void Lamplighter::WriteSign() {
    std::vector<Ref<VillageLamp>> lamps = Scenes::FindAll<VillageLamp>();
    // Counts from the flags at each call instead of keeping a tally, so the sign also fits after a
    // whole record has been loaded.
    auto lit = std::ranges::count_if(lamps, [this](const Ref<VillageLamp>& lamp) {
        return DynamicDataMap::FindValue(GetSceneObject(), lamp->Flag()).ToBool();
    });
    int present = DynamicDataMap::FindValue(GetSceneObject(), night).ToInt();
    TextUtil::SetTextLocalized(sign, "text/{0}ばんめのよるあかり{1}/{2}").Format(present, lit, lamps.size());
}

// The order matters. The number is read before the map is emptied, and the map is saved before its
// data is copied, so that the record has the latest values. The new number is set last, or loading
// would replace it. From night 3 this leaves the record "Night3" and the number 4.
void Lamplighter::BeginNextNight() {
    auto& map = DynamicDataMap::Find(GetSceneObject(), night).target->GetComponent<DataMap>();
    int present = DynamicDataMap::FindValue(GetSceneObject(), night).ToInt();
    SaveDataManager& manager = *SaveDataManager::Instance();
    map.Save();
    manager.SetData(RecordOf(present), manager.GetData({"Lamplighter", night.category}), 0);
    map.Load({});
    DynamicDataMap::Find(GetSceneObject(), night).SetInt(present + 1);
}

// Sets no number itself: the record was saved from the map that holds it, so loading "Night3"
// during night 4 brings back the 3 as well. The night that is left is not filed here.
void Lamplighter::GoBackOneNight() {
    int present = DynamicDataMap::FindValue(GetSceneObject(), night).ToInt();
    SaveRawData record = SaveDataManager::Instance()->GetData(RecordOf(present - 1));
    // Without a record of the night before, as on the first night, nothing changes.
    if (record.IsEmpty()) return;
    DynamicDataMap::Find(GetSceneObject(), night).target->GetComponent<DataMap>().Load(record);
}
