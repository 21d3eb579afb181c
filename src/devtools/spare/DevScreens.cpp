/*
 * Lets a developer pick a car, a stage and a level file from dropdowns, and remembers the choice
 * in one saved record. Opening the panel fills each list and then selects the saved option, with
 * the lists that depend on another one filled after it. Cancelling and starting both write the
 * record back. The smaller screen for the new gameplay writes a fixed choice into the same record,
 * and the rest shows stars one by one and opens screens as samples.
 */
#include "devtools/spare/DevScreens.h"
#include "campaign/SideModesSaveData.h"
#include "campaign/StageUtils.h"
#include "core/Service.h"
#include "economy/cars/CarServiceManager.h"
#include "engine/Template.h"
#include "engine/ui/Image.h"
#include "flow/ContextOwner.h"
#include "flow/ScreenSample.h"
#include "persistence/Persistence.h"
#include <fnmatch.h>
#include <ranges>

HANDLERS(UICheatStartStagePanelContext, HANDLER(FillStages), HANDLER(FillFiles), HANDLER(OnCancel), HANDLER(OnStartRace));
HANDLERS(UINewCoreGameplaySettingsContext, HANDLER(OnStartNeoStage1));
DESCRIBE(TestEndResultsAnimations, BASE(Component));
TEMPLATE_COMPONENT(TestEndResultsAnimations);

static std::string ChosenIn(const Dropdown& dropdown)
{
    // An empty list yields an empty text, which matches no chain and reads as number 0.
    return dropdown.options.empty() ? "" : dropdown.options[size_t(dropdown.value())];
}

static void Offer(Dropdown& dropdown, std::vector<std::string> options)
{
    dropdown.SetOptions(std::move(options));
    // Back to the first option, since the old index may lie beyond the end of the new list.
    dropdown.SetValueQuietly(0);
}

static void ChooseOrFirst(Dropdown& dropdown, const std::string& option)
{
    const auto found = std::ranges::find(dropdown.options, option);
    // A saved option that is no longer offered falls back to index 0.
    dropdown.SetValueQuietly(found == dropdown.options.end() ? 0 : int(found - dropdown.options.begin()));
}

// Any race

std::string UICheatStartStagePanelContext::CarMetaToOption(const PlayerCarMetaVask& car)
{
    // Car 12 becomes "12 - *Name" if hard-coded, "12 - ~Name" if hidden and "12 - Name" otherwise;
    // the star wins when a car is both. CarIdFromOption relies on the id standing first with a
    // space after it.
    return fmt::format("{} - {}{}", car.id(), car.isHardCodedCar ? "*" : car.isVisible ? "" : "~", car.name);
}

int UICheatStartStagePanelContext::CarIdFromOption(std::string_view option)
{
    // Reads up to the first space, so "12 - *Name" gives 12; text without a number gives 0.
    return ReadTypedNumber<int>(option.substr(0, option.find(' '))).value_or(0);
}

CustomStageCheatSaveData& UICheatStartStagePanelContext::GetSaveData()
{
    return Record<CustomStageCheatSaveData>();
}

void UICheatStartStagePanelContext::OnActivate()
{
    // A copy, with the defaults of the record in place of an empty one.
    const CustomStageCheatSaveData saved = GetSaveData().IsEmpty() ? CustomStageCheatSaveData() : GetSaveData();
    std::vector<std::string> cars, chains, folders;

    CarServiceManager::Cars allCars = CarServiceManager::allCars();
    std::ranges::sort(allCars, {}, &PlayerCarMetaVask::id);
    for (const PlayerCarMetaVask* car : allCars)
        cars.push_back(CarMetaToOption(*car));
    Offer(*m_car, cars);
    // If the saved car has no record any more, the first one stays selected.
    if (const auto* car = BaseModel::GetById<PlayerCarMetaVask>(saved.carId))
        ChooseOrFirst(*m_car, CarMetaToOption(*car));

    // The set drops duplicates and sorts by number; sorted as text, 10 would come before 2.
    std::set<int> chainIds;
    for (const RaceChainMetaVask& chain : BaseModel::QueryAll<RaceChainMetaVask>())
        chainIds.insert(chain.id());
    for (const int id : chainIds)
        chains.push_back(std::to_string(id));
    Offer(*m_chain, chains);
    ChooseOrFirst(*m_chain, std::to_string(saved.chainId));
    // Reads the selected chain, so it must follow that choice and precede the choice of the stage
    // order.
    FillStages();
    ChooseOrFirst(*m_stageOrder, std::to_string(saved.stageOrder));

    m_xmlPaths.clear();
    for (const StageMetaVask& stage : BaseModel::QueryAll<StageMetaVask>())
    {
        const std::string& path = stage.levelResourcePath;
        // Only paths of the form folder/file can be split between the two dropdowns; those with no
        // slash or several are left out.
        if (std::ranges::count(path, '/') != 1)
            continue;
        const std::string folder = path.substr(0, path.find('/'));
        // Asked before the line below creates the key, so that each folder is offered once, in the
        // order of first appearance.
        if (!m_xmlPaths.contains(folder))
            folders.push_back(folder);
        // The 1 skips the slash: "Levels/A" is filed as "A" under "Levels".
        m_xmlPaths[folder].insert(path.substr(folder.size() + 1));
    }
    Offer(*m_folder, folders);
    ChooseOrFirst(*m_folder, saved.folderName.value_or(""));
    FillFiles();
    ChooseOrFirst(*m_file, saved.fileName.value_or(""));
}

