#pragma once

#include "engine/scene/Component.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Has the button on its object show a web page. Only links of http and https are opened.
class OpenURLButton final : public Component {
public:
    static const Type<OpenURLButton> type;

    // Saved.
    std::string URL;

private:
    void OnStart() override;
};

}  // namespace Zelk
