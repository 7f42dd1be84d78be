/*
 * Reads sound files through libsndfile and writes ogg files with it. The constructor opens a file
 * and refuses what cannot be played, while Check goes through the whole of it: ogg by its pages,
 * other formats by decoding them and counting the frames. Read and Seek share the library's place
 * in the file. Write encodes into a file beside the target and replaces the target only at the
 * end.
 */
#include "engine/audio/SoundFile.h"

#include <sndfile.h>

#include <algorithm>

#include "engine/audio/detail/OggPages.h"
#include "engine/base/Errors.h"
#include "engine/base/Files.h"

namespace Engine {
namespace {

// Bytes 4 to 7 hold, lowest first, how many bytes follow the first 8: a size of 1000 needs a file
// of 1008. The caller makes sure that 8 bytes are there.
bool IsCutOff(const std::string& wave) {
    std::uint32_t size = 0;
    for (int i = 0; i < 4; i++) size |= std::uint32_t(std::uint8_t(wave[4 + i])) << 8 * i;
    return size + 8ull > wave.size();
}

}  // namespace

struct SoundFile::Handle {
    SNDFILE* file;
    ~Handle() { sf_close(file); }
};

SoundFile::SoundFile(const std::string& path) {
    SF_INFO info{};
    SNDFILE* file = sf_open(path.c_str(), SFM_READ, &info);
    if (!file) throw FormatError(path + ": " + sf_strerror(nullptr));
    // Taken over before the checks below, so that the file is closed when one of them throws.
    handle.reset(new Handle{file});
    if (info.channels > 2)
        throw FormatError(path + ": it has " + std::to_string(info.channels) + " channels");
    if (info.samplerate < 4000 || info.samplerate > 192000)
        throw FormatError(path + ": it has " + std::to_string(info.samplerate) + " samples a second");
    if (info.frames <= 0) throw FormatError(path + ": there is no sound in it");
    rate = info.samplerate;
    channels = info.channels;
    length = info.frames;
}

SoundFile::~SoundFile() = default;

void SoundFile::Check(const std::string& path) {
    // The library would play what is left of a damaged file, with gaps and noise.
    std::string bytes = Files::Read(path);
    if (bytes.starts_with("OggS")) {
        if (const char* damage = FindOggDamage(bytes)) throw FormatError(path + ": " + damage);
        return;
    }
    if (bytes.starts_with("RIFF") && bytes.size() >= 8 && IsCutOff(bytes))
        throw FormatError(path + ": it is cut off");
    SoundFile file(path);
    constexpr int frames = 4096;
    // Room for two channels is enough, as the constructor refuses more.
    float part[2 * frames];
    std::int64_t sound = 0;
    while (int count = file.Read(part, frames)) {
        // It leaves silence in place of some damage.
        if (sf_error(file.handle->file) == SF_ERR_NO_ERROR) sound += count;
    }
    if (sound != file.length) throw FormatError(path + ": a part of it is damaged");
}

int SoundFile::Read(float* samples, int frames) {
    // A negative answer becomes 0, which ends the loops of callers.
    return int(std::max<sf_count_t>(sf_readf_float(handle->file, samples, frames), 0));
}

void SoundFile::Seek(std::int64_t frame) {
    // Within the last page of an ogg file, the library lands some frames beside the wanted one: go there on
    // foot.
    constexpr std::int64_t longestPage = 255 * 1024;
    // For frame 900000 of 1000000 this seeks to 738880, then decodes and drops 161120 frames.
    // Shorter sounds than the longest page are decoded from their beginning.
    std::int64_t safe = std::min(frame, std::max<std::int64_t>(length - longestPage, 0));
    sf_seek(handle->file, safe, SEEK_SET);
    std::vector<float> passed(std::size_t((frame - safe) * channels));
    if (!passed.empty()) Read(passed.data(), int(frame - safe));
}

void SoundFile::Write(const std::string& path, std::span<const float> samples, int channels, int rate,
                      float quality) {
    SF_INFO info{};
    info.channels = channels;
    info.samplerate = rate;
    info.format = SF_FORMAT_OGG | SF_FORMAT_VORBIS;
    std::string unfinished = path + ".part";
    SNDFILE* file = sf_open(unfinished.c_str(), SFM_WRITE, &info);
    if (!file) throw IoError(path + ": " + sf_strerror(nullptr));
    {
        // Closes the file at the end of the block, also when something throws. The encoder
        // finishes its last pages only then, so the bytes must not be read back earlier.
        Handle closing{file};
        // The library reads a double through the pointer, so the float has to be converted first.
        double wanted = quality;
        sf_command(file, SFC_SET_VBR_ENCODING_QUALITY, &wanted, sizeof wanted);
        // The encoder keeps on its stack what it is given at once.
        constexpr std::size_t piece = 2048;
        while (!samples.empty()) {
            // The library takes whole frames only; 2048 is even, so no piece splits a stereo
            // frame.
            std::span<const float> part = samples.first(std::min(piece, samples.size()));
            if (sf_write_float(file, part.data(), sf_count_t(part.size())) != sf_count_t(part.size()))
                throw IoError(path + ": " + sf_strerror(file));
            samples = samples.subspan(part.size());
        }
    }
    std::string bytes = Files::Read(unfinished);
    SetOggNumber(bytes, 1);
    // Until here the file at the path is untouched, so a failed encoding leaves the old one whole.
    Files::Replace(path, bytes);
    Files::Delete(unfinished);
}

}  // namespace Engine
