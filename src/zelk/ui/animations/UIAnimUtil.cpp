#include "zelk/ui/animations/UIAnimUtil.h"

#include "engine/scene/RectTransform.h"
#include "engine/ui/controls/Selectable.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/ui/animations/UIAnim.h"
#include "zelk/ui/covers/BehaviourDisabler.h"

namespace Zelk {

/// On an object that was hidden with an animation: knows the one that is under way.
class UIOutAnimFlag final : public Component {
public:
    static const Type<UIOutAnimFlag> type;

    bool IsGoing() const { return seq.IsPlaying(); }
    void Begin(float delaySec) {
        TweenSequence sequence = UIAnim::CreateSequence();
        started = delaySec <= 0;
        sequence.InsertCallback(std::max(delaySec, 0.f), [this] { started = true; });
        selectables = BehaviourDisablerList::GetComponentsInChildren<Selectable>(this);
        seq = sequence.OnComplete([this] { Hide(); }).OnKill([this] { selectables.Dispose(); });
        anims = GetSceneObject()->GetComponentsInChildren<UIAnim>();
        // Those who hear that it begins may call it off.
        for (const Ref<UIAnim>& anim : std::vector(anims))
            if (anim && seq == sequence) anim->Leave(sequence, std::max(delaySec, 0.f));
    }
    void Finish() {
        Tween going = std::exchange(seq, {});
        if (started) return going.Complete();
        going.Kill();
        ComeToRest();
        destroy = false;  // It stays after all.
    }

    bool destroy = false;  // When it has gone.

private:
    void OnDisable() override {
        bool destroys = destroy;
        Finish();
        if (destroys) Destroy(GetSceneObject());
    }
    void Hide() {
        seq = {};
        ComeToRest();
        GetSceneObject()->SetActive(false);
    }
    void ComeToRest() {
        for (const Ref<UIAnim>& anim : std::exchange(anims, {}))
            if (anim) anim->EndOut();
    }

    Tween seq;
    std::vector<Ref<UIAnim>> anims;  // What moves; also when something above it has been switched off.
    bool started = false;
    BehaviourDisablerList selectables;
};
const Type<UIOutAnimFlag> UIOutAnimFlag::type{"Zelk::UIOutAnimFlag", Component::type};

namespace {

void GoOut(const Ref<SceneObject>& object, float delaySec, bool destroys) {
    if (!object) return;
    bool canMove = object->IsActiveInHierarchy() && object->TryGetComponent<RectTransform>();
    if (!canMove) {
        object->SetActive(false);
        if (destroys) Destroy(object);
        return;
    }
    Ref<UIOutAnimFlag> flag = RequireComponent<UIOutAnimFlag>(object);
    flag->destroy |= destroys;
    if (!flag->IsGoing()) flag->Begin(delaySec);
}

}  // namespace

void UIAnimUtil::UIAnimIn(const ObjectOrComponent& object) {
    if (!object) return;
    UIAnimOutFinish(object);
    object->SetActive(true);
}

void UIAnimUtil::UIAnimOut(const ObjectOrComponent& object, float delaySec) {
    GoOut(object, delaySec, false);
}

void UIAnimUtil::UIAnimOutAndDestroy(const ObjectOrComponent& object, float delaySec) {
    GoOut(object, delaySec, true);
}

void UIAnimUtil::UIAnim(const ObjectOrComponent& object, bool inanim, bool instant) {
    if (instant && object)
        object->SetActive(inanim);
    else if (inanim)
        UIAnimIn(object);
    else
        UIAnimOut(object);
}

void UIAnimUtil::UIAnimFlip(const ObjectOrComponent& object) {
    if (!object) return;
    Ref<UIOutAnimFlag> flag = object->TryGetComponent<UIOutAnimFlag>();
    UIAnim(object, !object->IsActive() || (flag && flag->IsGoing()));
}

void UIAnimUtil::UIAnimOutFinish(const ObjectOrComponent& object) {
    if (!object) return;
    if (Ref<UIOutAnimFlag> flag = object->TryGetComponent<UIOutAnimFlag>()) flag->Finish();
}

void UIAnimUtil::AddInFinishCallback(const ObjectOrComponent& object, const Function<void()>& act) {
    if (!object) return act();
    bool isAny = false;
    for (const Ref<Zelk::UIAnim>& anim : GetComponentsInChildrenListPool<Zelk::UIAnim>(object)) {
        if (!anim || !anim->IsEnabled() || !anim->IsIn()) continue;
        isAny = true;
        anim->AddInFinishCallback(act);
    }
    if (!isAny) act();
}

void UIAnimUtil::AddOutStartCallback(const ObjectOrComponent& object, const Function<void()>& act) {
    if (!object) return;
    for (const Ref<Zelk::UIAnim>& anim : GetComponentsInChildrenListPool<Zelk::UIAnim>(object))
        if (anim && anim->IsEnabled() && anim->IsOut()) anim->AddOutStartCallback(act);
}

}  // namespace Zelk
