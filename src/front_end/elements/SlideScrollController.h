#pragma once

#include "ui/lists/PrototypeElement.h"
#include "ui/lists/ScrollController.h"

/// The carousel of the selection screens: the cell in the middle is the largest. Stick and arrow keys lead
/// from cell to cell, and dots below it show where one is.
///
///     carousel->Create([this](int index, const Ref<PrototypeElement>& cell) { Show(layouts[index], cell);
///     }); carousel->SetCount(int(layouts.size()));
///
/// Without the pattern "Item", its cells are what stands in its content.
class SlideScrollController final : public Zelk::ScrollController {
public:
    static const Engine::Type<SlideScrollController> type;

    /// Fills each cell when it is made.
    void Create(Engine::Function<void(int index, const Engine::Ref<Zelk::PrototypeElement>& cell)> fill);

private:
    void OnStart() override;
    void OnUpdate() override;
    void TakeChildren();
    void PlaceCell(const Engine::Ref<Engine::SceneObject>& cell, float position,
                   const Engine::RectTransform& view) const;
    void Steer();
    void BuildIndicator();
    void MakeDots(int count);
    void LightDot(int index);

    // Saved.
    Engine::Ref<Engine::SceneObject> Indicator;  // These two may be missing.
    Engine::Ref<Engine::SceneObject> Item;
    float Spacing = 0;       // More room at both ends, for each cell that is shown.
    float ScaleDown = 0.5f;  // Of a cell at the edge.
    float ScaleDownLeftSlideY = 0;
    float ScaleDownRightSlideY = 0;

    // This run only.
    std::vector<Engine::Ref<Engine::SceneObject>> children;
    std::vector<Engine::Ref<Engine::SceneObject>> dots;
    int litDot = -1;
    float repeat = 0.35f;    // Seconds to the next cell while the stick is held.
    bool isSteered = false;  // What the gamepad has selected is here, or nowhere.
};
