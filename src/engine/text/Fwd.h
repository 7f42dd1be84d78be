/*
 * Declares the text types for headers needing only their names.
 */
#pragma once

namespace Engine {

class Font;
class GlyphAtlas;
struct TextLayout;
struct TextStyle;

}  // namespace Engine
