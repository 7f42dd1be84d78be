#pragma once

#include "zelk/core/tokens/ControlTokenTable.h"
#include "zelk/save_data/records/SerializableSingleton.h"

namespace Zelk {

/// Which way the player holds the device. The picture turns by itself between the two orientations of that
/// kind. On a desktop nothing turns.
class ScreenRotationSettings final : public SerializableSingleton<ScreenRotationSettings> {
public:
    static const Type<ScreenRotationSettings> type;

    bool IsLandscape() const { return landscape; }
    void SetLandscape(bool isLandscape);
    void SetPortrait(bool isPortrait) { SetLandscape(!isPortrait); }
    /// While it is enabled the game is in landscape, and stays there afterwards.
    std::shared_ptr<ControlToken<>> RegisterForceLandscape(bool enable = false) {
        return forceLandscape.Register(enable);
    }

private:
    void InitializeData() override;
    void ValidateData() override;
    void StartData() override;
    void RestartData() override { SetOrientation(); }
    void SetOrientation() const;

    // Saved.
    bool landscape = true;

    // This run only.
    ControlTokenTable<> forceLandscape;
};

}  // namespace Zelk
