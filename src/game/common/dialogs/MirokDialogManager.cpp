#include "game/common/dialogs/MirokDialogManager.h"

#include "engine/graphics/Texture2D.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/controls/TextField.h"
#include "engine/ui/layout/SizeFitter.h"
#include "game/common/elements/ButtonElement.h"
#include "game/common/elements/ScrollElement.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/scene_objects/BindExt.h"
#include "zelk/scene_objects/FindObjects.h"
#include "zelk/scene_objects/TransformExt.h"
#include "zelk/ui/animations/UIAnim.h"
#include "zelk/ui/back/BackButtonManager.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Zelk;
using UISimpleButtonExt::OnClick;

namespace {

using Dialog = Ref<SceneObject>;
using Written = MirokDialogManager::Written;

/// A dialog that cannot be filled closes and fails the task: the player could not answer it.
Task<> Show(std::string name, Function<void(const Dialog&)> fill) {
    std::exception_ptr error;
    co_await MirokDialogsLayer::Instance()->ShowFromResources(name, [&](const Dialog& dialog) {
        try {
            MatchParent(RequireComponent<RectTransform>(dialog));
            fill(dialog);
        } catch (...) {
            error = std::current_exception();
            DialogLayer::Close(dialog);
        }
    });
    if (error) std::rethrow_exception(error);
}

void InitOKCancel(const Dialog& dialog, Function<void()> ok, Function<void()> cancel) {
    RequireComponent<MirokDialogManager::OKCancelBase>(dialog)->InitOKCancel(std::move(ok),
                                                                             std::move(cancel));
}

/// All that the player can do is to read it.
void Tell(const Dialog& dialog, const std::string& text) {
    TextUtil::SetText(Find(dialog, "%InformationText"), text);
    TextUtil::SetTextLocalized(Find(dialog, "%OKButton%Text"), "text/わかった");
    InitOKCancel(dialog, [dialog] { DialogLayer::Close(dialog); }, nullptr);
}

std::string WrittenIn(const Ref<TextField>& field) {
    std::string text = field->GetText();
    std::erase_if(text, [](char letter) { return letter == '<' || letter == '>'; });
    return text;
}

}  // namespace

const Type<MirokDialogManager> MirokDialogManager::type{"MirokDialogManager",
                                                        CanvasManagerBase<MirokDialogManager>::type};
const Type<MirokDialogsLayer> MirokDialogsLayer::type{"MirokDialogsLayer", DialogLayer::type};

using OKCancelBase = MirokDialogManager::OKCancelBase;
const Type<OKCancelBase> OKCancelBase::type{
    "MirokDialogManager.OKCancelBase",
    Component::type,
    {{"OKButton", &OKCancelBase::OKButton, Bind{.path = "%OKButton", .optional = true}},
     {"CancelButton", &OKCancelBase::CancelButton, Bind{.path = "%CancelButton", .optional = true}}}};

void OKCancelBase::InitOKCancel(Function<void()> ok, Function<void()> cancel) {
    BindProperties(this);
    if (OKButton && !(cancel && CancelButton)) RequireComponent<BackButton>(OKButton);
    auto connect = [this](const Ref<ButtonElement>& button, const Function<void()>& action) {
        if (!button) return;
        button->GetSceneObject()->SetActive(bool(action));
        if (action) button->OnClick().Subscribe(this, [action] { action(); });
    };
    connect(OKButton, ok);
    connect(CancelButton, cancel);
}

const Ref<MirokDialogsLayer>& MirokDialogsLayer::Instance() {
    return MirokDialogManager::AddSingletonManager<MirokDialogsLayer>(nullptr,
                                                                      CanvasLayer::MatchParent::MatchParent);
}

Task<> MirokDialogManager::ShowMessageDialog(std::string text) {
    return Show("SystemDialog", [text](const Dialog& dialog) { Tell(dialog, text); });
}

Task<> MirokDialogManager::ShowMessageDialog(std::string /*title*/, std::string text) {
    return ShowMessageDialog(std::move(text));
}

Task<> MirokDialogManager::ShowPhotoDialog(Ref<Texture2D> photo, std::string text) {
    return Show("PhotoDialog", [photo, text](const Dialog& dialog) {
        auto image = Find<RawImage>(dialog, "%Image");
        image->SetTexture(photo);
        ExpectComponent<AspectFitter>(image)->SetRatio(float(photo->Width()) / float(photo->Height()));
        Tell(dialog, text);
    });
}

