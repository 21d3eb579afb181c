#pragma once
// A developer's screens between races. The debug menu opens them; their words are English only.
#include "engine/ui/controls/Dropdown.h"
#include "engine/ui/controls/InputField.h"
#include "foundation/Texts.h"
#include "settings/BaseSettingsContext.h"
#include <filesystem>

struct CustomStageCheatSaveData;
struct PlayerCarMetaVask;
enum class StageType : int;

template<class T>
std::optional<T> ReadTypedNumber(std::string_view text)                // empty unless all of it is a finite one
{
    const std::optional<T> number = ParseNumber<T>(text);
    return number && std::isfinite(*number) ? number : std::nullopt;
}

class DevWindowContext : public BaseContext
{
public:
    ContextPreferredOrder preferredDisplayOrder() const override { return ContextPreferredOrder::ModalWindow; }
};

// Any car, any stage and any road, remembered in the profile.
class UICheatStartStagePanelContext : public DevWindowContext
{
public:
    static std::string CarMetaToOption(const PlayerCarMetaVask& car);
    static int CarIdFromOption(std::string_view option);
    static CustomStageCheatSaveData& GetSaveData();
    void SaveSelectedValues();

    // Spare: spare/DevScreens.cpp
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

class UICheatStoryHintsTesterContext : public DevWindowContext
{
    DESCRIBED;
    void OnActivate() override;
    void OnTestStoryHint();

    Ref<Dropdown> m_hintsDropdown{this, "hints"};
};

class DifficultyCompensatorCoeffEditor : public Component
{
public:
    StageType stageType{};

    void UpdateValue();
    bool ApplyChanges();                               // whether the coefficient is another now
    void ShowValue(float value);

private:
    void OnEnable() override;

    Ref<Text> m_stageTypeText{this, "name"};
    Ref<InputField> m_valueEditor{this, "input"};
};

class UICheatSetupDifficultyCompensatorContext : public DevWindowContext
{
    DESCRIBED;
    void OnReset();
    void OnApply();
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
