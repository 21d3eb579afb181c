/*
 * Puts a badge over each car with its place, health, name or boss. AddCarMarker creates the kind
 * that suits the stage and attaches it; each kind first runs the Attach of its base and then adds
 * its own parts. The badge stays hidden until the race starts, when it also begins to follow the
 * car's health. From then on LateUpdate works out place, distance and visibility each frame and
 * calls the kind's UpdateState while the badge is seen.
 */
#include "raceui/CarMarkers.h"
#include "campaign/Campaign.h"
#include "core/Layers.h"
#include "core/Service.h"
#include "data/records/SideModeRecords.h"
#include "data/records/StageRecords.h"
#include "data/tuning/GlobalParams.h"
#include "driving/CarHealth.h"
#include "driving/CarUtils.h"
#include "driving/PlayerCar.h"
#include "engine/Log.h"
#include "engine/Random.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/ui/Painter.h"
#include "engine/ui/layout/Binding.h"
#include "flow/UIUtils.h"
#include "foundation/Numbers.h"
#include "multiplayer/MultiplayerManager.h"
#include "race/Race.h"
#include "race/RaceEvents.h"
#include "race/ghosts/GhostData.h"

DESCRIBE(CarMarkerBase, FIELD(maxScale), FIELD(maxSizeDistance), FIELD(minSizeDistance), FIELD(maxHideMarkerDistance),
         FIELD(farHideMarkerDistance));
DESCRIBE(CarPositionMarker, BASE(CarMarkerBase));
DESCRIBE(CarHealthBar, BASE(CarMarkerBase));
DESCRIBE(CarRivalHealthBar, BASE(CarMarkerBase));
DESCRIBE(CarGhostMarker, BASE(CarMarkerBase));
DESCRIBE(DuelCarMarker, BASE(CarMarkerBase));
TEMPLATE_COMPONENT(CarPositionMarker);
TEMPLATE_COMPONENT(CarHealthBar);
TEMPLATE_COMPONENT(CarRivalHealthBar);
TEMPLATE_COMPONENT(CarGhostMarker);
TEMPLATE_COMPONENT(DuelCarMarker);

namespace
{
int BossId()                                           // -1: none
{
    return RaceContextData::lastStage ? RaceContextData::lastStage->bossId : -1;
}

void ShowBoss(BossAvatarImage& icon)
{
    icon.SetAvatar(BossId());
    // Takes a disabled image as the sign that no picture was found.
    if (icon.image() && !icon.image()->enabled())
        LogError(fmt::format("Not found image for bossId: {}", BossId()));
}

// The interface knows no depth: left alone, a badge would show through the land.
bool IsBehindHill(Vector3 place)
{
    const Camera* camera = Camera::Main();
    const Vector3 way = camera ? place - camera->transform().position() : Vector3();
    // The ray runs from the camera to the badge and no further, and only the road layer can stop
    // it. Within a metre there is no test, which also keeps a zero vector out of Normalize; no
    // camera ends the same way.
    return Length(way) > 1 && CastRay({place - way, Normalize(way), Length(way), MaskOf(LayerRoad)}).collider != 0;
}

void ShowHealth(Image& fill, float share)
{
    KillTweens(fill);
    // The colour jumps at once while the bar takes half a second: a share of 0.25 is three parts
    // red to one green.
    fill.SetColor({1 - share, share, 0, 1});
    TweenFill(fill, share, 0.5f);
}
}

// Returns null when the stage type has no marker layout or the layout lacks a marker component.
CarMarkerBase* AddCarMarker(BaseCar& car)
{
    const auto layout = CarUtils::GetMarkerByStageType(RaceContextData::lastStageType());
    CarMarkerBase* marker = layout ? Instantiate(*layout, &car.object()).Get<CarMarkerBase>() : nullptr;
    if (marker)
        marker->Attach(car);
    return marker;
}

// What all have in common

