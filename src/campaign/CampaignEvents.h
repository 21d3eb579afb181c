#pragma once
// News of the map and its campaigns, on the global event bus.
#include "core/GlobalEventSystem.h"

class StageMetaWrapper;

struct EnterToWorldMapRootEvent {};
struct ExitFromWorldMapEvent {};
struct StageSelectedEvent { StageMetaWrapper* stageMeta; };
struct ChapterCompletedEvent { int campaignId; int chapterId; };
