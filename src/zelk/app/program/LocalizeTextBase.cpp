#include "zelk/app/program/LocalizeTextBase.h"

namespace Zelk {

const Type<LocalizeTextBase> LocalizeTextBase::type{"Zelk::LocalizeTextBase", Component::type};

}  // namespace Zelk
