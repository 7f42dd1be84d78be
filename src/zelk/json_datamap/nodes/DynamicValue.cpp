#include "zelk/json_datamap/nodes/DynamicValue.h"

namespace Zelk::Flags {

const Type<DynamicValue> DynamicValue::type{"Zelk::Flags::DynamicValue", IDataMapReadableValue::type};

}  // namespace Zelk::Flags
