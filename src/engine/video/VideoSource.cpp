/*
 * Plays a film by giving its sound to the AudioSource of the same object and taking that source's
 * playback time as the clock for the pictures. Play opens the picture stream and sets the clip;
 * OnUpdate then reads the clock, asks the stream for the picture that is due and uploads it. The
 * stream pointer tells whether a film is loaded.
 */
#include "engine/video/VideoSource.h"

#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioOutput.h"
#include "engine/audio/AudioSource.h"
#include "engine/scene/SceneObject.h"
#include "engine/video/detail/FilmSound.h"
#include "engine/video/detail/PictureStream.h"

namespace Engine {

const Type<VideoSource> VideoSource::type{
    "VideoSource", Component::type, {{"isLooping", &VideoSource::isLooping}}, {.needs = &AudioSource::type}};

VideoSource::VideoSource() = default;
VideoSource::~VideoSource() = default;

static AudioSource& SpeakerOf(const VideoSource& source) {
    return source.GetSceneObject()->GetComponent<AudioSource>();
}

void VideoSource::Play(const std::string& path) {
    Stop();
    // Opened before the speaker gets a new clip: if this throws, Stop has already cleared the old
    // film and nothing plays.
    auto opened = std::make_unique<Detail::PictureStream>(path);
    opened->SetLooping(isLooping);
    AudioSource& speaker = SpeakerOf(*this);
    speaker.SetClip(
        AudioClip::FromReader(path, [path] { return std::make_unique<Detail::FilmSound>(path); }));
    speaker.SetLooping(isLooping);
    speaker.Play();
    stream = std::move(opened);
    position = roundStart = 0;
}

void VideoSource::Pause() { SpeakerOf(*this).Pause(); }
void VideoSource::Resume() { SpeakerOf(*this).Resume(); }

void VideoSource::Stop() {
    // Without a film the speaker is left alone, so a clip it got elsewhere stays.
    if (!stream) return;
    stream = nullptr;
    SpeakerOf(*this).SetClip(nullptr);
}

void VideoSource::SetLooping(bool loops) {
    isLooping = loops;
    if (!stream) return;
    stream->SetLooping(loops);
    SpeakerOf(*this).SetLooping(loops);
}

bool VideoSource::IsPlaying() const { return stream && SpeakerOf(*this).IsPlaying(); }

void VideoSource::OnUpdate() {
    if (!IsPlaying()) return;
    double now = SpeakerOf(*this).PlaybackTime();
    // A clock that runs backwards means a new round. With a film of 10 s, going from 9.9 to 0.1
    // makes roundStart 10, and the stream is asked for 10.1.
    if (now < position) roundStart += stream->Length();
    position = now;
    // Without a sound device frames may be quicker than time, and then they wait for the film.
    Image next = stream->Take(roundStart + position, !AudioOutput::HasDevice());
    if (next.IsEmpty()) return;
    if (!picture || picture->Width() != next.Width() || picture->Height() != next.Height())
        picture = New<Texture2D>(next.Width(), next.Height());
    picture->Put(next);
    picture->Apply();
    pictureCount++;
}

}  // namespace Engine
