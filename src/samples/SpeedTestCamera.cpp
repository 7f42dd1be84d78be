/*
 * Puts each of two expressions into the same fragment shader text, so that the two materials
 * differ in that expression alone, and has the base class measure one after the other. The table
 * of pairs gives the base class its names at construction; `testKind` then picks the pair for
 * which `Prepare` builds both materials and shows both expressions. `Measure` passes each material
 * on through the shared member `mat`, so `Prepare` has to run for a pair before it.
 */
#include <array>

#include "engine/base/Text.h"
#include "engine/graphics/Material.h"
#include "engine/ui/Text.h"
#include "samples/PlotTestCamera.h"

using namespace Engine;

/// A sample: two ways to write the same in a shader, and which of them takes longer. A touch shows the next
/// pair; a new one is one more line of the table in the source.
class SpeedTestCamera final : public PlotTestCamera {
public:
    static const Type<SpeedTestCamera> type;
    SpeedTestCamera();

private:
    void Prepare() override;
    void Measure() override;

    // Saved.
    Ref<Text> text2;
    Ref<Text> way1;
    Ref<Text> way2;

    // This run only.
    Ref<Material> mat1;
    Ref<Material> mat2;
};

const Type<SpeedTestCamera> SpeedTestCamera::type{
    "SpeedTestCamera",
    PlotTestCamera::type,
    {{"text2", &SpeedTestCamera::text2}, {"way1", &SpeedTestCamera::way1}, {"way2", &SpeedTestCamera::way2}}};

namespace {

struct Pair {
    const char* name;
    // Of x and y, each four numbers from 0 to 1.
    const char* way1;
    const char* way2;
};
// Each way lands behind `sum +=` in the shader, so it has to be a vec4, and it may call whatever
// the source defines. In the first pair both ways are the same: a difference there comes from the
// measuring, not from the shader.
constexpr Pair pairs[] = {
    {"NONE", "x", "x"},
    {"HALF_VS_FLOAT", "Half(x)", "Float(x)"},
    {"F3_VS_F4", "vec4(x.xyz * y.xyz, 0.0)", "x * y"},
    {"MAT_SMOOTHSTEP_vs_4", "curves * Powers(x.x)", "Smooth4(x.x)"},
    {"SMOOTHSTEP_vs_O", "smoothstep(0.0, 1.0, x)", "x * x * (3.0 - 2.0 * x)"},
    {"SMOOTHSTEPx4", "smoothstep(0.0, 1.0, x)", "vec4(Smooth(x.x), Smooth(x.y), Smooth(x.z), Smooth(x.w))"},
    {"SMOOTHSTEPx3", "vec4(smoothstep(0.0, 1.0, x.xyz), 0.0)",
     "vec4(Smooth(x.x), Smooth(x.y), Smooth(x.z), 0.0)"},
    {"SMOOTHSTEPx2", "vec4(smoothstep(0.0, 1.0, x.xy), 0.0, 0.0)",
     "vec4(Smooth(x.x), Smooth(x.y), 0.0, 0.0)"},
    {"MAT_SMOOTHSTEP", "curves * Powers(x.x)", "smoothstep(vec4(0.0), ends, x.xxxx)"},
    {"POW", "pow(x, vec4(4.0))", "x * x * x * x"},
    {"DIV_vs_MUL", "x / y", "x * y"},
    {"SIN", "sin(x * 3.14159)", "4.0 * x * (1.0 - x)"},
    {"STEP_vs_SMOOTHSTEP", "step(y, x)", "smoothstep(y, y + 0.1, x)"},
    {"ADD_vs_MUL", "x + y", "x * y"},
    {"LERP", "mix(x, y, 0.3)", "x + (y - x) * 0.3"},
    {"STEP_vs_LERP", "step(y, x)", "mix(x, y, 0.5)"},
    {"PLOT", "smoothstep(0.0, 0.1, abs(x - y))", "min(abs(x - y) * 10.0, 1.0)"},
};
// Built from the table by the compiler, so names and pairs keep the same order and count: index 1
// is HALF_VS_FLOAT in both.
constexpr auto names = [] {
    std::array<const char*, std::size(pairs)> all{};
    for (std::size_t i = 0; i < all.size(); i++) all[i] = pairs[i].name;
    return all;
}();

// `WAY` stands in the loop alone, where `Prepare` replaces it. `curves * Powers(x)` gives 3x²/e² -
// 2x³/e³ for each end e, which is smoothstep without its clamp: x = 1 and e = 2 make 0.75 - 0.25 =
// 0.5. The two agree only while x lies between 0 and e. With uv from 0 to 1, x reaches at most
// 0.99 + 31 * 0.0002 = 0.9962, below the smallest end.
constexpr std::string_view source = R"(
shader   Zelk/Speed

fragment
mediump vec4 Half(mediump vec4 x) { return x * x * (x * 0.5 + 0.5); }
highp vec4 Float(highp vec4 x) { return x * x * (x * 0.5 + 0.5); }
float Smooth(float x) { return smoothstep(0.0, 1.0, x); }

// Four curves of one number, which end at these places.
const vec4 ends = vec4(1.0, 1.25, 1.5, 2.0);
const mat4 curves = mat4(vec4(0.0), vec4(0.0), 3.0 / (ends * ends), -2.0 / (ends * ends * ends));
vec4 Powers(float x) { return vec4(1.0, x, x * x, x * x * x); }
vec4 Smooth4(float x) {
    return vec4(smoothstep(0.0, ends.x, x), smoothstep(0.0, ends.y, x), smoothstep(0.0, ends.z, x),
                smoothstep(0.0, ends.w, x));
}

void main() {
    const int times = 32;
    const float further = 0.0002;    // So that no turn is like the one before.
    vec4 x = vec4(uv, 1.0 - uv) * 0.98 + 0.01, y = x.yzwx, sum = vec4(0.0);
    for (int i = 0; i < times; i++, x += further) sum += WAY;
    // Three of the numbers are inks on the paper.
    vec4 ink = clamp(sum / float(times), 0.0, 1.0);
    vec3 paper = vec3(1.0, 0.99, 0.95) * mix(vec3(1.0), vec3(0.87, 0.42, 0.33), ink.x);
    paper *= mix(vec3(1.0), vec3(0.44, 0.68, 0.70), ink.y) * mix(vec3(1.0), vec3(0.98, 0.85, 0.52), ink.z);
    result = vec4(paper, 1.0);
}
)";

}  // namespace

SpeedTestCamera::SpeedTestCamera() : PlotTestCamera(names) {}

void SpeedTestCamera::Prepare() {
    const Pair& pair = pairs[testKind];
    way1->SetText(pair.way1);
    way2->SetText(pair.way2);
    // Not one with a keyword for the way: a driver may then compute both.
    auto make = [&](std::string_view way) {
        return New<Material>(Shader::FromText(ReplaceAll(source, "WAY", way), pair.name));
    };
    mat1 = make(pair.way1);
    mat2 = make(pair.way2);
    // `Measure` leaves `mat` at the second material, so without this it would still hold the one
    // of the pair before.
    mat = mat1;
}

void SpeedTestCamera::Measure() {
    mat = mat1;
    PlotTestCamera::Measure(text1, 1);
    mat = mat2;
    PlotTestCamera::Measure(text2, 2);
}
