#pragma once

#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/ui/events/Handlers.h"
#include "samples/TestFitToUI.h"
#include "zelk/ui/images/UISimpleImages.h"

/// A sample: the scene "Images", where the finger paints pegs with the colours of the palette. Stands on the
/// board's touch area.
class PegBoard final : public Engine::Component, public Engine::PressHandler, public Engine::DragHandler {
public:
    static const Engine::Type<PegBoard> type;

    void OnPointerDown(Engine::PointerEvent& event) override;
    void OnPointerUp(Engine::PointerEvent&) override {}
    void OnDrag(Engine::PointerEvent& event) override { Paint(event); }

private:
    struct Change {
        std::size_t peg;
        std::string before;
    };

    void OnStart() override;
    void Choose(const Engine::Ref<Engine::Transform>& paint);
    void Paint(const Engine::PointerEvent& event);
    void Paint(std::size_t number, const std::string& color);
    void Show(const std::vector<std::string>& rows);
    void TakeBack();

    // Saved.
    /// Row by row from the top, with the first letter of each peg's colour.
    std::vector<std::string> picture;
    Engine::Ref<Engine::Sprite> peg;
    Engine::Ref<Engine::Sprite> photo;

    Engine::Ref<Engine::SceneObject> photoFrame;
    /// Keys with the names of their colours.
    Engine::Ref<Engine::Transform> paints;
    Engine::Ref<TestFitToUI> chosenMark;
    Engine::Ref<Engine::SceneObject> trainKey;
    Engine::Ref<Engine::SceneObject> clearKey;
    Engine::Ref<Engine::Button> backKey;

    // This run only.
    std::vector<Engine::Ref<Zelk::UISimpleImageBase>> pegs;
    std::string chosen;
    std::vector<std::vector<Change>> strokes;
};
