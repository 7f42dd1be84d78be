/*
 * Shows dialogs on one layer with a single cover that they share. Open blocks input, adds a
 * holder, waits for the template, places a copy of it in the holder and then runs the set-up. From
 * then on OnUpdate works from the holders alone: it removes those whose dialog is gone, puts the
 * cover right below the topmost dialog and fades it. A dialog is therefore ended just by
 * destroying it, and isCover stays true until the holders and the cover have gone.
 */
#include "zelk/ui/dialogs/DialogLayer.h"

#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/graphics/Material.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/RawImage.h"
#include "zelk/app/time/TimeManager.h"
#include "zelk/app/time/TimeScaleManager.h"
#include "zelk/core/lookups/CargonUtil.h"
#include "zelk/core/objects/ObjectDestroyer.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/scene_objects/TransformExt.h"
#include "zelk/ui/animations/UIAnim.h"
#include "zelk/ui/animations/UIAnimUtil.h"
#include "zelk/ui/covers/MarkBase.h"
#include "zelk/ui/covers/ScreenCover.h"
#include "zelk/ui/layers/SafeAreaStyles.h"
#include "zelk/ui/lists/PrototypeElement.h"

namespace Zelk {
namespace {

/// Above each dialog, from the request for it on. Ends with the dialog, and the stopped time with it.
class DialogHolder final : public Component {
public:
    static const Type<DialogHolder> type;
    void Take(const Ref<SceneObject>& dialog) {
        child = dialog;
        isLoaded = true;
    }
    bool IsShown() const { return isLoaded && child; }
    bool IsOver() const { return isLoaded && !child; }

private:
    Ref<SceneObject> child;
    // Tells a dialog that has not come yet from one that is already destroyed, since child is
    // empty in both cases. Without it, OnUpdate would remove holders that are still loading.
    bool isLoaded = false;
};
const Type<DialogHolder> DialogHolder::type{"Zelk::DialogHolder", Component::type};

constexpr Color coverColor = Color::Hex(0x2A1D16);

/// By then the dialog's keys have their places, and what lies over it shows. Before, the gamepad might begin
/// with any of them.
Task<> EnableGamepadWhenDrawn(Ref<InputMonitor> monitor) {
    // The frame number is taken when the wait begins. If it is 120, the wait lasts as long as the
    // number stays 120.
    co_await WaitWhile([last = Time::RenderedFrame()] { return Time::RenderedFrame() == last; });
    monitor->EnableCurrentActiveType();
}

}  // namespace

const Type<DialogLayer> DialogLayer::type{"Zelk::DialogLayer", Component::type};

void DialogLayer::OnCreate() {
    cover = SceneObject::CreateRect("Cover", GetTransform())->AddComponent<RawImage>();
    MatchParent(&cover->GetRect());
    cover->GetSceneObject()->SetLayer(GetSceneObject()->Layer());
    cover->SetMaterial(New<Material>(Shader::TryFind("Zelk/UI/ColorZeroAlpha")));
    cover->SetColor(coverColor.WithAlpha(0));
    cover->SetEnabled(false);
    InputMonitor::Instance()->RegisterDialog(true)->BindTo(IsCover());
}

void DialogLayer::Close(const Ref<SceneObject>& dialog) { UIAnimUtil::UIAnimOutAndDestroy(dialog); }

Task<Ref<SceneObject>> DialogLayer::Load(std::string name) {
    Ref<SceneObject> found = co_await CargonUtil::LoadAsset<SceneObject>(name);
    // Open answers this error by destroying the holder, and then passes it on to the caller.
    if (!found) throw KeyNotFoundError("There is no dialog '" + name + "'.");
    co_return found;
}

Task<Ref<SceneObject>> DialogLayer::Open(Source source, DialogSetup onLoaded, bool stopTime) {
    // Two spans of blocking: untilLoaded is ended by hand as soon as the dialog is placed, while
    // untilFilled lasts until Open ends, also when it ends with an error.
    ObjectDestroyer untilFilled, untilLoaded;
    Ref<InputMonitor> monitor = InputMonitor::Instance();
    monitor->DisableCurrentActiveType();
    monitor->ClearSelectable();  // One press opens one dialog.
    untilFilled.AddPostProcess([monitor] {
        if (monitor) AsyncForget(monitor, [monitor] { return EnableGamepadWhenDrawn(monitor); });
    });
    untilLoaded.AddDispose(ProcessingMark::Instance()->Register(true));
    // Alpha 0 makes this cover invisible, but it takes all touches until the layer's own cover can
    // do so.
    untilLoaded.AddDispose(ScreenCover::Instance()->Register(0, true));

    Ref<SceneObject> holder = AddHolder(stopTime);
    Ref<SceneObject> dialog;
    try {
        Ref<SceneObject> prototype = co_await source();
        co_await WaitFrames(1);  // Loading it has taken enough of this frame.
        dialog = Place(prototype, holder);
    } catch (...) {
        // The stopped time is bound to the holder, so it ends here too. This also serves a
        // cancelled load.
        DestroyNow(holder);
        throw;
    }
    // Place has switched on the layer's cover by now, so there is no moment between the two in
    // which touches go through.
    untilLoaded.DestroyAllResources();
    if (onLoaded.function) {
        std::string name = dialog->Name();  // It may go before its set-up fails.
        try {
            co_await onLoaded.function(dialog);
        } catch (const OperationCancelled&) {
            // A cancelled set-up takes the dialog with it, while other errors are logged below and
            // leave it open.
            Close(dialog);
            throw;
        } catch (...) {
            // The player can still close it.
            Log::Exception(std::current_exception(), "The set-up of the dialog '" + name + "'");
        }
    }
    co_return dialog;
}

Ref<SceneObject> DialogLayer::AddHolder(bool stopTime) {
    Ref<SceneObject> holder = SceneObject::CreateRect("Dialog", GetTransform());
    holder->SetLayer(GetSceneObject()->Layer());
    holder->AddComponent<DialogHolder>();
    if (boundSafeArea)
        holder->AddComponent<MatchParentBoundSafeAreaStyle>();
    else
        MatchParent(RequireComponent<RectTransform>(holder));
    constexpr double aboveAll = std::numeric_limits<std::int32_t>::max();
    // Registered in either case, but enabled only if stopTime is set. Being bound to the holder,
    // it needs no release of its own.
    TimeScaleManager::Instance()->Register({.timeScale = 0, .priority = aboveAll}, stopTime)->EndWith(holder);
    // Set here rather than at the next update, so that the layer counts as covered while the
    // template is still loading.
    isCover.Set(true);
    return holder;
}

Ref<SceneObject> DialogLayer::Place(const Ref<SceneObject>& prototype, const Ref<SceneObject>& holder) {
    Ref<SceneObject> dialog = Instantiate(prototype, holder->GetTransform());
    dialog->SetName(prototype->Name());
    DestroyNow(dialog->TryGetComponent<PrototypeElement>());
    // Stays hidden while its layer, its holder and the cover are arranged. The animation below
    // brings it in.
    dialog->SetActive(false);
    dialog->SetLayerRecursively(holder->Layer());
    holder->GetComponent<DialogHolder>().Take(dialog);
    // Dialogs are stacked in the order in which they finish loading, not in which they were
    // requested.
    holder->GetTransform()->SetAsLastSibling();
    // What lies below can be touched no more, although the cover is still invisible.
    MoveCover(holder);
    cover->SetRaycastTarget(true);
    cover->SetEnabled(true);

    Ref<UIAnim> motion;
    constexpr float littleSmaller = 0.9f;
    // A template with a motion of its own keeps it. One that has just been given the component
    // gets a zoom from 0.9.
    if (!RequireComponent(dialog, motion)) motion->uianimType = std::make_shared<ZoomUIAnim>(littleSmaller);
    UIAnimUtil::UIAnimIn(dialog);
    InputMonitor::Instance()->RegisterPrioritySelectable(true, dialog, 1);
    return dialog;
}

void DialogLayer::OnUpdate() {
    Ref<SceneObject> top;
    bool isAny = false;
    for (const Ref<SceneObject>& child : ChildrenListPool(this)) {
        Ref<DialogHolder> holder = child->TryGetComponent<DialogHolder>();
        // The cover is a child of this layer too, and has no holder.
        if (!holder) continue;
        if (holder->IsOver()) {
            DestroyNow(child);
            continue;
        }
        isAny = true;
        // Children come in sibling order, so the last shown one wins. A holder that is still
        // loading counts for isCover, but does not draw the cover to itself.
        if (holder->IsShown()) top = child;
    }
    if (top) MoveCover(top);
    FadeCover(bool(top));
    isCover.Set(isAny || cover->IsEnabled());
}

void DialogLayer::MoveCover(const Ref<SceneObject>& top) {
    const Ref<Transform>& place = cover->GetTransform();
    int above = top->GetTransform()->SiblingIndex();
    // Taking the cover out from before the dialog moves the dialog down by one. With the cover at
    // 0 and the dialog at 2, the cover goes to 1 and the dialog stays at 2. With the cover at 3
    // and the dialog at 1, it goes to 1 and pushes the dialog to 2.
    int below = place->SiblingIndex() < above ? above - 1 : above;
    if (place->SiblingIndex() != below) place->SetSiblingIndex(below);
}

void DialogLayer::FadeCover(bool isWanted) {
    if (!isWanted && !cover->IsEnabled()) return;
    if (isWanted) {
        // Set again at each update with a dialog. The first update without one leaves the cover as
        // it is, and fading begins with the second, so a dialog that follows at once finds it
        // still dark.
        wait = 1;
    } else if (wait > 0) {
        wait--;
        return;
    }
    constexpr float full = 0.65f, perSecond = 6;
    // At 6 per second, the full 0.65 takes about 0.11 s. A frame of 0.02 s gives a step of 0.12,
    // and 0.6 then stops at 0.65.
    float step = perSecond * TimeManager::SmoothUnscaledDeltaTimef(), alpha = cover->GetColor().a;
    alpha = isWanted ? std::min(alpha + step, full) : std::max(alpha - step, 0.f);
    cover->SetColor(coverColor.WithAlpha(alpha));
    cover->SetRaycastTarget(isWanted);
    // Has to stay enabled until alpha reaches 0, since OnUpdate reads this to keep isCover true
    // during the fade.
    cover->SetEnabled(isWanted || alpha > 0);
}

}  // namespace Zelk
