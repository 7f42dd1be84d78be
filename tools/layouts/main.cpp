// Makes the first layouts of all bases: layouts CONTENT FOLDER
#include <filesystem>

#include "FirstLayout.h"

using Engine::Files;

int main(int count, char** arguments) {
    if (count != 3) {
        std::fputs("usage: layouts CONTENT FOLDER\n", stderr);
        return 2;
    }
    std::string content = arguments[1], target = arguments[2];
    bool isFine = true;
    try {
        // Clears away what an earlier run left, so that a base whose plan is gone does not keep
        // its old layout.
        Files::Delete(target);
        Files::CreateFolder(target);
        for (const std::string& file : Files::ListAll(content + "/layouts")) {
            std::string base = std::filesystem::path(file).stem();
            Sheet layout = MakeFirstLayout(content, base);
            for (const std::string& mistake : layout.mistakes) std::fprintf(stderr, "%s\n", mistake.c_str());
            // Mistakes do not end the loop, so that one run tells those of several bases. A thrown
            // error does end it, and either way the program returns 1.
            isFine &= layout.mistakes.empty();
            Files::Write(target + "/structuredata_" + base + ".json", layout.bytes);
        }
    } catch (const Engine::Error& error) {
        std::fprintf(stderr, "%s\n", error.what());
        isFine = false;
    }
    return isFine ? 0 : 1;
}
