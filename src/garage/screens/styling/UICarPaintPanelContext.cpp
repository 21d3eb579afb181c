/*
 * Lets the player try paints on the car and buy one. The selection is an index into the paint
 * table, and each change of it ends in UpdateSelection, which brings the car, cards, price and key
 * hints into line together. A tried paint is not paid for until the dialog's answer reaches
 * OnDialogBuyClick; closing the screen puts lastPaintedColor back on the car. CarStylingEvent is
 * raised with true on opening and false on closing, so the two have to stay paired.
 */
#include "garage/screens/styling/UICarPaintPanelContext.h"
#include "audio/Audio.h"
#include "carmodel/CustomizeCar.h"
#include "data/records/EconomyRecords.h"
#include "data/texts/LocDB.h"
#include "economy/money/MoneyManager.h"
#include "economy/screens/NotEnoughMoney.h"
#include "economy/screens/items/UIModalBuyForCashContext.h"
#include "garage/Garage.h"
#include "garage/GarageEvents.h"
#include "garage/screens/GaragePanels.h"
#include "garage/screens/GarageSamples.h"
#include "garage/screens/UIBottomGarageRowContext.h"
#include "garage/styling/CustomizationTrade.h"

HANDLERS(UICarPaintPanelContext, HANDLER(OnCardFocused), HANDLER(OnCardPressed), HANDLER(OnSetupAndBuyClick));

static const std::vector<CarColorMetaVask>& AllPaints()
{
    return BaseModel::QueryAll<CarColorMetaVask>();
}

// Compares colours, not records: two paints of the same colour would both count as painted.
static bool IsLastPainted(const CarColorMetaVask& paint)
{
    return paint.color == CarSelection::Get().lastPaintedColor;
}

void CustomizationScreens::ShowPaint(ContextOwner& screens, const std::vector<const ScreenClass*>& inPlaceOf)
{
    screens.SubstituteMultipleAndPush<UICarPaintPanelContext>(inPlaceOf);
}

void ColorCardTemplate::Init(const CarColorMetaVask& paint)
{
    // Paints that differ only after the sixth digit share an object name.
    constexpr size_t opaqueDigits = 6;
    object().name = "color-" + ToHexString(paint.color, false).substr(0, opaqueDigits);
    m_swatch->SetColor(paint.color);
}

void ColorCardTemplate::SetState(CardState state)
{
    // At most one of the two panels shows; a card in state Other has neither.
    m_currentPanel->SetActive(state == CardState::Current);
    m_buyPanel->SetActive(state == CardState::Buy);
}

static void SetTitle(const ContextOwner& screens, const std::string& title)
{
    // The title stands on another screen, which may not be open; then nothing is set.
    if (UICarSpecsPanelContext* figures = screens.Get<UICarSpecsPanelContext>())
        figures->SetTask(title);
}

void UICarPaintPanelContext::OnActivate()
{
    m_subscriptions.clear();
    // A car may be created while the screen is open; it then gets the selected paint and its own
    // price. A change of coins can change whether the price is shown as affordable.
    m_subscriptions += GlobalEventSystem<GarageCarCreatedEvent>::Subscribe([this](auto&) { UpdateSelection(); });
    m_subscriptions += MoneyManager::main().SoftChangedEvent.Subscribe([this](int) { UpdateSelection(); });
    GlobalEventSystem<CarStylingEvent>::Raise({true});
    SetTitle(*owner, LocDB::Get("#paint_paint"));
    // Starts on the paint the car already has. If no paint matches the saved colour, card 0 is
    // selected and the car tries that one on.
    const auto worn = std::ranges::find_if(AllPaints(), IsLastPainted);
    OnColorCardSelected(worn == AllPaints().end() ? 0 : int(worn - AllPaints().begin()));
    // Comes after the selection, because that is what fills the list with cards.
    m_cards->FocusRow(m_currentCard);
}

void UICarPaintPanelContext::OnDeactivate()
{
    // Dropped before the car gets its colour back, so that no event on the way out can put the
    // tried paint on again.
    m_subscriptions.clear();
    const CarSelection* garage = DynamicModelManager::Get<CarSelection>();     // gone when the game ends
    if (CustomizeCar* car = garage ? garage->customizeCar() : nullptr)
        car->SetCarColor(garage->lastPaintedColor);
    if (garage)
        SetTitle(*owner, {});
    GlobalEventSystem<CarStylingEvent>::Raise({false});
}

const CarColorMetaVask& UICarPaintPanelContext::selectedPaint() const
{
    // An index outside the table throws here instead of reading past its end.
    return AllPaints().at(size_t(m_currentCard));
}

void UICarPaintPanelContext::OnColorCardSelected(int index)
{
    m_currentCard = index;
    UpdateSelection();
}

