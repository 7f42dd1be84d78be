#pragma once

#include "engine/graphics/Texture2D.h"
#include "engine/scene/Component.h"
#include "engine/video/Fwd.h"

namespace Engine {

namespace Detail {
class PictureStream;
}

/// Plays a film: its pictures into a texture, its sound through the AudioSource of the same object, whose
/// volume and group count. The pictures follow the sound, so they stay together, and game time plays no part.
/// Most films of phones, cameras and the web can be played.
class VideoSource final : public Component {
public:
    static const Type<VideoSource> type;
    VideoSource();
    ~VideoSource() override;

    /// From the beginning. Throws a FormatError that names the file when it cannot be played; then nothing
    /// plays.
    void Play(const std::string& path);
    /// Holds it where it is.
    void Pause();
    void Resume();
    void Stop();
    /// An end to looping lets the present round play to its end.
    void SetLooping(bool loops);

    /// Not while paused.
    bool IsPlaying() const;
    /// The present picture; after the end, the last one. Null before the first.
    const Ref<Texture2D>& Picture() const { return picture; }
    /// Counts the pictures that have been shown.
    int PictureCount() const { return pictureCount; }

private:
    void OnUpdate() override;
    void OnDisable() override { Stop(); }

    bool isLooping = false;  // Saved.

    // This run only.
    std::unique_ptr<Detail::PictureStream> stream;  // Null when nothing plays.
    Ref<Texture2D> picture;
    int pictureCount = 0;
    double position = 0;    // In seconds, in this round.
    double roundStart = 0;  // Since the beginning of the first one.
};

}  // namespace Engine
