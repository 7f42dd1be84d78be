#pragma once

#include "zelk/input/Fwd.h"
#include "zelk/scene_objects/BindExt.h"
#include "zelk/ui/lists/PrototypeElement.h"
#include "zelk/ui/lists/ScrollController.h"

/// The carousel of the selection screens: the cell in the middle is the largest. Stick and arrow keys lead
/// from cell to cell, and dots below it show where one is.
///
///     carousel->Create<LayoutItem>([this](int index, const Ref<LayoutItem>& cell) { ... });
///     carousel->SetCount(int(layouts.size()));
///
/// Without the pattern "Item", its cells are what stands in its content.
class SlideScrollController final : public Zelk::ScrollController {
public:
    static const Engine::Type<SlideScrollController> type;

    SlideScrollController();

    /// Cells are copies of the pattern; the function fills each when it is made. T is any component of a
    /// cell, and its own fields are bound by then.
    template <std::derived_from<Engine::Component> T = Zelk::PrototypeElement>
    void Create(std::type_identity_t<Engine::Function<void(int index, const Engine::Ref<T>& cell)>> fill) {
        Engine::Ref<T> pattern = Zelk::RequireComponent<T>(Pattern());
        SetOnCellCreate([pattern, fill](int index, const Engine::Ref<Engine::Transform>& parent) {
            Engine::Ref<T> cell = Zelk::InstantiatePrototype(pattern, parent);
            Zelk::BindProperties(cell.Get(), {.overwrite = false});
            fill(index, cell);
            return cell->GetSceneObject();
        });
        SetOnCellRelease([](int, const Engine::Ref<Engine::SceneObject>& cell) { DestroyNow(cell); });
    }

private:
    class InitIndicatorHolder;

    /// Hidden by now.
    const Engine::Ref<Engine::SceneObject>& Pattern();
    void OnStart() override;
    void OnUpdate() override;
    void OnDisable() override;
    int RestingIndex() const override;
    void TakeChildren();
    void PlaceCell(const Engine::Ref<Engine::SceneObject>& cell, float position,
                   const Engine::RectTransform& view) const override;
    /// Whoever comes with a gamepad or keys, or takes them up, begins with the cell in the middle.
    void Welcome();
    /// What is selected is one of the cells, or a part of one.
    bool IsHere() const;
    void Steer();
    void BuildIndicator();
    void MakeDots(int count);
    void LightDot(int index);

    // Saved.
    Engine::Ref<Engine::SceneObject> Indicator;  // These two may be missing.
    Engine::Ref<Engine::SceneObject> Item;
    /// More room at both ends, for each cell that is shown. Cells come and go there; with enough of it,
    /// nobody sees that.
    float Spacing = 0;
    /// How much the row keeps to the middle while it is so short that each end shows all of it. At 1 it would
    /// not move with the finger any more.
    float Gathering = 0;
    float ScaleDown = 0.5f;  // Of a cell at the edge.
    float ScaleDownLeftSlideY = 0;
    float ScaleDownRightSlideY = 0;

    // This run only.
    Engine::Ref<Zelk::InputActionWithHelp> submit;
    Engine::Ref<Zelk::InputActionWithHelp> move;
    std::vector<Engine::Ref<Engine::SceneObject>> children;
    std::vector<Engine::Ref<Engine::SceneObject>> dots;
    int litDot = -1;
    float repeat = 0.35f;    // Seconds to the next cell while the stick is held.
    bool isSteered = false;  // When the stick was pushed, what is selected was here, or nothing was.
    bool hadGamepad = false;
    // At the end of the last frame.
    bool hadSelection = false;
    bool wasHere = false;
};
