// What the player does with the parts.
#include "game/puzzle/PuzzleMode.h"
#include "engine/graphics/Graphics.h"
#include "engine/rendering/Camera.h"
#include "game/common/MirokAudioManager.h"
#include "game/puzzle/ModelParts.h"
#include "game/puzzle/ModelPartsBase.h"
#include "game/puzzle/ModelPartsGlue.h"
#include "game/puzzle/PuzzleModeModelPlacedManager.h"
#include "game/puzzle/PuzzleModePartsUI.h"
#include "game/puzzle/PuzzleResultStates.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/core/lookups/CachedLayerMask.h"
#include "zelk/ui/effects/UIEffect.h"

using namespace Engine;
using namespace Zelk;

// Once the part is placed, the hints that guided the player to it go out: its own, and those on
// the parts its glues point to. A glue without a target is passed over.
void PuzzleMode::OnPartsDropped(const Ref<ModelParts>& part) {
    MirokAudioManager::Instance()->Play("s_fit");
    PlaceParts(part, {});
    part->ShowHint(false);
    for (const Ref<ModelPartsGlue>& glue : part->Glues)
        if (Ref<ModelParts> target = glue->TargetParts()) target->ShowGlueDestenation(false, part);
}

// All ways into the model meet here: a drop, a redo, a part with nothing to show, and one that is
// forced. The flags only decide about history, effect and the check for the end; registry, tray
// and layer are treated alike.
void PuzzleMode::PlaceParts(const Ref<ModelParts>& part, Placing how) {
    static const CachedLayerName partsLayer{"Parts"};
    PuzzleModeModelPlacedManager& registry = *PuzzleModeModelPlacedManager::Instance();
    part->GetSceneObject()->SetActive(true);
    part->AdjustDummyTransform();
    registry.AddPlaced(part);
    partsUI->Hide(part);
    part->GetSceneObject()->SetLayerRecursively(partsLayer.Name());
    // A redone part came out of the history, and a forced one must not be offered for undo, so
    // neither is added.
    if (!how.redo && !how.force) saveData.Add(part->Id());
    // Parts with nothing to show skip the effect and the check here; PlaceEmptyParts checks once
    // after its last one.
    if (!how.redo && !part->IsEmptyParts(true)) {
        if (!how.force) ShowPlacePartsEffect(part);
        CheckGameClear();
    }

    // A finished sub-assembly leads on to the next tab still showing. Its own tab is hidden only
    // when the screen is covered, so it is captured now rather than read from current later. The
    // early return leaves the refresh of the tray to ChangeBaseRaw.
    if (registry.IsCompleted(current)) {
        if (Ref<ModelPartsBase> next = partsUI->GetShowingTab(current))
            return ChangeBase(next, "ChangeTabSlow",
                              [this, finished = current] { partsUI->HideTab(finished); });
    } else if (Ref<ModelPartsBase> base = part->GetSceneObject()->TryGetComponent<ModelPartsBase>();
               base && registry.IsCompleted(base)) {
        // The part was itself a finished sub-assembly, and now that it sits in the model its tab
        // is of no more use.
        partsUI->HideTab(base);
    }
    partsUI->RefreshUI();
}

void PuzzleMode::PlaceEmptyParts() {
    std::vector<Ref<ModelParts>> parts = partsUI->TakeEmptyParts();
    // PlaceParts changes the tray with every call, so the loop runs over a list of its own. When
    // this completes the sub-assembly, PlaceParts starts the change to the next, which ends by
    // calling this method again.
    for (const Ref<ModelParts>& part : parts) PlaceParts(part, {});
    // One of them may have been the last.
    if (!parts.empty()) CheckGameClear();
}

void PuzzleMode::CheckGameClear() {
    if (PuzzleModeModelPlacedManager::Instance()->IsCompletedAll()) PushState<ResultModeState>();
}

// The counterpart of PlaceParts: visibility, dummy, layer, registry and tray are all set back.
// What PlaceParts gains as a step has to be reversed here, or undo leaves a trace of it.
void PuzzleMode::ReturnParts(const Ref<ModelParts>& part) {
    static const CachedLayerName uiLayer{"UI"};
    part->GetSceneObject()->SetActive(false);
    part->RevertAdjustDummyTransform();
    part->GetSceneObject()->SetLayerRecursively(uiLayer.Name());
    PuzzleModeModelPlacedManager::Instance()->RemovePlaced(part);
    partsUI->Show(part);
    partsUI->RefreshUI();
}

