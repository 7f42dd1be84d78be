#pragma once

#include <cstdio>
#include <string>
#include <vector>

#include "engine/base/Errors.h"
#include "engine/base/Files.h"

/// What a tool makes of tables that people write.
struct Sheet {
    /// Empty when something is wrong.
    std::string bytes;
    /// What is wrong, each with file and line.
    std::vector<std::string> mistakes;
};

/// Base of what makes a sheet.
class SheetMakerBase {
protected:
    /// Goes on after whatever is wrong, so that one run tells all.
    template <class Function>
    void Try(const Function& function) {
        try {
            function();
        } catch (const Engine::FormatError& error) {
            mistakes.push_back(error.what());
        }
    }
    std::vector<std::string> mistakes;
};

/// The program: reads the content folder, its first argument, and writes the sheet to the second.
inline int RunSheetTool(int count, char** arguments, Sheet (*make)(const std::string& contentFolder)) {
    if (count != 3) {
        std::fprintf(stderr, "usage: %s CONTENT SHEET\n", arguments[0]);
        return 2;
    }
    try {
        Sheet sheet = make(arguments[1]);
        for (const std::string& mistake : sheet.mistakes) std::fprintf(stderr, "%s\n", mistake.c_str());
        if (!sheet.mistakes.empty()) return 1;
        Engine::Files::Replace(arguments[2], sheet.bytes);
        return 0;
    } catch (const Engine::Error& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
