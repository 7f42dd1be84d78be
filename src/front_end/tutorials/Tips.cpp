/*
 * Shows a randomly chosen tip each time its object is enabled. OnCreate binds the fields; OnEnable
 * gathers the rows that have something to show, picks one and shows the first page of its text and
 * of its image.
 */
#include "front_end/tutorials/Tips.h"

#include "core/numbers/RandExt.h"
#include "engine/base/Text.h"
#include "layout_mode/MirokLoadManagerExt.h"
#include "master_data/MTutorial.h"
#include "scene_objects/BindExt.h"
#include "scene_objects/FindObjects.h"
#include "ui/layers/SafeAreaStyles.h"
#include "ui/texts/TextUtil.h"

using namespace Zelk;

const Type<Tips> Tips::type{"Tips",
                            Component::type,
                            {{"BaseObj", &Tips::BaseObj, Bind{"%Base"}},
                             {"tutorialImage", &Tips::tutorialImage, Bind{"%TipsImage"}},
                             {"tutorialText", &Tips::tutorialText, Bind{"%TipsText"}}}};

/// Pages are parted by "--", or by "-" where that is all there is.
static std::string FirstPage(std::string_view pages) {
    // "Sit - wait -- Go" gives "Sit - wait", but "Sit - wait" alone gives "Sit". Without either
    // mark, npos keeps the whole text.
    std::size_t end = pages.find("--");
    if (end == std::string_view::npos) end = pages.find('-');
    return std::string(Trim(pages.substr(0, end)));
}

void Tips::OnCreate() {
    BindProperties(this);
    RequireComponent<MatchParentBoundSafeAreaStyle>(Find(this, "SafeArea"));
}

void Tips::OnEnable() {
    std::vector<const MTutorial*> tips = MTutorial::All();
    // A row with only a text or only an image stays.
    std::erase_if(tips, [](const MTutorial* row) {
        return !row->Tips || (row->GetText().IsEmpty() && row->GetImage().IsEmpty());
    });
    BaseObj->SetActive(!tips.empty());
    // Choose needs at least one row to pick from.
    if (tips.empty()) return;
    const MTutorial& tip = *RandExt::Choose(Xor128::Instance(), tips);
    TextUtil::SetTextSegment(tutorialText, FirstPage(tip.GetText()));
    MirokLoadManagerExt::LoadImage(tutorialImage, FirstPage(tip.GetImage()));
}