void UICheatStartStagePanelContext::FillStages()
{
    std::vector<std::string> orders;
    // Compared as text, because the dropdown holds only text.
    for (const StageMetaVask& stage : BaseModel::QueryAll<StageMetaVask>())
        if (std::to_string(stage.raceChainId) == ChosenIn(*m_chain))
            orders.push_back(std::to_string(stage.order));
    Offer(*m_stageOrder, orders);
}

void UICheatStartStagePanelContext::FillFiles()
{
    // A folder without an entry gets an empty set here, and so an empty list of files.
    const std::set<std::string>& files = m_xmlPaths[ChosenIn(*m_folder)];
    std::vector<std::string> names(files.begin(), files.end());
    // Stable, so names with an equal key keep the alphabetical order they had in the set.
    std::ranges::stable_sort(names, {}, StageUtils::GetStageFileSortKey);
    Offer(*m_file, names);
}

void UICheatStartStagePanelContext::SaveSelectedValues()
{
    const auto number = [](const Dropdown& dropdown) { return ReadTypedNumber<int>(ChosenIn(dropdown)).value_or(0); };
    GetSaveData().SetCustomStageData(CarIdFromOption(ChosenIn(*m_car)), number(*m_chain), number(*m_stageOrder), ChosenIn(*m_folder),
                                     ChosenIn(*m_file));
}

void UICheatStartStagePanelContext::OnCancel()
{
    SaveSelectedValues();
    Back();
}

void UICheatStartStagePanelContext::OnStartRace()
{
    // Stored first, because the command is given the saved record and not the dropdowns.
    SaveSelectedValues();
    StartCustomRaceCommand::Execute(GetSaveData());
}

std::vector<std::string> UICheatStartStagePanelContext::GetFileNames(const std::filesystem::path& path, std::string_view searchPattern)
{
    std::vector<std::string> names;
    // Each pattern makes its own pass through the folder, so the names come grouped by pattern,
    // and a file that fits two patterns is listed twice. Subfolders are not entered.
    for (const auto part : std::views::split(searchPattern, '|'))
    {
        const std::string pattern(part.begin(), part.end());
        // For "*.xml" this is 4, the length of ".xml", so "a.xml" is listed as "a".
        const size_t ending = pattern.size() - 1;          // all but the star
        for (const auto& file : std::filesystem::directory_iterator(path))
            if (const std::string name = file.path().filename().string();
                file.is_regular_file() && fnmatch(pattern.c_str(), name.c_str(), 0) == 0)
                names.push_back(name.substr(0, name.size() - std::min(ending, name.size())));
    }
    return names;
}

void UICheatStartStagePanelContext::PreferDefaultLevelsXMLPath()
{
    const auto folder = std::ranges::find(m_folder->options, defaultXMLLevelsFolder);
    if (folder == m_folder->options.end())
        return;
    m_folder->SetValue(int(folder - m_folder->options.begin()));
    // The files belong to the folder, so their list must be built again after the choice.
    FillFiles();
}

// Smaller ones

void UINewCoreGameplaySettingsContext::UpdateNewCoreGamePlayText()
{
    std::string text = m_newCGPText->text();
    // Each replacement shortens the text by one character, so the loop ends.
    for (size_t at; (at = text.find("OFF")) != text.npos;)
        text.replace(at, 3, "ON");
    m_newCGPText->SetText(text);
    Image* ground = m_newCGPText->object().GetInParents<Image>();
    // Swaps red and green only while red is the stronger, so a second call leaves the colour as it
    // is.
    if (const Color color = ground ? ground->color() : Color(); color.r > color.g)
        ground->SetColor({color.g, color.r, color.b, color.a});
}

void UINewCoreGameplaySettingsContext::OnStartNeoStage1()
{
    CustomStageCheatSaveData& choice = UICheatStartStagePanelContext::GetSaveData();
    // Overwrites what the stage panel had saved, so that panel will offer this choice when it next
    // opens.
    choice.SetCustomStageData(37, 1039, 2, "Skyvale_Mono", "Mono 39-2");
    StartCustomRaceCommand::Execute(choice);
}

Task TestEndResultsAnimations::ShowStars()
{
    for (SceneObject* star : object().children())
        star->SetActive(false);
    // The number of children is read anew after each wait; three stars appear after about 0.5, 1
    // and 1.5 seconds.
    for (size_t i = 0; i < object().children().size(); ++i)
    {
        co_await Seconds(0.5);
        object().children()[i]->SetActive(true);
    }
}

SCREEN_SAMPLE(UICheatStartStagePanelContext, First) { sample.Screens().Push<UICheatStartStagePanelContext>(); }
SCREEN_SAMPLE(UICheatPanelContext, Widgets) { sample.Screens().Push<UICheatPanelContext>(); }
SCREEN_SAMPLE(UICheatSpecialOffersPanelContext, Empty) { sample.Screens().Push<UICheatSpecialOffersPanelContext>(); }
SCREEN_SAMPLE(UISettingsMenuDebugContext, Widgets) { sample.Screens().Push<UISettingsMenuDebugContext>(); }

SCREEN_SAMPLE(UINewCoreGameplaySettingsContext, On)
{
    sample.Screens().Push<UINewCoreGameplaySettingsContext>();
    sample.settleSeconds = 2;
}
