#pragma once
// How the player stands where place and time do not tell it: drift points, touches, the next gate of a knockout.
#include "data/rules/StageKinds.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"

class RaceManager;

class RaceGoal : public Component
{
public:
    Color goodColor, badColor;

    void Link(StageKind::Goal goal);                   // hides it in races that need none

    void Awake() override;
    void Update() override;

private:
    struct Standing
    {
        int figure = -1, beside = -1;
        int mood = 0;                                  // 1: as it should be, -1: in danger

        bool operator==(const Standing&) const = default;
    };

    void UpdateDrift(const RaceManager& race);
    void UpdateKnockout(const RaceManager& race);
    bool Show(Standing standing);                      // false: as before

    Ref<Text> m_caption{this, "caption"}, m_figure{this, "figure"}, m_beside{this, "beside"};
    Ref<Image> m_bar{this, "bar"};
    StageKind::Goal m_goal{};
    Standing m_shown;
    int m_touchesAllowed = 0;
    Subscription m_touches;
};
