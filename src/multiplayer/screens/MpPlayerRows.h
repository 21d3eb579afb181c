#pragma once
// The row of one player, and the lists that are made of such rows. A row shows as much as its layout has room for.
#include "flow/kit/ItemList.h"
#include "flow/widgets/Badges.h"
#include "multiplayer/RestMultiplayer.h"

// By how many places somebody has moved in the ratings. Below 0 he has risen.
class MpPlayerPositionProgress : public Component
{
public:
    bool usePrefix = true;
    Color positiveColor{0, 0.8f, 0, 1}, neutralColor{0.5f, 0.5f, 0.5f, 1}, negativeColor{0.8f, 0, 0, 1};
    float positiveArrowAngle = 0, neutralArrowAngle = 270, negativeArrowAngle = 180;   // degrees

    void Set(int diff);

private:
    Ref<Text> m_positionText{this, "placesMoved"};
    Ref<Image> m_arrowImage{this, "movedArrow"};
};

class MpPlayerInfoTemplate : public Component
{
public:
    virtual void Link(const MpPlayerInfoBase& player, bool shortName);
    void SetPlayerSelect(bool selected) { m_playerSelect->SetActive(selected); }

protected:
    Ref<Text> m_racePositionText{this, "racePosition?"};

private:
    void SetAvatar(SpriteRef sprite);

    Ref<Text> m_nameText{this, "playerName"}, m_carText{this, "playerCar?"};
    Ref<Text> m_ratingText{this, "playerRating?"}, m_positionText{this, "ratingPosition?"};
    Ref<SceneObject> m_positionProgress{this, "positionProgress?"};
    Ref<Image> m_avatarImage{this, "avatarImage?"};
    Ref<SceneObject> m_avatarLoading{this, "avatarLoading?"}, m_playerSelect{this, "playerSelect?"};
    MpPlayerInfoBase m_playerInfo;                     // a copy, through which his picture still arrives
    Subscription m_avatarChanged;
};

// The same with his time: in the result with the points that he has won, during the race as a bar that follows him.
class MpRacerInfoTemplate : public MpPlayerInfoTemplate
{
public:
    void Link(const MpPlayerInfoBase& player, bool shortName) override;
    void LinkRacer(const MpRacerInfo& racer);
    void UpdateRaceState();
    void SetTime(float seconds);
    const MpRacerInfo* racer() const { return m_racer; }

private:
    Ref<Text> m_timeText{this, "raceTime?"};
    Ref<TextBadge> m_addRatingTextBadge{this, "ratingChange?"};
    Ref<SceneObject> m_activePanel{this, "activePanel?"}, m_deactivePanel{this, "deactivePanel?"};
    const MpRacerInfo* m_racer = nullptr;              // lasts as long as the race
};

// Beside an ItemList: players in the order in which they are given.
template<class Row>
class MpPlayersPanelBase : public Component
{
public:
    void Link(const MpRacers& players)
    {
        Get<ItemList>()->template Fill<Row>(players, [](Row& row, const MpRacerInfo* player) { row.Link(*player, true); });
    }
    void Clear() { Link({}); }
};

class MpPlayersPanel : public MpPlayersPanelBase<MpPlayerInfoTemplate>
{
};

class MpRacersPanel : public MpPlayersPanelBase<MpRacerInfoTemplate>
{
};

// Beside an ItemList: a piece of the ratings. If it scrolls, it opens a few rows above the player's own.
class MpLeaderboardPanel : public Component
{
public:
    using Players = std::span<const RestMpPlayerInfo>;

    void Link(Players top, Players near = {});
    void Clear();                                      // it waits for a list
    void ShowOffline() { Get<ItemList>()->ShowOffline(); }

private:
    Ref<SceneObject> m_separator{this, "separator?"};  // between the two lists
};
