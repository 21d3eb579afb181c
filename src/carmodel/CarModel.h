#pragma once
// What the rest of the game may ask about the look of cars.
#include "engine/Object.h"
#include "engine/jobs/Jobs.h"
#include <filesystem>
#include <map>
#include <memory>

class Image;
class ParticleSystem;
class RenderTexture;
struct PlayerCarMetaVask;

// On a racing car: back-fire, now and then, just after the throttle has closed at high revs.
class CarPopExhaust : public Component
{
public:
    std::vector<Ref<SceneObject>> exhaustPoints;       // flames fly to where they look

private:
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;
    void Pop();

    Fresh<std::vector<Ref<ParticleSystem>>> m_flames;
    float m_popTimer = 0;                              // seconds off the throttle until it pops; 0: not armed
};

// Cars as pictures, for lists and rewards.
class IPreviewImageProvider
{
public:
    virtual ~IPreviewImageProvider() = default;
    virtual void Setup(Image& image) = 0;
    virtual void Free(Image& image) = 0;
};

// A car that the player has changed is photographed in the garage, and the picture is kept as a file in his data folder.
// All others are drawn when they are asked for (CarStudio.h).
class CarPreviews : public Component
{
public:
    static constexpr int PREVIEW_WIDTH = 664, PREVIEW_HEIGHT = 498;
    static constexpr const char* PREVIEWS_PATH = "UI/Cars/Preview/";
    static constexpr const char* POLICE_PREVIEWS_PATH = "UI/Cars/PolicePreview/";

    static std::shared_ptr<IPreviewImageProvider> ProvideCarPreviewImage(int carId, bool policeVisual);    // null: no game runs

    // Of the car on the garage's floor, once it has loaded; nothing when that is another one.
    void UpdatePreview(const PlayerCarMetaVask* car);
    void UpdatePreviewToPath(const PlayerCarMetaVask* car, const std::filesystem::path& folder);
    Task MakePreviews();                               // for developers: every car, into Resources/ of the data folder

    // Spare
    static bool IsCarPreviewPath(std::string_view path) { return path.find(PREVIEWS_PATH) != path.npos; }

private:
    using Providers = std::map<int, std::shared_ptr<IPreviewImageProvider>>;           // by car

    void Awake() override;
    void ForgetPhotographs();                          // another profile has other cars
    Task UpdatePreviewAsync(int carId, std::filesystem::path folder);
    Task SavePhotograph(std::shared_ptr<RenderTexture> photograph, std::string look, int carId, std::filesystem::path folder);

    Providers m_resProviders, m_persProviders, m_policeProviders;
    Job<bool> m_writing;                               // the latest file; the next one waits for it
    Subscription m_carChanged, m_profileReset, m_profileReplaced;
};
