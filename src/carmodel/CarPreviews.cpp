/*
 * Supplies pictures of cars and keeps photographs of those the player has changed. A change event
 * leads to UpdatePreview, which waits for the car in the garage to finish loading, photographs it
 * and has a background job write the PNG with a mark of the look behind it. ProvideCarPreviewImage
 * picks the photograph if its file exists, otherwise the resource picture. On loading, the mark is
 * compared with the car's present look, and a file that does not match is deleted and replaced by
 * the resource picture. Writes are chained through m_writing, so they never overlap.
 */
#include "carmodel/CarModel.h"
#include "carmodel/CarFactory.h"
#include "carmodel/CarModelEvents.h"
#include "carmodel/CarStudio.h"
#include "carmodel/CustomizableCar.h"
#include "core/DependencyInjector.h"
#include "data/records/CarRecords.h"
#include "driving/CarUtils.h"
#include "driving/PlayerCar.h"
#include "engine/Hash.h"
#include "engine/Log.h"
#include "engine/PlainJson.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "engine/render/Graphics.h"
#include "engine/ui/Image.h"
#include "garage/Garage.h"
#include "persistence/Career.h"
#include "persistence/PersistenceEvents.h"

namespace
{
std::filesystem::path PreviewFolder()
{
    return Career::Folder() / CarPreviews::PREVIEWS_PATH;
}

std::filesystem::path PreviewFile(const std::filesystem::path& folder, int carId)
{
    return folder / fmt::format("{}.png", carId);
}

// Stands behind the picture in its file: the look that it shows. A kill may have saved the photograph, but not the paint.
std::string MarkOfLook(int carId)
{
    const CarColorMetaVask* paint = CarUtils::GetColorMetaForSavedCar(carId);
    // Paint and parts both count, so a change to either makes the old picture invalid. A car
    // without saved paint counts as paint 0.
    const std::string look = fmt::format("{} {}", paint ? paint->id() : 0, ToPlainJson(CarFactory::GetSavedLook(carId)));
    // Padded to 8 digits at least, so that the end of the file can be compared as it is.
    return fmt::format("{:08x}", TextHash(look));
}

class ResourceImagePreviewProvider : public IPreviewImageProvider
{
public:
    ResourceImagePreviewProvider(const char* folder, int carId) : m_path(folder + std::to_string(carId)) {}

    void Setup(Image& image) override { image.sprite = ResourcesUtils::LoadSprite(m_path); }
    void Free(Image& image) override { image.sprite = nullptr; }

private:
    std::string m_path;
};

// A whole list of them is shown at once, so none is read within a frame.
Task Develop(TaskOwner&, std::shared_ptr<RenderTexture> film, std::filesystem::path file, std::string look)
{
    // The job works on its own copies of the path and the look, and reads and decodes away from
    // the frame.
    const Job<std::optional<Picture>> reading = RunJob([file, look]() -> std::optional<Picture>
    {
        const std::optional<std::string> bytes = ReadFile(file);
        // A missing file, another look and damaged data all end the same way, as no picture.
        return bytes && bytes->ends_with(look) ? DecodePicture(*bytes) : std::nullopt;
    });
    const std::optional<Picture> picture = co_await reading;
    if (picture)
    {
        // The images already show this film, so filling it is enough; none of them has to be
        // touched.
        CopyPicture(Texture(picture->width, picture->height, {}, std::as_bytes(std::span(picture->pixels))), film.get());
        co_return;
    }
    std::error_code ignored;
    // True only if there was a file to remove, so a file that is merely missing gives no warning.
    if (std::filesystem::remove(file, ignored))
        LogWarning(fmt::format("The picture {} was damaged, or showed another look", file.string()));
    // The file's stem is the car's id: 12.png leads to the resource picture 12.
    const SpriteRef drawn = ResourcesUtils::LoadSprite(CarPreviews::PREVIEWS_PATH + file.stem().string());
    // Only images that still show this film are changed; one that has been given another picture
    // meanwhile keeps it.
    for (Image* image : FindComponents<Image>())
        if (image->sprite && image->sprite->texture == film)
            image->sprite = drawn;
}

// Hands out one sprite for all images of the car. The first Setup returns at once with a film that
// is still to be filled, and Develop fills it some frames later.
class PersistentImagePreviewProvider : public IPreviewImageProvider
{
public:
    PersistentImagePreviewProvider(CarPreviews* previews, int carId)
        : m_previews(*previews), m_carId(carId), m_path(PreviewFile(PreviewFolder(), carId)) {}

