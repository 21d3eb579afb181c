// A designer's tool: changes the config of a car line by line, and shows the result on the car in the garage.
#include "campaign/screens/WorldMapRootState.h"
#include "carmodel/CarPreviewsMaker.h"
#include "carmodel/CustomizableCar.h"
#include "carmodel/CustomizeCar.h"
#include "carmodel/looks/CarCustomization.h"
#include "driving/PlayerCar.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "engine/PlainJson.h"
#include "engine/render/Camera.h"
#include "foundation/RecordJson.h"
#include "garage/Garage.h"
#include "garage/workshop/CameraRotation.h"
#include "playtester/Driver.h"
#include <fstream>
#include <iostream>
#include <sstream>

namespace
{
// Only text: the commands themselves are the chain in KitEditor::Do, and both must change
// together.
constexpr const char* usage = R"(kit_editor FILE     does one thing a line; FILE may be -

car ID                          begins anew with that car; the first is the starter
list                            its kits and parts
kit ID {"cost": 900}            changes or adds a kit, and puts it on
part ID {"prefab": "race"}      the same for a part
add KIT PART, remove KIT PART   what a kit offers
enabled 0|1                     whether the garage offers to change the car
rim ID, paint ID                puts it on
look DEGREES ELEVATION FILE     saves a picture
save FILE                       writes the config
previews FOLDER                 photographs every car
)";

// A failed read throws, and main reports it with the line. A bool is read as 0 or 1, not as a
// word, and a string ends at the first blank, so file names here cannot contain one.
template<class T>
T Next(std::istream& words)
{
    T value{};
    if (!(words >> value))
        throw std::runtime_error("a word or a number is missing");
    return value;
}

template<class T>
const T& Existing(const T* thing)
{
    if (!thing)
        throw std::runtime_error("there is none with that id");
    return *thing;
}

// The next word is its id, and the rest of the line has the fields that change.
template<class Item>
const Item& ChangeItem(std::vector<Item>& items, std::istream& words)
{
    const int id = Next<int>(words);
    const auto found = std::ranges::find(items, id, &Item::id);
    // The change is made on a copy, so bad JSON throws before the list is touched. An unknown id
    // starts from a default item.
    Item item = found == items.end() ? Item() : *found;
    item.id = id;
    std::string fields, error;
    // With nothing after the id, getline fails and no JSON is read: "kit 7" alone puts on kit 7 as
    // it is.
    if (std::getline(words >> std::ws, fields) && !FromPlainJson(fields, item, &error))
        throw std::runtime_error(error);
    // The reference points into the vector and holds only until a later append moves the items.
    return found == items.end() ? items.emplace_back(item) : *found = item;
}

// Commands change m_config, a copy, and show the effect on the visible car; nothing reaches a file
// before "save".
class KitEditor                                // of the car on the garage's floor, and of its config
{
public:
    KitEditor() { ShowCar(CarSelectionSaveData::STARTER_CAR_ID); }

    // Each branch takes the words it needs from the stream and ignores the rest. Failures leave as
    // exceptions.
    void Do(const std::string& command, std::istream& words)
    {
        if (command == "car")
            ShowCar(Next<int>(words));
        else if (command == "list")
            List();
        else if (command == "kit")
            Wear(ChangeItem(m_config.bodyKits, words));
        else if (command == "part")
            Car().PreviewBodyPart(&ChangeItem(m_config.bodyParts, words));
        else if (command == "add" || command == "remove")
            SetOffered(words, command == "add");
        else if (command == "enabled")
            m_config.enabled = Next<bool>(words);
        else if (command == "rim")
            Car().PreviewWheel(Existing(CarCustomization::rimConfig()->GetWheelPartItem(Next<int>(words))));
        else if (command == "paint")
            Car().Get<CustomizeCar>()->SetCarColor(&Existing(BaseModel::GetById<CarColorMetaVask>(Next<int>(words))));
        else if (command == "look")
            Look(words);
        else if (command == "save")
            Save(Next<std::string>(words));
        else if (command == "previews")
            MakePreviews(Next<std::string>(words));
        else
            throw std::runtime_error("there is no such command");
    }

private:
    // Looked up anew at each call, because "car" replaces the visible car.
    static CustomizableCar& Car() { return *CarSelection::Get().visibleCar->Get<CustomizableCar>(); }

