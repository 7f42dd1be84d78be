#include "samples/ListShow.h"

#include "engine/base/Text.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Text.h"
#include "zelk/scene_objects/GameObjectPool.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Zelk;

const Type<ListShow> ListShow::type{
    "ListShow",
    Component::type,
    {{"count", &ListShow::count}, {"list", &ListShow::list}, {"row", &ListShow::row}}};

void ListShow::OnStart() {
    list->SetOnCellCreate([this](int index, const Ref<Transform>& parent) { return MakeRow(index, parent); });
    list->SetOnCellRelease([](int, const Ref<SceneObject>& cell) { GameObjectPoolManager::Destroy(cell); });
    // Every other one is smaller.
    float height = row->GetSceneObject()->GetComponent<RectTransform>().Size().y;
    list->SetOnCellSize([height](int index) { return index % 2 == 0 ? height : height * 0.75f; });
    list->SetCount(count);
}

Ref<SceneObject> ListShow::MakeRow(int index, const Ref<Transform>& parent) const {
    constexpr const char* cars[] = {"text/あかいでんしゃ", "text/あおいバス", "text/しろいくるま",
                                    "text/きいろいトラック"};
    Ref<SceneObject> cell = GameObjectPoolManager::Instantiate(row->GetSceneObject(), parent, false);
    cell->GetComponent<PrototypeElement>().SetPrototype(false);
    cell->SetActive(true);
    cell->TryGetComponentInChildren<Text>()->SetText(
        Format("{0}  {1}", index + 1, TextUtil::Localized(cars[index % 4])));
    return cell;
}