    void Setup(Image& image) override
    {
        // Later calls share the film, so the file is read once until Free.
        if (!m_sprite)
        {
            constexpr int width = CarPreviews::PREVIEW_WIDTH, height = CarPreviews::PREVIEW_HEIGHT;
            const std::shared_ptr<RenderTexture> film = CarStudio::NewFilm(width, height);
            m_sprite = std::make_shared<const Sprite>(Sprite{m_path.string(), film, Rect(0, 0, width, height)});
            Develop(m_previews, film, m_path, MarkOfLook(m_carId));
        }
        image.sprite = m_sprite;
    }

    // Forgets the sprite as well, so the next Setup reads the file anew.
    void Free(Image& image) override { image.sprite = m_sprite = nullptr; }

private:
    CarPreviews& m_previews;                           // whose it is
    int m_carId;
    std::filesystem::path m_path;
    SpriteRef m_sprite;
};

// A car without exchangeable parts is ready as soon as it exists; no car at all is never ready.
bool IsFullyDressed(const PlayerCar* car)
{
    const CustomizableCar* parts = car ? car->Get<CustomizableCar>() : nullptr;
    return car && !(parts && parts->carModel()->IsLoading());
}

// Creates the provider on first use and keeps it in the slot, which a map lookup leaves null for a
// new car.
template<class Provider, class... Args>
std::shared_ptr<IPreviewImageProvider> ProviderIn(std::shared_ptr<IPreviewImageProvider>& slot, const Args&... args)
{
    return slot ? slot : slot = std::make_shared<Provider>(args...);
}

// Starts a job that encodes and writes the picture once the job before it is done; an empty job
// means there is nothing to wait for. The picture is moved in, so the caller's frame does not pay
// for the encoding.
Job<bool> WritePngAfter(const AnyJob& before, Picture picture, std::string look, std::filesystem::path file)
{
    auto write = [picture = std::move(picture), look = std::move(look), file = std::move(file)]
    {
        std::error_code ignored;
        // An error here is ignored because the result of the write itself is what gets reported.
        std::filesystem::create_directories(file.parent_path(), ignored);
        return WriteFileWhole(file, EncodePng(picture) + look);
    };
    return before ? RunJob(std::move(write), {before}) : RunJob(std::move(write));
}
}

void CarPreviews::Awake()
{
    m_carChanged = GlobalEventSystem<CarCustomizationCarUpdated>::Subscribe([this](const CarCustomizationCarUpdated& event)
    {
        UpdatePreview(CarUtils::GetCarMetaVask(event.carId));
    });
    m_profileReset = GlobalEventSystem<ResetAllEvent>::Subscribe([this](auto&) { ForgetPhotographs(); });
    m_profileReplaced = GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Subscribe([this](auto&) { ForgetPhotographs(); });
}

// The order matters: first the tasks are stopped so that none starts another file, then the
// running write is waited for. Otherwise it could put a photograph back into the folder after it
// was emptied.
void CarPreviews::ForgetPhotographs()
{
    StopTasks();
    if (m_writing)
        m_writing.Wait();
    std::error_code ignored;
    std::filesystem::remove_all(PreviewFolder(), ignored);
}

