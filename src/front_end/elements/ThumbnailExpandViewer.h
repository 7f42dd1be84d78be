#pragma once

#include "app/loading/SpriteLoader.h"
#include "engine/scene/Component.h"

/// On a small picture: a touch shows it large. Stand-ins stay small.
class ThumbnailExpandViewer final : public Engine::Component, public Zelk::IThumbnailExpandViewer {
public:
    static const Engine::Type<ThumbnailExpandViewer> type;
    void SetEnable(bool newEnable) override { enable = newEnable; }

private:
    void OnStart() override;
    Engine::Task<> Show();

    bool enable = false;
};