    void ShowCar(int carId)
    {
        // Copied within this statement, so the edits do not touch the config that the game itself
        // holds.
        m_config = Existing(CarCustomization::GetConfig(carId).get());
        WorldMapRootState::OpenGarageCarViewSubState(carId);
        // The garage needs some frames to change cars. Car() must not be used for the new one
        // before its id is the visible one.
        if (!m_game.RunUntil([carId] { return CarSelection::Get().visibleCarId() == carId; }, 10))
            throw std::runtime_error("the garage does not show that car");
        CarCustomization::ApplyCurrentVisual(Car());
    }

    // Prints lines in the form that the commands "kit" and "part" read.
    void List() const
    {
        for (const CarBodyKitItem& kit : m_config.bodyKits)
            fmt::print("kit {} {}\n", kit.id, ToPlainJson(kit));
        for (const BodyPartItem& part : m_config.bodyParts)
            fmt::print("part {} {}\n", part.id, ToPlainJson(part));
    }

    // With the parts as they are edited: the car only knows those of the game's config.
    void Wear(const CarBodyKitItem& kit) const
    {
        for (const BodyPartItem* part : m_config.GetBodyParts(kit.defaultBodyParts))
            Car().PreviewBodyPart(part);
        Car().SetWheelBaseFromBodyKit(&kit);
    }

    void SetOffered(std::istream& words, bool isOffered)
    {
        // Both ids are checked before anything changes, so an unknown one leaves the kit as it
        // was.
        const int kitId = Existing(m_config.GetBodyKitItem(Next<int>(words))).id;
        const int partId = Existing(m_config.GetBodyPart(Next<int>(words))).id;
        std::vector<BodyKitPartItem>& offered = std::ranges::find(m_config.bodyKits, kitId, &CarBodyKitItem::id)->bodyParts;
        // Erasing first means that adding a part twice leaves one entry, now the last, and that
        // removing a part which is not offered does nothing.
        std::erase_if(offered, [partId](const BodyKitPartItem& entry) { return entry.id == partId; });
        if (isOffered)
            offered.push_back({partId});
    }

    void Look(std::istream& words)
    {
        // Separate declarations read the two numbers in the order of the line; as arguments of one
        // call their order would be open.
        const float direction = Next<float>(words), elevation = Next<float>(words);
        Camera::Main()->Get<CameraRotation>()->RotateToPosition({direction, elevation}, 0.1f);
        // Waits for a model that still loads, then runs one more second before the picture is
        // taken.
        m_game.RunUntil([] { return !Car().carModel()->IsLoading(); }, 10);
        m_game.Run(1);
        m_game.SavePicture(Next<std::string>(words));
    }

    void Save(const std::filesystem::path& file) const
    {
        if (!WriteFileWhole(file, JSON::Format(ToPlainJson(m_config))))
            throw std::runtime_error("the file cannot be written");
    }

    void MakePreviews(const std::filesystem::path& folder)
    {
        const Ref<CarPreviewsMaker> maker = NewObject("previews").Add<CarPreviewsMaker>();
        // The maker's reference turns empty when it is gone, which is the sign that it has
        // finished; the wait ends after 600 seconds at the latest.
        m_game.RunUntil([&] { return !maker; }, 600);
        std::filesystem::create_directories(folder);
        // Replaces pictures of the same name, and leaves other files in the folder alone.
        std::filesystem::copy(GetFolders().data / "Resources" / CarPreviews::PREVIEWS_PATH, folder,
                              std::filesystem::copy_options::overwrite_existing | std::filesystem::copy_options::recursive);
    }

    // Declared first, so the game runs before the constructor's body shows a car, and is destroyed
    // after the config.
    Driver m_game{{.display = Display::Pictures}};
    CarSharedConfig m_config;
};
}

int main(int argc, char** argv)
{
    // For "-" no file is opened, as long as none has that name, and the loop below reads standard
    // input instead.
    std::ifstream file(argc == 2 ? argv[1] : "");
    if (argc != 2 || (!file && argv[1] != std::string_view("-")))
        return fmt::print("{}", usage), 1;
    KitEditor editor;
    int result = 0;
    // An error costs only its own line: it is printed, the following lines still run, and the exit
    // code becomes 1. Blank lines have no command and are skipped.
    for (std::string line; std::getline(file.is_open() ? file : std::cin, line);)
        try
        {
            std::istringstream words(line);
            if (std::string command; words >> command)
                editor.Do(command, words);
        }
        catch (const std::exception& error)
        {
            fmt::print(stderr, "{}: {}\n", line, error.what());
            result = 1;
        }
    return result;
}
