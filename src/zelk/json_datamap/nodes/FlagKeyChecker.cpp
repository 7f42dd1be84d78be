#include "zelk/json_datamap/nodes/FlagKeyChecker.h"

namespace Zelk {

const Type<FlagKeyChecker> FlagKeyChecker::type{"Zelk::FlagKeyChecker",
                                                {{"value", &FlagKeyChecker::value},
                                                 {"pred", &FlagKeyChecker::pred},
                                                 {"criteriaValue", &FlagKeyChecker::criteriaValue},
                                                 {"otherFlag", &FlagKeyChecker::otherFlag}}};

}  // namespace Zelk
