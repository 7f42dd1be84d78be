#pragma once

#include "core/tokens/ControlToken.h"
#include "engine/cameras/Fwd.h"
#include "engine/rendering/Fwd.h"
#include "engine/ui/UiComponent.h"
#include "puzzle_mode/CaptureManager.h"

/// The tray at the lower edge of the puzzle: a tab for each sub-assembly, and in it the parts that are not
/// placed yet. The player pulls a part up out of it; where the part fits, the tray hands it over.
///
/// A part lies in the tray itself, as large as its card. Those of a sub-assembly with a fixed camera are only
/// shown as pictures there.
class PuzzleModePartsUI final : public Engine::UiComponent {
public:
    static const Engine::Type<PuzzleModePartsUI> type;
    class TabUI;
    class PartsUI;
    using PlaceCallback = Engine::Function<void(const Engine::Ref<ModelParts>&)>;

    // For the set-up, in this order.

    void Init(const Engine::Ref<Engine::SceneObject>& upButtonSelectable);
    /// With the fixed camera of its sub-assembly, or null. False when the part can hardly be seen from there,
    /// so that nobody could place it.
    Engine::Task<bool> Add(Engine::Ref<ModelParts> part, Engine::Ref<Engine::VirtualCamera> cam2d,
                           PlaceCallback callback);
    void AddTab(const Engine::Ref<ModelPartsBase>& base, Engine::Function<void()> tabClickedCallback);
    void FinishAddTab();

    // For the play.

    void ChangeTab(const Engine::Ref<ModelPartsBase>& base);
    void RefreshUI();
    void ResetScroll();
    /// Null when no other tab is left.
    Engine::Ref<ModelPartsBase> GetShowingTab(const Engine::Ref<ModelPartsBase>& without) const;
    void HideTab(const Engine::Ref<ModelPartsBase>& base);
    /// The part was placed, or taken back.
    void Hide(const Engine::Ref<ModelParts>& part);
    void Show(const Engine::Ref<ModelParts>& part);
    /// The model was turned.
    void ChangeRotation();
    /// Ends a drag like a finger that lets go.
    void Cancel();

    /// The card of the part that is dragged; null when it was let go.
    Engine::Observable<Engine::Ref<PartsUI>> OnDragParts() const;
    Engine::Observable<Engine::Ref<ModelParts>> OnDragStartParts() const;
    Engine::Observable<Engine::Ref<ModelParts>> OnDragEndParts() const;
    /// Whether there is something to give a hint for.
    Engine::Observable<bool> OnShowableHint() const;

private:
    void OnUpdate() override;
    void OnLateUpdate() override;
    void OnDestroy() override;

    // This run only.
    CaptureManager capture;
    std::vector<Engine::Ref<PartsUI>> uiList;
    std::vector<Engine::Ref<PartsUI>> currentList;  // What hints are about.
};
