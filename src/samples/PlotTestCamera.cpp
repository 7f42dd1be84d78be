#include "samples/PlotTestCamera.h"

#include <chrono>

#include "engine/base/Text.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Material.h"
#include "engine/input/Input.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/Text.h"
#include "ui/texts/TextUtil.h"

using namespace Engine;
using namespace Zelk;

const Type<PlotTestCamera> PlotTestCamera::type{
    "PlotTestCamera",
    Component::type,
    {{"mat", &PlotTestCamera::mat}, {"text1", &PlotTestCamera::text1}},
    {.needs = &RawImage::type}};

/// Each has a keyword of its name.
static constexpr const char* testKinds[] = {"NONE", "LERP",   "SMOOTHSTEP",    "POW",   "POW32",
                                            "LOG",  "STAIRS", "SMOOTH_STAIRS", "CUBIC", "RAND"};

void PlotTestCamera::OnStart() {
    rtex.Create(Size2D{1024, 1024});
    texture = New<Texture2D>(1, 1);
    GetSceneObject()->GetComponent<RawImage>().SetTexture(rtex.Raw());
    StartTaskEndingWith(this, [this] { return ChangeKinds(); });
}

Task<> PlotTestCamera::ChangeKinds() {
    for (;; testKind = (testKind + 1) % std::size(testKinds)) {
        co_await WaitUntil([] { return !Input::Touches().empty(); });
        co_await WaitUntil([] { return Input::Touches().empty(); });
    }
}

void PlotTestCamera::OnUpdate() {
    for (std::size_t i = 0; i < std::size(testKinds); i++)
        mat.GetMaterial()->SetKeyword(testKinds[i], i == testKind);
    TextUtil::SetText(text1,
                      Engine::Format("{0} msec : 1, {1}", FixedText(Measure(), 1), testKinds[testKind]));
}

double PlotTestCamera::Measure() {
    // The game's clock stands still within a frame when nobody watches.
    auto start = std::chrono::steady_clock::now();
    GraphicsScope scope;
    Graphics::Blit({}, rtex, mat.GetMaterial());
    RenderTexture::SetActive(rtex.Raw());
    texture->ReadPixels({0, 0, 1, 1});
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}
