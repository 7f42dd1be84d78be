#pragma once

#include <string>

namespace Engine {

/// Content beside that of the program, as long as this lives: Assets finds the files of the folder, which
/// other content hides. With it goes whatever was loaded from there. Main thread only.
class ContentFolder {
public:
    explicit ContentFolder(std::string path);
    ContentFolder(const ContentFolder&) = delete;
    ~ContentFolder();

private:
    std::string path;
};

}  // namespace Engine
