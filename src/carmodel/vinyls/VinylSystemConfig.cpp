/*
 * Loads the settings of the vinyl system once and answers questions derived from them. The
 * DESCRIBE lists give the fields of each record; config() loads the resource at its first call and
 * hands out the same object from then on, and the other methods work on that object.
 */
#include "carmodel/vinyls/VinylSystemConfig.h"
#include "carmodel/parts/CarModelConfig.h"
#include "engine/Template.h"
#include "engine/render/Material.h"

DESCRIBE(VinylWrapGroup, FIELD(objectNames), FIELD(textureSize));
DESCRIBE(RawVinyl, FIELD(id), FIELD(texturePath), FIELD(flippedTexturePath), FIELD(defaultColors));
DESCRIBE(VinylSystemConfig, FIELD(workerProjectionShader), FIELD(workerClearShader), FIELD(workerPaddingShader),
         FIELD(workerUnloadReferencesTimeout), FIELD(maxLayersCount), FIELD(wrapGroups), FIELD(texturesLocation),
         FIELD(previewsLocation), FIELD(previewMaterial), FIELD(asyncLoading), FIELD(excludedParts), FIELD(builtInVinyls));

const VinylSystemConfig& VinylSystemConfig::config()
{
    // A null result is kept as well, so each later call throws again without another attempt to
    // load.
    static const auto& loaded = *new std::shared_ptr(LoadResource<VinylSystemConfig>("VinylSystemConfig"));    // for the whole run
    if (!loaded)
        throw std::runtime_error("content/VinylSystemConfig.json is missing or damaged");
    return *loaded;
}

std::vector<TypeID> VinylSystemConfig::excludedPartTypes() const
{
    std::vector<TypeID> types;
    for (const std::string& name : excludedParts)
        types.push_back(TypeID(name));
    return types;
}

bool VinylSystemConfig::IsAsyncLoadingActive() const
{
    // Worked out anew at each call, so either forcedSyncLoading flag can switch background loading
    // off and on again during the run.
    return asyncLoading && !forcedSyncLoading && !CarModelConfig::forcedSyncLoading;
}
