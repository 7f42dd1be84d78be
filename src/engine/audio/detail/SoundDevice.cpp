#include "engine/audio/detail/SoundDevice.h"

#include <SDL.h>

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
    spec.userdata = this;
    spec.callback = [](void* self, Uint8* bytes, int size) {
        static_cast<SoundDevice*>(self)->mix(reinterpret_cast<StereoFrame*>(bytes),
                                             size / int(sizeof(StereoFrame)));
    };
    // A vain attempt fills the terminal with complaints of the system's libraries.
    if (SDL_GetNumAudioDevices(false) != 0) id = SDL_OpenAudioDevice(nullptr, 0, &spec, nullptr, 0);
    if (id == 0) {
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        return false;
    }
    SDL_PauseAudioDevice(id, isPaused);
    return true;
}

void SoundDevice::Close() {
    if (id == 0) return;
    SDL_CloseAudioDevice(id);
    id = 0;
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void SoundDevice::SetPaused(bool paused) {
    if (std::exchange(isPaused, paused) != paused && id != 0) SDL_PauseAudioDevice(id, paused);
}

bool SoundDevice::IsLost() const { return id != 0 && SDL_GetAudioDeviceStatus(id) == SDL_AUDIO_STOPPED; }

}  // namespace Engine
