#pragma once

#include <string>
#include <string_view>

#include "engine/scene/Component.h"

namespace Zelk {

/// On every object whose text was set with TextUtil: knows whether that follows the language.
class SetTextHelper final : public Engine::Component {
public:
    static const Engine::Type<SetTextHelper> type;
    /// A text, or the id of one.
    void SetTerm(bool isId, std::string_view text);

private:
    void OnCreate() override;
    void Refresh();

    std::string term;
    bool localized = false;
};

/// Gives its object's text in the player's language:
///
///     Label: {+Text: , +Localize: {key: text/はい}}
class Localize final : public Engine::Component {
public:
    static const Engine::Type<Localize> type;

private:
    void OnEnable() override;
    std::string key;  // Saved.
};

}  // namespace Zelk