void CarMarkerBase::Attach(BaseCar& car)
{
    constexpr float gap = 0.35f;                       // metres over the roof
    m_car = car;
    object().SetParent(&car.object(), false);
    transform().SetLocalPosition({0, car.bounds.Max().y + gap, 0});
    m_markerParent->alpha = m_body->alpha = 0;
    // Forced, so that the state is set whatever it was. It also starts the cooldown, so a rival
    // who joins during the race appears a moment later, by way of LateUpdate.
    SetVisible(false, true);
    if (RaceGameCtx::instance && RaceGameCtx::instance->isPlaying)     // a rival who joins on the way
        return OnRaceStarted();
    m_raceStarted = GlobalEventSystem<RaceStartedEvent>::Subscribe([this](const RaceStartedEvent&) { OnRaceStarted(); });
}

void CarMarkerBase::OnRaceStarted()
{
    m_raceStarted.End();
    // After the end of the race, damage no longer changes or removes the badge.
    m_raceEnded = GlobalEventSystem<RaceEndedEvent>::Subscribe([this](const RaceEndedEvent&) { m_healthChanged.End(); });
    if (CarHealth* health = m_car->Get<CarHealth>())
        m_healthChanged = health->HealthChangedEvent.Subscribe([this](int left, int most)
        {
            // 30 of 120 gives 0.25. The kind is told first; below 1 the badge then goes for good.
            OnHealthChanged(InverseLerp(0, float(most), float(left)));
            if (left < 1)
                DestroySelf();
        });
    SetVisible(true);
}

// Keeps the wish in m_isVisible apart from the state in m_isShown. A change that comes too soon
// after the last is put off, not lost, since LateUpdate asks again. Returns true only if it was
// carried out now. Unscaled time keeps the cooldown the same when the game runs slowly.
bool CarMarkerBase::SetVisible(bool visible, bool forced)
{
    m_isVisible = visible;
    if (!forced && (visible == m_isShown || Time::UnscaledNow() - m_lastSetVisibleTime < ANTI_STROBE_COOLDOWN))
        return false;
    m_isShown = visible;
    m_lastSetVisibleTime = Time::UnscaledNow();
    m_markerParent->object().SetActive(visible);
    KillTweens(*m_markerParent);
    TweenAlpha(*m_markerParent, visible ? 1 : 0, visible ? 0.5f : 0.25f);
    return true;
}

void CarMarkerBase::LateUpdate()
{
    constexpr float bodyFadeTime = 0.5f;               // seconds
    if (!m_car || !RaceGameCtx::instance)
        return;
    SetVisible(m_isVisible);                           // a wish that had to wait
    // A car without race info keeps its last known position.
    if (const RacerCarRaceInfo* info = m_car->cachedRacerCar ? RaceGameCtx::GetRaceInfo(*m_car->cachedRacerCar) : nullptr)
        m_position = info->position;
    if (const PlayerCar* player = RaceGameCtx::SafeGetPlayerCar())
        m_distanceToPlayer = m_car->positionOnTrack->distanceFromStart - player->baseCar->positionOnTrack->distanceFromStart;
    // The result is kept between looks, so the fade below may react up to this much late.
    constexpr float lookTime = 0.15f;                  // seconds; hills do not come at once, and rays through the land are dear
    if ((m_untilNextLook -= Time::Delta()) <= 0)
    {
        m_untilNextLook = lookTime;
        m_isBehindHill = IsBehindHill(transform().position());
    }
    // Comes before the check below, so that an unseen badge can still fade in again.
    m_body->alpha = MoveTowards(m_body->alpha, IsBodyWanted() ? 1 : 0, Time::Delta() / bodyFadeTime);
    if (!isSeen())
        return;
    // With maxScale 0.5, minSizeDistance 100 and maxSizeDistance 20, a car 60 ahead gets 1.25. The
    // distance is along the track and negative for a car behind the player.
    float scale = 1 + maxScale * InverseLerp(minSizeDistance, maxSizeDistance, m_distanceToPlayer);
    if (const Camera* camera = Camera::Main())
    {
        constexpr float near = 6;                      // metres from the camera: nearer ones look no larger
        // At 3 metres the badge has half its size, which makes up for the nearness.
        scale *= std::min(Distance(transform().position(), camera->transform().position()) / near, 1.0f);
        transform().SetRotation(camera->transform().rotation());
    }
    m_markerParent->transform().SetLocalScale({scale, scale, scale});
    UpdateState();
}

