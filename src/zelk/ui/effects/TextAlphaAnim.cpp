/*
 * Reveals the text by a running counter that starts over when it reaches eight times the text's
 * length.
 */
#include "zelk/ui/effects/TextAlphaAnim.h"

#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Text.h"

namespace Zelk {

const Type<TextAlphaAnim> TextAlphaAnim::type{"Zelk::TextAlphaAnim", UiComponent::type};

void TextAlphaAnim::OnStart() {
    txt = GetSceneObject()->TryGetComponent<Text>();
    len = txt ? int(ToUtf16(txt->GetText()).size()) : 0;
}

void TextAlphaAnim::OnUpdate() {
    if (!txt || len == 0) return;
    constexpr int pause = 16;
    constexpr float perSecond = 32, rounds = 8;
    // With 20 units, lenf runs to 160 in five seconds: nothing shows up to 16, the text is
    // complete at 36, and then it stands until the restart.
    txt->SetMaxVisibleCharacters(std::clamp(int(lenf) - pause, 0, len));
    lenf = std::fmod(lenf + Time::UnscaledDelta() * perSecond, float(len) * rounds);
}

}  // namespace Zelk
