#pragma once
// The whole game, in the hands of somebody who talks to its MultiplayerManager as the lobby does.
#include "app/ServerLink.h"
#include "campaign/StageMetaWrapper.h"
#include "core/Service.h"
#include "economy/money/MoneyManager.h"
#include "engine/Resources.h"
#include "flow/Game.h"
#include "multiplayer/MultiplayerManager.h"
#include "race/modes/MultiplayerRace.h"
#include "raceui/RaceStates.h"
#include "server/GameServer.h"
#include "server/league/ComputerDrivers.h"

template<class T>
struct LeagueReply
{
    std::optional<T> answer;
    std::optional<ServerError> error;

    const T* operator->() const { return &answer.value(); }
    std::string code() const { return !error ? "" : error->restError ? error->restError->code : error->message; }
};

struct LeaguePlayer : Game
{
    explicit LeaguePlayer(DriverOptions options = {.autopilot = true}) : Game(std::move(options)) { Run(1); }

    static MultiplayerManager& manager() { return Service<MultiplayerManager>(); }
    static int coins() { return MoneyManager::main().totalSoft(); }
    static int rating() { return manager().projection.value().playerRating; }
    static void OnServer(const std::function<void(Sql&)>& use) { Service<ServerLink>().ownServer()->WithDatabase(use); }

    // `send` gets the two callbacks. Exactly one must be called, and not inside it.
    template<class T, class Send>
    LeagueReply<T> Await(Send send)
    {
        LeagueReply<T> outcome;
        int calls = 0;
        send([&](const T& answer) { outcome.answer = answer, ++calls; },
             [&](const ServerError& error) { outcome.error = error, ++calls; });
        CHECK(calls == 0);
        RunUntil([&] { return calls > 0; }, 60);
        Step();
        REQUIRE(calls == 1);
        return outcome;
    }

    auto Enter() { return Await<RestMpEnterResult>([](auto ok, auto failed) { manager().Enter(ok, failed); }); }
    auto Start() { return Await<RestMpStartBattleResult>([](auto ok, auto failed) { manager().StartRace(ok, failed); }); }
    auto Top() { return Await<RestMpRatingsBaseResult>([](auto ok, auto failed) { manager().LoadRatingsTop(ok, failed); }); }
    auto Results()
    {
        return Await<RestMpFinishBattleResult>([](auto ok, auto failed) { manager().GetFinishRaceResults(ok, failed); });
    }
    auto Rename(const std::string& name, const std::string& picture = "")
    {
        return Await<RestMpLobbyResult>([&](auto ok, auto failed) { manager().ChangeProfile(name, picture, ok, failed); });
    }

    void LoadGhosts()
    {
        const Task loading = manager().LoadGhosts();
        REQUIRE(RunUntil([&] { return !loading.IsRunning(); }, 60));
    }

    // The battle that has been started, up to its start signal
    MultiplayerRace& GoToGrid()
    {
        LoadGhosts();
        MultiplayerMetaWrapper::Create()->Select();
        REQUIRE(RunUntil<RacePlayState>(30));
        return *MultiplayerRace::instance();
    }
    void DriveToFinish() { REQUIRE(RunUntil([] { return RaceGameCtx::instance->raceManager->raceEnded(); }, 200)); }

    // A run that the server believes, without driving it: a computer driver's, as long as it is wanted.
    static GhostData MadeUpRun(float seconds)
    {
        constexpr int goodRow = 3;                     // of ComputerDrivers.json: the first car with some parts
        const int track = manager().lastRaceTrackId();
        const std::string file = ReadResource(fmt::format("Ghosts/{}-{}", track, goodRow), {".gst"}).value();
        GhostData run = GhostData::SerializeFromBytes(file, track, RaceType::Multiplayer).value();
        run.carId = manager().playerProfile().carId();
        run.Stretch(seconds / float(run.raceTime));
        return run;
    }
    static void Claim(float seconds, const GhostData& run)
    {
        manager().FinishAndSaveRace(false, seconds, run.SerializeToBytes(manager().lastRaceTrackId(), RaceType::Multiplayer));
    }

    static constexpr float winningTime = 70, losingTime = 120;         // seconds
    LeagueReply<RestMpFinishBattleResult> Battle(float seconds)          // or the qualification, if that is due
    {
        REQUIRE(Enter().answer);
        REQUIRE(Start().answer);
        Later(seconds);
        Claim(seconds, MadeUpRun(seconds));
        return Results();
    }
};
