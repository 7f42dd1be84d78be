#pragma once

#include <cstdint>

/// Numbers that the players' files depend on: none of them may ever change.
namespace Zelk::Stored {

// Container files.
inline constexpr std::uint32_t containerMask = 0x5A17C39B;
inline constexpr std::uint32_t countCopyOffset = 7919;
inline constexpr std::uint32_t deletionOffset = 104729;
inline constexpr std::int32_t fileNameCode = 0x2C6E19D5;

// The scrambling of names.
inline constexpr std::uint32_t shuffleX = 0x6D2B79F5;
inline constexpr std::uint32_t shuffleY = 0x1B56C4E9;
inline constexpr std::uint32_t shuffleZ = 0x8F3A2D47;
inline constexpr std::uint32_t shuffleW = 0xC2B2AE3D;
inline constexpr int shuffleSeedTurn = 13;
inline constexpr int shuffleCodeTurn = 7;

// Encrypted entries.
inline constexpr const char* passwordSalt = "ちいさなまち鉄道-salt";

}  // namespace Zelk::Stored
