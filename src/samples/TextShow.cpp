/*
 * Ties the texts and controls of one scene to their sources: a car count in the data map, the time
 * since the scene was loaded, a saved counter and the chosen language. OnStart makes the
 * connections. AddCars then writes the same entry that the sign reads, and TurnPage shows the
 * speech piece by piece, starting over when the language changes.
 */
#include "engine/base/Time.h"
#include "engine/scene/Component.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/controls/Toggle.h"
#include "samples/TestSaveData.h"
#include "zelk/app/program/LanguageSetting.h"
#include "zelk/app/time/StepByStepObsExt.h"
#include "zelk/json_datamap/maps/DynamicDataMap.h"
#include "zelk/ui/texts/TextManager.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Zelk;

/// A sample: the scene "Texts", where all texts follow the language that the player chooses there.
class TextShow final : public Component {
public:
    static const Type<TextShow> type;

private:
    void OnStart() override;

    void More() { AddCars(1); }
    void Fewer() { AddCars(-1); }
    void AddCars(int count);
    /// Of what the station master says; behind the last one he begins again.
    void TurnPage();

    // Saved.
    Ref<SceneObject> sign;
    Ref<SceneObject> clock;
    Ref<SceneObject> visitor;
    Ref<SceneObject> speech;
    Ref<RectTransform> story;
    Ref<Slider> width;
    Ref<Toggle> japanese;
    Ref<Toggle> english;

    // This run only.
    int page = -1;
};

const Type<TextShow> TextShow::type{"TextShow",
                                    Component::type,
                                    {{"sign", &TextShow::sign},
                                     {"clock", &TextShow::clock},
                                     {"visitor", &TextShow::visitor},
                                     {"speech", &TextShow::speech},
                                     {"story", &TextShow::story},
                                     {"width", &TextShow::width},
                                     {"japanese", &TextShow::japanese},
                                     {"english", &TextShow::english},
                                     {"More", &TextShow::More},
                                     {"Fewer", &TextShow::Fewer},
                                     {"TurnPage", &TextShow::TurnPage}}};

static const DataMapKey cars{"Texts", "cars"};

void TextShow::OnStart() {
    Observable<int> count = DynamicDataMap::OnValue(GetSceneObject(), cars).Map([](const AnyValue& value) {
        return value.ToInt();
    });
    TextUtil::SetTextLocalized(sign, "text/{0}両の電車").Format(TextArg(0, count));
    TextUtil::SetTextLocalized(clock, "text/{0}秒").Format(TextArg([] { return Time::SinceSceneLoad(); }, 1));
    // Runs up from the first one.
    Observable<float> visitors = TestNs::TestSaveData::Instance()->OnValue().Map(
        [](const Ref<TestNs::TestSaveData>& record) { return float(record->Value()); });
    TextUtil::SetTextLocalized(visitor, "text/{0}人目のお客さま")
        .Format(TextArg(1.f, StepByStepObsExt::StepByStep(std::move(visitors), 2, 1), 0));
    // Only the width follows the slider; the height is read anew each time and kept.
    width->OnChanged().Subscribe(this, [this](float units) { story->SetSize({units, story->Size().y}); });

    (TextManager::Instance()->CurrentLanguage() == "ja" ? japanese : english)->SetOn(true);
    // Subscribed after the toggle was set above, so showing the present language does not itself
    // set one. The English toggle has no handler here: turning the Japanese one off selects
    // English.
    japanese->OnChanged().Subscribe(this, [](bool isOn) {
        LanguageSetting::Instance()->SetLanguage(isOn ? SystemLanguage::Japanese : SystemLanguage::English);
    });
    // TurnPage counts up before it shows, so -1 leads to page 0.
    auto speakAgain = [this] {
        page = -1;
        TurnPage();
    };
    TextManager::Instance()->OnChanged().Subscribe(this, speakAgain);
    speakAgain();
}

void TextShow::AddCars(int count) {
    DataMapValue value = DynamicDataMap::Find(GetSceneObject(), cars);
    // Stays within 1 and 16: at 16, one more gives 17 and is cut back to 16; at 1, one fewer gives
    // 0 and becomes 1.
    value.SetInt(std::clamp(value.GetValue().ToInt() + count, 1, 16));
}

void TextShow::TurnPage() {
    std::string text = TextUtil::Localized("text/駅長さんの話");
    // A result of 0 sends the speech back to its start: with three segments, the call after page 2
    // tries 3, gets 0 and shows page 0. The text is looked up on each call, so it follows the
    // current language.
    if (TextUtil::SetTextSegment(speech, text, ++page) == 0) TextUtil::SetTextSegment(speech, text, page = 0);
}
