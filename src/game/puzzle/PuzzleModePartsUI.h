#pragma once

#include "engine/base/Stream.h"
#include "engine/cameras/Fwd.h"
#include "engine/rendering/Fwd.h"
#include "engine/ui/UiComponent.h"
#include "game/common/elements/ScrollElement.h"
#include "game/common/elements/TabUI.h"
#include "game/common/elements/TrayItem.h"
#include "game/puzzle/CaptureManager.h"
#include "game/puzzle/Fwd.h"
#include "zelk/core/tokens/ControlToken.h"

/// The tray at the lower edge of the puzzle: a tab for each sub-assembly, and in it the parts that are not
/// placed yet. The player pulls a part up out of it; where the part fits, the tray hands it over.
///
/// A part lies in the tray itself, as large as its card. Those of a sub-assembly with a fixed camera are only
/// shown as pictures there.
class PuzzleModePartsUI final : public Engine::UiComponent {
public:
    static const Engine::Type<PuzzleModePartsUI> type;
    class PartsUI;
    using PlaceCallback = Engine::Function<void(const Engine::Ref<ModelParts>&)>;

    // For the set-up, in this order.

    /// With the camera that shows the model.
    void Init(const Engine::Ref<Engine::Camera>& mainCamera);
    /// With the fixed camera of its sub-assembly, which is the one that is shown now, or null. False when the
    /// part can hardly be seen from there, so that nobody could place it.
    bool Add(const Engine::Ref<ModelParts>& part, const Engine::Ref<Engine::VirtualCamera>& cam2d,
             PlaceCallback callback);
    void AddTab(const Engine::Ref<ModelPartsBase>& base, Engine::Function<void()> tabClickedCallback);
    void FinishAddTab();
    bool HasTabs() const { return tabs.size() > 1; }

    // For the play.

    void ChangeTab(const Engine::Ref<ModelPartsBase>& base);
    /// After the window has changed its size. RefreshUI follows in the next frame.
    void FitToScreen() const;
    /// Gives all cards and the parts on them their sizes: after the view has changed, or the cards.
    void RefreshUI();
    /// Marks where the first part that can be placed is glued, until HideHint.
    void ShowHint();
    void HideHint();
    void ResetScroll();
    /// Null when no other tab is left.
    Engine::Ref<ModelPartsBase> GetShowingTab(const Engine::Ref<ModelPartsBase>& without) const;
    void HideTab(const Engine::Ref<ModelPartsBase>& base);
    /// The part was placed, or taken back.
    void Hide(const Engine::Ref<ModelParts>& part);
    void Show(const Engine::Ref<ModelParts>& part);
    /// A player with a gamepad has its card selected next, once he can go on.
    void GoOnWith(const Engine::Ref<ModelParts>& part) { next = Find(part); }
    /// Parts of the present tab that have nothing to show, so nobody can place them. Each is told once.
    std::vector<Engine::Ref<ModelParts>> TakeEmptyParts() { return std::exchange(emptyParts, {}); }
    /// The model was turned.
    void ChangeRotation() { UpdateHintState(); }
    /// Ends a drag like a finger that lets go.
    void Cancel() { hand.Cancel(false); }

    /// The card of the part that signs may tell of; null when it was let go.
    Engine::Observable<TrayItem*> OnDragParts() const { return hand.OnShow(); }
    Engine::Observable<Engine::Ref<ModelParts>> OnDragStartParts() const { return dragStartPartsSubject; }
    Engine::Observable<Engine::Ref<ModelParts>> OnDragEndParts() const { return dragEndPartsSubject; }
    /// Whether there is something to give a hint for.
    Engine::ReadOnlyValue<bool> OnShowableHint() const { return showableHintSubject; }

private:
    struct Tab {
        Engine::Ref<ModelPartsBase> partsBase;
        Engine::Ref<TabUI> element;
        Engine::Function<void()> open;
    };

    void OnUpdate() override;
    void OnLateUpdate() override { AdjustCamera(); }
    void OnDestroy() override { hand.Forget(); }

    /// Parts are as high as the row of cards allows.
    void FollowRowHeight();
    /// Parts in the player's hand lie where the model is seen.
    void AdjustCamera() const;
    /// Parts have a depth of their own: the board and the tabs lie behind them.
    static void PushBack(const Engine::Ref<Engine::SceneObject>& object);
    /// Pixels of a camera's picture to a unit.
    float PixelsPerUnit() const;
    Engine::Ref<PartsUI> Find(const Engine::Ref<ModelParts>& part) const;
    /// To the next tab in that direction, if there is one.
    void StepTab(int direction);
    /// The card that a hint would be for. Null in an empty tray.
    Engine::Ref<PartsUI> FindHintCard() const;
    void CheckHint();
    /// Of all cards: another part may have its place now, or have lost it.
    void UpdateHintState();
    void SetFirstSelectableObject();
    /// The card itself while it is there, or else the next one in the tray, or the last one before it. Null
    /// in an empty tray.
    Engine::Ref<PartsUI> FindNext(const Engine::Ref<PartsUI>& card) const;
    void SelectNext();

    // Bound. The last two may be missing.
    Engine::Ref<Engine::SceneObject> TabBar;
    Engine::Ref<ScrollElement<TabUI>> TabScroll;
    Engine::Ref<ScrollElement<>> PartsScroll;
    Engine::Ref<Engine::SceneObject> PartsUIBG;
    Engine::Ref<Engine::SceneObject> NextTab;
    Engine::Ref<Engine::SceneObject> PrevTab;

    // This run only.
    Engine::Ref<Engine::Camera> cam;
    Engine::Ref<Engine::Camera> uicam;
    Engine::Ref<Engine::Canvas> canvas;
    CaptureManager capture;
    std::vector<Tab> tabs;
    std::vector<Engine::Ref<PartsUI>> uiList;
    std::vector<Engine::Ref<PartsUI>> currentList;  // Of the present tab, also those that are hidden.
    std::vector<Engine::Ref<ModelParts>> emptyParts;
    Engine::Ref<ModelPartsBase> currentBase;
    Engine::Ref<PartsUI> hinted;  // Null without a hint.
    TrayHand hand;
    float rowHeight = 0;

    Engine::ObservableValue<bool> showableHintSubject;
    Engine::Subject<Engine::Ref<ModelParts>> dragStartPartsSubject;
    Engine::Subject<Engine::Ref<ModelParts>> dragEndPartsSubject;
    std::shared_ptr<Zelk::IControlToken> prioritySelectable;
    Engine::Ref<PartsUI> next;  // A player with a gamepad goes on with it. Null once it is selected.
};
