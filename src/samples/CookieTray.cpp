/*
 * Turns lines drawn with a finger into falling bodies. OnDrag puts the finger onto the plane of
 * the tray and hands evenly spaced points to AddPoint, which looks for a crossing with the line so
 * far. A crossing, or the end of the press, sends an outline to Bake, which checks it and makes
 * the cookie. Points are kept relative to the tray, for the line as well as for the cookies.
 */
#include <deque>
#include <vector>

#include "engine/audio/AudioSource.h"
#include "engine/math/EarClipping.h"
#include "engine/physics/flat/Rigidbody2D.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/LineRenderer.h"
#include "engine/rendering/MeshRenderer.h"
#include "engine/scene/Component.h"
#include "engine/ui/events/Handlers.h"
#include "engine/ui/events/PointerEvent.h"
#include "zelk/geometry/PolygonBuilder.h"
#include "zelk/geometry/TriangulatorXY.h"

using namespace Engine;
using namespace Zelk;

/// A place in the air to draw on. As soon as a drawn line meets itself, or the finger goes, what it goes
/// around becomes solid and falls.
class CookieTray final : public Component, public PressHandler, public DragHandler {
public:
    static const Type<CookieTray> type;

private:
    void OnPointerDown(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void AddPoint(Vector2 point);
    /// Does nothing with what is too small, or still crosses itself.
    void Bake(std::vector<Vector2> outline);

    // Saved.
    std::vector<Color> doughs;

    // This run only.
    std::vector<Vector2> line;  // Empty while nothing is drawn.
    // The oldest in front, which is the first to go.
    std::deque<Ref<SceneObject>> cookies;
    // Picks the next dough. It does not go back when old cookies are destroyed, so the colours
    // keep their order.
    int baked = 0;
};

const Type<CookieTray> CookieTray::type{
    "CookieTray", Component::type, {{"doughs", &CookieTray::doughs}}, {.needs = &LineRenderer::type}};

namespace {

constexpr float step = 0.3f;  // Between two points of a line.

// True when c and d lie on different sides of the line through a and b, and a and b on different
// sides of that through c and d. So (0,0)-(2,2) crosses (0,2)-(2,0).
bool Cross(Vector2 a, Vector2 b, Vector2 c, Vector2 d) {
    return (Turn(a, b, c) > 0) != (Turn(a, b, d) > 0) && (Turn(c, d, a) > 0) != (Turn(c, d, b) > 0);
}

}  // namespace

void CookieTray::OnPointerDown(PointerEvent& event) {
    line.clear();
    // Puts down the first point, as the line is empty now.
    OnDrag(event);
}

void CookieTray::OnDrag(PointerEvent& event) {
    Plane plane = Plane::Through(GetTransform()->Position(), Vector3::Forward());
    Ray ray = event.pressCamera->ScreenToRay(event.position);
    float distance = 0;
    if (!plane.Raycast(ray, distance)) return;
    Vector2 point = (ray.At(distance) - GetTransform()->Position()).Xy();
    // A quick finger leaves wide gaps.
    while (!line.empty() && Distance(line.back(), point) > 2 * step)
        AddPoint(line.back() + Normalized(point - line.back()) * step);
    if (line.empty() || Distance(line.back(), point) > step) AddPoint(point);
}

void CookieTray::AddPoint(Vector2 point) {
    // Leaves out the last piece of the line, which shares an end with the new one.
    for (std::size_t i = 0; i + 2 < line.size(); i++) {
        if (!Cross(line[i], line[i + 1], line.back(), point)) continue;
        // Only the loop, without the tail before it: if the tenth point is the last and the piece
        // from the third to the fourth is crossed, the fourth to the tenth are baked. The new
        // point then begins another line.
        Bake({line.begin() + std::ptrdiff_t(i) + 1, line.end()});
        line.clear();
        break;
    }
    line.push_back(point);
    std::vector<Vector3> drawn;
    for (Vector2 each : line) drawn.push_back({each.x, each.y, 0});
    GetSceneObject()->GetComponent<LineRenderer>().SetPoints(drawn);
}

void CookieTray::OnPointerUp(PointerEvent&) {
    Bake(std::move(line));
    // A moved-from vector may hold anything, and `line` has to be empty between presses.
    line.clear();
    GetSceneObject()->GetComponent<LineRenderer>().SetPoints({});
}

void CookieTray::Bake(std::vector<Vector2> outline) {
    // The area has a sign that depends on the way round, hence the absolute value.
    if (outline.size() < 3 || std::abs(TriangulatorXY::Area(std::span<const Vector2>(outline))) < 0.5f)
        return;
    // The edge from the last point back to the first was never drawn, so AddPoint has not checked
    // it. The edges that touch its ends are left out.
    for (std::size_t i = 1; i + 2 < outline.size(); i++)
        if (Cross(outline[i], outline[i + 1], outline.back(), outline.front())) return;
    // The mean of the points becomes the origin of the cookie. Taking it from the outline and
    // giving it to the position leaves the shape where it was drawn.
    Vector2 middle;
    for (Vector2 point : outline) middle += point / float(outline.size());
    for (Vector2& point : outline) point -= middle;

    Ref<SceneObject> cookie = SceneObject::Create("Cookie", GetTransform());
    cookie->GetTransform()->SetLocalPosition({middle.x, middle.y, 0});
    Ref<PolygonBuilder> builder = cookie->AddComponent<PolygonBuilder>();
    builder->Points = std::move(outline);
    cookie->AddComponent<Rigidbody2D>();
    // The doughs take turns: with three of them the fourth cookie has the first colour again.
    if (!doughs.empty())
        cookie->GetComponent<MeshRenderer>().Properties().SetColor(
            "_Color", doughs[std::size_t(baked++) % doughs.size()]);
    GetSceneObject()->GetComponent<AudioSource>().Play();
    cookies.push_back(cookie);
    // At most 30 stay; the 31st removes the oldest.
    if (cookies.size() <= 30) return;
    Destroy(cookies.front());
    cookies.pop_front();
}
