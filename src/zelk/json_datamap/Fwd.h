/*
 * Lets headers name the data map types by pointer or reference without their definitions.
 */
#pragma once

#include "zelk/core/Fwd.h"

namespace Zelk {

class DataMap;
class DynamicDataMap;
class IDataMap;
class IDataMapReadableValue;
class IDataMapWritableValue;
class IJsonObjectBuilder;
class JsonBuilder;
struct DataMapKey;
struct DataMapValue;

}  // namespace Zelk
