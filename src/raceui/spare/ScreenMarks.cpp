// Marks for whoever hangs something into the race's screen.
#include "engine/Template.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/layout/Binding.h"

class HeadsUpDisplayPositionsProvider : public Component
{
public:
    Ref<RectTransform> healthDisplayPosition{this, "healthDisplayPosition"}, speedometerDisplayPosition{this, "carDashboard"};
};

class RaceDebugRacersSpecsPanel : public Component     // a text into which a developer may write about the racers
{
};

DESCRIBE(HeadsUpDisplayPositionsProvider, STORED_AS("HeadsUpDisplayPositionsProvider"));
TEMPLATE_COMPONENT(HeadsUpDisplayPositionsProvider);
DESCRIBE(RaceDebugRacersSpecsPanel, STORED_AS("RaceDebugRacersSpecsPanel"));
TEMPLATE_COMPONENT(RaceDebugRacersSpecsPanel);
