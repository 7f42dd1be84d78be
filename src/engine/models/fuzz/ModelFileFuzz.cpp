#include "engine/base/Errors.h"
#include "engine/models/ModelFile.h"

/// Any file is either refused or has all the corners that its triangles name. To begin with the game's
/// models: ModelFileFuzz CORPUS build/checked/content/models
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    std::string_view bytes(reinterpret_cast<const char*>(data), size);
    try {
        Engine::ModelFile model =
            Engine::ModelFile::Read(bytes, "fuzz", [](const std::string& name) { return name; });
        for (const Engine::ModelNode& node : model.nodes)
            for (const Engine::ModelMesh* mesh : {&node.near, &node.far})
                for (std::uint32_t corner : mesh->triangles)
                    if (corner >= mesh->vertices.size()) __builtin_trap();
    } catch (const Engine::Error&) {
    }
    return 0;
}
