#include "zelk/save_data/records/SingleValueSaveData.h"

namespace Zelk {

const Type<AfterSunsetCountSaveData> AfterSunsetCountSaveData::type{
    "Zelk::AfterSunsetCountSaveData", SingleValueSaveData<std::int32_t, AfterSunsetCountSaveData>::type};

}  // namespace Zelk
