#pragma once

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

#include <memory>
#include <string>

// For the sources of this folder that call FFmpeg.

namespace Engine::Detail {

template <auto function>
struct FreeWith {
    void operator()(auto* object) const { function(&object); }
};
struct FreeScaler {
    void operator()(SwsContext* scaler) const { sws_freeContext(scaler); }
};
using FfmpegCodec = std::unique_ptr<AVCodecContext, FreeWith<avcodec_free_context>>;
using FfmpegFrame = std::unique_ptr<AVFrame, FreeWith<av_frame_free>>;
using FfmpegPacket = std::unique_ptr<AVPacket, FreeWith<av_packet_free>>;
using FfmpegResampler = std::unique_ptr<SwrContext, FreeWith<swr_free>>;
using FfmpegScaler = std::unique_ptr<SwsContext, FreeScaler>;

/// What an error code of FFmpeg means, for people.
std::string DescribeFfmpeg(int code);

}  // namespace Engine::Detail
