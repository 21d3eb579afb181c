#pragma once
// Screens without effect: a choice that starts no race, and widgets that nothing reads. No button leads to them.
#include "devtools/DevScreens.h"
#include "settings/BaseSettingsContext.h"
#include <filesystem>

struct CustomStageCheatSaveData;
struct PlayerCarMetaVask;
struct RaceSummary;

struct StartCustomRaceCommand
{
    static void Execute(const CustomStageCheatSaveData&) {}
    static void Execute(int chainId, int stageOrder, int carId, const std::string& levelResourcePath) {}
};

// Where a developer could dress up a result, to see its screen with many lines.
struct RichRaceSummaryCheat
{
    static inline bool isOn = false;

    static void SetOn() { isOn = true; }
    static void SetupSummary(RaceSummary&) {}
    static void SetupSummaryAndResetCheat(RaceSummary&) { isOn = false; }
};

// Any car, any stage and any road, remembered in the profile. `./play --stage` is how any race is started.
class UICheatStartStagePanelContext : public DevWindowContext
{
public:
    static std::string CarMetaToOption(const PlayerCarMetaVask& car);
    static int CarIdFromOption(std::string_view option);
    static CustomStageCheatSaveData& GetSaveData();
    void SaveSelectedValues();

    std::string defaultXMLLevelsFolder = "Levels";
    static std::vector<std::string> GetFileNames(const std::filesystem::path& path, std::string_view searchPattern);   // "*.xml|*.json"
    void PreferDefaultLevelsXMLPath();

private:
    DESCRIBED;
    void OnActivate() override;
    void FillStages();
    void FillFiles();
    void OnCancel();
    void OnStartRace();

    Ref<Dropdown> m_car{this, "car"}, m_chain{this, "chain"}, m_stageOrder{this, "stageOrder"}, m_folder{this, "folder"}, m_file{this, "file"};
    std::map<std::string, std::set<std::string>> m_xmlPaths;           // the files of each folder
};

class UINewCoreGameplaySettingsContext : public DevWindowContext
{
public:
    void UpdateNewCoreGamePlayText();

private:
    DESCRIBED;
    void OnActivate() override { UpdateNewCoreGamePlayText(); }
    void OnStartNeoStage1();

    Ref<Text> m_newCGPText{this, "newCGPText"};
};

// Its children, three stars, come one after the other.
class TestEndResultsAnimations : public Component
{
    void Start() override { ShowStars(); }
    Task ShowStars();
};

// These three only have their widgets.
class UICheatPanelContext : public DevWindowContext {};
class UICheatSpecialOffersPanelContext : public DevWindowContext {};
class UISettingsMenuDebugContext : public BaseSettingsContext {};
