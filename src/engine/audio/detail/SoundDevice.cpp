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
    id = SDL_OpenAudioDevice(nullptr, 0, &spec, nullptr, 0);
    if (id == 0) {
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        return false;
    }
    SDL_PauseAudioDevice(id, 0);
    return true;
}

void SoundDevice::Close() {
    if (id == 0) return;
    SDL_CloseAudioDevice(id);
    id = 0;
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

bool SoundDevice::IsLost() const { return id != 0 && SDL_GetAudioDeviceStatus(id) == SDL_AUDIO_STOPPED; }

}  // namespace Engine
