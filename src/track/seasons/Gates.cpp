#include "track/seasons/Gates.h"
#include "engine/Object.h"
#include "engine/Resources.h"
#include "track/road/TrackItem.h"
#include "track/seasons/Models.h"

struct GateRecipes : ModelRecipes
{
    std::map<std::string, std::map<std::string, std::string>> words;       // of a language: what it writes on each sign
};
DESCRIBE(GateRecipes, BASE(ModelRecipes), FIELD(words));

namespace
{
struct Arches
{
    GateRecipes recipes;
    Models models;
};

std::shared_ptr<const Arches> MakeArches(const std::string& language, float roadEdge)
{
    const auto english = LoadResource<GateRecipes>("Prefabs/Race/Gates");
    if (!english)
        return nullptr;
    const auto arches = std::make_shared<Arches>(*english);
    if (const auto words = english->words.find(language); words != english->words.end())
        for (SignRecipe& sign : arches->recipes.signs)
            for (SignMark& mark : sign.marks)
                if (const auto word = words->second.find(sign.name); !mark.text.empty() && word != words->second.end())
                    mark.text = word->second;
    arches->models = MakeModels(arches->recipes, roadEdge);
    return arches;
}
}

void AddGateArch(GateArch arch, const TrackItem& piece, SceneObject& gate)
{
    const TrackItemGenParams* params = piece.Get<TrackItemGenParams>();
    if (!params)
        return;
    const auto arches = LoadOnce<Arches>(fmt::format("Arches {} {}", params->language, params->roadEdge),
                                         [&](std::string_view) { return MakeArches(params->language, params->roadEdge); });
    if (!arches)
        return;
    constexpr const char* banners[] = {"start", "checkpoint", "finish"};
    for (const char* name : {"frame", banners[int(arch)]})
        ShowModel(arches->models.at(name), NewObject(name, &gate));
}
