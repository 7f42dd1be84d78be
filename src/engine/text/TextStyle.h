#pragma once

#include <cstdint>

#include "engine/base/Value.h"
#include "engine/math/Color.h"
#include "engine/math/Vector.h"

namespace Engine {

enum class HorizontalAlignment : std::uint8_t { Left, Center, Right };
enum class VerticalAlignment : std::uint8_t { Top, Middle, Bottom };

/// What happens to text that is larger than its bounds: it sticks out, is cut off at the edges, ends with an
/// ellipsis where it would leave them, or goes on upon further pages.
enum class TextOverflow : std::uint8_t { Overflow, Clip, Ellipsis, Pages };

/// How a text looks and fills its bounds. Letter sizes are in units of the canvas: the side of the square
/// that a Japanese character fills. Tags within the text change size, colour, weight and line height for a
/// part:
///     <size=40> <size=150%> <color=#D9593F> <color=#D9593F80> <color=red> <b> <weight=600>
///     <line-height=60> <line-height=120%>, each up to its </size>, </color>, </b>, ...
/// Anything else between < and > is ordinary text, and so is all of it in a style that is not rich.
struct TextStyle {
    static const Type<TextStyle> type;

    /// Off for what players have written.
    bool isRich = true;
    float size = 36;
    Color color = Color::White();
    /// 400 is normal, 700 bold.
    int weight = 400;
    /// Distance between lines, as a multiple of the font's own.
    float lineSpacing = 1;
    HorizontalAlignment horizontal = HorizontalAlignment::Left;
    VerticalAlignment vertical = VerticalAlignment::Top;
    bool isWrapped = true;
    TextOverflow overflow = TextOverflow::Overflow;
    /// The page that is drawn, from 0.
    int page = 0;

    /// Takes the largest size between the two at which the whole text fits, in place of `size`. Sizes in tags
    /// shrink along.
    bool isBestFit = false;
    float minimumSize = 18;
    float maximumSize = 72;

    // Lengths are shares of the letter size. Outlines and shadows end about 0.13 away from the letter,
    // softness included.
    Color outlineColor = Color::Black();
    float outlineWidth = 0;
    Color shadowColor = Color::Clear();
    Vector2 shadowOffset = {0.04f, -0.04f};
    float shadowSoftness = 0.05f;

    bool operator==(const TextStyle&) const = default;
};

template <>
inline const EnumerationNames<HorizontalAlignment> enumerationNames<HorizontalAlignment>{
    {{"Left", HorizontalAlignment::Left},
     {"Center", HorizontalAlignment::Center},
     {"Right", HorizontalAlignment::Right}}};
template <>
inline const EnumerationNames<VerticalAlignment> enumerationNames<VerticalAlignment>{
    {{"Top", VerticalAlignment::Top},
     {"Middle", VerticalAlignment::Middle},
     {"Bottom", VerticalAlignment::Bottom}}};
template <>
inline const EnumerationNames<TextOverflow> enumerationNames<TextOverflow>{
    {{"Overflow", TextOverflow::Overflow},
     {"Clip", TextOverflow::Clip},
     {"Ellipsis", TextOverflow::Ellipsis},
     {"Pages", TextOverflow::Pages}}};

}  // namespace Engine
