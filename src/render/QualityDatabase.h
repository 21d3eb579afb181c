#pragma once
// The quality levels, and which one suits a machine: content/QualityDatabase.json and the table of graphics chips.
#include "data/records/EconomyRecords.h"
#include "render/QualitySettings.h"

struct QualityInfo                                 // what was found out about the machine, and what came of it
{
    std::string gpuName;
    int detectedLevel = 0;
    std::vector<QualityMetaVask> gpuInfos;         // the rows that fit its name
    float gflops = 0;
    bool autoDetection = false;
    int currentLevel = 0;

    std::string GetGflopsAsString() const;
    std::string ToString() const;
};

class QualityDatabase
{
public:
    struct QualityLevel
    {
        int id = -1;                               // by which the players' choices are kept
        QualitySettings settings;
        float gflops = 0;                          // the least that it needs
    };
    struct PixelsFactorPair                        // a larger screen tells of a stronger machine
    {
        int pixels = 0;
        float performanceFactor = 0;               // 0 to 1
    };

    void Init();                                   // once the tables are loaded

    int GetLevelsCount() const { return int(m_qualityLevels.size()); }
    bool IsValidLevel(int level) const { return level >= 0 && level < GetLevelsCount(); }
    int GetLevelId(int level) const { return IsValidLevel(level) ? m_qualityLevels[size_t(level)].id : -1; }
    int FindLevel(int id) const;                   // -1: there is none, or no longer
    const QualitySettings& GetSettings(int level) const;           // the default ones for a level that does not exist

    std::vector<QualityMetaVask> GetGflopsByGpuName(std::string gpuName) const;
    float GetPerformanceFactorByPixels(int pixels) const;
    int GetQualityLevel(const std::vector<QualityMetaVask>& gpuInfos, int width, int height, float& gflops) const;
    QualityInfo GetQualityInfo(const std::string& gpuName, int width, int height) const;

    bool isLowestTier = false;                     // of this machine's graphics: an unknown chip is then trusted less

    // Spare
    const QualitySettings& GetDefaultSettings() const { return m_defaultSettings; }

private:
    DESCRIBED;
    QualitySettings m_defaultSettings;
    std::vector<QualityLevel> m_qualityLevels;     // the best first
    std::vector<QualityMetaVask> m_gpuInfos;
    std::vector<PixelsFactorPair> m_pixelsFactorPairs;             // the largest first
};
