#include "engine/video/detail/Ffmpeg.h"

namespace Engine::Detail {
namespace {

/// What it has to say comes as errors, which are logged here.
const bool isQuiet = (av_log_set_level(AV_LOG_QUIET), true);

}  // namespace

std::string DescribeFfmpeg(int code) {
    char text[AV_ERROR_MAX_STRING_SIZE];
    av_strerror(code, text, sizeof text);
    return text;
}

}  // namespace Engine::Detail
