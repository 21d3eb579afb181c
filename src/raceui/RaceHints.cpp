// Small texts over a race, for developers: where on the road the player is.
#include "core/Waits.h"
#include "driving/PlayerCar.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/ui/layout/Binding.h"
#include "engine/ui/text/Text.h"
#include "persistence/UserSettings.h"
#include "race/Race.h"

class RaceDebugRaceProgressHint : public Component     // while UserSettings::showDebugInfo is on
{
    void Update() override
    {
        // Everything below, hiding included, happens only about ten times a second.
        if (!m_rareUpdate.IsReady(Time::Delta()))
            return;
        const PlayerCar* player = RaceGameCtx::SafeGetPlayerCar();
        // The order guards the reads: the player is checked before his car is asked for its place,
        // and without a track item there would be no name to print below.
        const bool isShown = UserSettings::showDebugInfo && player && player->baseCar->positionOnTrack->trackItem;
        m_placeText->object().SetActive(isShown);
        m_heightText->object().SetActive(isShown);
        if (!isShown)
            return;
        const PositionOnTrack& place = *player->baseCar->positionOnTrack;
        // Rounded before sign and color are chosen, so they fit the printed number: 0.4 gives a
        // white "0", 3.2 a green "+3", -3.2 an orange "-3".
        const int height = int(std::nearbyint(place.basisOrigin.y));
        m_placeText->SetText(fmt::format("Distance: {:.0f}\nname: {}", place.distanceFromStart, place.trackItem->object().name));
        // Formatting brings its own minus but no plus, so the plus is added here.
        m_heightText->SetText(fmt::format("{}{}", height > 0 ? "+" : "", height));
        m_heightText->SetColor(height < 0 ? Color{1, 0.64f, 0, 1} : height > 0 ? Color{0, 1, 0, 1} : Color{1, 1, 1, 1});
    }

    Ref<Text> m_placeText{this, "placeText"}, m_heightText{this, "heightText"};
    RareUpdate m_rareUpdate{0.1f};                     // seconds
};

DESCRIBE(RaceDebugRaceProgressHint, STORED_AS("RaceDebugRaceProgressHint"));
TEMPLATE_COMPONENT(RaceDebugRaceProgressHint);
