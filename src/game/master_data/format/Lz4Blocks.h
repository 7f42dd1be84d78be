#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "game/master_data/Fwd.h"

namespace MasterData {

/// The packed form of a MessagePack value: an extension that holds its plain length and one LZ4 block.
class Lz4Blocks {
public:
    /// Writes a value of up to 63 bytes as it is, a longer one packed.
    static void Write(MessagePackWriter& writer, std::string_view plain);
    /// Empty when the next value is not packed; it then stays unread. Also reads values that were packed in
    /// several blocks. Throws a FormatError when a block does not hold exactly what it says.
    static std::optional<std::string> TryRead(MessagePackReader& reader);
};

}  // namespace MasterData