void PuzzleMode::ShowPlacePartsEffect(const Ref<ModelParts>& part) {
    Vector2 place = cam->WorldToScreen(part->DummyBoundsCenter()).Xy();
    partsPlaceEffect->Register(true)
        ->SetParams({AttentionPoint::FromScreen(place)})
        ->EndWith(this)
        ->SetLifetime(0.5f);
}

// One step back or forward. History never offers parts that have nothing to show.

Task<> PuzzleMode::Undo() {
    partsUI->Cancel();
    if (!saveData.HasUndo()) co_return;
    // The handle lives until the coroutine ends, so the part moves back behind the cover.
    std::shared_ptr<void> cover = co_await SceneTransitionManager::Instance()->CoverScreen("ChangeFast");
    Ref<ModelParts> part = PuzzleModeModelPlacedManager::Instance()->Find(saveData.Undo());
    ReturnParts(part);
    if (!saveData.HasUndo()) partsUI->GoOnWith(part);  // The key goes.
}

Task<> PuzzleMode::Redo() {
    partsUI->Cancel();
    if (!saveData.HasRedo()) co_return;
    std::shared_ptr<void> cover = co_await SceneTransitionManager::Instance()->CoverScreen("ChangeFast");
    PlaceParts(PuzzleModeModelPlacedManager::Instance()->Find(saveData.Redo()), {.redo = true});
}

void PuzzleMode::RotateBase(bool right) {
    bool canTurn = enablePuzzleRot && currentObj && !current->NoRotation && !current->FixedViewCamera;
    // The target is reckoned from the present rotation. A second turn begun at 40 degrees would
    // end at 130 instead of a quarter, and the pictures, which exist for quarter turns only, would
    // no longer fit.
    if (!canTurn || rotationTween.IsPlaying()) return;
    ShowRotBlurPartsHint();
    constexpr float seconds = 0.25f;
    Ref<Transform> pivot = currentObj->GetTransform();
    Quaternion target = pivot->Rotation() * Quaternion::Euler({0, right ? -90.f : 90.f, 0});
    rotationTween =
        Tween::To(pivot, &Transform::Rotation, &Transform::SetRotation, target, seconds).OnKill([this] {
            // The tween can end after the tray is gone, hence the test.
            if (partsUI) partsUI->ChangeRotation();
        });
}

// Hints.

float PuzzleMode::BlurPartsHint() const { return Graphics::Globals().GetFloat(_PartsBlurHint); }
// A global shader value, not one of a single material. Capture therefore sets it to 0 for its
// picture and puts it back afterwards.
void PuzzleMode::SetBlurPartsHint(float strength) { Graphics::Globals().SetFloat(_PartsBlurHint, strength); }

// The level at rest: easyBaseValue, 0.3 by default, in easy puzzles, and 0 in the others, also
// when the difficulty is unknown.
void PuzzleMode::StartBlurPartsHint() { SetBlurPartsHint(parameters.difficult == 1 ? easyBaseValue : 0); }

// Full strength for two seconds, then two more to fade.
void PuzzleMode::ShowBlurPartsHint() {
    FadeBlurPartsHint(2, 2);
    partsUI->ShowHint();
}

void PuzzleMode::ShowRotBlurPartsHint() {
    // Hard puzzles give nothing away when the model turns. The others flash for 0.2 seconds and
    // fade within one.
    if (parameters.difficult != 3) FadeBlurPartsHint(0.2f, 1);
}

void PuzzleMode::FadeBlurPartsHint(float wait, float seconds) {
    // A fade still running would go on writing to the same value, so it is stopped first. The
    // level at rest is then set just to be read back as the end: an easy puzzle fades from 1 to
    // 0.3, a normal one from 1 to 0.
    seqBlur.Kill();
    StartBlurPartsHint();
    float end = BlurPartsHint();
    SetBlurPartsHint(1);
    seqBlur = Tween::To(this, &PuzzleMode::BlurPartsHint, &PuzzleMode::SetBlurPartsHint, end, seconds)
                  .SetDelay(wait)
                  .OnComplete([this] { partsUI->HideHint(); });
}
