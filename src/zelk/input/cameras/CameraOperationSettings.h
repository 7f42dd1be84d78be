#pragma once

#include "zelk/save_data/records/SerializableSingleton.h"

namespace Zelk {

/// How the player wants to turn cameras with a finger. Kept from run to run.
class CameraOperationSettings final : public SerializableSingleton<CameraOperationSettings> {
public:
    static const Type<CameraOperationSettings> type;

    bool InvertLeftAndRight() const { return invertLeftAndRight; }
    bool InvertUpAndDown() const { return invertUpAndDown; }
    void SetInvertLeftAndRight(bool inverts) { SetValue(invertLeftAndRight, inverts); }
    void SetInvertUpAndDown(bool inverts) { SetValue(invertUpAndDown, inverts); }

private:
    bool invertLeftAndRight = false;
    bool invertUpAndDown = false;
};

}  // namespace Zelk
