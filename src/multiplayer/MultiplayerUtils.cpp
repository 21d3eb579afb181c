// Times of runs; names and pictures of leagues and seasons.
#include "account/SocialManager.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "flow/UIUtils.h"
#include "multiplayer/MultiplayerAvatars.h"
#include "multiplayer/MultiplayerManager.h"
#include "race/CutsceneManager.h"

// Takes CutsceneManager::leagueIntro off the run's time before it is formatted. A time shorter
// than that gives zero instead of a negative text, and so does the -1 that means there is no best
// time.
std::string MultiplayerUtils::FormatRunTime(float seconds)
{
    return UIUtils::RaceTimeString(std::max(seconds - CutsceneManager::leagueIntro, 0.0f));
}

std::string MultiplayerUtils::GetLeagueName(int subLeagueIndex)
{
    return LocDB::Get(fmt::format("#mp_league_{}", subLeagueIndex));
}

std::string MultiplayerUtils::GetLeagueDescription(int subLeagueIndex)
{
    return LocDB::Get(fmt::format("#mp_league_description_{}", subLeagueIndex));
}

int MultiplayerUtils::SubLeagueIdToIndex(std::string_view subLeagueId)
{
    // The index is the position in the manager's list of sub-leagues, found by a search from the
    // front at each call. An unknown id, or an empty list, gives -1, so check before using it as
    // an index.
    const std::span<const RestMpSubLeagueConfig> all = Service<MultiplayerManager>().leaguesMeta();
    const auto found = std::ranges::find(all, subLeagueId, &RestMpSubLeagueConfig::subLeagueId);
    return found == all.end() ? -1 : int(found - all.begin());
}

SpriteRef MultiplayerUtils::GetSeasonBackground(int seasonId)
{
    return ResourcesUtils::GetMpSeasonBackground(CorrectSeasonCoverId(seasonId));
}

void MultiplayerUtils::LoadFacebookAvatar(OnAvatar onLoaded, int size)
{
    // The callback is captured by value, since the parameter is gone if the picture arrives after
    // this function has returned.
    Service<SocialManager>().LoadFacebookPicture(size, [onLoaded](const std::string& file)
    {
        onLoaded(MultiplayerAvatars::CreateAvatarSprite(file));
    });
}