std::shared_ptr<IPreviewImageProvider> CarPreviews::ProvideCarPreviewImage(int carId, bool policeVisual)
{
    CarPreviews* previews = DependencyInjector::Resolve<CarPreviews>();
    if (!previews)
        return nullptr;
    // Police cars are settled before the file check, so they never show the player's photograph.
    if (policeVisual)
        return ProviderIn<ResourceImagePreviewProvider>(previews->m_policeProviders[carId], POLICE_PREVIEWS_PATH, carId);
    std::error_code ignored;
    // Checked at each call, so a car moves to its photograph once the file is there.
    if (std::filesystem::exists(PreviewFile(PreviewFolder(), carId), ignored))
        return ProviderIn<PersistentImagePreviewProvider>(previews->m_persProviders[carId], previews, carId);
    return ProviderIn<ResourceImagePreviewProvider>(previews->m_resProviders[carId], PREVIEWS_PATH, carId);
}

void CarPreviews::UpdatePreview(const PlayerCarMetaVask* car)
{
    UpdatePreviewToPath(car, PreviewFolder());
}

void CarPreviews::UpdatePreviewToPath(const PlayerCarMetaVask* car, const std::filesystem::path& folder)
{
    // Only the id goes on to the task, so the record need not outlive the frames that it waits.
    if (car && GetGraphicsBackend() != GraphicsBackend::None)
        UpdatePreviewAsync(car->id(), folder);
}

// Waits at least one frame, then for as long as the garage is open with this car chosen and its
// parts still loading.
Task CarPreviews::UpdatePreviewAsync(int carId, std::filesystem::path folder)
{
    const CarSelection& garage = CarSelection::Get();
    do
        co_await NextFrame();
    while (Garage::IsOpen() && garage.IsCurrentCar(carId) && !IsFullyDressed(garage.visibleCar.get()));
    // The wait also ends when the garage closes or another car is chosen, so what stands on the
    // floor must be checked again.
    if (garage.visibleCarId() != carId || !garage.visibleCar)
        co_return;
    const std::shared_ptr<RenderTexture> film = CarStudio::NewFilm(PREVIEW_WIDTH, PREVIEW_HEIGHT);
    CarStudio::Photograph(garage.visibleCar->object(), film);
    // The mark is made in the same frame as the photograph, before a later change of the car could
    // alter it.
    const Task saving = SavePhotograph(film, MarkOfLook(carId), carId, folder);
    co_await saving;
}

Task CarPreviews::SavePhotograph(std::shared_ptr<RenderTexture> photograph, std::string look, int carId, std::filesystem::path folder)
{
    co_await NextFrame();                              // by then it is painted, and reading it waits for nothing
    const Job<bool> writing = WritePngAfter(m_writing, {photograph->width(), photograph->height(), photograph->Read()}, look,
                                            PreviewFile(folder, carId));
    // Set before waiting, so that a photograph taken meanwhile queues behind this file and the
    // newest one is written last.
    m_writing = writing;
    const bool isWritten = co_await writing;
    if (!isWritten)
        LogWarning(fmt::format("Cannot keep the picture of car {}: is {} writable?", carId, folder.string()));
    // The old provider may hold a sprite of the former picture. Without it the next request makes
    // a new one, which reads the new file.
    m_persProviders.erase(carId);
}

// Puts each visible or hard-coded car on the garage floor in turn and photographs it.
Task CarPreviews::MakePreviews()
{
    std::vector<int> cars;
    for (const PlayerCarMetaVask& car : BaseModel::QueryAll<PlayerCarMetaVask>())
        if (car.isVisible || car.isHardCodedCar)
            cars.push_back(car.id());
    for (const int carId : cars)
    {
        CarSelection::Get().SetCurrentCar(carId);
        co_await Seconds(2);                           // until it stands still on its springs
        UpdatePreviewToPath(CarUtils::GetCarMetaVask(carId), GetFolders().data / "Resources" / PREVIEWS_PATH);
        // Leaves time for the photograph, which is taken a frame or more later, before the next
        // car takes the floor.
        co_await Seconds(0.5);
    }
}
