#pragma once

#include "engine/video/detail/Ffmpeg.h"

namespace Engine::Detail {

/// The pictures or the sound of a film, decoded one after the other. Its own file and its own decoder, so
/// that each track can be read on another thread. Times are in seconds since the beginning of the film.
class FilmTrack {
public:
    /// Throws a FormatError that names the file when it is no film or its length is unknown.
    FilmTrack(const std::string& path, AVMediaType kind);

    /// The film has such a track and it can be played.
    bool Exists() const { return decoder != nullptr; }
    const AVCodecContext& Decoder() const { return *decoder; }
    /// Of the whole film, whichever track is the longer one.
    double Length() const;

    /// What comes next, until the next call; null at the end. Damaged parts are left out.
    const AVFrame* TryGetNext();
    double TimeOf(const AVFrame& frame) const;
    /// Goes on from there or shortly before.
    void Seek(double time);

private:
    struct Close {
        void operator()(AVFormatContext* file) const { avformat_close_input(&file); }
    };
    void FeedDecoder();

    std::unique_ptr<AVFormatContext, Close> file;
    AVStream* stream = nullptr;
    FfmpegCodec decoder;
    FfmpegPacket packet{av_packet_alloc()};
    FfmpegFrame frame{av_frame_alloc()};
};

}  // namespace Engine::Detail
