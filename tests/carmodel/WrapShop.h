/*
 * A fixture that opens a test screen, builds a car without vinyls and reads single pixels to tell
 * what is painted on it. Its members are initialised in the order they are declared, and each
 * relies on those above: tables before the look, the look before the car, the car before its parts
 * and model. A test dresses the car, then asks for the colour at a point.
 */
#pragma once
#include "carmodel/CarFactory.h"
#include "carmodel/CustomizableCar.h"
#include "carmodel/looks/CurrentVisualSetup.h"
#include "carmodel/vinyls/VinylSystemKernel.h"
#include "data/Database.h"
#include "engine/Log.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"

enum BuiltInVinyl { Stripes = 1, Star, Flames, Chequer, Seven };

// A black Pico, and a camera that looks straight at one of its sides.
struct WrapShop
{
    FakeClocks clocks;
    bool isOpen = (OpenTestScreen(), LoadTables(), true);
    CurrentVisualSetup look = BareLook();
    SceneObject& car = *CarFactory::CreateShowCar(36, &look);
    CustomizableCar& parts = *car.Get<CustomizableCar>();
    CarModel& model = *parts.carModel();
    VinylSystemKernel& kernel = *VinylSystemKernel::instance();
    Camera& camera = NewObject("camera").Add<Camera>();
    std::vector<std::string> errors;
    // Declared after the list it fills, so it is destroyed first and cannot write to a list that
    // is gone.
    Subscription log = Logged().Subscribe([this](LogLevel level, std::string_view text)
    {
        if (level == LogLevel::Error)
            errors.emplace_back(text);
    });

    WrapShop()
    {
        Time::UseClocks(&clocks);
        model.SetBodyPaint(CarPaintColor(Color{0, 0, 0, 1}), CarPaintType::Matte);
        camera.target = std::make_shared<RenderTexture>(65, 65);
        camera.fieldOfView = 10;
    }
    ~WrapShop()
    {
        // The clocks are a member of this fixture, so Time must let go of them before they are
        // destroyed.
        Time::UseClocks(nullptr);
        UnloadAllScenes();
        StopGraphics();
    }

    static CurrentVisualSetup BareLook()               // whatever the car comes with
    {
        CurrentVisualSetup look = CarFactory::GetSavedLook(36);
        look.vinylLayers.emplace();
        return look;
    }

    static VinylLayer OnRightDoor(int rawId, std::vector<Color> colors = {})
    {
        return {.rawId = rawId, .position = {0.85f, 0.55f, 0}, .rotation = LookRotation(-Right), .scale = {0.5f, 0.5f}, .colors = colors};
    }

    void Wear(const std::vector<VinylLayer>& layers)
    {
        // Lasts until SetVinyls has returned, so that a test can look at the car straight away.
        const LoadingPartsAtOnce atOnce;
        CarVisualManager::SetVinyls(parts, layers);
    }

    void LookAt(Vector3 point, Vector3 way) { camera.transform().SetPose(point - way * 6.0f, LookRotation(way)); }

    // Which of red, green and blue stand out there: "r", "rgb" for white, nothing for bare paint.
    std::string Seen(Vector3 point, Vector3 way)
    {
        LookAt(point, way);
        camera.Render();
        // With 65 pixels a side there is a true middle, at row 32 and column 32, which is index
        // 2112.
        const Color32 pixel = camera.target->Read()[32 * 65 + 32];
        return std::string(pixel.r > 100 ? "r" : "") + (pixel.g > 100 ? "g" : "") + (pixel.b > 100 ? "b" : "");
    }

    std::string SeenOnDoor(float side, float y = 0.55f, float z = 0) { return Seen({0, y, z}, Right * -side); }
};

inline constexpr Color vinylRed{1, 0, 0, 1}, vinylGreen{0, 1, 0, 1}, vinylBlue{0, 0, 1, 1};
