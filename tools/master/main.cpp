// Packs the master data: master CONTENT SHEET
#include <cstdio>

#include "Sheet.h"
#include "engine/base/Errors.h"
#include "engine/base/Files.h"

int main(int count, char** arguments) {
    if (count != 3) {
        std::fputs("usage: master CONTENT SHEET\n", stderr);
        return 2;
    }
    try {
        Sheet sheet = MakeSheet(arguments[1]);
        for (const std::string& mistake : sheet.mistakes) std::fprintf(stderr, "%s\n", mistake.c_str());
        if (!sheet.mistakes.empty()) return 1;
        Engine::Files::Replace(arguments[2], sheet.bytes);
        return 0;
    } catch (const Engine::Error& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
