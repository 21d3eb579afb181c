#pragma once
// News of leagues, on the global event bus.
#include "core/GlobalEventSystem.h"

struct DropReward;
struct RestMpSubLeagueConfig;

struct MultiplayerLeagueUpEvent { const RestMpSubLeagueConfig* config; const DropReward* reward; };
