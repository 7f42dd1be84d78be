#pragma once

#include "engine/graphics/Image.h"

namespace Engine::Detail {

/// Decoding throws a FormatError with the reason alone. No size that a file claims is believed before its
/// data could fill it.
Image DecodePng(std::span<const std::byte> file);
Image DecodeJpg(std::span<const std::byte> file);
std::vector<std::byte> EncodePng(const Image& image);
/// Wants three channels.
std::vector<std::byte> EncodeJpg(const Image& image, int quality);

/// Refuses a size that is too large, or that a file of so few bytes cannot hold.
void CheckClaim(std::uint64_t width, std::uint64_t height, std::size_t fileSize, int pixelsPerByte);

}  // namespace Engine::Detail
