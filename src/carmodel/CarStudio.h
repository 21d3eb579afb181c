#pragma once
// Pictures of the player's cars on a clear ground, in the look that each has now. Ask ResourcesUtils::GetCarIcon for one, or
// LoadSprite for "UI/Cars/<Preview|Covers|Small|Big>/<id>". It is there at once and clear; its car appears a few frames later.
// The car in something else: "UI/Cars/Kits/<kit>/<id>", "UI/Cars/Rims/<rim>/<id>", "UI/Cars/Parts/<slot>/<part>/<id>". These are
// many, and go when nobody shows them and another car tries something on, or the scene has gone. All others are kept for the next
// run (CarAlbum.h).
#include "carmodel/CarAlbum.h"
#include "carmodel/looks/CurrentVisualSetup.h"
#include "engine/Object.h"
#include "foundation/ResourcesUtils.h"
#include <deque>

class RenderTexture;
struct SceneLight;

// Warm from above the viewer's shoulder, cool from the roof. He looks that many degrees to the right of +z.
SceneLight StudioLight(float viewDirection);

class CarStudio : public Component
{
public:
    SpriteRef PictureAt(const std::string& path);      // null for a path that names no picture of a car
    void DrawAllWaiting();                             // now, however long it takes: for tools whose clocks outrun the painting

    // From ahead and its right, filling the picture; or close to one slot. Only the car's own layer is seen.
    static void Photograph(SceneObject& car, const std::shared_ptr<RenderTexture>& film, std::optional<BodyPartType> slot = {});
    static std::shared_ptr<RenderTexture> NewFilm(int width, int height);

private:
    struct Portrait
    {
        int carId = 0;
        bool isPolice = false;
        std::optional<BodyPartType> slot;              // what it tries on; Chassis stands for a whole kit
        std::string prefab;
        std::string shapeName;
        Color paint;
        CurrentVisualSetup look;
        std::shared_ptr<RenderTexture> film;
        SpriteRef sprite;
        std::string albumName, albumLook;              // empty while it tries something on
        Job<std::optional<Picture>> fromAlbum;         // until it turns out that there is none
        bool isPrepared = false;                       // its car's skin is being painted, or is ready
    };

    void Awake() override;
    void Update() override;
    enum class Progress { Waits, HasBegun, IsReady };
    static Progress Prepare(Portrait& portrait);
    void Finish(Portrait& portrait);
    bool Draw(const Portrait& portrait);
    void ForgetWhatWasTriedOn(int exceptForCar = -1);

    std::map<std::string, Portrait> m_portraits;       // by path
    std::deque<Portrait*> m_waiting, m_fresh;          // the latter are not in the album yet
    CarAlbum m_album;
    Subscription m_forgetting;
};
