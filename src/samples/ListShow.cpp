/*
 * Supplies a virtual list with its rows through callbacks, so that cells are made when the list
 * asks for them and not all at the start. OnStart hands over how a cell is made, released and
 * measured, and then the count. MakeRow takes cells from a pool, and the release callback gives
 * them back.
 */
#include "engine/base/Text.h"
#include "engine/scene/Component.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Text.h"
#include "zelk/scene_objects/GameObjectPool.h"
#include "zelk/ui/lists/PrototypeElement.h"
#include "zelk/ui/lists/VirtualListScrollController.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Zelk;

/// A sample: fills the long lists of the scenes "Lists" and "Widgets".
class ListShow final : public Component {
public:
    static const Type<ListShow> type;

private:
    void OnStart() override;
    Ref<SceneObject> MakeRow(int index, const Ref<Transform>& parent) const;

    // Saved.
    int count = 10000;
    float everyOther = 1;  // The height of every other row, as a share of the first one's.
    Ref<VirtualListScrollController> list;
    Ref<PrototypeElement> row;
};

const Type<ListShow> ListShow::type{"ListShow",
                                    Component::type,
                                    {{"count", &ListShow::count},
                                     {"everyOther", &ListShow::everyOther},
                                     {"list", &ListShow::list},
                                     {"row", &ListShow::row}}};

void ListShow::OnStart() {
    list->SetOnCellCreate([this](int index, const Ref<Transform>& parent) { return MakeRow(index, parent); });
    // Has to go through the same pool that MakeRow takes the cells from.
    list->SetOnCellRelease([](int, const Ref<SceneObject>& cell) { GameObjectPoolManager::Destroy(cell); });
    float height = row->GetSceneObject()->GetComponent<RectTransform>().Size().y;
    // With a height of 80 and a share of 0.5, rows 0, 1, 2 are 80, 40, 80 high.
    list->SetOnCellSize([this, height](int index) { return index % 2 == 0 ? height : height * everyOther; });
    // Comes last, so that the callbacks are in place before the list has rows to ask for.
    list->SetCount(count);
}

Ref<SceneObject> ListShow::MakeRow(int index, const Ref<Transform>& parent) const {
    constexpr const char* cars[] = {"text/あかいでんしゃ", "text/あおいバス", "text/しろいくるま",
                                    "text/きいろいトラック"};
    Ref<SceneObject> cell = GameObjectPoolManager::Instantiate(row->GetSceneObject(), parent, false);
    // The cell is a copy of the prototype, so it is told that it is none before it is made active.
    cell->GetComponent<PrototypeElement>().SetPrototype(false);
    cell->SetName("Row" + std::to_string(index + 1));
    cell->SetActive(true);
    // Numbers count from 1, while the four texts repeat by index: index 5 shows 6 and the second
    // text.
    cell->TryGetComponentInChildren<Text>()->SetText(
        Format("{0}  {1}", index + 1, TextUtil::Localized(cars[index % 4])));
    return cell;
}
