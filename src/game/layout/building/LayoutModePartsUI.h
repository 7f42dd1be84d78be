#pragma once

#include <functional>
#include <map>

#include "engine/base/Task.h"
#include "engine/base/Tween.h"
#include "engine/rendering/Fwd.h"
#include "engine/ui/Fwd.h"
#include "game/common/elements/ScrollElement.h"
#include "game/common/elements/TabUI.h"
#include "game/layout/building/PartsUI.h"
#include "zelk/core/tokens/ControlToken.h"

/// The palette: a tray along the lower edge of the screen, with a tab for each category and a card for each
/// thing in it. The player pulls a toy up out of it and carries it onto the layout. What may stand where is
/// known to whoever uses the palette; it hears of the toy by the callbacks.
class LayoutModePartsUI final : public Engine::Component {
public:
    static const Engine::Type<LayoutModePartsUI> type;

    struct Callbacks {
        /// A tab was pressed.
        Engine::Function<void(const std::string& category)> changedCategory;
        /// The toy has left the palette: from now on its copy stands for it.
        Engine::Function<void(PartsUI&)> start;
        /// It has come back.
        Engine::Function<void(PartsUI&)> end;
        /// In each frame in which it is outside.
        Engine::Function<void(PartsUI&)> update;
        /// It was let go outside. With `cancelable` the answer false leaves it in the player's hand;
        /// otherwise the copy must find its place or its end now.
        Engine::Function<bool(PartsUI&, bool cancelable)> place;
        /// It goes back into the palette: the copy is not needed.
        Engine::Function<void(PartsUI&)> cancel;
        /// Whether the player may take it. Asked whenever the palette appears.
        Engine::Function<bool(PartsUI&)> showPartsUI;
    };

    /// Once, before anything else. The canvas lies before the camera, which also sees the toys. They are
    /// turned by so many degrees.
    Engine::Task<> InitializeAsync(IPartsList* partsList, Engine::Ref<Engine::Camera> cam,
                                   Engine::Ref<Engine::Canvas> canvas, float yaw, Callbacks calls);

    /// Shows a category from its beginning; without a name the one that was shown last. Its toys are made at
    /// the first time: all of them, even if the caller is cancelled.
    Engine::Task<> SetCategory(std::string key);
    /// Covers the toys of a category, from the next time on that it is shown.
    void SetHideCategory(const std::string& key, bool hide) { built[key].isHidden = hide; }

    void ShowUI();
    void HideUI() { Slide(false); }
    void ResetScroll();

    bool IsDragingParts() const { return hand.IsHolding(); }
    const TrayHand& Hand() const { return hand; }
    /// The player lets go what he carries.
    void Cancel() { hand.Cancel(false); }

private:
    friend class PartsUI;
    struct Category {
        std::vector<Engine::Ref<PartsUI>> cells;
        bool isBuilt = false;
        bool isBeingBuilt = false;
        bool isHidden = false;
    };

    void OnEnable() override;
    void OnUpdate() override;
    void OnDestroy() override { hand.Forget(); }

    void AddTab(const std::string& name);
    /// Fails when one of the toys does; then the category is as it was.
    Engine::Task<> Build(std::string key);
    void Show(const Category& category);
    void RefreshCurrentItems();
    /// For a gamepad: sideways it goes from card to card and stays on the last one. Beyond lies the bin.
    void LinkCards();
    void Slide(bool isIn);
    /// For a gamepad: the preferred thing, or what the player would take first.
    void SetFirstSelectableObject(const Engine::Ref<Engine::SceneObject>& preferred = nullptr);
    /// When the palette has come, also for a player who takes up the gamepad only then. He shall not go on
    /// where he was before, perhaps on the bin.
    void SelectFirst();
    /// Whether a finger there is over the palette.
    bool IsOver(Engine::Vector2 screenPoint) const;

    // Bound.
    Engine::Ref<Engine::SceneObject> Tab;
    Engine::Ref<ScrollElement<TabUI>> TabScroll;
    Engine::Ref<ScrollElement<PartsUI>> PartsScroll;
    Engine::Ref<Engine::SceneObject> PartsUIBG;
    Engine::Ref<Engine::SceneObject> Hide;

    // This run only.
    Engine::Ref<Engine::Camera> uicam;
    Engine::Ref<Engine::Canvas> uiCanvas;
    IPartsList* layoutPartsList = nullptr;
    float rotation = 0;
    Callbacks callbacks;

    std::vector<std::string> categories;
    std::map<std::string, Category> built;
    std::string currentCategory;
    std::vector<Engine::Ref<PartsUI>> currentItems;

    TrayHand hand;
    bool isOut = false;  // Of the screen, or on its way there.
    Engine::Tween slide;
    std::shared_ptr<Zelk::IControlToken> prioritySelectable;
    Engine::Ref<Engine::SceneObject> firstSelectable;  // That of the request.
    bool selectsFirst = false;
};
