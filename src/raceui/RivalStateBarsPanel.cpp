// In a pursuit: a row for each rival, with its health and how long it has stood.
#include "campaign/StageMetaWrapper.h"
#include "core/Waits.h"
#include "data/records/StageRecords.h"
#include "driving/CarHealth.h"
#include "driving/CarResetToTrack.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/ui/Image.h"
#include "engine/ui/layout/Binding.h"
#include "engine/ui/text/Text.h"
#include "flow/UIUtils.h"
#include "race/Race.h"

// One row of the panel. Health is polled through UpdateState, while the progress of standing
// arrives by the subscription that Link makes; both end in the same arrested look once health is
// gone.
class RivalStateBar : public Component
{
public:
    Color emptyColor{1, 0, 0, 1}, fullColor{0, 1, 0, 1};

    void Link(RacerCar& racer, int position)
    {
        m_health = racer.Get<CarHealth>();
        // At least 1, as UpdateState divides by it. A racer without CarHealth gets 0 of 1 and
        // shows as arrested from the start.
        m_maxHealth = m_health ? std::max(m_health->maxHealth(), 1) : 1;
        // The handler uses this row, so the subscription is held in the row itself.
        if (CarResetToTrack* reset = racer.Get<CarResetToTrack>())
            m_stands = reset->StandEvent.Subscribe([this](bool, float progress) { m_arrestFill->SetFillAmount(progress); });
        m_arrestFill->SetFillAmount(0);
        m_position->SetText(UIUtils::IntToStringNonAlloc(position));
        UpdateState();
    }

    void UpdateState()
    {
        const int health = m_health ? m_health->health() : 0;      // it goes when its car is out
        // 30 of 120 gives 0.25: a quarter of the bar, in a colour a quarter of the way from empty
        // to full.
        const float share = float(health) / float(m_maxHealth);
        m_healthFill->SetFillAmount(share);
        m_healthFill->SetColor(Lerp(emptyColor, fullColor, share));
        m_arrestedBadge->SetActive(health < 1);
        if (health >= 1)
            return;
        // Ended before the bar is cleared, so that later progress cannot fill it again; only
        // another Link would subscribe anew.
        m_stands.End();
        m_arrestFill->SetFillAmount(0);
    }

private:
    Ref<Text> m_position{this, "positionText"};
    Ref<Image> m_healthFill{this, "healtBarFillImage"}, m_arrestFill{this, "arrestFillImage"};
    Ref<SceneObject> m_arrestedBadge{this, "arrestedBadge"};
    Ref<CarHealth> m_health;
    int m_maxHealth = 1;
    Subscription m_stands;
};

class RivalStateBarsPanel : public Component
{
    void Start() override
    {
        const StageMetaWrapper* race = RaceContextData::raceMetaWrapper.get();
        // The panel removes itself before any row is made. Without a meta wrapper it stays, and
        // keeps the title it has.
        if (!RaceGameCtx::instance || (race && !race->withViolators()))
            return Destroy(object());
        if (race)
            UIUtils::SetTextLocTag(*m_title, race->policeVisual() ? "#police_rivals" : "#elimination_rivals");
        m_template->object().SetActive(false);
        // Racers who have failed, have no car or are the player get no row. The number shown
        // counts rows, not racers: if the second rival is out, the third gets number 2.
        for (const RacerCarRaceInfo& racer : RaceGameCtx::instance->racers)
            if (!racer.failed && racer.racerCar && !RaceGameCtx::IsPlayerCar(*racer.racerCar))
            {
                RivalStateBar& row = *m_rows.emplace_back(Instantiate(*m_template, m_barsContainer.get()));
                row.object().SetActive(true);
                row.Link(*racer.racerCar, int(m_rows.size()));
            }
    }

    void LateUpdate() override
    {
        // Only health waits for this clock; the bar for standing follows its event directly.
        if (m_rareUpdate.IsReady(Time::Delta()))
            for (const Ref<RivalStateBar>& row : m_rows)
                row->UpdateState();
    }

    Ref<SceneObject> m_barsContainer{this, "barsContainer"};
    Ref<RivalStateBar> m_template{this, "rivalStateBarTemplate"};
    Ref<Text> m_title{this, "titleText"};
    RareUpdate m_rareUpdate{0.1f};                     // seconds
    std::vector<Ref<RivalStateBar>> m_rows;
};

DESCRIBE(RivalStateBar, FIELD(emptyColor), FIELD(fullColor));
TEMPLATE_COMPONENT(RivalStateBar);
DESCRIBE(RivalStateBarsPanel, STORED_AS("RivalStateBarsPanel"));
TEMPLATE_COMPONENT(RivalStateBarsPanel);
