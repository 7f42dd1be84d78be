/*
 * Opens a film with FFmpeg and decodes one track of it. The constructor picks the track and opens
 * a decoder; when there is no fitting track, decoder stays null, so callers must ask Exists before
 * TryGetNext or Seek. TryGetNext takes frames from the decoder and has FeedDecoder read packets
 * when none is ready.
 */
#include "engine/video/detail/FilmTrack.h"

#include "engine/base/Errors.h"
#include "engine/graphics/Image.h"

namespace Engine::Detail {

FilmTrack::FilmTrack(const std::string& path, AVMediaType kind) {
    auto check = [&](int result) {
        if (result < 0) throw FormatError(path + " cannot be played: " + DescribeFfmpeg(result) + ".");
    };
    // A film from elsewhere must not be a list of other files or addresses.
    AVDictionary* options = nullptr;
    av_dict_set(&options, "protocol_whitelist", "file", 0);
    av_dict_set(&options, "format_whitelist", "mp4,webm,ogg,avi", 0);
    AVFormatContext* opened = nullptr;
    int result = avformat_open_input(&opened, ("file:" + path).c_str(), nullptr, &options);
    av_dict_free(&options);
    check(result);
    file.reset(opened);
    check(avformat_find_stream_info(opened, nullptr));
    if (opened->duration <= 0) throw FormatError(path + " cannot be played: it does not say how long it is.");

    const AVCodec* codec = nullptr;
    int index = av_find_best_stream(opened, kind, -1, -1, &codec, 0);
    if (index < 0) return;
    for (unsigned i = 0; i < opened->nb_streams; i++)
        if (int(i) != index) opened->streams[i]->discard = AVDISCARD_ALL;
    stream = opened->streams[index];
    decoder.reset(avcodec_alloc_context3(codec));
    check(avcodec_parameters_to_context(decoder.get(), stream->codecpar));
    decoder->max_pixels = Image::maxPixels;
    decoder->pkt_timebase = stream->time_base;
    check(avcodec_open2(decoder.get(), codec, nullptr));
}

double FilmTrack::Length() const { return double(file->duration) / AV_TIME_BASE; }

const AVFrame* FilmTrack::TryGetNext() {
    for (;;) {
        int result = avcodec_receive_frame(decoder.get(), frame.get());
        if (result == 0) return frame.get();
        if (result == AVERROR_EOF) return nullptr;
        FeedDecoder();
    }
}

void FilmTrack::FeedDecoder() {
    while (av_read_frame(file.get(), packet.get()) >= 0) {
        bool isWanted = packet->stream_index == stream->index;
        // -1 stands for a packet of another track, so the loop goes on as it does for one that the
        // decoder refuses.
        int result = isWanted ? avcodec_send_packet(decoder.get(), packet.get()) : -1;
        av_packet_unref(packet.get());
        if (result >= 0) return;
    }
    // At the end of the file, null has the decoder give out the frames it still holds, after which
    // TryGetNext gets EOF.
    avcodec_send_packet(decoder.get(), nullptr);
}

double FilmTrack::TimeOf(const AVFrame& at) const {
    // A film need not start at 0: a timestamp of 180000 in units of 1/90000 s is 2 s, and a
    // start_time of 500000 microseconds makes that 1.5.
    double start = file->start_time == AV_NOPTS_VALUE ? 0 : double(file->start_time) / AV_TIME_BASE;
    return double(at.best_effort_timestamp) * av_q2d(stream->time_base) - start;
}

void FilmTrack::Seek(double time) {
    std::int64_t start = file->start_time == AV_NOPTS_VALUE ? 0 : file->start_time;
    // The target is also the upper limit, so reading goes on at or before it and not after. Stream
    // -1 means that times are in AV_TIME_BASE units.
    avformat_seek_file(file.get(), -1, INT64_MIN, start + std::int64_t(time * AV_TIME_BASE),
                       start + std::int64_t(time * AV_TIME_BASE), 0);
    // Drops frames from before the jump and lets a decoder that had reached its end go on.
    avcodec_flush_buffers(decoder.get());
}

}  // namespace Engine::Detail
