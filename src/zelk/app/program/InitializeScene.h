#pragma once

#include "engine/base/Task.h"
#include "engine/scene/Component.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// The first scene: brings the managers up and goes on to the second one.
class InitializeScene final : public Component {
public:
    static const Type<InitializeScene> type;

    /// The scene after the active one in the project's list. Empty after the last.
    static std::string GetNextSceneName();

private:
    void OnStart() override;
    Task<> Run();
};

}  // namespace Zelk
