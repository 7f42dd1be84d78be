#pragma once

namespace Zelk {

/// For components on the children of long lists, which need nothing while they are out of view.
struct IScrollElement {
    virtual ~IScrollElement() = default;
    virtual void SetVisible(bool visible) = 0;
};

}  // namespace Zelk
