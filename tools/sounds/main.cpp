#include <fstream>
#include <iostream>

#include "Recording.h"
#include "Samples.h"
#include "engine/audio/SoundFile.h"
#include "engine/base/Data.h"
#include "engine/base/Errors.h"

static Engine::Data Read(const char* path) {
    std::ifstream file(path, std::ios::binary);
    std::string text{std::istreambuf_iterator<char>(file), {}};
    if (!file) throw Engine::IoError(std::string(path) + ": the file cannot be read");
    return Engine::ReadYaml(text, path);
}

/// Plays a description with the instruments of the first file, and writes what is to be heard.
int main(int count, char** arguments) {
    if (count != 4) {
        std::cerr << "sounds INSTRUMENTS.yaml SOUND.yaml SOUND.ogg\n";
        return 2;
    }
    try {
        std::vector<float> samples = Sounds::Record(Read(arguments[2]), Read(arguments[1]));
        Engine::SoundFile::Write(arguments[3], samples, 2, Sounds::rate, .5f);
    } catch (const Engine::Error& error) {
        std::cerr << error.what() << "\n";
        return 1;
    }
}
