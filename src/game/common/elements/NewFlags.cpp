#include "game/common/elements/NewFlags.h"

#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/ui/animations/UIAnimUtil.h"

using namespace Zelk;

const Type<NewFlags> NewFlags::type{"NewFlags", Object::type};
const Type<NewDisplay> NewDisplay::type{"NewDisplay", Component::type, {{"flags", &NewDisplay::flags}}};
const Type<NewRecheck> NewRecheck::type{"NewRecheck", Component::type, {{"flags", &NewRecheck::flags}}};

const Ref<NewFlags>& NewFlags::Instance() { return SingletonUtil::Require<NewFlags>(); }

void NewDisplay::OnCreate() {
    NewFlags::Instance()->Flags().Subscribe(
        this, [this](NewFlags::FlagsMask raised) { UIAnimUtil::UIAnim(this, (raised | flags) == raised); });
}
