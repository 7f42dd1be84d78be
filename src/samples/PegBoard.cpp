/*
 * Builds a grid of pegs from the saved picture and lets the pointer colour them. A press opens a
 * stroke, and it and the drags after it turn the pointer's place into a peg number and paint that
 * peg in the chosen colour. Whole pictures are painted the same way, so each change passes through
 * one method that notes the colour before it. Taking back undoes the last stroke that changed
 * something.
 */
#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/ScreenPoint.h"
#include "engine/ui/Sprite.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/events/Handlers.h"
#include "engine/ui/events/PointerEvent.h"
#include "samples/TestFitToUI.h"
#include "zelk/app/loading/SpriteLoader.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"
#include "zelk/ui/images/UISimpleImages.h"

using namespace Engine;
using namespace Zelk;
using UISimpleButtonExt::OnClick;

/// A sample: the scene "Images", where the finger paints pegs with the colours of the palette. Stands on the
/// board's touch area.
class PegBoard final : public Component, public PressHandler, public DragHandler {
public:
    static const Type<PegBoard> type;

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent&) override {}
    void OnDrag(PointerEvent& event) override { Paint(event); }

private:
    // One peg's colour before it was painted, which is all that taking back needs.
    struct Change {
        std::size_t peg;
        std::string before;
    };

    void OnStart() override;
    void Choose(const Ref<Transform>& paint);
    void Paint(const PointerEvent& event);
    void Paint(std::size_t number, const std::string& color);
    void Show(const std::vector<std::string>& rows);
    void TakeBack();

    // Saved.
    /// Row by row from the top, with the first letter of each peg's colour.
    std::vector<std::string> picture;
    Ref<Sprite> peg;
    Ref<Sprite> photo;

    Ref<SceneObject> photoFrame;
    /// Keys with the names of their colours.
    Ref<Transform> paints;
    Ref<TestFitToUI> chosenMark;
    Ref<SceneObject> trainKey;
    Ref<SceneObject> clearKey;
    Ref<Button> backKey;

    // This run only.
    std::vector<Ref<UISimpleImageBase>> pegs;
    std::string chosen;
    // The newest is last. Painting writes into the last one, so one has to be opened before it.
    std::vector<std::vector<Change>> strokes;
};

const Type<PegBoard> PegBoard::type{"PegBoard",
                                    Component::type,
                                    {{"picture", &PegBoard::picture},
                                     {"peg", &PegBoard::peg},
                                     {"photo", &PegBoard::photo},
                                     {"photoFrame", &PegBoard::photoFrame},
                                     {"paints", &PegBoard::paints},
                                     {"chosenMark", &PegBoard::chosenMark},
                                     {"trainKey", &PegBoard::trainKey},
                                     {"clearKey", &PegBoard::clearKey},
                                     {"backKey", &PegBoard::backKey}}};

void PegBoard::OnStart() {
    Vector2 count{float(picture[0].size()), float(picture.size())};
    // Anchors count from the bottom, so the top row comes first here. That way pegs[0] is the
    // first letter of the picture's first line.
    for (float row = count.y - 1; row >= 0; row--)
        for (float column = 0; column < count.x; column++) {
            Ref<SceneObject> place = SceneObject::CreateRect("Peg", GetTransform());
            auto& rect = place->GetComponent<RectTransform>();
            // In a picture of 20 columns, column 6 reaches from 0.3 to 0.35 of the board's width.
            rect.SetAnchorMin(Vector2{column, row} / count);
            rect.SetAnchorMax(Vector2{column + 1, row + 1} / count);
            // Each peg is 4 smaller than its cell, which leaves a gap between neighbours.
            rect.SetSizeDelta({-4, -4});
            pegs.push_back(place->AddComponent<UISimpleFlatImage>());
            pegs.back()->SetSprite(peg);
            // Otherwise the pegs would catch the touches meant for the board below them.
            pegs.back()->SetRaycastTarget(false);
        }
    SpriteLoader::SetImage(photoFrame, photo, false);
    Show(picture);
    // Showing the picture has noted its changes like any stroke and may have enabled the key. The
    // picture at the start is not to be taken back.
    strokes.clear();
    backKey->SetInteractable(false);

    Choose(paints->Child(0));
    for (Ref<Transform> paint : paints->Children())
        OnClick(paint->GetSceneObject()).Subscribe(this, [this, paint] { Choose(paint); });
    OnClick(trainKey).Subscribe(this, [this] { Show(picture); });
    OnClick(clearKey).Subscribe(this, [this] { Show({}); });
    OnClick(backKey->GetSceneObject()).Subscribe(this, [this] { TakeBack(); });
}

void PegBoard::Choose(const Ref<Transform>& paint) {
    // The name of the key's object is itself the colour that the pegs get.
    chosen = paint->GetSceneObject()->Name();
    chosenMark->target = paint->GetSceneObject()->TryGetComponent<RectTransform>();
}

void PegBoard::OnPointerDown(PointerEvent& event) {
    strokes.emplace_back();
    Paint(event);
}

void PegBoard::Paint(const PointerEvent& event) {
    auto& rect = GetSceneObject()->GetComponent<RectTransform>();
    Vector2 place;
    if (!TryScreenToLocal(rect, event.position, event.pressCamera, place) || !rect.Rect().Contains(place))
        return;
    Vector2 count{float(picture[0].size()), float(picture.size())};
    // On a board 400 wide and 200 high with 20 columns and 10 rows, the point 130 from the left
    // and 50 from the bottom gives 6.5 and 2.5. That is column 6 and, counted from the top, row 10
    // - 1 - 2 = 7, so peg 7 * 20 + 6 = 146.
    Vector2 cell = (place - rect.Rect().Min()) / rect.Rect().Size() * count;
    std::size_t row = picture.size() - 1 - std::size_t(cell.y);
    Paint(row * picture[0].size() + std::size_t(cell.x), chosen);
}

void PegBoard::Paint(std::size_t number, const std::string& color) {
    // A drag reports the same peg many times; only a real change is noted.
    if (pegs[number]->Palette() == color) return;
    strokes.back().push_back({number, pegs[number]->Palette()});
    pegs[number]->SetPalette(color);
    backKey->SetInteractable(true);
}

void PegBoard::Show(const std::vector<std::string>& rows) {
    // The whole picture is one stroke, so a single press of the back key undoes it.
    strokes.emplace_back();
    for (std::size_t i = 0; i < pegs.size(); i++) {
        std::size_t width = picture[0].size();
        // No rows means a board all in 'C'. A letter with which no key's name begins leaves its
        // peg as it is.
        char letter = rows.empty() ? 'C' : rows[i / width][i % width];
        for (const Transform* paint : paints->Children())
            if (paint->GetSceneObject()->Name()[0] == letter) Paint(i, paint->GetSceneObject()->Name());
    }
}

// Strokes that changed nothing, such as a press on a peg that already had the colour, are dropped
// first, so that they don't use up a press of the key.
void PegBoard::TakeBack() {
    while (!strokes.empty() && strokes.back().empty()) strokes.pop_back();
    if (strokes.empty()) return;
    // Set directly and not through Paint, which would note the undoing as a new change.
    for (const Change& change : strokes.back()) pegs[change.peg]->SetPalette(change.before);
    strokes.pop_back();
    backKey->SetInteractable(!strokes.empty());
}
