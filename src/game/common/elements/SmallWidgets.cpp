/*
 * Small components that each adjust their own object or the parts assigned to them. Some set their
 * object up once when they are created or start, such as a palette colour or an endless swing. The
 * others react: to a change of the active layer, to a change of language, or to the pointer in
 * each frame. They share no state with one another.
 */
#include "game/common/elements/SmallWidgets.h"

#include "engine/scene/Transform.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Sprite.h"
#include "zelk/app/program/LibrarySettings.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/ui/effects/InputUtil.h"
#include "zelk/ui/images/UISimpleImageBase.h"
#include "zelk/ui/texts/TextManager.h"

using namespace Zelk;

const Type<ActiveUI> ActiveUI::type{"ActiveUI", Component::type, {{"activeType", &ActiveUI::activeType}}};
const Type<ArrowAnim> ArrowAnim::type{"ArrowAnim", Component::type, {{"left", &ArrowAnim::left}}};
const Type<CanvasMatcher> CanvasMatcher::type{"CanvasMatcher", Component::type};
const Type<LocalizeImage> LocalizeImage::type{
    "LocalizeImage",
    LocalizeTextBase::type,
    {{"japanese", &LocalizeImage::japanese}, {"english", &LocalizeImage::english}}};
const Type<LocalizeObject> LocalizeObject::type{
    "LocalizeObject",
    LocalizeTextBase::type,
    {{"japanese", &LocalizeObject::japanese}, {"english", &LocalizeObject::english}}};
const Type<PaletteImage> PaletteImage::type{
    "PaletteImage", Component::type, {{"colorPaletteSelector", &PaletteImage::colorPaletteSelector}}};
const Type<MouseChase> MouseChase::type{"MouseChase", Component::type};

void ActiveUI::OnCreate() {
    // The match must be exact: with Default saved here, any other layer switches the group off,
    // and coming back to Default switches it on again.
    InputMonitor::Instance()->OnCurrentActiveType().Subscribe(this, [this](InputMonitor::ActiveType active) {
        RequireComponent<CanvasGroup>(this)->SetInteractable(active == activeType);
    });
}

void ArrowAnim::OnStart() {
    const Ref<Transform>& transform = GetTransform();
    float start = transform->LocalPosition().x;
    auto move = [&](float end, Ease ease) {
        return Tween::To([transform] { return transform->LocalPosition().x; },
                         [transform](float x) {
                             // y and z are read anew each time, so whatever else moves the object
                             // up or down is not undone.
                             Vector3 position = transform->LocalPosition();
                             transform->SetLocalPosition({x, position.y, position.z});
                         },
                         end, 0.5f)
            .SetEase(ease);
    };
    TweenSequence sequence;
    // From 100, an arrow with left set goes to 120 and back to 100 in one second. It ends where it
    // began, so the endless loop has no jump.
    sequence.Append(move(start + (left ? 20.f : -20.f), Ease::OutCubic)).Append(move(start, Ease::InCubic));
    sequence.SetLoops(Tween::endless).SetUnscaled().EndWith(this);
}

void CanvasMatcher::OnStart() { ExpectComponent<CanvasScaler>(this)->match = CanvasScaler::byShape; }

const Ref<Sprite>& LocalizeImage::Image() const {
    return TextManager::Instance()->ChoiceLanguage(japanese, english);
}

void LocalizeImage::OnChangedLanguage() {
    const Ref<Sprite>& image = Image();
    if (!image) return;
    if (Ref<Picture> picture = GetSceneObject()->TryGetComponent<Picture>()) picture->SetSprite(image);
    if (auto simple = GetSceneObject()->TryGetComponent<UISimpleImageBase>()) simple->SetSprite(image);
}

void LocalizeObject::OnChangedLanguage() {
    const Ref<SceneObject>& shown = TextManager::Instance()->ChoiceLanguage(japanese, english);
    japanese->SetActive(shown == japanese);
    english->SetActive(shown == english);
}

void PaletteImage::OnCreate() {
    const Ref<ColorPalette>& palette = LibrarySettings::Instance()->colorPalette;
    Ref<Picture> picture = GetSceneObject()->TryGetComponent<Picture>();
    // Read once, at creation: a palette that changes later does not reach the picture.
    if (palette && picture) picture->SetColor((*palette)[colorPaletteSelector.GetPaletteIndex()].mainColor);
}

void MouseChase::OnUpdate() {
    PointerSource* input = InputUtil::Input();
    if (!input) return;
    Vector2 pointer = input->MousePosition();
    // Pointer pixels go in as a world position, which fits only where one unit of the canvas's
    // world is one pixel.
    GetTransform()->SetPosition({pointer.x, pointer.y, 0});
}
