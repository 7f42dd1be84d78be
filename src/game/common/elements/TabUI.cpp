/*
 * Gives a tab its name and switches between two looks: Init writes the name into both, and
 * SetSelected runs their animations in opposite directions.
 */
#include "game/common/elements/TabUI.h"

#include "engine/ui/Text.h"
#include "zelk/scene_objects/BindExt.h"
#include "zelk/ui/animations/UIAnimUtil.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Zelk;

const Type<TabUI> TabUI::type{"TabUI",
                              PrototypeElement::type,
                              {{"on", &TabUI::on, Bind{"%On"}},
                               {"off", &TabUI::off, Bind{"%Off"}},
                               {"onText", &TabUI::onText, Bind{"%On%Text"}},
                               {"offText", &TabUI::offText, Bind{"%Off%Text"}}}};

void TabUI::Init(const std::string& name) {
    category = name;
    // Both texts are filled here, so SetSelected never has to touch them.
    for (const Ref<Text>& text : {onText, offText}) TextUtil::SetText(text, name);
}

void TabUI::SetSelected(bool selected) {
    UIAnimUtil::UIAnim(on, selected);
    UIAnimUtil::UIAnim(off, !selected);
}
