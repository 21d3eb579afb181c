#include "track/seasons/Gates.h"
#include "engine/Object.h"
#include "engine/Resources.h"
#include "track/seasons/Models.h"

namespace
{
struct Arches
{
    std::shared_ptr<const ModelRecipes> recipes;
    Models models;
};

std::shared_ptr<const Arches> MakeArches(std::string_view path)
{
    const auto recipes = LoadResource<ModelRecipes>(path);
    return recipes ? std::make_shared<Arches>(recipes, MakeModels(*recipes)) : nullptr;
}
}

void AddGateArch(GateArch arch, SceneObject& gate)
{
    const auto arches = LoadOnce<Arches>("Prefabs/Race/Gates", MakeArches);
    if (!arches)
        return;
    constexpr const char* banners[] = {"start", "checkpoint", "finish"};
    for (const char* name : {"frame", banners[int(arch)]})
        ShowModel(arches->models.at(name), NewObject(name, &gate));
}
