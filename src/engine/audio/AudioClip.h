#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/audio/Fwd.h"
#include "engine/base/Function.h"
#include "engine/base/Type.h"

namespace Engine {

struct Sound;

/// A sound that sources play: an asset made of an ogg, wav or flac file with one or two channels. The samples
/// of a short one lie in memory; a long one is read from its file while it plays. Main thread only.
class AudioClip final : public Object {
public:
    static const Type<AudioClip> type;

    explicit AudioClip(std::string_view name, std::shared_ptr<const Sound> sound);
    /// Of samples between -1 and 1; with two channels, left and right by turns.
    static Ref<AudioClip> FromSamples(std::string_view name, std::vector<float> samples, int channels = 1,
                                      int rate = 48000);
    /// Of a long sound: the function begins to read it, each time that it is played.
    static Ref<AudioClip> FromReader(std::string_view name, Function<std::unique_ptr<SoundReader>()> open);
    /// Throws when the file is damaged.
    static Ref<AudioClip> FromFile(std::string_view name, const std::string& path);

    const std::string& Name() const { return name; }
    /// In seconds.
    double Length() const { return length; }

    /// Gives its memory back until it is played again. What plays now goes on to its end. A clip that came
    /// from no file stays.
    void Unload();

private:
    friend class AudioSource;
    /// Reads the file again after an Unload. Null, with a line in the log, when that fails.
    std::shared_ptr<const Sound> TryGetSound();

    std::string name;
    double length;
    std::string path;
    std::shared_ptr<const Sound> sound;
};

}  // namespace Engine
