/*
 * Shows the name, target and emblem of the coming race, and then the countdown with its lamps and
 * sounds. The introduction runs on the first activation, while the count is read in Update from
 * what is left of the opening film, so this screen keeps no clock of its own. Opening the controls
 * page holds the race.
 */
#include "raceui/UIStartCountdownPanelContext.h"
#include "audio/Audio.h"
#include "data/records/StageRecords.h"
#include "driving/PlayerCar.h"
#include "engine/Template.h"
#include "engine/Tween.h"
#include "engine/sound/Sound.h"
#include "engine/ui/layout/Binding.h"
#include "flow/UIUtils.h"
#include "foundation/ResourcesUtils.h"
#include "guidance/Guidance.h"
#include "guidance/screens/UITutorialEventListenerContext.h"
#include "persistence/GuidanceSaveData.h"
#include "race/CutsceneManager.h"
#include "race/Race.h"
#include "raceui/PauseScreens.h"
#include "raceui/RaceStates.h"
#include "raceui/RaceTexts.h"
#include "raceui/SampleRace.h"
#include "raceui/UIRaceWindowContext.h"
#include "settings/Settings.h"

DESCRIBE(UIStartCountdownPanelContext::StageSfxInfo, FIELD(stageType), FIELD(audioClip));
DESCRIBE(UIStartCountdownPanelContext, FIELD(stageSfxInfos));
TEMPLATE_COMPONENT(UIStartCountdownPanelContext);
HANDLERS(UIStartCountdownPanelContext, HANDLER(OnBannerControllSettings));

void UIStartCountdownPanelContext::OnActivate()
{
    owner->Preload<UIRaceWindowContext>();             // nothing is made when the race starts
    owner->Preload<UITutorialEventListenerContext>();
    // The screen is activated again when it returns from the settings, and the introduction and
    // its sound must not repeat.
    if (!std::exchange(m_isOneTimeActivated, true))
        Introduce();
}

Task UIStartCountdownPanelContext::Introduce()
{
    const StageType type = RaceContextData::lastStageType();
    m_name->SetText(RaceName());
    m_target->SetText(RaceTarget());
    m_emblem->sprite = ResourcesUtils::GetLoaderScreen(ToString(type));
    // A kind of race without a picture gets no emblem, instead of an empty image.
    m_emblem->SetEnabled(m_emblem->sprite != nullptr);
    m_badge->Animate();

    m_controlsBanner->Show(TutorialHelper::IsComplete(TutorialKeys::TutorialStage1), 0.5f);            // else a lesson tells it

    co_await Seconds(0.1);
    PlaySFx();
}

void UIStartCountdownPanelContext::PlaySFx()
{
    // The loop does not stop at a match, so if several entries name this kind of race, all of them
    // play.
    for (const StageSfxInfo& info : stageSfxInfos)
        if (RaceContextData::IsStageType(info.stageType))
            SoundFxManager::PlayWorld(info.audioClip, {}, false, 1, 0);
}

// The race starts when its film ends.
void UIStartCountdownPanelContext::Update()
{
    const CutsceneManager* film = RaceGameCtx::instance ? RaceGameCtx::instance->cutsceneManager.get() : nullptr;
    // Rounded up, so 2.3 counts left show as 3, and the 1 stays until the film is over. Without a
    // film the count is 0 and nothing is shown.
    const int count = film ? int(std::ceil(film->remainingTime() / CutsceneManager::secondsPerCount)) : 0;
    // The exchange comes last, so a count outside 1 to 3 is not remembered, and a count seen in
    // many frames is shown once.
    if (count >= 1 && count <= 3 && count != std::exchange(m_shownCount, count))
        ShowCount(count);
}

void UIStartCountdownPanelContext::ShowCount(int count)
{
    TweenAlpha(*m_lights, 1, 0.15f);
    // One more lamp lights with each count: at 3 just the first, at 2 two of them, at 1 three.
    for (int i = 0; i < int(m_lamps->children().size()); ++i)
        m_lamps->children()[size_t(i)]->Find("lit")->SetActive(i <= 3 - count);
    m_count->SetText(UIUtils::IntToStringNonAlloc(count));
    // Set large at once and then shrunk to 1, so each new figure lands with a small jolt.
    m_count->transform().SetLocalScale({1.6f, 1.6f, 1});
    TweenScale(*m_count, 1, 0.2f).Ease(Ease::OutCubic);
    SoundFxManager::PlayUI(SoundFxType::CountDown);
}

void UIStartCountdownPanelContext::OnBannerControllSettings()
{
    SetRacePaused(true);                               // until the count that follows the page is over
    SettingsScreens::SubstituteTopByControls(*owner);
}

SCREEN_SAMPLE_TASK(UIStartCountdownPanelContext, Race)
{
    LoadSampleRace(StageType::Race);
    // Set after the race is loaded and before its start state is reached, because the displays ask
    // this flag when they decide what to show.
    PlayerCar::isDrivenByAI = false;                   // a player is told what to press
    co_await Until([] { return States::IsCurrent<RaceStartState>(); });
    sample.settleSeconds = 2.5f;
}

SCREEN_SAMPLE_TASK(UIStartCountdownPanelContext, ManualGears)
{
    // The gears are changed first, since the sample it then reuses loads the race and waits for
    // its start.
    ShiftSampleGears();
    co_await OpenUIStartCountdownPanelContextRace(sample);
}
