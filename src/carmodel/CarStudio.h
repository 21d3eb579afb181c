#pragma once
// Pictures of the player's cars on a clear ground, in the paint that each has now. Ask ResourcesUtils::GetCarIcon for one, or
// LoadSprite for "UI/Cars/<Preview|Covers|Small|Big>/<id>". It is there at once and clear; its car appears a few frames later.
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

    // From ahead and its right, filling the picture. Only the car's own layer is seen.
    static void Photograph(SceneObject& car, const std::shared_ptr<RenderTexture>& film);
    static std::shared_ptr<RenderTexture> NewFilm(int width, int height);

private:
    struct Portrait
    {
        std::string shapeName;
        Color paint;
        std::shared_ptr<RenderTexture> film;
        SpriteRef sprite;
    };

    void Awake() override;
    void Update() override;
    void Draw(const Portrait& portrait);

    std::map<std::string, Portrait> m_portraits;       // by path
    std::deque<const Portrait*> m_waiting;
};
