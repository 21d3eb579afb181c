// What the league is like for friends who play three races on five evenings a week, each at hours of his own: a month of it, asked from
// the server as the game would ask it. Prints how often they meet, how many of their races are on one road, and how fast they climb.
#include "../../tests/server/Visitor.h"
#include "../../tests/support/Folder.h"
#include "data/Database.h"
#include "data/records/StageRecords.h"
#include "data/tuning/Tuning.h"
#include "engine/Random.h"
#include "engine/Resources.h"
#include "multiplayer/RestMultiplayer.h"
#include "race/ghosts/GhostData.h"
#include "server/league/League.h"
#include <atomic>
#include <fmt/format.h>
#include <map>
#include <span>

namespace
{
constexpr int weeks = 4, evenings = 5, races = 3;
// Looked up by car class less one; the row picks both the car and the recorded run that is driven.
constexpr int goodRuns[] = {3, 10, 13, 17, 21, 23};    // rows of ComputerDrivers.json, one for each class of cars: so do all drive

struct Racer
{
    std::string token;
    int bestClass = std::size(goodRuns);               // of his cars
    int met = 0;                                       // races with friends
    int friends = 0, tooFast = 0, unfair = 0;          // met; out of his reach; in another run than the one nearest to his time
    int points = 0, coins = 0;
    std::map<int, int> onTrack;                        // races of this week
    int mostOnTrack = 0;                               // in any week
};

// Building a Month plays all of it; afterwards its racers hold the results. The order of the
// members matters: the server needs the folder and reads the seconds, and the visitor needs the
// server's address. They are destroyed in reverse.
struct Month
{
    TemporaryFolder folder;
    // The server's clock, moved on by hand, so a month passes without waiting. Atomic, because the
    // server may read it from a thread of its own.
    std::atomic<int64_t> seconds = 0;                  // since a Monday's midnight
    GameServer server{{.folder = folder.path, .clock = [this]
    {
        return DateTime{DateTime::From(2024, 5, 6).ticks + seconds * DateTime::TicksPerSecond};
    }, .waitsForDisk = false}};
    Visitor visitor{server.address()};
    LeagueRules rules = LeagueRules::Load().value();
    RandomSequence chance{1};
    std::vector<Racer> racers;

    // Needs at least one player. Only the first is held to the given class, the others have cars
    // of all classes.
    Month(int players, int bestClassOfFirst) : racers(size_t(players))
    {
        racers.front().bestClass = bestClassOfFirst;
        for (Racer& racer : racers)
        {
            racer.token = visitor.SignIn(RandomName()).svLoginToken;
            Ask<RestMpLobbyResult>(racer, Requests::MP_CHANGE_PROFILE, {});
        }
        for (int week = 0; week < weeks; ++week)
            PlayWeek(week);
    }

    // Signs the form with a fresh request number and the racer's token. An error in the answer
    // makes value() throw, so a refused request stops the run instead of spoiling its numbers.
    template<class Answer>
    Answer Ask(const Racer& racer, const RequestRow& request, WebForm form)
    {
        form.insert(form.end(), {FormField(Requests::FIELD_REQUEST_ID, RandomName()), FormField(Requests::FIELD_USER_TOKEN, racer.token)});
        return GameErrors::ReadResult<Answer>(visitor.Post(request.path, std::move(form)).body).value();
    }

    void PlayWeek(int week)
    {
        constexpr int64_t hour = 3600;
        std::multimap<int64_t, Racer*> visits;
        for (Racer& racer : racers)
        {
            racer.onTrack.clear();
            // Two different days off, whatever the draw: 5 leaves out days 5 and 1. The five that
            // remain are the evenings that main reckons with.
            const int free = chance.Next(7);
            for (int day = 0; day < 7; ++day)
                if (day != free && day != (free + 3) % 7)
                    visits.emplace((week * 7 + day) * 24 * hour + 18 * hour + chance.Next(4 * hour), &racer);
        }
        for (const auto& [start, racer] : visits)
        {
            // Visits come in order of time, but races are played one after another. If one visit
            // starts at 18:00 and its three races take 141 s each with their pauses, another due
            // at 18:02 begins at 18:07:03, since the clock must not go back.
            seconds = std::max<int64_t>(seconds, start);
            for (int race = 0; race < races; ++race)
                Race(*racer);
        }
    }

