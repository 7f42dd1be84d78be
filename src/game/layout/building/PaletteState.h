#pragma once

#include "game/layout/LayoutMode.h"
#include "zelk/ui/lists/UIFrame.h"

/// Base of the states in which the player brings things from a palette onto the layout. It has the palette,
/// and what the player sees and hears while he carries something; derived states know where that may go.
class PaletteState : public LayoutMode::State {
protected:
    /// Once, while the state is initialised. The toys are turned by so many degrees.
    Engine::Task<> MakePalette(IPartsList* list, float yaw);
    const Engine::Ref<LayoutModePartsUI>& Palette() const { return partsUI; }
    /// It is there while the player holds nothing.
    void AddButton(const Engine::Ref<ButtonElement>& button);

    /// With which the palette opens. Empty for the one that was open last.
    virtual std::string FirstCategory() const { return ""; }
    /// For the sign above the layout.
    virtual std::string GetName(int id) const = 0;
    virtual bool CanTake(int /*id*/) const { return true; }
    /// The player begins to carry the copy of a toy.
    virtual void Start(PartsUI& item) = 0;
    /// Brings the copy to where the player holds it. Gives the id of the text that says why it cannot stay
    /// there, or nothing.
    virtual std::string_view Move(PartsUI& item) = 0;
    /// It stays where it is.
    virtual void Keep(PartsUI& item) = 0;
    /// It goes back into the palette, where it is destroyed.
    virtual void TakeBack(PartsUI& /*item*/) {}

    bool IsHolding() const;

private:
    /// The name of the toy in the player's hand, in place of the buttons; or those again, for null.
    void ShowHeld(const PartsUI* held);
    void StartCarrying(PartsUI& item);
    void Carry(PartsUI& item);
    bool Place(PartsUI& item, bool cancelable);
    void Cancel(PartsUI& item);
    void HideSigns();
    void End();
    void Leave();

    Engine::Ref<LayoutModePartsUI> partsUI;
    Engine::Ref<Zelk::UIFrame> uiFrame;
    std::vector<Engine::Ref<ButtonElement>> buttons;
};
