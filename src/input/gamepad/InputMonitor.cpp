#include "input/gamepad/InputMonitor.h"

#include "core/objects/SingletonUtil.h"

namespace Zelk {

const Type<InputMonitor> InputMonitor::type{"Zelk::InputMonitor", Component::type};

const Ref<InputMonitor>& InputMonitor::Instance() { return SingletonUtil::Require<InputMonitor>(); }

}  // namespace Zelk
