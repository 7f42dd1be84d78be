#pragma once

#include "engine/scene/Component.h"
#include "zelk/ui/texts/TextID.h"

namespace Zelk {

/// Gives its object's text in the player's language, until code gives it another one:
///
///     Label: {+Text: , +Localize: {textID: text/はい}}
///
/// `textID: text/はい` beside a button does the same for its label.
class Localize final : public Engine::Component {
public:
    static const Engine::Type<Localize> type;

    const TextID& GetTextID() const { return textID; }
    void SetTextID(const TextID& id);
    /// Back to this text.
    void RefreshLanguage();

private:
    void OnEnable() override;

    TextID textID;  // Saved.
};

}  // namespace Zelk
