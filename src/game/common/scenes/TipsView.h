#pragma once

#include "zelk/ui/covers/MarkBase.h"

/// The station master says something while the player waits for a scene. Comes only when that takes very
/// long.
class TipsView final : public Zelk::MarkBase {
public:
    static const Engine::Type<TipsView> type;
    static const Engine::Ref<TipsView>& Instance();

private:
    void OnCreate() override;
};
