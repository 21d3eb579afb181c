/*
 * Fills the widgets that show a car: its picture, name, class, rating and delivery time. A preview
 * picture is on loan from a provider, so a small component beside the image remembers that
 * provider and gives the picture back before the next load or on destruction. The overloads that
 * take an id look up the player's record and pass it on as a pointer, where null means that there
 * is no such car. The delivery panel gets no event for its timer but asks for it at intervals.
 */
#include "garage/screens/CarWidgets.h"
#include "carmodel/CarModel.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "driving/CarUtils.h"
#include "economy/Economy.h"
#include "economy/cars/CarDelivery.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "flow/UIUtils.h"
#include "foundation/ObjectExtensions.h"
#include "garage/Garage.h"

DESCRIBE(CarInfoSetter, FIELD(classFormat), FIELD(maxRatingFormat), FIELD(hideIsZero));
TEMPLATE_COMPONENT(CarInfoSetter);
DESCRIBE(CarHardcodedImage, FIELD(iconType), FIELD(hideIsIncorrectId));
TEMPLATE_COMPONENT(CarHardcodedImage);
DESCRIBE(CarPreviewButton, STORED_AS("CarPreviewButton"));
TEMPLATE_COMPONENT(CarPreviewButton);
DESCRIBE(GarageButton, STORED_AS("GarageButton"));
TEMPLATE_COMPONENT(GarageButton);
DESCRIBE(CarsPanel, STORED_AS("CarsPanel"));
TEMPLATE_COMPONENT(CarsPanel);
DESCRIBE(DeliveryPanel, STORED_AS("DeliveryPanel"));
TEMPLATE_COMPONENT(DeliveryPanel);

namespace
{
// Beside an image, for as long as it shows a car.
class BorrowedCarPicture : public Component
{
public:
    Fresh<std::shared_ptr<IPreviewImageProvider>> provider;

    void GiveBack()
    {
        // The provider needs the image to take the picture back, so it is dropped only afterwards.
        // A second call finds no provider and does nothing.
        if (Image* image = Get<Image>(); image && provider)
            provider->Free(*image);
        provider.reset();
    }

    void OnDestroy() override { GiveBack(); }
};
}

void ShowCarPicture(Image& image, int carId, bool policeVisual)
{
    BorrowedCarPicture& picture = GetOrAddComponent<BorrowedCarPicture>(image.object());
    // The old picture has to go back through the provider that lent it, and the next line
    // overwrites that provider.
    picture.GiveBack();
    picture.provider = UIUtils::LoadCarPreviewImage(carId, image, policeVisual);
}

void CarInfoSetter::OnEnable()
{
    m_ratingStar->SetActive(Garage::IsOpen());
}

void CarInfoSetter::SetCar(int carId)
{
    // Stored before the lookup, so that UpdateState can ask for the same id again even if there
    // was no record this time.
    m_carId = carId;
    SetCar(CarUtils::GetCarMetaVask(carId));
}

void CarInfoSetter::SetCar(const PlayerCarMetaVask* car)
{
    if (!car)
        return;
    m_carId = car->id();
    object().SetActive(true);
    SetRatingTextByCarId(m_carId);
    m_carClassText->SetText(FormatText(LocDB::Get(classFormat, classFormat), int(car->carClass)));
    m_carNameText->SetText(car->name);
}

void CarInfoSetter::SetRatingTextByCarId(int carId)
{
    UpgradeService& upgrades = Service<UpgradeService>();
    const int rating = upgrades.GetOveralCarRating(carId);
    // With hideIsZero a rating of 0 hides the text, and 1 brings it back; without it a plain 0 is
    // shown.
    m_ratingText->object().SetActive(rating >= 1 || !hideIsZero);
    if (rating < 1 && hideIsZero)
        return;
    m_ratingText->SetText(std::to_string(rating));
    m_maxRatingText->SetText(FormatText(maxRatingFormat, upgrades.GetMaxCarRating(carId)));
}

void CarHardcodedImage::Set(int id, CarIconType type, bool policeVisual)
{
    // An id of -1 hides the object if hideIsIncorrectId is set and otherwise leaves everything as
    // it was. An id of 0 shows the object, but with picture and name switched off.
    if (id >= 0 || hideIsIncorrectId)
        object().SetActive(id >= 0);
    if (id < 0)
        return;
    m_carImage->sprite = id > 0 ? ResourcesUtils::GetCarIcon(type, id, policeVisual) : nullptr;
    m_carImage->SetEnabled(m_carImage->sprite != nullptr);
    m_carNameText->SetEnabled(id > 0);
    m_carNameText->SetText(CarUtils::GetCarName(id));
}

void CarPreviewButton::Link(int carId, bool policeVisual)
{
    Link(CarUtils::GetCarMetaVask(carId), policeVisual);
}

void CarPreviewButton::Link(const PlayerCarMetaVask* car, bool policeVisual)
{
    m_noCarPanel->SetActive(!car);
    m_carImage->SetEnabled(car);
    // Without a car the loan ends at once instead of lasting until the next car is linked.
    if (!car)
        return Free();
    ShowCarPicture(*m_carImage, car->id(), policeVisual);
    if (CarInfoSetter* carInfo = Get<CarInfoSetter>())
        carInfo->SetCar(car);
}

void CarPreviewButton::Free()
{
    if (BorrowedCarPicture* picture = m_carImage->Get<BorrowedCarPicture>())
        picture->GiveBack();
}

void GarageButton::OnEnable()
{
    Link(Economy::lastSelectedCarId());
}

void CarsPanel::Link(std::span<const int> carIds)
{
    object().SetActive(!carIds.empty());
    std::vector<SpriteRef> icons;
    for (const int carId : carIds)
        icons.push_back(ResourcesUtils::GetCarIcon(CarIconType::Small, carId));
    m_icons->Set(icons);
}

void CarsPanel::Link(std::span<const PlayerCarMetaVask* const> cars)
{
    std::vector<int> carIds;
    // No pointer may be null here, since id() is called on each of them.
    std::ranges::transform(cars, std::back_inserter(carIds), &PlayerCarMetaVask::id);
    Link(carIds);
}

void DeliveryPanel::LinkToCar(const PlayerCarMetaVask& car)
{
    m_carId = car.id();
    ShowTimeLeft();
}

void DeliveryPanel::Update()
{
    if (Time::RealTime() >= m_nextLook)
        ShowTimeLeft();
}

void DeliveryPanel::ShowTimeLeft()
{
    // Less than a second between two looks, at 0, 0.8 and 1.6 for example, so the whole seconds on
    // show never lag far behind.
    m_nextLook = Time::RealTime() + 0.8;
    const int64_t seconds = CarDelivery::GetDeliveryTimer(m_carId);
    // A negative timer means that nothing is on its way; 0 still counts as a delivery and stays
    // visible.
    object().SetActive(seconds >= 0);
    if (seconds >= 0)
        UIUtils::SetTimerText(*m_timerText, float(seconds), true, "<sprite name=\"clock\"> ");
}
