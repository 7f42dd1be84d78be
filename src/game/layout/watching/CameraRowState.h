#pragma once

#include "game/layout/LayoutMode.h"

/// Base of the states that look through a row of cameras: two arrows lead from one to the next, round and
/// round.
class CameraRowState : public LayoutMode::State {
protected:
    void OnInitialize() override;
    void Step(int by);

    virtual int CameraCount() const = 0;
    /// Shows the one at the index. Comes once in a frame, however often the player has pressed.
    virtual void UpdateViewCamera() = 0;

    int nowCameraIndex = 0;

private:
    bool isChosen = false;  // Since the last update.
};
