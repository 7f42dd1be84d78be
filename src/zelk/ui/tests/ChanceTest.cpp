#include <random>

#include "engine/scene/SceneFile.h"
#include "engine/ui/Picture.h"
#include "engine/ui/controls/Button.h"
#include "zelk/ui/animations/UIAnimUtil.h"
#include "zelk/ui/back/BackButtonManager.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"
#include "zelk/ui/covers/ScreenCover.h"
#include "zelk/ui/covers/UIOverlayLoadingMarkManager.h"
#include "zelk/ui/dialogs/DialogLayers.h"
#include "zelk/ui/effects/UIDummy.h"
#include "zelk/ui/effects/UISimpleDissolveEffect.h"
#include "zelk/ui/lists/ScrollController.h"
#include "zelk/ui/lists/UIFrame.h"
#include "zelk/ui/lists/UsePoolListElement.h"
#include "zelk/ui/lists/VirtualListScrollController.h"
#include "zelk/ui/tests/LibraryUiTest.h"
#include "zelk/ui/texts/TextUtil.h"

namespace Zelk {
namespace {

constexpr const char* screen = R"(
UI:
  +Canvas:
  Rows:
    rect: bottom-left 0 0 60 50
    +ScrollView: {content: RowsContent}
    RowsContent: {rect: top-left 0 0 60 50, +Zelk::ScrollListLayoutGroup: {spacing: 2, anim: Random}}
  Tiles:
    rect: bottom-left 0 55 60 50
    +ScrollView: {content: TilesContent}
    TilesContent:
      rect: top-left 0 0 60 50
      +Zelk::VariableTileLayoutGroup: {cellSize: 20}
      each: {rect: centre 0 0 20 20, +Picture: , +ScrollCullRendererElement: }
      A:
      B: {+VariableTileLayoutCell: {_Occupation: 2}}
      C: {+UIDummy: }
      D: {+UISimpleDissolveEffect: }
  Long:
    rect: bottom-left 65 0 50 50
    +ScrollView: {content: LongContent}
    LongContent: {rect: top-left 0 0 50 50}
    +Zelk::VirtualListScrollController: {scrollRect: Long}
  Carousel:
    rect: bottom-left 65 55 60 50
    +Zelk::ScrollController: {loop: true, movementType: Unrestricted, autoScrollBetween: 0.3}
    Viewport: {rect: fill, +TouchArea: , Content: {rect: fill}}
  Table:
    rect: bottom-left 130 55 50 50
    +TouchArea:
    +Zelk::TurntableLayoutGroup: {distance: 20, selectedDistance: 20}
    each: {rect: centre 0 0 10 10, +TouchArea: }
    E:
    F:
    G: {+UISortOrderUpPlusOne: }
  Keys:
    rect: bottom-left 120 0 60 50
    +RowLayout:
    +UIAnim: {type: Children, uianimType: SlideUIAnim}
    each: {rect: centre 0 0 15 15, +UISimpleFlatImage: {palette: Red}, +BackButton: }
    H: {Label: {+Text: {text: H}, +TextSizer: }}
    I: {+UIAnim: {uianimType: ZoomUIAnim, autoOut: 0.3}}
    J: {+UIAnim: {type: ChildrenRandom}, Dot: {+Picture: }}
    K: {+ActiveObjectButton: {toActiveList: [H, I, J], toInactiveList: [A, E]}}
  Frame: {rect: centre 0 0 5 5, +UIFrame: }
)";

/// Everything of the library's UI on one screen, to which anything may happen at any moment.
class ChanceTest : public LibraryUiTest {
protected:
    int Draw(int count) { return int(chance() % unsigned(count)); }
    bool IsLucky(int count) { return Draw(count) == 0; }

    void MakeScreen() {
        Read(screen);
        Read("Entry: {rect: centre 0 0 50 20, +Picture: , +Button: }");
        for (const Ref<SceneObject>& object : Scenes::Active()->Roots()) {
            if (object->Name() == "UI") root = object;
            if (object->Name() == "Entry") entry = object;
        }
        pool = GameObjectPool::Create(SceneObject::Create("Pool"), entry, 8);
        for (int i = 0; i < 30; i++)
            UsePoolListElement::AddToContent(pool, Find("Rows/RowsContent")->GetTransform());
        auto create = [](int index, const Ref<Transform>& parent) {
            Ref<SceneObject> cell = SceneObject::CreateRect(std::to_string(index), parent);
            cell->AddComponent<Picture>();
            return cell;
        };
        auto release = [](int, const Ref<SceneObject>& cell) { Destroy(cell); };
        auto& list = Get<VirtualListScrollController>("Long");
        list.SetOnCellCreate(create);
        list.SetOnCellRelease(release);
        list.SetCellFixedSize(15);
        list.SetCount(100);
        auto& carousel = Get<ScrollController>("Carousel");
        carousel.SetOnCellCreate(create);
        carousel.SetOnCellRelease(release);
        carousel.SetCount(7);
    }

