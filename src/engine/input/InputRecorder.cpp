/*
 * Writes each event as a line of text, preceded by a "wait" line when frames have passed since the
 * last one.
 */
#include "engine/input/InputRecorder.h"

#include <fstream>

#include "engine/base/Errors.h"
#include "engine/base/Time.h"
#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"

namespace Engine {

InputRecorder::InputRecorder(const std::string& path)
    : file(std::make_unique<std::ofstream>(path)), frame(Time::Frame()) {
    for (const InputEvent& event : Input::Snapshot()) Write(event);
    // Checked after the first writes, so it also notices when these fail.
    if (!*file) throw IoError(path + ": the recording cannot be written");
    events = Input::OnEvent().Subscribe([this](const InputEvent* event) {
        // Must come before the event: 3 frames after the last line it writes "wait 3".
        CatchUp();
        Write(*event);
    });
}

InputRecorder::~InputRecorder() { CatchUp(); }

void InputRecorder::CatchUp() {
    if (frame == Time::Frame()) return;
    *file << "wait " << Time::Frame() - frame << '\n';
    frame = Time::Frame();
}

void InputRecorder::Write(const InputEvent& event) { *file << event.ToText() << std::endl; }

}  // namespace Engine