// A limit of zero or less is switched off. With limits of 5 and 200 the body shows strictly
// between them; a car behind the player has a negative distance and so fails the first.
bool CarMarkerBase::IsBodyWanted() const
{
    return (maxHideMarkerDistance <= 0 || m_distanceToPlayer > maxHideMarkerDistance) &&
           (farHideMarkerDistance <= 0 || m_distanceToPlayer < farHideMarkerDistance) && !m_isBehindHill;
}

// Their kinds

void CarPositionMarker::Attach(BaseCar& car)
{
    CarMarkerBase::Attach(car);
    // Against a boss his face takes the place of the number.
    const bool isBossDuel = BossId() != -1 && m_bossIcon;
    m_positionText->object().SetActive(!isBossDuel);
    m_bossIcon->object().SetActive(isBossDuel);
    if (isBossDuel)
        ShowBoss(*m_bossIcon);
}

void CarPositionMarker::UpdateState()
{
    constexpr float restTime = 0.2f;                   // seconds; cars side by side change places all the time
    static const std::string unknown = "?";
    m_positionTimer -= Time::Delta();
    // Compares with what is shown, so a change during the rest is caught up later, and one that
    // has been undone by then never appears.
    if (m_position == m_lastPosition || m_positionTimer > 0)
        return;
    m_lastPosition = m_position;
    m_positionTimer = restTime;
    // A place outside the range, such as one not yet known, shows as a question mark. The upper
    // end depends on the kind of marker.
    m_positionText->SetText(m_position >= 1 && m_position <= maxPositions() ? UIUtils::IntToStringNonAlloc(m_position) : unknown);
}

void CarHealthBar::OnHealthChanged(float share)
{
    ShowHealth(*m_fill, share);
}

void CarRivalHealthBar::Attach(BaseCar& car)
{
    CarPositionMarker::Attach(car);
    // An unhurt rival shows no bar; the first loss of health brings it up.
    m_healthBar->SetActive(false);
}

void CarRivalHealthBar::OnHealthChanged(float share)
{
    ShowHealth(*m_fill, share);
    if (share < 1)
        m_healthBar->SetActive(true);
}

void CarGhostMarker::Attach(BaseCar& car)
{
    CarPositionMarker::Attach(car);
    // The base hides the place in a boss duel; a ghost shows it all the same.
    m_positionText->object().SetActive(true);
    // The first test keeps a racer without a car from matching a car without a racer.
    const auto drivesIt = [&car](const MpRacerInfo& info) { return info.racerCar && info.racerCar == car.cachedRacerCar; };
    MultiplayerManager* league = DependencyInjector::Resolve<MultiplayerManager>();
    const MpRacerInfo* racer = league ? league->FindPlayerInfo(drivesIt) : nullptr;
    if (!racer)
        return;
    // Raises or shifts the badge for this car model, on top of the height that the base has set.
    if (const PlayerCarMetaVask* model = racer->ghostData ? BaseModel::GetById<PlayerCarMetaVask>(racer->ghostData->carId) : nullptr)
        transform().SetLocalPosition(transform().localPosition() + model->carMarkerOffset);
    // Names are shown letter for letter, with no tags in them obeyed.
    m_nicknameText->richText = false;
    m_nicknameText->SetText(racer->GetShortName());
    // The picture may arrive after the badge has gone, so the callback holds the image's reference
    // and checks it first.
    racer->LoadAvatar([image = m_avatarImage](SpriteRef avatar)
    {
        if (image)
            image->sprite = std::move(avatar);
    });
}

