#include "campaign/screens/WorldMapRootState.h"
#include "campaign/CampaignEvents.h"
#include "campaign/screens/CarShow.h"
#include "campaign/screens/UIRaceChoiceContext.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "garage/GarageEvents.h"
#include "garage/screens/UITopGarageRowContext.h"
#include "track/Track.h"

void WorldMapRootState::BuildScene()
{
    NewRootCanvas();
}

void WorldMapRootState::OnEnter()
{
    BaseGameState::OnEnter();
    m_garageLoaded = GlobalEventSystem<GarageLoadedEvent>::Subscribe([this](auto&) { MakeWayForGarage(); });
    ShowRaces();
    GlobalEventSystem<EnterToWorldMapRootEvent>::Raise({});
}

void WorldMapRootState::OnResume()
{
    BaseGameState::OnResume();
    if (m_backdrop)
        return;
    contextOwner->ClearAll();                          // the garage's screens
    ShowRaces();
    contextOwner->MakeCurrentSetupUnescapable();
}

void WorldMapRootState::ShowRaces()
{
    if (!m_backdrop)
        m_backdrop = Instantiate(*LoadResource<SceneObject>("Scenes/TexasDusk"));
    contextOwner->Push<UITopGarageRowContext>();
    contextOwner->Push<UIRaceChoiceContext>();
}

void WorldMapRootState::MakeWayForGarage()
{
    SetCurrentTrack(nullptr);
    if (CarShow* show = FindComponent<CarShow>())
        DestroyNow(show->object());
    if (m_backdrop)
        DestroyNow(*m_backdrop);
}
