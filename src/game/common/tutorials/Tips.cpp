#include "game/common/tutorials/Tips.h"

#include "engine/base/Text.h"
#include "game/common/MirokLoadManagerExt.h"
#include "game/master_data/MTutorial.h"
#include "zelk/core/numbers/RandExt.h"
#include "zelk/scene_objects/BindExt.h"
#include "zelk/scene_objects/FindObjects.h"
#include "zelk/ui/layers/SafeAreaStyles.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Zelk;

const Type<Tips> Tips::type{"Tips",
                            Component::type,
                            {{"BaseObj", &Tips::BaseObj, Bind{"%Base"}},
                             {"tutorialImage", &Tips::tutorialImage, Bind{"%TipsImage"}},
                             {"tutorialText", &Tips::tutorialText, Bind{"%TipsText"}}}};

/// Pages are parted by "--", or by "-" where that is all there is.
static std::string FirstPage(std::string_view pages) {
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
    std::erase_if(tips, [](const MTutorial* row) {
        return !row->Tips || (row->GetText().IsEmpty() && row->GetImage().IsEmpty());
    });
    BaseObj->SetActive(!tips.empty());
    if (tips.empty()) return;
    const MTutorial& tip = *RandExt::Choose(Xor128::Instance(), tips);
    TextUtil::SetTextSegment(tutorialText, FirstPage(tip.GetText()));
    MirokLoadManagerExt::LoadImage(tutorialImage, FirstPage(tip.GetImage()));
}
