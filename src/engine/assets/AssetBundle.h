#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/assets/ContentFolder.h"
#include "engine/base/Type.h"

namespace Engine {

/// Content in one file, from somewhere else: a tar archive of files that lie as they do in `content/`, like
/// "models/sleigh.glb". Assets finds them as long as the bundle is there, and what was loaded of them ends
/// with it.
class AssetBundle final : public Object {
public:
    static const Type<AssetBundle> type;
    /// Throws a FormatError for anything but plain files and folders below the content folder.
    explicit AssetBundle(std::string_view archive);

private:
    void OnEnd() override;

    std::string path;  // Where it is unpacked.
    std::optional<ContentFolder> folder;
};

}  // namespace Engine
