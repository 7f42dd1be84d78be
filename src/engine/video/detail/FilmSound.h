#pragma once

#include <vector>

#include "engine/audio/SoundReader.h"
#include "engine/video/detail/FilmTrack.h"

namespace Engine::Detail {

/// The sound of a film, exactly as long as the film. Where there is none, it is silence: so there is always
/// something that the pictures can follow.
class FilmSound final : public SoundReader {
public:
    explicit FilmSound(const std::string& path);

    int Rate() const override;
    int Channels() const override { return 2; }
    std::int64_t Length() const override { return length; }
    int Read(float* to, int frames) override;
    void Seek(std::int64_t frame) override;

private:
    /// False at the end.
    bool DecodeMore();

    FilmTrack track;
    /// Of what a decoder gives.
    struct Form {
        int format = 0;
        int rate = 0;
        int channels = 0;
        bool operator==(const Form&) const = default;
    };
    FfmpegResampler resampler;
    Form resampled;
    std::int64_t length;
    std::int64_t next = 0;
    // What is decoded, from that frame on.
    std::vector<float> samples;
    std::int64_t start = 0;
    bool isInOrder = false;  // The next piece follows the last one.
};

}  // namespace Engine::Detail
