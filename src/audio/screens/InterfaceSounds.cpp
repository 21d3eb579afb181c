/*
 * Chooses the sounds of the interface and hands them to SoundFxManager. MenuSounds hears from
 * Focus what was done to a control and picks a sound by the control's kind. ButtonSoundFx and
 * SliderSoundFx bring a sound of their own, and MenuSounds asks for them first so that nothing
 * sounds twice. The remaining classes turn money and upgrade events into sounds for as long as
 * they are enabled.
 */
#include "audio/screens/InterfaceSounds.h"
#include "core/Service.h"
#include "economy/money/MoneyManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/controls/Toggle.h"
#include "flow/kit/TabBar.h"
#include "raceui/RaceStates.h"

DESCRIBE_ENUM(SoundInteractionType, FingerDown, FingerUp);
DESCRIBE(ButtonSoundFx, FIELD(soundFxType), FIELD(interactionType));
DESCRIBE(SliderSoundFx, FIELD(soundFxType));
TEMPLATE_COMPONENT(ButtonSoundFx);
TEMPLATE_COMPONENT(SliderSoundFx);

// All controls

static void SoundPress(const SceneObject& widget)
{
    // The order matters: an effect of its own wins even inside a tab bar, and if it waits for
    // FingerUp, the press stays silent here. A slider gets no press sound, as its changes tick.
    if (const ButtonSoundFx* own = widget.GetInParents<ButtonSoundFx>())
    {
        if (Focus::LastDevice() != MenuDevice::Mouse || &own->object() != &widget)     // else it has felt the finger itself
            own->PlayOn(SoundInteractionType::FingerDown);
    }
    else if (widget.GetInParents<TabBar>())
        SoundFxManager::PlayUI(SoundFxType::Tab);
    else if (!widget.Get<Slider>())
        SoundFxManager::PlayUI(widget.Get<Toggle>() ? SoundFxType::Toggle : SoundFxType::Default);
}

void MenuSounds::Awake()
{
    m_acted = Focus::Acted().Subscribe(Bind<&MenuSounds::OnActed>(this));
}

void MenuSounds::OnActed(MenuAction action, SceneObject* widget)
{
    // The widget is used for Pressed alone, so the other actions do not need one.
    switch (action)
    {
    case MenuAction::Focused: return Tick();
    case MenuAction::Pressed: return SoundPress(*widget);
    case MenuAction::Refused: return SoundFxManager::PlayUI(SoundFxType::Refused);
    case MenuAction::PageTurned: return SoundFxManager::PlayUI(SoundFxType::Tab);
    case MenuAction::Back: return SoundFxManager::PlayUI(SoundFxType::Back);
    }
}

// Whichever device moves a slider, it has the focus by then.
void MenuSounds::Update()
{
    if (m_focused == Focus::Get())
        return;
    m_focused = Focus::Get();
    // Ended explicitly, because a new focus that is not a slider would leave the old subscription
    // in place.
    m_slid.End();
    if (Slider* slider = m_focused ? m_focused->Get<Slider>() : nullptr)
        m_slid = slider->changed.Subscribe([this](float)
        {
            // While the pointer holds a slider with its own effect, the loop is already playing
            // and ticks would come on top of it.
            const SliderSoundFx* own = m_focused ? m_focused->Get<SliderSoundFx>() : nullptr;
            if (!own || !own->IsHeld())
                Tick();
        });
}

void MenuSounds::Tick()
{
    constexpr double shortestGap = 0.05;               // seconds; faster ticks would buzz
    // A dropped tick does not move m_lastTick, so a steady stream still ticks: of changes at 0,
    // 20, 40 and 60 ms, the first and the last sound.
    if (Time::UnscaledNow() - m_lastTick < shortestGap)
        return;
    m_lastTick = Time::UnscaledNow();
    SoundFxManager::PlayUI(SoundFxType::FocusMoved);
}

// Controls with a sound of their own

void ButtonSoundFx::PlayOn(SoundInteractionType moment) const
{
    // Callers report both moments; the one chosen in interactionType gets through.
    if (moment == interactionType)
        SoundFxManager::PlayUI(soundFxType);
}

void ButtonSoundFx::OnPress(const Touch&)
{
    // A control that cannot be used stays silent; with no control below, the press counts.
    if (const Selectable* control = object().GetInChildren<Selectable>(); !control || control->CanBeUsed())
        PlayOn(SoundInteractionType::FingerDown);
}

void ButtonSoundFx::OnEnable()
{
    // FingerUp hangs on the button's click, so without a Button nothing is subscribed here.
    if (Button* button = object().GetInChildren<Button>(true))
        m_acted = button->clicked.Subscribe([this] { PlayOn(SoundInteractionType::FingerUp); });
}

void SliderSoundFx::OnPress(const Touch&)
{
    m_isHeld = true;
    SoundFxManager::PlayUISoundLooped(soundFxType);
}

void SliderSoundFx::LetGo()
{
    // Both release and disabling come here; the flag lets just the first one after a press stop
    // the loop. The loop is stopped by type, so soundFxType must not change while it is held.
    if (std::exchange(m_isHeld.value, false))
        SoundFxManager::StopUISoundLooped(soundFxType);
}

// News of the economy

void MoneyManagerSoundPlayer::OnEnable()
{
    MoneyManager& money = Service<MoneyManager>();
    // Gains are muted on the result screens, spending is not.
    m_gained = money.SoftIncreasedEvent.Subscribe([]
    {
        if (!States::IsCurrentOneOf<RaceEndState>() && !States::IsCurrent<RaceResultState>())   // the result counts it out itself
            SoundFxManager::PlayUI(SoundFxType::CashUp);
    });
    m_spent = money.SoftDecreasedEvent.Subscribe([] { SoundFxManager::PlayUI(SoundFxType::CashDown); });
}

void MoneyManagerSoundPlayer::OnDisable()
{
    m_gained.End();
    m_spent.End();
}

void UpgradeInstalledSoundPlayer::OnEnable()
{
    m_installed = Service<UpgradeService>().UpgradeInstalledEvent.Subscribe([](int, UpgradeName, int)
    {
        SoundFxManager::PlayUI(SoundFxType::CarUpgradeInstalled);
    });
}
