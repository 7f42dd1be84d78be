/*
 * Shows a long list with only as many row objects as the view needs. At creation the content gets
 * the height of the whole list and the pattern is copied until the view is filled. After that, the
 * scroll position gives the index of the top row, and objects that have left the view are moved
 * and written anew for the rows that come in.
 */
#include "samples/LongList.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Text.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Text.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Engine;

const Type<LongList> LongList::type{
    "LongList", Component::type, {{"count", &LongList::count}, {"spacing", &LongList::spacing}}};

void LongList::OnCreate() {
    auto& content = GetSceneObject()->GetComponent<RectTransform>();
    auto& view = dynamic_cast<RectTransform&>(*content.Parent());
    auto& pattern = dynamic_cast<RectTransform&>(*content.Child(0));
    step = pattern.Size().y + spacing;
    // Rows 72 high with a spacing of 8 give a step of 80, so 10000 rows make 800008: the last
    // spacing is the margin below.
    content.SetSize({content.Size().x, step * float(count) + spacing});

    // One more than can be seen, since the outermost ones are seen in part.
    int needed = std::min(int(std::ceil(view.Size().y / step)) + 1, count);
    rows.push_back(pattern.GetSceneObject());
    while (int(rows.size()) < needed) rows.push_back(Instantiate(rows[0], GetTransform()));
}

void LongList::OnLateUpdate() {
    const auto& content = GetSceneObject()->GetComponent<RectTransform>();
    // With 9 objects, going from row 0 to 1 at the top changes only index 9, which takes over
    // rows[0].
    int wanted = std::clamp(int(content.AnchoredPosition().y / step), 0, count - int(rows.size()));
    if (wanted == first) return;
    // Each row has a fixed object, so only those that come into view change.
    for (int index = wanted; index < wanted + int(rows.size()); index++)
        if (first < 0 || index < first || index >= first + int(rows.size()))
            Show(rows[std::size_t(index) % rows.size()], index);
    first = wanted;
}

void LongList::Show(const Ref<SceneObject>& row, int index) const {
    constexpr const char* cars[] = {"text/あかいでんしゃ", "text/あおいバス", "text/しろいくるま",
                                    "text/きいろいトラック"};
    auto& rect = row->GetComponent<RectTransform>();
    rect.SetAnchoredPosition({rect.AnchoredPosition().x, -spacing - float(index) * step});
    row->SetName("Row" + std::to_string(index + 1));
    row->TryGetComponentInChildren<Text>()->SetText(
        Format("{0}  {1}", index + 1, Zelk::TextUtil::Localized(cars[index % 4])));
}
