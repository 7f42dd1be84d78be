#pragma once

#include "zelk/save_data/records/SerializableSingleton.h"

namespace Zelk {

/// A random name for this installation, the same in every run: 32 hexadecimal digits. It says nothing about
/// the player or the device.
class GUIDSaveData final : public SerializableSingleton<GUIDSaveData> {
public:
    static const Type<GUIDSaveData> type;

    const std::string& Guid() const { return guidString; }

private:
    void ValidateData() override;

    std::string guidString;
};

}  // namespace Zelk
