/*
 * Draws one shader curve at a time into a texture that the image shows, and times it. A task that
 * runs beside the frames switches to the next curve after each touch, while each frame draws
 * twice: once to clear what is pending, and once against the clock.
 */
#include "samples/PlotTestCamera.h"

#include <chrono>

#include "engine/base/Text.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Material.h"
#include "engine/input/Input.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/Text.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Engine;
using namespace Zelk;

const Type<PlotTestCamera> PlotTestCamera::type{
    "PlotTestCamera",
    Component::type,
    {{"mat", &PlotTestCamera::mat}, {"text1", &PlotTestCamera::text1}},
    {.needs = &RawImage::type}};

// The component holds only a span of these names, so they have to outlive it. They serve as
// keywords and as labels.
static constexpr const char* plots[] = {"NONE", "LERP",   "SMOOTHSTEP",    "POW",   "POW32",
                                        "LOG",  "STAIRS", "SMOOTH_STAIRS", "CUBIC", "RAND"};

PlotTestCamera::PlotTestCamera() : PlotTestCamera(plots) {}

void PlotTestCamera::OnStart() {
    rtex.Create(Size2D{1024, 1024});
    texture = New<Texture2D>(1, 1);
    GetSceneObject()->GetComponent<RawImage>().SetTexture(rtex.Raw());
    AsyncForget(this, [this] { return ChangeKinds(); });
}

Task<> PlotTestCamera::ChangeKinds() {
    for (;; testKind = (testKind + 1) % testKinds.size()) {
        Prepare();
        co_await WaitUntil([] { return !Input::Touches().empty(); });
        // Waiting for the release as well makes one long touch count once.
        co_await WaitUntil([] { return Input::Touches().empty(); });
    }
}

void PlotTestCamera::Prepare() {
    // Turns the others off too, so that just one keyword is on.
    for (std::size_t i = 0; i < testKinds.size(); i++)
        mat.GetMaterial()->SetKeyword(testKinds[i], i == testKind);
}

void PlotTestCamera::OnUpdate() {
    Draw();  // What still waits to be drawn would count, too.
    Measure();
}

void PlotTestCamera::Measure(const Ref<Text>& text, int number) {
    // The game's clock stands still within a frame when nobody watches.
    auto start = std::chrono::steady_clock::now();
    Draw();
    std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
    TextUtil::SetText(
        text, Engine::Format("{0} msec : {1}, {2}", FixedText(time.count(), 1), number, testKinds[testKind]));
}

void PlotTestCamera::Draw() {
    GraphicsScope scope;
    Graphics::Blit({}, rtex, mat.GetMaterial());
    RenderTexture::SetActive(rtex.Raw());
    // Reads from the active target, and can't return before the drawing is finished. Without it,
    // the clock would measure only the handing over of the work.
    texture->ReadPixels({0, 0, 1, 1});
}
