/*
 * Draws a text field's selection and lines as plain quads: Show keeps the rectangles and, only
 * when they differ from the last ones, has the vertices built anew in Populate.
 */
#include "engine/ui/controls/TextMarks.h"

#include "engine/scene/RectTransform.h"
#include "engine/ui/MeshBuffer.h"

namespace Engine {

const Type<TextMarks> TextMarks::type{
    "TextMarks", Graphic::type, {{"selectionColor", &TextMarks::selectionColor}}};

void TextMarks::Show(const std::vector<Rect>& newSelection, const std::vector<Rect>& newLines) {
    if (newSelection == selection && newLines == lines) return;
    selection = newSelection;
    lines = newLines;
    MarkDirty(GraphicPart::Vertices);
}

void TextMarks::Populate(MeshBuffer& mesh) {
    Rect area = GetRect().Rect();
    auto add = [&](const Rect& part, Color color) {
        UiVertex vertex;
        vertex.color = Color32(color);
        // Layout y is 0 at the top and negative below it: in an area 100 high, a part at -40
        // starts 60 above the lower edge.
        mesh.AddQuad(vertex, {area.x + part.x, area.y + area.height + part.y, part.width, part.height},
                     {0, 0, 1, 1});
    };
    for (const Rect& part : selection) add(part, selectionColor);
    for (const Rect& line : lines) add(line, GetColor());
}

}  // namespace Engine
