#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>

#include "engine/audio/SoundReader.h"

namespace Engine {

/// Reads an ogg, wav or flac file.
class SoundFile final : public SoundReader {
public:
    /// Throws a FormatError that names the file when it cannot be played.
    explicit SoundFile(const std::string& path);
    ~SoundFile() override;

    /// Throws a FormatError also when only a part of the file is damaged or missing.
    static void Check(const std::string& path);

    int Rate() const override { return rate; }
    int Channels() const override { return channels; }
    std::int64_t Length() const override { return length; }
    int Read(float* samples, int frames) override;
    void Seek(std::int64_t frame) override;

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
