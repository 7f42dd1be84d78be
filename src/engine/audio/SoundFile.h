#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>

namespace Engine {

/// Reads an ogg, wav or flac file piece by piece. Frames are one sample for each channel.
class SoundFile {
public:
    /// Throws a FormatError that names the file when it cannot be played.
    explicit SoundFile(const std::string& path);
    ~SoundFile();

    /// Throws a FormatError also when only a part of the file is damaged or missing.
    static void Check(const std::string& path);

    int Rate() const { return rate; }
    /// 1 or 2.
    int Channels() const { return channels; }
    std::int64_t Length() const { return length; }

    /// Answers how many frames there were; fewer than asked for at the end, or where the file is damaged.
    int Read(float* samples, int frames);
    void Seek(std::int64_t frame);

    /// Writes an ogg file. The same samples always give the same bytes.
    static void Write(const std::string& path, std::span<const float> samples, int channels, int rate,
                      float quality);

private:
    struct Handle;
    std::unique_ptr<Handle> handle;
    int rate = 0;
    int channels = 0;
    std::int64_t length = 0;
};

}  // namespace Engine
