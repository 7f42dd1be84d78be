/*
 * Sums up how long the named parts of each frame take and prints them as an indented table. Steps
 * at both ends of the frame's moments switch from one phase to the next, and scopes opened
 * meanwhile become sections below the phase. When the first phase comes round again, the sums move
 * into a ring of recent frames, together with the samples of the graphics side. All this lives in
 * shared variables without a lock, which SetOn empties.
 */
#include "engine/rendering/Profiler.h"

#include <array>
#include <chrono>
#include <limits>
#include <vector>

#include "engine/base/Text.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/RenderPass.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
namespace {

// The length of the ring; older frames are overwritten.
constexpr std::size_t frameCount = 120;

// A steady clock, as one that can be set might give negative times.
double Milliseconds() {
    using namespace std::chrono;
    return duration<double, std::milli>(steady_clock::now().time_since_epoch()).count();
}

/// The times of one part in the last frames.
struct Section {
    std::string name;
    // The index in the same list, or -1 at the top.
    int parent = -1;
    // The sum in the current frame; a scope that runs ten times adds up in one row.
    double now = 0;
    // Frames before the section first appeared stay 0 and count in the mean.
    std::array<float, frameCount> frames = {};
};

struct Open {
    // An index, since the list may move its sections when it grows.
    int section;
    double start;
    unsigned number;
};

/// Sections of the program, each after the one that it lies in; those of the graphics side have no such
/// order.
std::vector<Section> sections, drawn;
// A stack: the last one is the innermost and becomes the parent of the next.
std::vector<Open> open;
// Grows on through SetOn, so that a scope from before cannot end a newer section. The first number
// given is 1, as 0 stands for none.
unsigned lastNumber = 0;
std::size_t frames = 0;  // That are over.
unsigned phase = 0;      // The number of its scope.

// The same name under another parent is a section of its own. The reference holds only until the
// list grows.
Section& Find(std::vector<Section>& list, std::string_view name, int parent) {
    for (Section& section : list)
        if (section.parent == parent && section.name == name) return section;
    return list.emplace_back(Section{.name = std::string(name), .parent = parent});
}

unsigned BeginSection(std::string_view name) {
    Section& section = Find(sections, name, open.empty() ? -1 : open.back().section);
    // The clock is read after the search, so a section does not pay for finding itself.
    open.push_back({int(&section - sections.data()), Milliseconds(), ++lastNumber});
    return lastNumber;
}

/// Also ends what was begun within it and forgotten.
void EndSection(unsigned number) {
    auto isIt = [&](const Open& each) { return each.number == number; };
    // It may have been ended with an outer section, or forgotten by SetOn.
    if (std::ranges::none_of(open, isIt)) return;
    double end = Milliseconds();
    // With 5, 6 and 7 open, ending 6 closes 7 and then 6 at the same time and leaves 5.
    for (bool isOver = false; !isOver; open.pop_back()) {
        isOver = isIt(open.back());
        sections[std::size_t(open.back().section)].now += end - open.back().start;
    }
}

void FinishFrame() {
    for (const TimedSample& sample : GraphicsDevice::Samples())
        Find(drawn, sample.id.Name(), -1).now += std::max(sample.gpuMilliseconds, 0.0);
    for (std::vector<Section>* list : {&sections, &drawn})
        for (Section& section : *list)
            section.frames[frames % frameCount] = float(std::exchange(section.now, 0));
    frames++;
}

/// The parts of a frame. Each begins before or after the steps of a moment and lasts until the next.
struct Phase {
    const char* name;
    FrameMoment moment;
    bool isAfter;
};
// The first entry must be the one that begins a frame: BeginPhase knows it by its address.
constexpr Phase phases[] = {
    {"Input", FrameMoment::Input, false},
    {"Loads, starts, physics", FrameMoment::Input, true},
    {"Pointers", FrameMoment::Pointers, false},
    {"Updates", FrameMoment::Pointers, true},
    {"Timelines", FrameMoment::Animate, false},
    {"Late updates", FrameMoment::Animate, true},
    {"Virtual cameras", FrameMoment::FollowUp, false},
    {"Layout", FrameMoment::Layout, false},
    {"Drawing", FrameMoment::Render, false},
    {"End of frame", FrameMoment::Render, true},
    {"Presenting", FrameMoment::Present, false},
    {"Sweeping", FrameMoment::Present, true},
};

void BeginPhase(const Phase& next) {
    if (!Profiler::IsOn()) return;
    bool isFirst = &next == phases;
    // Ending the old phase first puts the next beside it, not below it, and counts its time before
    // the frame is finished.
    if (phase) EndSection(phase);
    if (isFirst && phase) FinishFrame();
    // In the middle of the frame in which it was switched on there is nothing to measure yet.
    if (isFirst || phase) phase = BeginSection(next.name);
}

struct PhaseSteps {
    PhaseSteps() {
        for (const Phase& each : phases) {
            // The extreme orders put the phase's change around the other steps of that moment.
            int order = each.isAfter ? std::numeric_limits<int>::max() : std::numeric_limits<int>::min();
            // The reference stays good, as the array is static.
            FrameStep(each.moment, order, [&each] { BeginPhase(each); });
        }
    }
} phaseSteps;

/// Has the graphics side time the whole picture of a camera.
class MarkPass final : public RenderPass {
public:
    using RenderPass::RenderPass;
    // One class for both ends: the event decides which, so the two objects must go in as a pair.
    void Execute(PassContext& context) override {
        if (event == PassEvent::BeforeRendering)
            context.commands.BeginSample(context.camera.GetSceneObject()->Name());
        else
            context.commands.EndSample();
    }
};
MarkPass beginPicture(PassEvent::BeforeRendering), endPicture(PassEvent::AfterRendering);

// The least order puts this ahead of the other passes at the same event, and the greatest order
// below puts its partner behind them, so that the sample encloses the picture.
const RenderFeature first(std::numeric_limits<int>::min(), [](Camera&, std::vector<RenderPass*>& passes) {
    if (Profiler::IsOn()) passes.push_back(&beginPicture);
});
const RenderFeature last(std::numeric_limits<int>::max(), [](Camera&, std::vector<RenderPass*>& passes) {
    if (Profiler::IsOn()) passes.push_back(&endPicture);
});

/// A section with all that lies in it.
void Write(std::string& report, const std::vector<Section>& list, int parent, int depth) {
    // Until the ring is full, only its first slots hold frames. Report returns early at 0, so the
    // mean never divides by it.
    std::size_t count = std::min(frames, frameCount);
    for (int i = 0; i < int(list.size()); i++) {
        const Section& section = list[std::size_t(i)];
        if (section.parent != parent) continue;
        float sum = 0, longest = 0;
        for (std::size_t frame = 0; frame < count; frame++) {
            sum += section.frames[frame];
            longest = std::max(longest, section.frames[frame]);
        }
        std::string line(std::size_t(depth) * 2, ' ');
        line += section.name;
        // Pads names to 36 columns; longer ones still get one space.
        line.resize(std::max(line.size() + 1, std::size_t(36)), ' ');
        for (float time : {sum / float(count), longest}) {
            std::string number = FixedText(time, 2);
            // Right-aligned to 8 places; the larger of the two sizes keeps the unsigned difference
            // from wrapping.
            line += std::string(std::max(number.size(), std::size_t(8)) - number.size(), ' ') + number;
        }
        report += line + "\n";
        Write(report, list, i, depth + 1);
    }
}

}  // namespace

// Being called while already on also drops what was measured.
void Profiler::SetOn(bool on) {
    isOn = on;
    sections.clear();
    drawn.clear();
    // Scopes that are still alive find their number gone and end without effect.
    open.clear();
    frames = phase = 0;
}

std::string Profiler::Report() {
    if (frames == 0) return "The profiler has not seen a whole frame yet.\n";
    std::string report =
        Format("Milliseconds in the last {0} frames     mean longest\n", std::min(frames, frameCount));
    Write(report, sections, -1, 0);
    if (!drawn.empty()) report += "On the graphics side\n";
    Write(report, drawn, -1, 1);
    return report;
}

unsigned ProfileScope::Begin(const char* name) { return BeginSection(name); }
void ProfileScope::End(unsigned number) { EndSection(number); }

}  // namespace Engine
