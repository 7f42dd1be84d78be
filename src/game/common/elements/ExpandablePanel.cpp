#include "game/common/elements/ExpandablePanel.h"

#include "game/common/elements/ButtonElement.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/ui/animations/UIAnimUtil.h"

using namespace Zelk;

const Type<ExpandablePanel> ExpandablePanel::type{"ExpandablePanel",
                                                  Component::type,
                                                  {{"onButton", &ExpandablePanel::onButton},
                                                   {"offButton", &ExpandablePanel::offButton},
                                                   {"view", &ExpandablePanel::view},
                                                   {"showObjectWhenOff", &ExpandablePanel::showObjectWhenOff},
                                                   {"firstOn", &ExpandablePanel::firstOn}}};

void ExpandablePanel::OnStart() {
    onButton->SetActive(!firstOn);
    offButton->SetActive(firstOn);
    view->SetActive(firstOn);
    if (showObjectWhenOff) showObjectWhenOff->SetActive(!firstOn);
    RequireComponent<ButtonElement>(onButton)->OnClick().Subscribe(this, [this] { Show(true); });
    RequireComponent<ButtonElement>(offButton)->OnClick().Subscribe(this, [this] { Show(false); });
}

void ExpandablePanel::Show(bool on) {
    UIAnimUtil::UIAnim(view, on);
    UIAnimUtil::UIAnim(offButton, on);
    UIAnimUtil::UIAnim(onButton, !on);
    UIAnimUtil::UIAnim(showObjectWhenOff, !on);
}
