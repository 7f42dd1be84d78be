/*
 * Provides the one view for tips, made from the asset "Tips" on a canvas layer of its own and
 * fitted to its parent when it is created.
 */
#include "front_end/start/TipsView.h"

#include "engine/assets/Assets.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"
#include "scene_objects/TransformExt.h"
#include "ui/layers/CanvasManagers.h"

using namespace Zelk;

const Type<TipsView> TipsView::type{"TipsView", MarkBase::type};

const Ref<TipsView>& TipsView::Instance() {
    return TopLevelCanvasManager::AddSingletonManager<TipsView>(
        nullptr, CanvasLayer::MatchParent::MatchParentChild, TopLevelPriority::Tips,
        [] { return Instantiate(Assets::TryLoad<SceneObject>("Tips")); });
}

void TipsView::OnCreate() {
    MarkBase::OnCreate();
    // Set after the base's OnCreate, so that this value has the last word.
    wait = 5;
    Zelk::MatchParent(RequireComponent<RectTransform>(this));
}
