#pragma once
// News of the map and its campaigns, on the global event bus.
#include "core/GlobalEventSystem.h"

class IRaceMetaWrapper;

struct EnterToWorldMapRootEvent {};
struct ExitFromWorldMapEvent {};
struct StageSelectedEvent { IRaceMetaWrapper* stageMeta; };
struct ChapterCompletedEvent { int campaignId; int chapterId; };
