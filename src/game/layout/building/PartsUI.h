#pragma once

#include "engine/base/Tween.h"
#include "engine/ui/Fwd.h"
#include "game/common/elements/TrayItem.h"
#include "game/layout/Fwd.h"
#include "game/railway/Fwd.h"
#include "zelk/ui/lists/PrototypeElement.h"

/// A card of the palette, with the toy that can be taken from it. While the player carries the toy outside of
/// the palette, a copy of it stands for it on the layout.
class PartsUI final : public Zelk::PrototypeElement, public TrayItem {
public:
    static const Engine::Type<PartsUI> type;

    /// Once. The toy belongs to the card from now on: it becomes as large as the card lets it, and the card
    /// as wide as the toy wants it.
    void Init(const Engine::Ref<LayoutModePartsUI>& palette, int id,
              const Engine::Ref<Engine::SceneObject>& toy);

    int ItemId() const { return itemId; }
    /// The copy, from the moment in which the player touches the toy. Whoever uses the palette keeps or
    /// destroys it.
    const Engine::Ref<Engine::SceneObject>& SelectedObject() const { return selectedObject; }
    /// From the ground to the copy's origin, for the copy to stand on it.
    Engine::Vector3 Offset() const { return offset; }
    /// Where the player holds the toy, in pixels: a little above his finger.
    Engine::Vector2 ScreenPosition() const { return screenPosition; }

private:
    void Fit(float yaw);
    /// Holds the toy there, before everything else in the palette.
    void HoldAt(Engine::Vector2 screenPoint);
    void Hop();
    void PutBack(bool isInstant);

    TrayHand& Hand() const override;
    void OnTake() override;
    void OnRise(float height) override;
    void OnLift() override;
    void OnCarry(Engine::Vector2 point) override;
    bool OnOffer() override;
    void OnLetGo(bool isCancelled) override;

    // Bound. A card may have no place for a cost.
    Engine::Ref<Engine::SceneObject> Cost;
    Engine::Ref<Engine::Text> CostN;
    Engine::Ref<Engine::Text> Text;

    // This run only.
    int itemId = 0;
    Engine::Ref<LayoutModePartsUI> parent;
    Engine::Ref<Engine::SceneObject> parts;
    Engine::Ref<Engine::SceneObject> wrapper;  // Around the toy, turned toward the player.
    Engine::Vector3 startPosition;             // Of the wrapper, in the card.
    Engine::Tween way;                         // Back there.
    Engine::Vector3 offset;

    Engine::Ref<Engine::SceneObject> selectedObject;
    Engine::Vector2 screenPosition;
    /// From the hand to where the toy still is. It catches up quickly.
    Engine::Vector3 lag;
    bool outOfUIArea = false;
    bool isPlaced = false;
};
