/*
 * Fades overlay canvases out while a token in the table asks for it, and back in afterwards. A
 * change in the table leads to UpdateHide, which first shows what is no longer wanted and then
 * hides what is. The set `canvases` holds those hidden at present, so that each Hide of a Fader is
 * followed by a Show before the next Hide. The Fader on the canvas keeps what Show has to restore.
 */
#include "zelk/ui/layers/UIScreenOverlayHiddenManager.h"

#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/controls/Selectable.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/ui/animations/TweenUtil2.h"
#include "zelk/ui/covers/BehaviourDisabler.h"

namespace Zelk {
namespace {

/// On each canvas that was ever hidden.
class Fader final : public Component {
public:
    static const Type<Fader> type;

    // Must not run twice without a Show between: the second run would store the false set by the
    // first, and Show would then leave the canvas without touches. The set in the manager prevents
    // this.
    void Hide() {
        Ref<CanvasGroup> group = RequireComponent<CanvasGroup>(this);
        blocksRaycasts = group->BlocksRaycasts();
        group->SetBlocksRaycasts(false);
        selectables = BehaviourDisablerList::GetComponentsInChildren<Selectable>(this);
        Fade(0);
    }
    void Show() {
        RequireComponent<CanvasGroup>(this)->SetBlocksRaycasts(blocksRaycasts);
        selectables.Dispose();
        Fade(1);
    }
    void FinishFade() { fade.Complete(); }

private:
    // The running tween is killed first. Otherwise a Show soon after a Hide would leave two tweens
    // pulling the same alpha towards 0 and 1.
    void Fade(float alpha) {
        fade.Kill();
        fade = TweenUtil2::TweenCanvasGroupAlpha(this, alpha, 0.2f).SetUnscaled().EndWith(this);
    }

    Tween fade;
    bool blocksRaycasts = true;
    BehaviourDisablerList selectables;
};
const Type<Fader> Fader::type{"Zelk::UIScreenOverlayHiddenManager.Fader", Component::type};

}  // namespace

const Type<NoUIScreenOverlayHidden> NoUIScreenOverlayHidden::type{"Zelk::NoUIScreenOverlayHidden",
                                                                  Component::type};
const Type<UIScreenOverlayHiddenManager> UIScreenOverlayHiddenManager::type{
    "Zelk::UIScreenOverlayHiddenManager", Component::type};

const Ref<UIScreenOverlayHiddenManager>& UIScreenOverlayHiddenManager::Instance() {
    return SingletonUtil::Require<UIScreenOverlayHiddenManager>();
}

void UIScreenOverlayHiddenManager::OnCreate() {
    Merge(table.OnParams().Events(), table.OnEnabled().Events()).Subscribe(this, [this] {
        UpdateHide(false);
    });
}

void UIScreenOverlayHiddenManager::UpdateHide(bool instant) {
    // The limit itself is included: at 100 a canvas of order 100 is hidden and one of 101 stays.
    // With the table disabled no canvas is wanted, so all hidden ones return.
    auto isWanted = [&](const Ref<Canvas>& canvas) {
        return table.Enabled() && canvas->SortingOrder() <= table.Params();
    };
    // Show removes canvases from the set, so the loop runs over a copy.
    std::vector<Ref<Canvas>> hidden;
    for (const Ref<Canvas>& canvas : canvases) hidden.push_back(canvas);
    for (const Ref<Canvas>& canvas : hidden)
        if (!isWanted(canvas)) Show(canvas);
    if (!table.Enabled()) return;
    for (const Ref<Canvas>& canvas : Scenes::FindAll<Canvas>(true))
        if (isWanted(canvas)) Hide(canvas);
    if (!instant) return;
    // Also completes fades that began in earlier calls. Canvases shown in this call have left the
    // set and still fade in.
    for (const Ref<Canvas>& canvas : canvases) canvas->GetSceneObject()->GetComponent<Fader>().FinishFade();
}

// Add stands last in the condition, so only canvases that pass the other checks enter the set. It
// returns false for one that is already hidden, which makes repeated calls harmless.
void UIScreenOverlayHiddenManager::Hide(const Ref<Canvas>& canvas) {
    // Those below another canvas go with it.
    if (canvas->Mode() != CanvasMode::Overlay || &canvas->Root() != canvas ||
        canvas->GetSceneObject()->TryGetComponent<NoUIScreenOverlayHidden>() || !canvases.Add(canvas))
        return;
    RequireComponent<Fader>(canvas)->Hide();
}

// Does nothing for a canvas that is not in the set. One that is in it got its Fader from Hide.
void UIScreenOverlayHiddenManager::Show(const Ref<Canvas>& canvas) {
    if (!canvases.Remove(canvas)) return;
    canvas->GetSceneObject()->GetComponent<Fader>().Show();
}

}  // namespace Zelk
