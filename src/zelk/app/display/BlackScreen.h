#pragma once

#include "engine/scene/Component.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/core/tokens/ControlTokenTable.h"

namespace Zelk {

/// Shows nothing but black, over the game and in place of the UI, while any request is enabled: for moments
/// in which the picture itself changes.
class BlackScreen final : public Component, public ISingletonInitializable {
public:
    static const Type<BlackScreen> type;
    static const Ref<BlackScreen>& Instance();

    std::shared_ptr<ControlToken<>> Register(bool enable = false) { return brpc.Register(enable); }
    bool IsBlack() const { return brpc.Enabled(); }

private:
    void InitializeInstance() override;

    ControlTokenTable<> brpc;
};

}  // namespace Zelk
