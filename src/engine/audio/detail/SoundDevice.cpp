/*
 * Plays through SDL what the mixer function makes. Once opened, the device's thread calls Play for
 * each buffer; it follows isPaused with a ramp over one buffer and notes in loudness where that
 * ended. Close relies on this to see when the sound has faded.
 */
#include "engine/audio/detail/SoundDevice.h"

#include <SDL.h>

#include <algorithm>

#include "engine/audio/AudioOutput.h"

namespace Engine {

bool SoundDevice::Open() {
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return false;
    SDL_AudioSpec spec{};
    spec.freq = AudioOutput::rate;
    spec.format = AUDIO_F32SYS;
    spec.channels = 2;
    // Soon enough for a button, and enough to outlast a busy moment.
    spec.samples = 1024;
    // SDL keeps this address, so the object must not move while the device is open.
    spec.userdata = this;
    spec.callback = [](void* self, Uint8* bytes, int size) {
        static_cast<SoundDevice*>(self)->Play(reinterpret_cast<StereoFrame*>(bytes),
                                              size / int(sizeof(StereoFrame)));
    };
    // A vain attempt fills the terminal with complaints of the system's libraries.
    if (SDL_GetNumAudioDevices(false) != 0) id = SDL_OpenAudioDevice(nullptr, 0, &spec, nullptr, 0);
    // Undoes the SDL_InitSubSystem above, as Close does nothing while id is 0.
    if (id == 0) {
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        return false;
    }
    SDL_PauseAudioDevice(id, false);
    return true;
}

void SoundDevice::Play(StereoFrame* frames, int count) {
    float before = loudness, after = isPaused ? 0 : 1;
    // Silent before and after: the mixer is not asked at all.
    if (before == 0 && after == 0) return void(std::fill_n(frames, count, StereoFrame{}));
    mix(frames, count);
    for (int i = 0; before != after && i < count; i++) {
        float factor = before + (after - before) * float(i + 1) / float(count);
        frames[i] = {frames[i].left * factor, frames[i].right * factor};
    }
    loudness = after;
}

void SoundDevice::Close() {
    if (id == 0) return;
    isPaused = true;
    constexpr int longest = 300;  // Milliseconds, for a device that hangs.
    for (int i = 0; i < longest && loudness > 0 && !IsLost(); i++) SDL_Delay(1);
    // SDL waits here for a running callback, so afterwards loudness can be reset without Play
    // writing to it.
    SDL_CloseAudioDevice(id);
    id = 0;
    loudness = 0;
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

bool SoundDevice::IsLost() const { return id != 0 && SDL_GetAudioDeviceStatus(id) == SDL_AUDIO_STOPPED; }

}  // namespace Engine
