#pragma once

namespace Zelk {

/// On the object of a camera whose picture shows less than the camera sees: by how much more a camera that
/// zooms by itself has to take in.
struct IKinomaFollowZoom2ScaleFactor {
    virtual float ScaleFactor() const = 0;

protected:
    ~IKinomaFollowZoom2ScaleFactor() = default;
};

}  // namespace Zelk