void CarGhostMarker::UpdateState()
{
    CarPositionMarker::UpdateState();
    // The steps below use the camera without asking whether there is one.
    if (m_nicknameText && Camera::Main())
        KeepNameReadable();
}

Rect CarGhostMarker::NameOnScreen() const
{
    const RectTransform& room = m_nicknameText->rectTransform();
    const std::array<Vector3, 4> corners = room.WorldCorners();
    const Vector3 from = Camera::Main()->WorldToViewport(corners[0]), to = Camera::Main()->WorldToViewport(corners[2]);
    // Narrows the text's room to the text itself, kept in the middle: a room from 0.4 to 0.6 that
    // is half filled gives 0.45 to 0.55. Otherwise short names would seem to collide.
    const float width = (to.x - from.x) * m_nicknameText->PreferredSize().x / room.size().x;
    return {(from.x + to.x - width) / 2, from.y, width, to.y - from.y};
}

// Where ghosts drive side by side, the farther one's name moves up above the nearer one's.
void CarGhostMarker::KeepNameReadable()
{
    constexpr float speed = 700;                       // of the layout's units in a second; a line has 180
    RectTransform& room = m_nicknameText->rectTransform();
    Rect place = NameOnScreen();
    // Takes the present lift off again, so that each frame starts from the resting place and the
    // name can sink back. A height of 0.09 for 180 units makes a unit 0.0005.
    const float unit = place.height / room.size().y, lowest = place.y - m_lift * unit;
    place.y = lowest;
    const std::vector<Canvas*> canvases = Canvas::All();                       // the nearest comes last
    // Goes from the nearest badge up to this one, so only nearer names can push it and two never
    // push each other.
    for (auto canvas = canvases.rbegin(); canvas != canvases.rend() && &(*canvas)->object() != &object(); ++canvas)
    {
        const CarGhostMarker* nearer = (*canvas)->Get<CarGhostMarker>();
        if (!nearer || !nearer->isSeen() || !nearer->m_nicknameText)
            continue;
        const Rect other = nearer->NameOnScreen(), shared = Overlap(place, other);
        // The raised place counts for the names that follow. From 0.50 to a top of 0.61 takes 220
        // units, about a third of a second.
        if (shared.width > 0 && shared.height > 0)
            place.y = other.YMax();
    }
    const float before = std::exchange(m_lift, MoveTowards(m_lift, (place.y - lowest) / unit, speed * Time::Delta()));
    // Adds only the change, so that the position from the layout stays the base.
    room.SetAnchoredPosition(room.anchoredPosition() + Vector2(0, m_lift - before));
}

int CarGhostMarker::maxPositions() const
{
    return GlobalParams::instance().multiplayer.maxOpponentsCount;
}

void DuelCarMarker::Attach(BaseCar& car)
{
    // Shared between markers, so that each new one draws on the same sequence instead of beginning
    // its own.
    static RandomSequence faces;
    CarMarkerBase::Attach(car);
    if (const FreeRideRivalsDifficultyMeta* duel = FreeRideManager::GetCurrentDifficultyMeta())
    {
        m_coloredBorder->borderColor = duel->MarkerColor;
        m_iconText->SetText(fmt::format("{} {}", UIUtils::SOFT_TAG, FormatCash(duel->BetAmount)));
    }
    if (!m_rivalIcon)
        return;
    if (m_rivalIcon->sprites.empty())
        return ShowBoss(*m_rivalIcon);
    m_rivalIcon->SetImageByIndex(faces.Next(int(m_rivalIcon->sprites.size())));
    // Forced past the cooldown that the base has just started, so a duel rival shows his face
    // before the race begins.
    SetVisible(true, true);
}