void UICarPaintPanelContext::UpdateSelection()
{
    const CarSelection& garage = CarSelection::Get();
    const CarColorMetaVask& selected = selectedPaint();
    // Without a car the panel is still filled, and the subscription to GarageCarCreatedEvent
    // paints the car later.
    if (CustomizeCar* car = garage.customizeCar())
        car->SetCarColor(&selected);
    m_cards->Fill<ColorCardTemplate>(AllPaints(), [&](ColorCardTemplate& card, const CarColorMetaVask& paint)
    {
        card.Init(paint);
        // The painted card is asked about first, so when it is also the selected one it shows
        // Current and not Buy. Comparing addresses works because both references point into the
        // same table.
        card.SetState(IsLastPainted(paint) ? CardState::Current : &paint == &selected ? CardState::Buy : CardState::Other);
    });

    const bool isWorn = IsLastPainted(selected);
    const int cost = garage.GetCurrentCarColorCost(&selected);
    m_sample->SetColor(selected.color);
    m_name->SetText(LocDB::Get(selected.name));
    m_painted->SetActive(isWorn);
    m_buy->object().SetActive(!isWorn);
    m_buy->SetPrice(ShownPrice::Coins(cost, CustomizationTrade::CanAfford(CostType::Soft, cost)));
    std::vector<KeyHint> hints{{MenuKey::Choose}, {MenuKey::Back}};
    // Goes in the middle, giving Choose, Confirm, Back; a paint that is already on the car has no
    // purchase to confirm.
    if (!isWorn)
        hints.insert(hints.begin() + 1, {MenuKey::Confirm, "#paint_buy"});
    m_keyHints->Set(std::move(hints));
}

// The mouse passes over other cards on its way to the button, so it selects by a click, and never buys from a card.
void UICarPaintPanelContext::OnCardFocused(int index)
{
    if (Focus::LastDevice() != MenuDevice::Mouse)
        OnColorCardSelected(index);
}

void UICarPaintPanelContext::OnCardPressed(int index)
{
    // With card 4 selected, a press on card 7 only selects it. A second press on 7 asks to buy,
    // unless it came from the mouse, which has the button for that.
    if (index != m_currentCard)
        OnColorCardSelected(index);
    else if (Focus::LastDevice() != MenuDevice::Mouse)
        OnSetupAndBuyClick();
}

void UICarPaintPanelContext::OnSetupAndBuyClick()
{
    // The button is hidden for this paint, but a second press on its card still leads here.
    if (IsLastPainted(selectedPaint()))
        return;
    const int cost = CarSelection::Get().GetCurrentCarColorCost(&selectedPaint());
    // The dialog keeps the card's index by value, so its answer is about the paint that was asked
    // about, even if the selection has moved since.
    if (CustomizationTrade::CanAfford(CostType::Soft, cost))
        UIModalBuyForCashContext::ShowSoft(cost, *owner, "#ui_paint_painting", "#ui_paint_paintcar", "#ui_ok", "#ui_cancel",
                                           [this, card = m_currentCard] { OnDialogBuyClick(card); });
    else
        UIModalWindowContext::Show("#paint_paint", "#paint_not_enough_money", "#ui_ok", "#ui_cancel",
                                   [] { OfferTheShop(StoreItemType::Soft, ShopEnteredReasonType::CarPaint); });
}

void UICarPaintPanelContext::OnDialogBuyClick(int index)
{
    // Set before the purchase, which takes its paint from the selection.
    m_currentCard = index;
    // TryBuyPaint checks and charges anew and may refuse; then there is no sound, and the update
    // below shows the paint still for sale.
    if (CustomizationTrade::TryBuyPaint(selectedPaint()))
        SoundFxManager::PlayUI(SoundFxType::PaintChanged);
    UpdateSelection();
    m_cards->FocusRow(index);
}

static Task OpenPaintSample(ScreenSample& sample, std::optional<int> card, int coins)
{
    co_await VisitSampleGarage(sample, SampleCars::OWNED);
    // Set before the screen opens, so its first price is already judged against these coins.
    MoneyManager::main().SetSoft(coins);
    CustomizationScreens::ShowPaint(sample.Screens(), {screenOf<UIBottomGarageRowContext>, screenOf<UISelectCarContext>});
    UICarPaintPanelContext& screen = *sample.Screens().Get<UICarPaintPanelContext>();
    if (!card)
        co_return;
    // Selecting a card does not move the focus, so the row is focused separately.
    screen.OnColorCardSelected(*card);
    screen.object().GetInChildren<ItemList>()->FocusRow(*card);
}

SCREEN_SAMPLE_TASK(UICarPaintPanelContext, AsItIs) { return OpenPaintSample(sample, {}, 48'250); }
SCREEN_SAMPLE_TASK(UICarPaintPanelContext, OnTrial) { return OpenPaintSample(sample, 10, 48'250); }
SCREEN_SAMPLE_TASK(UICarPaintPanelContext, TooDear) { return OpenPaintSample(sample, 22, 200); }
