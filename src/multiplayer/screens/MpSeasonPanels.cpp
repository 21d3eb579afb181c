/*
 * Shows one season on a panel: its name, two pictures and a clock that counts down. Link stores
 * the season's number and state, then UpdateState clears the panel through the virtual Reset and
 * fills it through the virtual two-argument UpdateState, so the derived panel can add its signs at
 * both steps. Enabling the panel takes the same path with the stored values, and disabling it ends
 * the clock's subscription.
 */
#include "multiplayer/screens/MpSeasonPanels.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "engine/Template.h"
#include "flow/UIUtils.h"
#include "multiplayer/MultiplayerManager.h"
#include "multiplayer/MultiplayerTime.h"
#include "persistence/Protocol.h"

DESCRIBE(MpSeasonInfoPanel, STORED_AS("MpSeasonInfoPanel"));
TEMPLATE_COMPONENT(MpSeasonInfoPanel);
DESCRIBE(MpSeasonStateInfoPanel, STORED_AS("MpSeasonStateInfoPanel"));
TEMPLATE_COMPONENT(MpSeasonStateInfoPanel);

static void ShowSeasonPicture(Image& image, SpriteRef picture)
{
    // The test has to come before the move, which may leave the parameter empty. An image without
    // a sprite is switched off.
    image.object().SetActive(picture != nullptr);
    image.sprite = std::move(picture);
}

void MpSeasonInfoPanel::Link(const std::optional<RestMpSeason>& season)
{
    if (season)
        return Link(season->seasonId, season->GetState());
    // -1 means no season, because 0 is a real number here, the pre-season. The object itself is
    // hidden at the next UpdateState.
    m_seasonId = -1;
    Reset();
}

void MpSeasonInfoPanel::Link(int seasonId, RestMpSeasonState state)
{
    m_seasonId = seasonId;
    m_seasonState = state;
    UpdateState();
}

void MpSeasonInfoPanel::UpdateState()
{
    Reset();
    UpdateState(Protocol::GetProtocol().IsOnline(), m_seasonId >= 0);
}

void MpSeasonInfoPanel::Reset()
{
    m_ticks.End();
    m_nameText->object().SetActive(false);
    m_clock->SetActive(false);
    ShowSeasonPicture(*m_coverImage, m_coverImage->sprite);
    ShowSeasonPicture(*m_backgroundImage, m_backgroundImage->sprite);
}

void MpSeasonInfoPanel::UpdateState(bool online, bool active)
{
    object().SetActive(active);
    if (!online || !active)
        return;
    // Number 0 has a text of its own, while 3 is put into the general one.
    m_nameText->SetText(m_seasonId == 0 ? LocDB::Get("#mp_season_pre") : FormatText(LocDB::Get("#mp_season_x"), m_seasonId));
    m_nameText->object().SetActive(true);
    if (m_coverImage)
        ShowSeasonPicture(*m_coverImage, MultiplayerUtils::GetSeasonCover(m_seasonId));
    if (m_backgroundImage)
        ShowSeasonPicture(*m_backgroundImage, MultiplayerUtils::GetSeasonBackground(m_seasonId));

    // A past season keeps its name and pictures but gets no clock, since isRunning holds for ON
    // and CALC alone.
    const MultiplayerTime* time = Service<MultiplayerManager>().time();
    if (!isRunning() || !time)
        return;
    const auto showTime = [this](float seconds) { UIUtils::SetTextAsFormatTimeWithLetters(*m_timeLeftText, seconds); };
    m_ticks = MultiplayerTime::SeasonTimeLeftEvent.Subscribe(showTime);
    // Called once by hand, so that the text is right before the first tick.
    showTime(time->seasonTimeLeft());
    m_clock->SetActive(true);
}

void MpSeasonStateInfoPanel::Reset()
{
    MpSeasonInfoPanel::Reset();
    for (SceneObject* sign : {&*m_stateOffline, &*m_stateEnabled, &*m_stateDisabled})
        sign->SetActive(false);
}

void MpSeasonStateInfoPanel::UpdateState(bool online, bool active)
{
    MpSeasonInfoPanel::UpdateState(online, active);
    // Set ahead of the return, as this sign is needed just when the rest is skipped.
    m_stateOffline->SetActive(!online);
    if (!online || !active)
        return;
    // ON gives the enabled sign with the active badge, CALC the enabled sign with the results
    // badge, and OFF the disabled sign alone.
    m_stateEnabled->SetActive(isRunning());
    m_stateDisabled->SetActive(!isRunning());
    m_stateCalcResultsBadge->SetActive(m_seasonState == RestMpSeasonState::CALC);
    m_stateActiveBadge->SetActive(m_seasonState == RestMpSeasonState::ON);
}
