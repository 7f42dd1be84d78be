#include <iostream>

#include "Recording.h"
#include "engine/assets/Assets.h"
#include "engine/audio/SoundFile.h"
#include "engine/base/Data.h"
#include "engine/base/Errors.h"

/// sounds INSTRUMENTS.yaml SOUND.yaml SOUND.ogg
/// Plays a description with the instruments of the first file, and writes what is to be heard.
int main(int count, char** arguments) {
    if (count != 4) {
        std::cerr << "sounds INSTRUMENTS.yaml SOUND.yaml SOUND.ogg\n";
        return 2;
    }
    try {
        auto read = [](const char* path) {
            return Engine::ReadYaml(Engine::AssetFile{.path = path}.ReadText(), path);
        };
        std::vector<float> samples = Sounds::Record(read(arguments[2]), read(arguments[1]));
        Engine::SoundFile::Write(arguments[3], samples, 2, Sounds::rate, .5f);
    } catch (const Engine::Error& error) {
        std::cerr << error.what() << "\n";
        return 1;
    }
}
