// Makes one sheet of all tables of texts: texts CONTENT SHEET
#include <cstdio>

#include "TextTables.h"
#include "engine/base/Errors.h"
#include "engine/base/Files.h"

int main(int count, char** arguments) {
    if (count != 3) {
        std::fputs("usage: texts CONTENT SHEET\n", stderr);
        return 2;
    }
    try {
        TextSheet sheet = MakeTextSheet(arguments[1]);
        for (const std::string& mistake : sheet.mistakes) std::fprintf(stderr, "%s\n", mistake.c_str());
        if (!sheet.mistakes.empty()) return 1;
        Engine::Files::Replace(arguments[2], sheet.json);
        return 0;
    } catch (const Engine::Error& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
