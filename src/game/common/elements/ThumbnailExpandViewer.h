#pragma once

#include "engine/scene/Component.h"
#include "zelk/app/loading/SpriteLoader.h"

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
