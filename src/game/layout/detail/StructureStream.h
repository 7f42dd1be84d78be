#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "game/layout/LayoutModeSaveDataManager.h"

/// The structures of a layout as players' saves have them: in the MS-NRBF format, which can describe objects
/// of any class. Only what a list of structures is made of is read; members are known by their names.
struct StructureStream {
    using Structures = LayoutModeSaveDataManager::Structures;

    static std::vector<std::uint8_t> Write(const Structures& structures);
    /// Throws a FormatError when the stream is damaged or has anything else. A structure that lacks something
    /// is logged and left out.
    static Structures Read(std::span<const std::uint8_t> stream);
};
