#pragma once

#include <span>
#include <vector>

#include "engine/graphics/Image.h"
#include "engine/video/VideoWriter.h"
#include "engine/video/detail/Ffmpeg.h"

namespace Engine::Detail {

/// Does the work of a VideoWriter, which explains the calls, at once. An unfinished film goes with it.
class FilmEncoder {
public:
    FilmEncoder(const std::string& path, const VideoOptions& options);
    FilmEncoder(const FilmEncoder&) = delete;
    ~FilmEncoder();

    void AddPicture(const Image& picture, double time);
    void AddSound(std::span<const float> samples);
    void Finish();

private:
    struct Track {
        AVStream* stream = nullptr;
        FfmpegCodec encoder;
    };
    struct Close {
        void operator()(AVFormatContext* file) const;
    };

    void AddPictureTrack();
    void AddSoundTrack();
    Track AddTrack(const std::string& encoderName) const;
    void Open(Track& track, AVDictionary* settings) const;
    /// Null says that no more is coming.
    void Encode(const Track& track, const AVFrame* frame);
    /// Up to that frame; at the end also what fills no whole piece.
    void EncodeSound(std::int64_t end, bool isLast);
    void Check(int result) const;

    std::string path;
    VideoOptions options;
    std::unique_ptr<AVFormatContext, Close> file;
    Track pictures;
    Track sound;
    FfmpegScaler scaler;
    FfmpegFrame pictureFrame{av_frame_alloc()};
    FfmpegFrame soundFrame{av_frame_alloc()};
    FfmpegPacket packet{av_packet_alloc()};
    std::int64_t nextPicture = 0;  // In steps of the frame rate.
    std::int64_t nextSound = 0;    // In frames.
    std::vector<float> samples;    // From there on.
    bool isFinished = false;
};

}  // namespace Engine::Detail
