#pragma once

#include "zelk/save_data/records/SingleValueSaveData.h"
#include "zelk/save_data/values/SerializableDateTime.h"

namespace Zelk {

/// When the player first began. All records stand at their first values there.
class FirstPlayingTimeSaveData final
    : public SingleValueSaveData<SerializableDateTime, FirstPlayingTimeSaveData> {
public:
    static const Type<FirstPlayingTimeSaveData> type;

private:
    void InitializeData() override { Zero(); }
    void ValidateData() override;
    void Zero();
};

}  // namespace Zelk
