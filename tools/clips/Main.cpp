// Makes the game's sound clips from recipes: clips <recipes.json> <folder for the clips>.
#include "Tones.h"
#include "engine/Json.h"
#include "engine/Resources.h"
#include <cmath>
#include <cstdio>
#include <fstream>
#include <stdexcept>

struct Recipes
{
    std::vector<Recipe> clips;
};

DESCRIBE(Layer, FIELD(wave), FIELD(volume), FIELD(start), FIELD(length), FIELD(attack), FIELD(decay), FIELD(frequency),
         FIELD(to), FIELD(low), FIELD(high));
DESCRIBE(EngineTone, FIELD(rpm), FIELD(load), FIELD(cylinders), FIELD(cycles));
DESCRIBE(Recipe, FIELD(name), FIELD(loop), FIELD(length), FIELD(level), FIELD(engine), FIELD(layers));
DESCRIBE(Recipes, FIELD(clips));

namespace
{
void Append(std::string& bytes, uint32_t value, size_t size)
{
    for (size_t i = 0; i < size; ++i)
        bytes += char(value >> (8 * i) & 0xff);
}

std::string Wav(const Samples& samples)
{
    constexpr uint32_t bytesEach = 2;
    const uint32_t size = uint32_t(samples.size()) * bytesEach;
    std::string wav = "RIFF";
    Append(wav, 36 + size, 4);
    wav += "WAVEfmt ";
    Append(wav, 16, 4);
    Append(wav, 1, 2);                        // plain numbers
    Append(wav, 1, 2);                        // one channel: stereo clips cannot stand in the world
    Append(wav, sampleRate, 4);
    Append(wav, sampleRate * bytesEach, 4);
    Append(wav, bytesEach, 2);
    Append(wav, 8 * bytesEach, 2);
    wav += "data";
    Append(wav, size, 4);
    for (const float sample : samples)
        Append(wav, uint32_t(int32_t(std::lround(sample * 32767))), 2);
    return wav;
}

void MakeAll(const char* recipeFile, const std::filesystem::path& folder)
{
    const std::optional<std::string> text = ReadFile(recipeFile);
    Recipes recipes;
    std::string error = "cannot read it";
    if (!text || !FromJson(*text, recipes, &error))
        throw std::runtime_error(error);
    for (const Recipe& recipe : recipes.clips)
    {
        const std::filesystem::path file = folder / (recipe.name + ".wav");
        std::filesystem::create_directories(file.parent_path());
        if (!(std::ofstream(file, std::ios::binary) << Wav(MakeClip(recipe)) << std::flush))
            throw std::runtime_error("cannot write " + file.string());
    }
}
}

int main(int argc, char** argv)
{
    if (argc != 3)
    {
        std::fprintf(stderr, "clips <recipes.json> <folder for the clips>\n");
        return 2;
    }
    try
    {
        MakeAll(argv[1], argv[2]);
        return 0;
    }
    catch (const std::exception& error)
    {
        std::fprintf(stderr, "%s: %s\n", argv[1], error.what());
        return 1;
    }
}
