/*
 * Builds the view from the "Tips" asset in the top-level canvas when it is first needed, and sets
 * its delay and size.
 */
#include "game/common/scenes/TipsView.h"

#include "engine/assets/Assets.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"
#include "zelk/scene_objects/TransformExt.h"
#include "zelk/ui/layers/CanvasManagers.h"

using namespace Zelk;

const Type<TipsView> TipsView::type{"TipsView", MarkBase::type};

const Ref<TipsView>& TipsView::Instance() {
    return TopLevelCanvasManager::AddSingletonManager<TipsView>(
        nullptr, CanvasLayer::MatchParent::MatchParentChild, TopLevelPriority::Tips,
        [] { return Instantiate(Assets::TryLoad<SceneObject>("Tips")); });
}

void TipsView::OnCreate() {
    MarkBase::OnCreate();
    // Set after the base's OnCreate, so that this value stands whatever the base does there.
    wait = 5;
    Zelk::MatchParent(RequireComponent<RectTransform>(this));
}
