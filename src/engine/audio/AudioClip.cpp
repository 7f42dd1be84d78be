/*
 * Makes clips from files, samples or readers, and lets go of their sound on demand. All ways lead
 * to a shared Sound, which holds either its samples or a function that opens a reader. The clip
 * keeps name, length and path beside it, so these stay known after Unload, and TryGetSound uses
 * the path to read the file again.
 */
#include "engine/audio/AudioClip.h"

#include "engine/assets/Assets.h"
#include "engine/audio/SoundFile.h"
#include "engine/audio/detail/Sound.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"

namespace Engine {
namespace {

/// Longer ones are read while they play: a minute of music would take 20 MB.
constexpr double mostSecondsInMemory = 10;

std::shared_ptr<const Sound> ReadSound(const std::string& path) {
    SoundFile::Check(path);
    SoundFile file(path);
    auto sound = std::make_shared<Sound>(Sound{path, file.Rate(), file.Channels(), file.Length(), {}});
    // At 48000 frames a second the limit is 480000 frames; a sound of exactly that length still
    // goes into memory.
    if (double(sound->length) > mostSecondsInMemory * sound->rate) {
        // The samples stay empty here, and each call opens a reader of its own, so that every
        // playing has its own place in the file.
        sound->open = [path] { return std::make_unique<SoundFile>(path); };
        return sound;
    }
    // Length counts frames, and a frame has one sample per channel: 1000 frames of stereo need
    // 2000 floats. Read counts in frames, too.
    sound->samples.resize(std::size_t(sound->length * sound->channels));
    if (file.Read(sound->samples.data(), int(sound->length)) != sound->length)
        throw FormatError(path + ": the sound breaks off");
    return sound;
}

}  // namespace

const Type<AudioClip> AudioClip::type{"AudioClip", Object::type};

static const AssetLoader loader(
    TypeOf<AudioClip>(), {"sounds/*.ogg", "sounds/*.wav", "sounds/*.flac"},
    [](const AssetFile& file) { return ReadSound(file.path); },
    [](const AssetFile& file, const std::shared_ptr<const Sound>& sound) {
        return New<AudioClip>(file.name, sound);
    });

// Length and path are taken from the parameter before it is moved from. Members are initialized in
// the order of their declaration, so the sound must stay declared last.
AudioClip::AudioClip(std::string_view name, std::shared_ptr<const Sound> newSound)
    : name(name),
      length(double(newSound->length) / newSound->rate),
      path(newSound->path),
      sound(std::move(newSound)) {}

Ref<AudioClip> AudioClip::FromSamples(std::string_view name, std::vector<float> samples, int channels,
                                      int rate) {
    if (channels < 1 || channels > 2)
        throw ArgumentOutOfRangeError("AudioClip::FromSamples: channels is " + std::to_string(channels));
    if (rate <= 0) throw ArgumentOutOfRangeError("AudioClip::FromSamples: rate is " + std::to_string(rate));
    // An incomplete last frame is refused: 5 samples do not divide into 2 channels.
    if (samples.empty() || samples.size() % channels != 0)
        throw ArgumentError("AudioClip::FromSamples: there are " + std::to_string(samples.size()) +
                            " samples for " + std::to_string(channels) + " channels");
    std::int64_t frames = std::int64_t(samples.size()) / channels;
    return New<AudioClip>(name,
                          std::make_shared<Sound>(Sound{"", rate, channels, frames, std::move(samples)}));
}

// Opens one reader at once, just to learn rate, channels and length, and drops it. The function is
// moved into the sound only after that call.
Ref<AudioClip> AudioClip::FromReader(std::string_view name, Function<std::unique_ptr<SoundReader>()> open) {
    std::unique_ptr<SoundReader> reader = open();
    return New<AudioClip>(
        name, std::make_shared<Sound>(
                  Sound{"", reader->Rate(), reader->Channels(), reader->Length(), {}, std::move(open)}));
}

Ref<AudioClip> AudioClip::FromFile(std::string_view name, const std::string& path) {
    return New<AudioClip>(name, ReadSound(path));
}

// An empty path means that nothing could bring the sound back, so it is kept. Otherwise only this
// clip's share is given up, and other holders keep theirs.
void AudioClip::Unload() {
    if (!path.empty()) sound = nullptr;
}

// After a failure the sound stays null, so the next call tries the file again.
std::shared_ptr<const Sound> AudioClip::TryGetSound() {
    if (!sound) {
        try {
            sound = ReadSound(path);
        } catch (...) {
            Log::Exception(std::current_exception(), "The AudioClip '" + name + "' cannot be loaded again");
        }
    }
    return sound;
}

}  // namespace Engine
