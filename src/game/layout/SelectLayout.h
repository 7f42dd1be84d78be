#pragma once

#include <vector>

#include "engine/ui/Fwd.h"
#include "game/common/Fwd.h"
#include "game/master_data/Fwd.h"
#include "zelk/core/Fwd.h"
#include "zelk/scene_objects/Fwd.h"
#include "zelk/ui/lists/PrototypeElement.h"

class SlideScrollController;
class ToggleButtonElement;

/// The choice of layouts: photos of what the player has built on each base. A touch on one opens it, and the
/// heart says which one the home screen shows.
class SelectLayout final : public Engine::Component {
public:
    static const Engine::Type<SelectLayout> type;

    /// A photo with its name.
    class Item final : public Zelk::PrototypeElement {
    public:
        static const Engine::Type<Item> type;
        Engine::Ref<Engine::SceneObject> LevelName;
        Engine::Ref<Engine::Picture> Image;
        /// Behind the photo.
        Engine::Ref<Engine::Plate> Backdrop;
        int LayoutBaseId = 0;
    };

private:
    void OnCreate() override;
    void OnStart() override;

    void ShowLayouts();
    void PrepareGamepad();
    void Fill(const Engine::Ref<Item>& item, const MLayoutBase& base);
    void Enter(int layoutBaseId);

    void MakeFavorite();
    /// The heart is full on the favourite.
    void ShowFavorite(int index);

    // Bound.
    Engine::Ref<SlideScrollController> mainScroll;
    Engine::Ref<ToggleButtonElement> myFavorite;

    // This run only.
    std::vector<const MLayoutBase*> layouts;
};
