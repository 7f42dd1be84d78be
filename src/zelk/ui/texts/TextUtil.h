#pragma once

#include <span>
#include <string>
#include <string_view>

#include "zelk/scene_objects/ObjectOrComponent.h"
#include "zelk/ui/texts/ITextArgumentFormat.h"
#include "zelk/ui/texts/TextID.h"
#include "zelk/ui/texts/TextSegments.h"

/// Puts texts on objects that have a Text, and numbers into texts.
namespace Zelk::TextUtil {

// What they return takes the arguments of a text with places like `{0}`. It lives as long as the object.

/// As it stands here.
ITextArgumentFormat& SetText(const ObjectOrComponent& object, std::string_view text);
/// The text with that id, now and after each change of language. The id itself when there is no such text.
ITextArgumentFormat& SetTextLocalized(const ObjectOrComponent& object, std::string_view id);
ITextArgumentFormat& SetText(const ObjectOrComponent& object, const TextID& textID);
/// New arguments for the text that is there.
ITextArgumentFormat& Text(const ObjectOrComponent& object);

/// What the object says, or will say as soon as it is active; empty when it says nothing.
std::string GetText(const ObjectOrComponent& object);
/// The font of LibrarySettings.
void SetDefaultTextMaterial(const ObjectOrComponent& object);

/// In the language of this moment. Without a fallback, a missing text is its id.
std::string Localized(std::string_view id);
std::string Localized(std::string_view id, std::string_view fallback);

/// The text with its arguments. Places are `{0}` to `{9}`, and those with a width or a format of their own:
/// `{0,4}` has at least four letters, `{0:D2}` two digits, `{0:F1}` one behind the point, `{0:N0}` commas,
/// `{0:X}` is hexadecimal. Braces are written twice where there are such. Without arguments the text stays as
/// it is. Throws a FormatError when it asks for more than there is.
void AppendFormatText(std::string& builder, std::string_view format, std::span<const TextArg> arguments);
template <class... Arguments>
std::string Format(std::string_view format, const Arguments&... arguments) {
    const TextArg list[] = {TextArg(arguments)..., TextArg()};
    std::string text;
    AppendFormatText(text, format, {list, sizeof...(Arguments)});
    return text;
}

void AppendInt(std::string& builder, std::int32_t number);
void AppendLong(std::string& builder, std::int64_t number);
// With so many digits behind the point; what follows them is cut off.
void AppendFloat(std::string& builder, float number, int presition);
void AppendDouble(std::string& builder, double number, int presition);

}  // namespace Zelk::TextUtil