    /// Not a piece without which the one above it makes no sense.
    static bool IsWhole(const SceneObject& object) {
        return !object.Name().ends_with("Content") && object.Name() != "Viewport";
    }
    Ref<SceneObject> Any() {
        auto all = DescendantsListPool(root);
        return all->empty() ? root : (*all)[std::size_t(Draw(int(all->size())))];
    }
    Ref<SceneObject> AnyWhole() {
        Ref<SceneObject> object = Any();
        return IsWhole(*object) ? object : nullptr;
    }

    void Happen() {
        Ref<SceneObject> object = AnyWhole();
        if (!object) return;
        switch (Draw(20)) {
            case 0:
                return IsLucky(2) ? Destroy(object) : DestroyNow(object);
            case 1:
            case 2:
                return object->SetActive(!object->IsActive());
            case 3: {
                const auto& components = object->Components();
                const Ref<Component>& component = components[std::size_t(Draw(int(components.size())))];
                if (!dynamic_cast<Transform*>(component.Get()))
                    component->SetEnabled(!component->IsEnabled());
                return;
            }
            case 4:
                return object->GetTransform()->SetSiblingIndex(Draw(4));
            case 5:
                return UIAnimUtil::UIAnimIn(object);
            case 6:
                return UIAnimUtil::UIAnimOut(object, IsLucky(2) ? 0.1f : 0);
            case 7:
                return UIAnimUtil::UIAnimFlip(object);
            case 8:
                return IsLucky(3) ? UIAnimUtil::UIAnimOutAndDestroy(object) : void();
            case 9:
                UIOverlayLoadingMarkManager::Instance()->Register(object, true)->SetLifetime(0.2f);
                return;
            case 10:
                ScreenCover::Instance()->Register(0.5f, true)->SetLifetime(0.2f);
                ScreenCover::Instance()->RegisterHole(object, true)->SetLifetime(0.3f);
                return;
            case 11:
                if (auto* button = object->TryGetComponent<Button>().Get()) {
                    UISimpleButtonExt::OnClick(object).Subscribe(button, [this, object] {
                        if (IsLucky(2)) DestroyNow(object);
                    });
                    UISimpleButtonExt::Click(object);
                }
                return;
            case 12:
                return BackButtonManager::Instance()->Exectute(IsLucky(3));
            case 13:
                if (Ref<UIFrame> frame = Scenes::TryFindFirst<UIFrame>()) frame->SetTargetByRenderer(object);
                return;
            case 14:
                if (auto effect = object->TryGetComponent<UISimpleDissolveEffect>()) effect->StartDissolve(4);
                if (auto dummy = object->TryGetComponent<UIDummy>()) dummy->Value();
                return;
            case 15:
                if (Ref<ScrollController> carousel = Scenes::TryFindFirst<ScrollController>())
                    IsLucky(2) ? carousel->SetCount(Draw(9)) : carousel->ScrollTo(Draw(9), 0.1f);
                return;
            case 16:
                if (Ref<VirtualListScrollController> list =
                        Scenes::TryFindFirst<VirtualListScrollController>())
                    IsLucky(2) ? list->SetCount(Draw(50) + 10) : list->SetPosition(Draw(10));
                return;
            case 17:
                TextUtil::SetText(object, "{0} {1}").Format(Draw(9), TextArg([this] { return Draw(3); }));
                return;
            case 18:
                if (IsLucky(4))
                    StartTaskEndingWith(
                        object, [] { return OverlayDialogLayer::Instance()->ShowMessageDialog("Message"); });
                return;
            default:
                Touch();
        }
    }

    /// One finger, which comes down, goes somewhere and leaves.
    void Touch() {
        Vector2 to{float(Draw(192)), float(Draw(108))};
        if (!finger.IsDone()) return;
        finger = IsLucky(2) ? InputPlayer::Tap(to, 2)
                            : InputPlayer::Drag({float(Draw(192)), float(Draw(108))}, to, Draw(12) + 2);
    }

    std::mt19937 chance;
    Ref<SceneObject> root, entry;
    Ref<GameObjectPool> pool;
    Task<> finger = InputPlayer::Tap({});
};

TEST_F(ChanceTest, AnythingMayHappenAtAnyMoment) {
    const char* wish = std::getenv("ROUNDS");
    int rounds = wish ? std::atoi(wish) : 10;
    for (int round = 0; round < rounds && !HasFailure(); round++) {
        SCOPED_TRACE(round);
        chance.seed(unsigned(round));
        MakeScreen();
        for (int frame = 0; frame < 150 && root; frame++) {
            if (IsLucky(3)) Happen();
            Step();
        }
        for (const Ref<SceneObject>& object : {root, entry, pool->GetSceneObject()}) DestroyNow(object);
        StepSeconds(0.5);
    }
}

}  // namespace
}  // namespace Zelk
