// Makes the game's sound clips from recipes: clips <recipes.json> <folder for the clips>.
#include "Engines.h"
#include "Tones.h"
#include "engine/PlainJson.h"
#include "engine/Resources.h"
#include "engine/sound/Sound.h"
#include <cstdio>
#include <fstream>
#include <stdexcept>

// The top level of the recipe file. Single clips and engines are separate lists because an engine
// becomes many files.
struct Recipes
{
    std::vector<Recipe> clips;
    std::vector<EngineRecipe> engines;
};

// FromPlainJson and FindMisspelt work from these descriptions, so a field added to one of the
// structs needs an entry here too.
DESCRIBE(Layer, FIELD(wave), FIELD(volume), FIELD(start), FIELD(length), FIELD(attack), FIELD(decay), FIELD(release),
         FIELD(frequency), FIELD(to), FIELD(glide), FIELD(notes), FIELD(step), FIELD(low), FIELD(high), FIELD(q), FIELD(rate),
         FIELD(sweep), FIELD(waver), FIELD(throb), FIELD(flutter));
DESCRIBE(Recipe, FIELD(name), FIELD(loop), FIELD(length), FIELD(level), FIELD(crunch), FIELD(room), FIELD(layers));
DESCRIBE(Resonance, FIELD(frequency), FIELD(q), FIELD(gain));
DESCRIBE(EngineRecipe, FIELD(name), FIELD(speeds), FIELD(firingOrder), FIELD(banks), FIELD(headers), FIELD(leftPipe),
         FIELD(rightPipe), FIELD(rightVolume), FIELD(unevenness), FIELD(pulse), FIELD(exhaust), FIELD(silencer), FIELD(airbox),
         FIELD(intake), FIELD(rasp), FIELD(clatter), FIELD(growl), FIELD(burble), FIELD(level));
DESCRIBE(Recipes, FIELD(clips), FIELD(engines));

namespace
{
// One channel: a stereo clip could not stand in the world.
void Save(const Samples& samples, const std::filesystem::path& folder, const std::string& name)
{
    // A name may hold slashes, as in Engine/V8/Load1000, so the folders in between are made as
    // well.
    const std::filesystem::path file = folder / (name + ".wav");
    std::filesystem::create_directories(file.parent_path());
    // The flush belongs to the condition: without it a full disk might only show when the stream
    // closes, where the error would be lost.
    if (!(std::ofstream(file, std::ios::binary) << EncodeWav(samples, 1, sampleRate) << std::flush))
        throw std::runtime_error("cannot write " + file.string());
}

// The whole recipe file is read and checked before the first clip is written. A later failure
// stops the run and leaves the clips made so far in the folder.
void MakeAll(const char* recipeFile, const std::filesystem::path& folder)
{
    const std::optional<std::string> text = ReadFile(recipeFile);
    Recipes recipes;
    // Stands for a file that could not be read, as FromPlainJson is then not called and cannot set
    // a message.
    std::string error = "cannot read it";
    if (!text || !FromPlainJson(*text, recipes, &error))
        throw std::runtime_error(error);
    for (const std::string& misspelt : FindMisspelt(*text, *TypeOf<Recipes>()))
        throw std::runtime_error("there is no such field or value: " + misspelt);
    for (const Recipe& recipe : recipes.clips)
        Save(MakeClip(recipe), folder, recipe.name);
    // Two loops for each speed, so speeds of 1000 and 2000 give four files.
    for (const EngineRecipe& engine : recipes.engines)
        for (const int rpm : engine.speeds)
        {
            Save(MakeEngineLoop(engine, rpm, true), folder, engine.name + "/Load" + std::to_string(rpm));
            Save(MakeEngineLoop(engine, rpm, false), folder, engine.name + "/Coast" + std::to_string(rpm));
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
        // The recipe file's name is put in front because messages such as "cannot read it" do not
        // say which file. The exit code is 1 here and 2 for wrong arguments.
        std::fprintf(stderr, "%s: %s\n", argv[1], error.what());
        return 1;
    }
}