    void Race(Racer& racer)
    {
        constexpr int pause = 50;                      // seconds between two runs
        seconds += pause;
        const int maxCarClass = Ask<RestMpEnterResult>(racer, Requests::MP_ENTER, {}).lobby->projection->maxCarClass;
        // The best class he owns, or the highest the league lets him use if that is lower: with
        // all six classes and a limit of 4, he drives row 17.
        const int row = goodRuns[std::min(racer.bestClass, maxCarClass) - 1];
        const auto start = Ask<RestMpStartBattleResult>(racer, Requests::MP_BATTLE_START, {
            FormField("carId", rules.computers.cars[size_t(row)].carId), FormField("carRating", 20),
            FormField("ghostVersion", GhostData::staticGhostVersion())});

        const int track = start.trackId();
        const std::string file = ReadResource(fmt::format("Ghosts/{}-{}", track, row), {".gst"}).value();
        GhostData run = GhostData::SerializeFromBytes(file, track, RaceType::Multiplayer).value();
        // Up to 5% slower than the recording, so that results differ: a run of 80 s ends between
        // 80 and 84 s. The score is taken afterwards, in milliseconds, to agree with the uploaded
        // ghost.
        run.Stretch(1 + 0.05f * float(chance.NextDouble()));
        const int score = int(run.raceTime * 1000);
        CountFriends(racer, start, score);
        // PlayWeek clears the counts each week, while the highest one is kept over the month.
        racer.mostOnTrack = std::max(racer.mostOnTrack, ++racer.onTrack[track]);

        // The division rounds down and the added second makes up for it: after 83,400 ms the clock
        // moves by 84 s, so the race does not end sooner than its score says.
        seconds += score / 1000 + 1;
        const auto end = Ask<RestMpFinishBattleResult>(racer, Requests::MP_BATTLE_FINISH, {
            FormField("raceId", start.raceId), FormField("score", score),
            FormFile("ghost", run.SerializeToBytes(track, RaceType::Multiplayer))});
        racer.points += std::ranges::find(*end.raceResults, true, &RestMpFinishBattlePlayerInfo::isPlayer)->playerRatingDif;
        racer.coins += end.projection->FindReward(RestMpRewardReason::BATTLE).actualCoins();
    }

    // Compares each friend's run that the server chose with the racer's own time. A lower score is
    // the faster one.
    void CountFriends(Racer& racer, const RestMpStartBattleResult& start, int score)
    {
        const int before = racer.friends;
        for (const auto& [player, ghost] : start.opponents.value_or(std::vector<RestMpStartBattlePlayer>()))
            if (!player.name.starts_with(ComputerDriver::mark))
                server.WithDatabase([&](Sql& sql)
                {
                    // How close the best stored run of this friend on this track comes to the
                    // racer's time, in any car: the fairest choice the server had.
                    const int nearest = sql.Row("SELECT MIN(ABS(score - ?)) FROM mpBestRuns JOIN mpPlayers USING (account) "
                                                "WHERE track = ? AND name = ?", score, start.trackId(), player.name)->Int(0);
                    ++racer.friends;
                    // Faster by more than a fourteenth: against 84,000 ms, anything below 78,000.
                    racer.tooFast += ghost.score < score - score / 14;
                    // Further off than the nearest run by more than 5% of the score. At 80,000 ms
                    // with a nearest run 1,000 away, a ghost at 86,000 counts, as 6,000 is more
                    // than 1,000 + 4,000.
                    racer.unfair += std::abs(ghost.score - score) > nearest + score / 20;
                });
        // Adds at most one for a race, however many friends were in it.
        racer.met += racer.friends > before;
    }
};
}

int main()
{
    if (!LoadTables() || !LoadTuning())
        return 1;
    constexpr int anyClass = std::size(goodRuns), all = 20;
    // Of each group only the first so many racers are summed up. In the last two that is the one
    // with the first car, so the three with all cars do not blur his numbers.
    const struct { const char* who; int players, bestClassOfFirst, counted; } groups[] = {
        {"1 player", 1, anyClass, all}, {"2 equal ones", 2, anyClass, all}, {"4", 4, anyClass, all}, {"20", 20, anyClass, all},
        {"1 with the first car", 1, 1, 1}, {"he, among 3 with all", 4, 1, 1},
    };
    fmt::print("                      races with friends   on one road   friends: too fast, in the wrong car   points a week   coins\n");
    for (const auto& [who, players, bestClassOfFirst, counted] : groups)
    {
        const Month month(players, bestClassOfFirst);
        Racer sum;
        const int count = std::min(players, counted);
        for (const Racer& racer : std::span(month.racers).first(size_t(count)))
        {
            sum.met += racer.met;
            sum.friends += racer.friends;
            sum.tooFast += racer.tooFast;
            sum.unfair += racer.unfair;
            sum.points += racer.points;
            sum.coins += racer.coins;
            sum.mostOnTrack = std::max(sum.mostOnTrack, racer.mostOnTrack);
        }
        // At least 1, as a lone player meets no friends and the shares below divide by it. Seasons
        // are weeks of one racer: 4 racers over 4 weeks make 16.
        const int friends = std::max(sum.friends, 1), seasons = count * weeks;
        // Whole numbers, rounded towards zero. 16 seasons hold 240 races, so 60 with friends are
        // 25%; the share on one road is that of the worst week of any racer, where 6 of 15 races
        // make 40%.
        fmt::print("{:22}{:17}%{:13}%{:19}%{:17}%{:16}{:8}\n", who, 100 * sum.met / (seasons * evenings * races),
                   100 * sum.mostOnTrack / (evenings * races), 100 * sum.tooFast / friends, 100 * sum.unfair / friends,
                   sum.points / seasons, sum.coins / seasons);
    }
    return 0;
}
