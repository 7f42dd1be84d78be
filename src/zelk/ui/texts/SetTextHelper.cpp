#include "zelk/ui/texts/SetTextHelper.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Text.h"
#include "zelk/core/pools/StringBuilderPool.h"
#include "zelk/ui/texts/GlyphorRubyUtil.h"
#include "zelk/ui/texts/TextManager.h"
#include "zelk/ui/texts/TextUtil.h"

namespace Zelk {

const Type<SetTextHelper> SetTextHelper::type{"Zelk::SetTextHelper", LocalizeTextBase::type};

std::string SetTextHelper::GetText() const {
    std::string text;
    textCacher.BuildText(text);
    return text;
}

void SetTextHelper::SetTerm(std::string_view id, std::string_view text) {
    if (hasTerm && id == term.key && text == term.value) return;
    hasTerm = true;
    term.key = id;
    term.value = text;
    textCacher.FormatList({});  // They belonged to the text before.
    textCacher.SetModified(true);
    OnChangedLanguage();
}

void SetTextHelper::FormatList(std::span<const TextArg> arguments) {
    textCacher.FormatList(arguments);
    Refresh();
}

void SetTextHelper::OnChangedLanguage() {
    const auto& [id, text] = term;
    textCacher.SetText(id.empty() ? text : TextUtil::Localized(id, text.empty() ? id : text));
    Refresh();
}

void SetTextHelper::OnUpdate() {
    textCacher.CheckCB();
    Refresh();
}

void SetTextHelper::OnRectChanged() {
    if (!hasTerm || !GetSceneObject()->TryGetComponent<AutomaticLineBreak>()) return;
    textCacher.SetModified(true);
    Refresh();
}

void SetTextHelper::Refresh() {
    if (!textCacher.IsModified() || isBuilding) return;
    auto builder = StringBuilderPool::Rent();
    // A function that gives an argument may change the text: that is shown in the next frame.
    isBuilding = true;
    textCacher.SetModified(false);
    try {
        textCacher.BuildText(*builder);
    } catch (...) {
        isBuilding = false;
        textCacher.SetModified(true);
        throw;
    }
    isBuilding = false;
    *builder = GlyphorRubyUtil::RemoveRubyTag(std::move(*builder));
    Ref<Text> text = GetSceneObject()->TryGetComponent<Text>();
    if (text && GetSceneObject()->TryGetComponent<AutomaticLineBreak>())
        TextUtil::SetTextSegment(text, *builder);
    else if (text)
        text->SetText(*builder);
}

}  // namespace Zelk
