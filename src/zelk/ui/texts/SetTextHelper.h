#pragma once

#include <string>
#include <string_view>

#include "zelk/app/program/LocalizeTextBase.h"
#include "zelk/ui/texts/SetTextCacher.h"
#include "zelk/ui/texts/TextID.h"

namespace Zelk {

/// On every object whose text was set with TextUtil: keeps that text up to date while the language or its
/// arguments change.
class SetTextHelper final : public LocalizeTextBase, public ITextArgumentFormat {
public:
    static const Type<SetTextHelper> type;

    /// False until a text was set here.
    bool HasTerm() const { return hasTerm; }
    /// What is shown, with its readings.
    std::string GetText() const;

    /// The text with that id; while there is none, this text, or else the id itself.
    void SetTerm(std::string_view id, std::string_view text);
    void FormatList(std::span<const TextArg> arguments) override;
    void OnChangedLanguage() override;

private:
    void OnEnable() override { OnChangedLanguage(); }
    void OnUpdate() override;
    /// Lines end elsewhere then.
    void OnRectChanged() override;
    void Refresh();

    TextID term;
    bool hasTerm = false;
    bool isBuilding = false;
    SetTextCacher textCacher;
};

}  // namespace Zelk
