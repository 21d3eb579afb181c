/*
 * Base for screens that list races: it owns one pool of cards, and a screen fills its list by
 * calling GetNextTemplate for each card it wants.
 */
#pragma once
#include "campaign/screens/RaceChainTemplate.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/text/Text.h"
#include "flow/ContextOwner.h"
#include "flow/spare/TemplatePool.h"

// What screens with a scrolling list of races have in common.
class BaseChainContext : public BaseContext
{
public:
    bool shouldPauseMainRender() const override { return true; }
    BackButtonDisplayMode backButtonDisplayMode() const override { return BackButtonDisplayMode::Show; }
    void Preload() override;
    virtual bool IsAnimating() const { return false; }

protected:
    // Called only for its side effect: the pool exists before the first card is asked for.
    void OnActivate() override { raceChainTemplates(); }
    // Runs with the pool in place. Cards taken here are disabled and reusable as soon as it
    // returns.
    virtual void OnPreload() {}

    RaceChainTemplate& GetNextTemplate();              // a card in the list
    TemplatePool<RaceChainTemplate>& raceChainTemplates();

    Ref<ScrollView> scrollRect{this, "scrollRect"};
    Ref<SceneObject> scrollViewContent{this, "content"};
    Ref<RaceChainTemplate> raceChainTemplate{this, "raceChainTemplate"};
    Ref<Text> raceName{this, "raceName"}, raceDescription{this, "raceDescription"};

private:
    // Empty until raceChainTemplates() is first called.
    std::optional<TemplatePool<RaceChainTemplate>> m_raceChainTemplates;
};
