#pragma once
// content/VinylSystemConfig.json: what vinyls are baked onto and with, and where their pictures lie.
#include "data/records/TypeID.h"
#include "engine/Math.h"
#include <memory>
#include <string>
#include <vector>

class Material;

// The renderers that share one baked picture. The first group is the body; all others are glass.
struct VinylWrapGroup
{
    std::vector<std::string> objectNames;
    int textureSize = 1024;                    // pixels, each way
};

// A picture that layers name by its id. Its alpha is its shape. With three colours, red, green and blue say where each one goes.
struct RawVinyl
{
    int id = 0;
    std::string texturePath, flippedTexturePath;       // the second for the mirrored side, where it would read backwards
    std::vector<Color> defaultColors;
};

struct VinylSystemConfig
{
    static constexpr int MaxDrawCountPerBatch = 4;     // projections in one draw
    static constexpr const char* UI3ColorsKeyword = "LIVERY_UI_LAYER_3COLORS";

    std::string workerProjectionShader, workerClearShader, workerPaddingShader;
    float workerUnloadReferencesTimeout = 10;          // seconds that a picture is kept when nobody asks for it
    int maxLayersCount = 50;
    std::vector<VinylWrapGroup> wrapGroups;
    std::string texturesLocation = "Vinyls/Textures/", previewsLocation = "Vinyls/Previews/";
    std::shared_ptr<const Material> previewMaterial;
    bool asyncLoading = true;
    std::vector<std::string> excludedParts{"Spoiler", "Mirrors"};      // they never take vinyls
    std::vector<RawVinyl> builtInVinyls;               // a layer names one by its rawId

    static const VinylSystemConfig& config();          // throws when the file is missing

    std::vector<TypeID> excludedPartTypes() const;
    bool IsAsyncLoadingActive() const;                 // also not while parts are loaded at once

    // Spare
    static inline bool forcedSyncLoading = false;
};
