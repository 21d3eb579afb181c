#pragma once
// A car's picture and facts, for any screen. Each binds the widgets that its layout has and does without the others.
#include "engine/ui/Image.h"
#include "engine/ui/layout/Binding.h"
#include "engine/ui/text/Text.h"
#include "flow/widgets/Badges.h"

struct PlayerCarMetaVask;

// The car as it looks now, paint and all. The picture is given back when the image shows another one, or goes.
void ShowCarPicture(Image& image, int carId, bool policeVisual = false);

class CarInfoSetter : public Component
{
public:
    std::string classFormat = "{0}";                   // or the key of a text with that place
    std::string maxRatingFormat = "{0}";
    bool hideIsZero = false;                           // a rating of 0

    void SetCar(int carId);
    void SetCar(const PlayerCarMetaVask* car);
    void UpdateState() { SetCar(m_carId); }
    void SetRatingTextByCarId(int carId);

    void OnEnable() override;

private:
    Ref<Text> m_carNameText{this, "carName?"}, m_carClassText{this, "carClass?"};
    Ref<Text> m_ratingText{this, "carRating?"}, m_maxRatingText{this, "carMaxRating?"};
    Ref<SceneObject> m_ratingStar{this, "ratingStar?"};
    int m_carId = -1;
};

// A car as it leaves the factory.
class CarHardcodedImage : public Component
{
public:
    CarIconType iconType = CarIconType::Small;
    bool hideIsIncorrectId = false;

    void Set(int id, bool policeVisual = false) { Set(id, iconType, policeVisual); }
    void Set(int id, CarIconType type, bool policeVisual);

private:
    Ref<Image> m_carImage{this, "carImage?"};
    Ref<Text> m_carNameText{this, "carName?"};
};

// The player's own car, or the word that he has none. A CarInfoSetter beside it shows the same car.
class CarPreviewButton : public Component
{
public:
    void Link(int carId, bool policeVisual = false);
    void Link(const PlayerCarMetaVask* car, bool policeVisual = false);
    void Free();

private:
    Ref<Image> m_carImage{this, "carImage"};
    Ref<SceneObject> m_noCarPanel{this, "noCar?"};
};

// Shows the car that the player chose last.
class GarageButton : public CarPreviewButton
{
public:
    void OnEnable() override;
};

// A row of small cars: those that a race or a chapter asks for. Hidden without any.
class CarsPanel : public Component
{
public:
    void Link(std::span<const int> carIds);
    void Link(std::span<const PlayerCarMetaVask* const> cars);
    void Show() { object().SetActive(true); }
    void Hide() { object().SetActive(false); }

private:
    Ref<ImagesPool> m_icons{this, "carIcons"};
};

// The time until a car comes. Only older profiles have cars under way; for all others it hides itself.
class DeliveryPanel : public Component
{
public:
    void LinkToCar(const PlayerCarMetaVask& car);

    void Update() override;

private:
    void ShowTimeLeft();

    Ref<Text> m_timerText{this, "deliveryTime"};
    int m_carId = -1;
    double m_nextLook = 0;                             // real time
};
