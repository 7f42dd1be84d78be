#pragma once

#include "engine/base/Tween.h"
#include "engine/graphics/Fwd.h"
#include "engine/math/Quaternion.h"
#include "engine/ui/Fwd.h"
#include "game/puzzle/PuzzleModePartsUI.h"

/// A card of the tray, with its part or a picture of that. The player lifts the part off it: then it is as
/// large as the model, and floats a little above his finger.
class PuzzleModePartsUI::PartsUI final : public Engine::UiComponent, public TrayItem {
public:
    static const Engine::Type<PartsUI> type;

    /// How the part is seen through a fixed camera: see CaptureManager. Empty for a part that lies on its
    /// card itself.
    struct Photo {
        Engine::Ref<Engine::Sprite> sprite;
        Engine::Ref<Engine::Sprite> outline;
        Engine::Rect area;
        Engine::Vector2 screen;  // Its size at that moment.
    };
    /// Once. The callback places what was dropped where it fits.
    void Init(const Engine::Ref<PuzzleModePartsUI>& tray, const Engine::Ref<ModelParts>& part, Photo photo,
              PlaceCallback place);

    const Engine::Ref<ModelParts>& Parts() const { return parts; }
    /// It is not finished yet and cannot be taken.
    bool IsSilhouette() const { return silhouette; }

    // The middle of the part, in pixels of the screen.
    Engine::Vector2 SeenAt() const;
    Engine::Vector2 BelongsAt() const;

    /// Takes the part back from wherever it is.
    void Show(bool asSilhouette);
    void Hide();
    /// The view has another size.
    void Refresh();

    /// Nothing has to be placed before it.
    bool HasPlace() const;
    /// Shows where the part goes as long as the model is turned the right way for it.
    void UpdateHintState();

private:
    /// The place that is nearest to where the player holds the part.
    struct Goal {
        float distance = 100;  // As a multiple of how near it must be.
        Engine::Ref<ModelParts> part;
        Engine::Vector2 way;  // In pixels.
    };

    TrayHand& Hand() const override;
    bool CanLift() const override { return !silhouette; }
    void OnTake() override;
    void OnLift() override;
    void OnCarry(Engine::Vector2 point) override;
    void OnLetGo(bool isCancelled) override;

    /// The part may be placed and is turned the right way.
    bool IsAcceptable(const Engine::Ref<ModelParts>& part) const;
    Goal CalcDist();
    void ShowNearness(bool isNear);

    void SetSilhouette(bool isOn);
    void SetShadows(bool casts) const;
    /// Where the picture was taken, on the screen as it is now.
    Engine::Rect PictureArea() const;
    void PlaceOutline() const;
    /// Finds out how large the part is, and the card that it needs.
    void AdjustSize();
    void MeasureParts();
    /// From 0, on the card, to 1, as large as the model.
    void SetLift(float amount);
    void PutBack(bool isInstant);

    // Bound.
    Engine::Ref<Engine::Picture> child;      // Goes with the finger.
    Engine::Ref<Engine::SceneObject> shade;  // On the card of a part whose turn comes later.

    // This run only.
    Engine::Ref<PuzzleModePartsUI> parent;
    Engine::Ref<ModelParts> parts;
    PlaceCallback callback;
    Photo picture;
    Engine::Ref<Engine::Picture> outlineImage;
    Engine::Quaternion partsRot;  // In the world, as it lies in the tray.

    bool silhouette = false;
    /// What it looked like before it became one.
    std::vector<std::pair<Engine::Ref<Engine::MeshRenderer>, std::vector<Engine::Ref<Engine::Material>>>>
        matDict;

    // In units of the canvas, when the part is as large as the model.
    Engine::Vector2 realSize;
    Engine::Vector3 middle;  // From the part's origin.
    float scaleFactor = 1;   // On the card.
    float lift = 0;
    Engine::Vector2 childOffset;  // From the finger.
    Engine::Tween wayBack;
};