static Task<bool> Ask(std::string name, std::string text) {
    bool answer = false;
    co_await Show(name, [&](const Dialog& dialog) {
        TextUtil::SetText(Find(dialog, "%InformationText"), text);
        auto close = [&answer, dialog](bool isOK) {
            return [&answer, dialog, isOK] {
                answer = isOK;
                DialogLayer::Close(dialog);
            };
        };
        InitOKCancel(dialog, close(true), close(false));
    });
    co_return answer;
}

Task<bool> MirokDialogManager::ShowMessageDialogOKCancel(std::string text) {
    return Ask("SystemDialog", text);
}
Task<bool> MirokDialogManager::ShowWarningDialogOKCancel(std::string text) {
    return Ask("WarningDialog", text);
}

Task<int> MirokDialogManager::ShowSortDialog(std::string title, std::vector<std::string> texts) {
    int answer = -1;
    co_await Show("Prefabs/SortDialog", [&](const Dialog& dialog) {
        TextUtil::SetText(Find(dialog, "%Header%Text"), title);
        Ref<RepeatElement<>> list = RequireComponent<RepeatElement<>>(Find(dialog, "%Items"));
        BindProperties(list.Get());
        for (int i = 0; i < int(texts.size()); i++) {
            Ref<PrototypeElement> item = list->AddItem();
            TextUtil::SetText(Find(item, "%InformationText"), texts[std::size_t(i)]);
            OnClick(item).Subscribe(dialog, [&answer, dialog, i] {
                answer = i;
                DialogLayer::Close(dialog);
            });
        }
        InitOKCancel(dialog, nullptr, [dialog] { DialogLayer::Close(dialog); });
    });
    co_return answer;
}

Task<Written> MirokDialogManager::ShowInputCommentDialog(std::string value) {
    Written answer;
    co_await Show("Prefabs/InputCommentDialog", [&](const Dialog& dialog) {
        Ref<TextField> field = Find<TextField>(dialog, "%TextArea");
        field->SetTextQuietly(value);
        auto take = [&answer, dialog, field] {
            answer = WrittenIn(field);
            DialogLayer::Close(dialog);
        };
        InitOKCancel(dialog, take, [dialog] { DialogLayer::Close(dialog); });
    });
    co_return answer;
}

Task<Written> MirokDialogManager::ShowInputNameDialog(std::string value, bool force) {
    constexpr const char* request = "名前を入力してください";
    Written answer;
    co_await Show("$InputNameDialog", [&](const Dialog& dialog) {
        Ref<TextField> field = Find<TextField>(dialog, "%TextArea");
        TextUtil::SetTextLocalized(Find(dialog, "%TextArea%Placeholder"), request);
        field->SetTextQuietly(value);
        auto take = [&answer, dialog, field] {
            std::string name = WrittenIn(field);
            if (name.empty()) {
                AsyncForget(dialog, [=] { return ShowMessageDialog(TextUtil::Localized(request)); });
                return;
            }
            answer = name;
            DialogLayer::Close(dialog);
        };
        InitOKCancel(dialog, take, [dialog] { DialogLayer::Close(dialog); });
        if (force) Find(dialog, "%CancelButton")->SetActive(false);
    });
    co_return answer;
}

Task<> MirokDialogManager::ShowThumbnailExpandView(Ref<Picture> aimage) {
    return Show("ThumbnailExpandView", [aimage](const Dialog& dialog) {
        RequireComponent<UIAnim>(dialog)->behaviorType = UIAnim::BehaviorType::OUT;
        Ref<Picture> image = Find<Picture>(dialog, "%ExpandImage");
        image->SetSprite(aimage->GetSprite());
        image->SetMode(Picture::Mode::Simple);
        image->SetKeepsAspect(true);

        RectTransform& rect = image->GetRect();
        Vector2 size = rect.Size();
        Vector3 place = rect.Position();
        // On the screen, a unit of the world is a pixel.
        Rect start = aimage->ScreenArea();
        rect.SetSize(start.Size() / rect.LossyScale().Xy());
        rect.SetPosition({start.Center().x, start.Center().y, 0});
        auto fly = [&rect, &image](auto get, auto set, auto end) {
            Tween::To(&rect, get, set, end, 0.4f).SetEase(Ease::OutCubic).SetUnscaled().EndWith(image);
        };
        fly(&RectTransform::Size, &RectTransform::SetSize, size);
        fly(&RectTransform::Position, &RectTransform::SetPosition, place);
        OnClick(dialog).Subscribe(dialog, [dialog] { DialogLayer::Close(dialog); });
    });
}
