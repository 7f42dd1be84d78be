/*
 * Encodes pictures and stereo sound with FFmpeg and writes them into an MP4 under a temporary
 * name. The constructor sets up the tracks and the header, AddPicture and AddSound fill the film,
 * and Finish drains the encoders, writes the trailer and renames the file. AddSound just stores
 * samples; an accepted picture then has the sound encoded up to its own time, which keeps both
 * tracks close together in the file. Positions are whole numbers: steps of the frame rate for
 * pictures, sample frames for sound.
 */
#include "engine/video/detail/FilmEncoder.h"

#include <algorithm>
#include <cmath>

#include "engine/audio/AudioOutput.h"
#include "engine/base/Errors.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"

namespace Engine::Detail {
namespace {

constexpr std::int64_t soundRate = AudioOutput::rate;

std::string Unfinished(const std::string& path) { return path + ".part"; }

}  // namespace

void FilmEncoder::Close::operator()(AVFormatContext* file) const {
    avio_closep(&file->pb);
    avformat_free_context(file);
}

FilmEncoder::FilmEncoder(const std::string& newPath, const VideoOptions& newOptions)
    : path(newPath), options(newOptions) {
    if (options.width <= 0 || options.height <= 0 || options.width % 2 || options.height % 2)
        throw ArgumentOutOfRangeError("VideoWriter: " + std::to_string(options.width) + " x " +
                                      std::to_string(options.height) + " is no size for a film.");
    AVFormatContext* made = nullptr;
    Check(avformat_alloc_output_context2(&made, nullptr, "mp4", nullptr));
    file.reset(made);
    AddPictureTrack();
    if (options.hasSound) AddSoundTrack();
    // The prefix keeps FFmpeg from reading a path with a colon as another protocol.
    Check(avio_open(&file->pb, ("file:" + Unfinished(path)).c_str(), AVIO_FLAG_WRITE));
    try {
        Check(avformat_write_header(file.get(), nullptr));
    } catch (...) {
        Files::Delete(Unfinished(path));
        throw;
    }
}

FilmEncoder::~FilmEncoder() {
    file = nullptr;
    if (!isFinished) Log::Guard("Tidying up after a film", [this] { Files::Delete(Unfinished(path)); });
}

void FilmEncoder::Check(int result) const {
    if (result < 0) throw IoError("Writing '" + path + "' failed: " + DescribeFfmpeg(result) + ".");
}

FilmEncoder::Track FilmEncoder::AddTrack(const std::string& encoderName) const {
    const AVCodec* codec = avcodec_find_encoder_by_name(encoderName.c_str());
    if (!codec)
        throw NotSupportedError("Films cannot be written: FFmpeg has no encoder '" + encoderName + "' here.");
    Track track{avformat_new_stream(file.get(), nullptr), FfmpegCodec(avcodec_alloc_context3(codec))};
    if (file->oformat->flags & AVFMT_GLOBALHEADER) track.encoder->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
    return track;
}

// Takes over the settings. avcodec_open2 leaves entries that the encoder does not know in the
// dictionary, so it is freed on success and failure alike, and an unknown entry is no error.
void FilmEncoder::Open(Track& track, AVDictionary* settings) const {
    int result = avcodec_open2(track.encoder.get(), nullptr, &settings);
    av_dict_free(&settings);
    if (result < 0)
        throw NotSupportedError(std::string("Films cannot be written: the encoder '") +
                                track.encoder->codec->name + "' says " + DescribeFfmpeg(result) + ".");
    Check(avcodec_parameters_from_context(track.stream->codecpar, track.encoder.get()));
    track.stream->time_base = track.encoder->time_base;
}

void FilmEncoder::AddPictureTrack() {
    pictures = AddTrack(options.pictureEncoder);
    AVCodecContext& encoder = *pictures.encoder;
    encoder.width = pictureFrame->width = options.width;
    encoder.height = pictureFrame->height = options.height;
    encoder.pix_fmt = AV_PIX_FMT_YUV420P;
    pictureFrame->format = AV_PIX_FMT_YUV420P;
    // One tick is one step of the frame rate, so a picture's pts is simply its step number.
    encoder.time_base = {1, options.framerate};
    encoder.framerate = {options.framerate, 1};
    encoder.color_range = AVCOL_RANGE_MPEG;
    encoder.colorspace = AVCOL_SPC_BT709;
    encoder.color_primaries = AVCOL_PRI_BT709;
    encoder.color_trc = AVCOL_TRC_BT709;
    // In the order in which they are shown, so the last one ends where the film does.
    encoder.max_b_frames = 0;
    // The game needs the other processors.
    encoder.thread_count = 2;
    AVDictionary* settings = nullptr;
    av_dict_set(&settings, "preset", "veryfast", 0);
    av_dict_set(&settings, "crf", "21", 0);
    Open(pictures, settings);
    Check(av_frame_get_buffer(pictureFrame.get(), 0));

    scaler.reset(sws_getContext(options.width, options.height, AV_PIX_FMT_RGBA, options.width, options.height,
                                AV_PIX_FMT_YUV420P, SWS_BILINEAR, nullptr, nullptr, nullptr));
    const int* colours = sws_getCoefficients(SWS_CS_ITU709);
    // Full-range RGB goes in and limited-range BT.709 comes out, as the encoder was told above. 1
    // << 16 is 1.0 in fixed point, so contrast and saturation stay unchanged.
    sws_setColorspaceDetails(scaler.get(), colours, 1, colours, 0, 0, 1 << 16, 1 << 16);
}

void FilmEncoder::AddSoundTrack() {
    sound = AddTrack(options.soundEncoder);
    AVCodecContext& encoder = *sound.encoder;
    encoder.sample_fmt = AV_SAMPLE_FMT_FLTP;
    encoder.sample_rate = soundRate;
    av_channel_layout_default(&encoder.ch_layout, 2);
    encoder.time_base = {1, soundRate};
    encoder.bit_rate = 160000;
    Open(sound, nullptr);
    soundFrame->format = encoder.sample_fmt;
    soundFrame->ch_layout = encoder.ch_layout;
    soundFrame->sample_rate = soundRate;
    soundFrame->nb_samples = encoder.frame_size;
    Check(av_frame_get_buffer(soundFrame.get(), 0));
}

// Sends one frame and then writes out whatever packets are ready, perhaps none. EAGAIN means that
// the encoder wants more input, EOF that it is drained after a null frame.
void FilmEncoder::Encode(const Track& track, const AVFrame* frame) {
    Check(avcodec_send_frame(track.encoder.get(), frame));
    for (;;) {
        int result = avcodec_receive_packet(track.encoder.get(), packet.get());
        if (result == AVERROR(EAGAIN) || result == AVERROR_EOF) return;
        Check(result);
        if (packet->duration == 0) packet->duration = 1;
        packet->stream_index = track.stream->index;
        // Writing the header may have changed the stream's time base, so packets are converted
        // from the encoder's.
        av_packet_rescale_ts(packet.get(), track.encoder->time_base, track.stream->time_base);
        Check(av_interleaved_write_frame(file.get(), packet.get()));
    }
}

void FilmEncoder::AddPicture(const Image& picture, double time) {
    if (picture.Width() != options.width || picture.Height() != options.height)
        throw ArgumentError("VideoWriter: a picture of " + std::to_string(picture.Width()) + " x " +
                            std::to_string(picture.Height()) + " is not as large as the film.");
    std::int64_t step = std::llround(time * options.framerate);
    // At 30 a second, time 0.1 is step 3 and nextPicture becomes 4; a picture at 0.11 rounds to
    // step 3 again and is left out.
    if (step < nextPicture) return;
    // The encoder may still hold the buffer of the last picture; then the frame gets a new one.
    Check(av_frame_make_writable(pictureFrame.get()));
    const Image& source =
        picture.Format() == PixelFormat::Rgba8 ? picture : picture.Converted(PixelFormat::Rgba8);
    // Films begin with their top row, pictures here with the lowest.
    int row = 4 * options.width;
    // Starts at the last row and steps backwards, which turns the picture over. For 640 x 360 a
    // row has 2560 bytes and the start is at 359 * 2560 = 919040.
    const std::uint8_t* rows[] = {source.Bytes().data() + std::ptrdiff_t(options.height - 1) * row};
    int steps[] = {-row};
    sws_scale(scaler.get(), rows, steps, 0, options.height, pictureFrame->data, pictureFrame->linesize);
    pictureFrame->pts = step;
    Encode(pictures, pictureFrame.get());
    nextPicture = step + 1;
    // The film lasts at least until here.
    if (options.hasSound) EncodeSound(step * soundRate / options.framerate, false);
}

void FilmEncoder::AddSound(std::span<const float> more) {
    if (options.hasSound) samples.insert(samples.end(), more.begin(), more.end());
}

// Encodes the stored samples from nextSound on, in pieces of frame_size. With pieces of 1024, and
// both sound and end at 4800, four go out from 0 and 704 frames wait. For the last call, samples
// must already reach exactly to end, since their number is not looked at then.
void FilmEncoder::EncodeSound(std::int64_t end, bool isLast) {
    int whole = sound.encoder->frame_size;
    std::int64_t available = isLast ? end : std::min(end, nextSound + std::ssize(samples) / 2);
    std::size_t used = 0;
    while (nextSound + (isLast ? 1 : whole) <= available) {
        int count = int(std::min<std::int64_t>(whole, available - nextSound));
        // Set to the full size first, because a buffer newly made by the next call is sized by it.
        soundFrame->nb_samples = whole;
        Check(av_frame_make_writable(soundFrame.get()));
        soundFrame->nb_samples = count;
        for (int channel = 0; channel < 2; channel++) {
            auto* to = reinterpret_cast<float*>(soundFrame->data[channel]);
            for (int i = 0; i < count; i++) to[i] = samples[used + 2 * std::size_t(i) + std::size_t(channel)];
        }
        soundFrame->pts = nextSound;
        Encode(sound, soundFrame.get());
        nextSound += count;
        used += 2 * std::size_t(count);
    }
    samples.erase(samples.begin(), samples.begin() + std::ptrdiff_t(used));
}

void FilmEncoder::Finish() {
    if (nextPicture == 0) throw InvalidOperationError("VideoWriter: there is no picture in '" + path + "'.");
    Encode(pictures, nullptr);
    if (options.hasSound) {
        // 90 steps at 30 a second and a rate of 48000 give 144000 frames. The samples are then
        // filled up with silence or cut to reach exactly there.
        std::int64_t end = nextPicture * soundRate / options.framerate;
        samples.resize(2 * std::size_t(std::max<std::int64_t>(end - nextSound, 0)));
        EncodeSound(end, true);
        Encode(sound, nullptr);
    }
    Check(av_write_trailer(file.get()));
    Check(avio_closep(&file->pb));
    // Comes after the trailer is written and the file closed, so a film under its final name is
    // complete.
    Files::Rename(Unfinished(path), path);
    isFinished = true;
}

}  // namespace Engine::Detail
