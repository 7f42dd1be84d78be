/*
 * Chooses one text for each frame from the weights of the clips and writes it to the bound object.
 * Overlapping clips are not mixed: the text changes at once when the other clip gets heavier.
 * Stopping clears the text, so what the object showed before does not come back.
 */
#include "zelk/app/timeline/SubtitlesTrack.h"

#include <cmath>

#include "engine/base/Type.h"
#include "engine/scene/SceneObject.h"
#include "zelk/ui/texts/TextUtil.h"

namespace Zelk {

const Type<SubtitlesBehaviour> SubtitlesBehaviour::type{"Zelk::SubtitlesBehaviour",
                                                        {{"text", &SubtitlesBehaviour::text},
                                                         {"color", &SubtitlesBehaviour::color},
                                                         {"fontSize", &SubtitlesBehaviour::fontSize}}};
const Type<SubtitlesClip> SubtitlesClip::type{
    "Zelk::SubtitlesClip", TimelineClip::type, {{"template", &SubtitlesClip::behaviour}}};
const Type<SubtitlesTrack> SubtitlesTrack::type{"Zelk::SubtitlesTrack", TimelineTrack::type};

namespace {

class SubtitlesMixerBehaviour final : public TimelineMixer {
    void ProcessFrame(const std::vector<Input>& inputs, const Ref<SceneObject>& binding) override {
        // Kept because OnStop is not told the binding.
        target = binding;
        if (!target) return;
        const std::string* text = nullptr;
        double greatest = 0, sum = 0;
        int count = 0;
        for (const Input& input : inputs) {
            // Of equal weights the earlier input stays; if none is above 0, there is no text.
            if (input.weight > greatest) {
                text = &static_cast<const SubtitlesClip&>(*input.clip).behaviour.text;
                greatest = input.weight;
            }
            count += std::abs(input.weight) > 1e-6;
            sum += input.weight;
        }
        // One alone is read to its end; between two there may be a gap.
        bool isGap = count != 1 && greatest < 1 - sum;
        // Two clips at 0.3 each leave 0.4 empty, which is more than either, so nothing is shown;
        // at 0.4 and 0.6 nothing is left empty.
        TextUtil::SetText(target, text && !isGap ? *text : "");
    }
    void OnStop() override {
        if (target) TextUtil::SetText(target, "");
    }

    Ref<SceneObject> target;
};

}  // namespace

std::unique_ptr<TimelineMixer> SubtitlesTrack::MakeMixer() {
    for (const auto& clip : clips)
        clip->displayName = static_cast<const SubtitlesClip&>(*clip).behaviour.text;
    return std::make_unique<SubtitlesMixerBehaviour>();
}

}  // namespace Zelk
