/*
 * Finds the quality level that suits a graphics chip and a screen. The chip's name selects rows
 * from a table, the number of pixels becomes a factor from 0 to 1, and the two together give an
 * estimate in gflops; the first level whose demand it meets is taken. Init must run first, as it
 * loads the rows and the tier. Levels are passed around as indices into a list that starts with
 * the best, while ids identify them in saved choices.
 */
#include "render/QualityDatabase.h"
#include "engine/render/Graphics.h"
#include "foundation/Lists.h"
#include <fmt/format.h>

DESCRIBE_ENUM(AntiAliasing, None, MSAA2X, MSAA4X, MSAA8X);
DESCRIBE_ENUM(DepthMode, None, Depth, DepthStencil);
DESCRIBE_ENUM(ReflectionsUpdateMode, OnlyOnce, HalfUpdate, FullUpdate);
DESCRIBE(MainRenderSettings, FIELD(resolutionScale), FIELD(antiAliasing), FIELD(depthMode));
DESCRIBE(CarDynamicShadowSettings, FIELD(enabled), FIELD(textureSize));
DESCRIBE(SunLensFlareSettings, FIELD(enabled));
DESCRIBE(VignetteSettings, FIELD(enabled));
DESCRIBE(RealtimeReflectionsSettings, FIELD(textureSize), FIELD(updateMode), FIELD(farClipPlaneScale));
DESCRIBE(ShadowmapSystemSettings, FIELD(enabled), FIELD(useBlur), FIELD(depthMapSize), FIELD(depthBias), FIELD(shadowMapSize),
         FIELD(globalShadowMapSize), FIELD(bakingDistance));
DESCRIBE(CameraLayerCullDistancesSettings, FIELD(farClipPlaneScale));
DESCRIBE(ImposterSystemSettings, FIELD(enabled), FIELD(minViewDistance), FIELD(thresholdAngle), FIELD(textureWidth),
         FIELD(textureHeight));
DESCRIBE(QualitySettings, FIELD(textureSize), FIELD(vSyncCount), FIELD(lodBias), FIELD(shaderQuality), FIELD(mainRender),
         FIELD(sunLensFlare), FIELD(vignette), FIELD(realtimeReflections), FIELD(shadowmapBakery), FIELD(carDynamicShadow),
         FIELD(cameraLayerCullingSettings), FIELD(imposterSettings), FIELD(nitroBlur));
DESCRIBE(QualityDatabase::QualityLevel, FIELD(id), FIELD(settings), FIELD(gflops));
DESCRIBE(QualityDatabase::PixelsFactorPair, FIELD(pixels), FIELD(performanceFactor));
// The chip rows and isLowestTier are not described here; Init fills them in.
DESCRIBE(QualityDatabase, FIELD(m_defaultSettings), FIELD(m_qualityLevels), FIELD(m_pixelsFactorPairs));

// Each row ends in a comma and a space, the last one too; without rows the text is "Entries[0]: ".
std::string QualityInfo::GetGflopsAsString() const
{
    std::string rows;
    for (const QualityMetaVask& row : gpuInfos)
        rows += fmt::format("{} ({:g}gflops), ", row.name, row.gflops);
    return fmt::format("Entries[{}]: {}", gpuInfos.size(), rows);
}

std::string QualityInfo::ToString() const
{
    return fmt::format("[QUALITY] GPU = '{}', {} Detection, Levels = Current {}/Detected {} ({:g}gflops), {}", gpuName,
                       autoDetection ? "Auto" : "Manual", currentLevel, detectedLevel, gflops, GetGflopsAsString());
}

void QualityDatabase::Init()
{
    m_gpuInfos = BaseModel::QueryAll<QualityMetaVask>();
    isLowestTier = IsLowestGraphicsTier();
}

int QualityDatabase::FindLevel(int id) const
{
    // With duplicate ids the first level wins.
    const auto found = std::ranges::find(m_qualityLevels, id, &QualityLevel::id);
    return found == m_qualityLevels.end() ? -1 : int(found - m_qualityLevels.begin());
}

const QualitySettings& QualityDatabase::GetSettings(int level) const
{
    return IsValidLevel(level) ? m_qualityLevels[size_t(level)].settings : m_defaultSettings;
}

std::vector<QualityMetaVask> QualityDatabase::GetGflopsByGpuName(std::string gpuName) const
{
    // Works on its own copy of the name. Rows are not changed likewise, so a row with a hyphen in
    // its name can never fit.
    std::ranges::replace(gpuName, '-', ' ');
    const auto isInName = [&](const std::string& word) { return gpuName.find(word) != gpuName.npos; };
    std::vector<QualityMetaVask> rows;
    // Each word of the row must occur somewhere in the chip's name, in any order and also inside a
    // longer word: "Chip 62" fits "Chip X 620". Upper and lower case differ. Rows keep the table's
    // order, on which the choice in GetQualityLevel depends.
    for (const QualityMetaVask& row : m_gpuInfos)
        if (std::ranges::all_of(Split(row.name, " "), isInName))
            rows.push_back(row);
    return rows;
}

float QualityDatabase::GetPerformanceFactorByPixels(int pixels) const
{
    // The first pair that is small enough wins, hence the largest must come first. With pairs at
    // 2000000 and 900000, a screen of 1280 x 720 = 921600 pixels takes the second. Screens below
    // all pairs take the last.
    for (const PixelsFactorPair& pair : m_pixelsFactorPairs)
        if (pair.pixels <= pixels)
            return pair.performanceFactor;
    return m_pixelsFactorPairs.empty() ? 0 : m_pixelsFactorPairs.back().performanceFactor;
}

int QualityDatabase::GetQualityLevel(const std::vector<QualityMetaVask>& gpuInfos, int width, int height, float& gflops) const
{
    gflops = 0;
    if (m_qualityLevels.empty())
        return 0;
    // The clamp also keeps the row index below within the list, whatever the data says.
    const float factor = Clamp01(GetPerformanceFactorByPixels(width * height));
    // For a factor of 0.25 the lowest tier gets 0.0625, others 0.5. This counts only for a chip
    // without rows.
    const float trust = isLowestTier ? Square(factor) : std::sqrt(factor);
    // An unknown chip is placed between the demands of the last and the first level. Among known
    // rows, a larger factor takes a later one: with three rows, 0.7 * 2 = 1.4 rounds to index 1.
    if (gpuInfos.empty())
        gflops = Lerp(m_qualityLevels.back().gflops, m_qualityLevels.front().gflops, trust);
    else
        gflops = gpuInfos[size_t(std::nearbyint(factor * float(gpuInfos.size() - 1)))].gflops;
    int level = 0;
    // With demands of 500, 200 and 50, an estimate of 120 ends at level 2. So does 20, because the
    // last level is taken even when its demand is not met.
    while (level < GetLevelsCount() - 1 && gflops < m_qualityLevels[size_t(level)].gflops)
        ++level;
    return level;
}

QualityInfo QualityDatabase::GetQualityInfo(const std::string& gpuName, int width, int height) const
{
    // autoDetection and currentLevel keep their defaults; QualityManager::Awake fills them in.
    QualityInfo info{.gpuName = gpuName, .gpuInfos = GetGflopsByGpuName(gpuName)};
    info.detectedLevel = GetQualityLevel(info.gpuInfos, width, height, info.gflops);
    return info;
}
