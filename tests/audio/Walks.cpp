// The menus of the whole game, heard.
#include "audio/Hearing.h"
#include "audio/SoundFxPlayer.h"
#include "core/Service.h"
#include "economy/Customer.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/upgrades/UpgradeService.h"
#include "garage/Garage.h"

namespace
{
// Notes the kinds of sound that begin, but for the tick of the focus.
struct MenuEar : Component
{
    // Names of the kinds noted since the last answer, parted by single spaces. Those noted in one
    // frame stand in the order of the enum's table, not of their start.
    std::string heard;

    // A voice is told by its clip, which must be the one loaded under the kind's own name, and is
    // noted while it has not begun. The name is added once for each such voice, so two voices of
    // one kind in a frame would write it twice.
    void LateUpdate() override
    {
        // The kinds come from the enum's type record, so a new one is listened for without a
        // change here.
        const Type& kinds = *TypeOf<SoundFxType>();
        for (const SoundFxType type : std::span(static_cast<const SoundFxType*>(kinds.values), kinds.count))
            if (type != SoundFxType::FocusMoved)
                for (const Voice* voice : AllVoices())
                    if (!voice->begun && voice->clip == LoadResource<SoundClip>("Sounds/UI/" + ToString(type)))
                        heard += (heard.empty() ? "" : " ") + ToString(type);
    }
};

struct MenuWalk : Customer
{
    using Customer::Customer;

    // The comma ends the voices left from before, and then adds the ear. The base is built before
    // this member, so the game is there to ask for its player.
    MenuEar& ear = (EndAllVoices(), Service<SoundFxPlayer>().object().Add<MenuEar>());

    std::string HeardIn(float seconds)         // and since it was last asked
    {
        // Time runs first, then the notes are handed over and emptied in one step, so no sound is
        // reported in two answers.
        Run(seconds);
        return std::exchange(ear.heard, {});
    }

    std::string HeardOn(std::string_view widget, float seconds = 1)
    {
        Press(widget);
        return HeardIn(seconds);
    }
};
}

TEST_CASE_FIXTURE(MenuWalk, "a part is heard when it is paid and when it is installed; several at once sound as one")
{
    wallet().SetSoft(100'000);
    // This answer is dropped, to keep the sounds of the start out of the first check.
    HeardIn(1);
    CHECK(HeardOn("garage", 2) == "Default");
    CHECK(HeardOn("nextCar") == "CarChanged");
    HeardOn("previousCar");
    CHECK(HeardOn("upgrades", 2) == "Default");
    HeardOn("card-Turbo");
    CHECK(HeardOn("stateBuy/buy") == "Default CashDown");
    Later(3600);
    CHECK(HeardIn(2) == "CarUpgradeInstalled");

    // Both parts are set with no frame between them. The exact comparison below fails if the sound
    // comes twice.
    for (const UpgradeName kind : {UpgradeName::Clutch, UpgradeName::Wheels})
        Service<UpgradeService>().SetUpgradeInstalled(CarSelectionSaveData::STARTER_CAR_ID, kind, 1);
    CHECK(HeardIn(3) == "CarUpgradeInstalled");
    CHECK(AllVoices().empty());
}

TEST_CASE_FIXTURE(MenuWalk, "a container shakes until it is opened or left")
{
    Give("container_12", 2);
    HeardOn("containers");
    CHECK(HeardOn("container_12/open") == "Default BoxShake");
    CHECK(HeardOn("close", 2) == "Default");
    // The ear hears beginnings alone. That the shaking has ended shows in the empty list of
    // voices.
    CHECK(AllVoices().empty());

    HeardOn("container_12/open");
    const std::string opening = HeardOn("buttons/open", 12);
    INFO(opening);
    CHECK(opening.find("ConteinerOpen") != opening.npos);
    // Other sounds may come before, but these two must be the last, in this order.
    CHECK(opening.ends_with("DrawingOpen Whoosh"));
    CHECK(AllVoices().empty());
}

TEST_CASE("a race is chosen, its coins are counted, and the win opens the next one")
{
    MenuWalk game({.autopilot = true});
    const auto hears = [&](std::string_view kind, const std::string& heard)
    {
        INFO(heard);
        CHECK(heard.find(kind) != heard.npos);
    };
    game.ChooseStage();
    hears("CampaginRace", game.HeardIn(1));
    game.Press("start");
    game.DriveToEnd();
    hears("CashStop", game.HeardIn(8));
    game.Press("leave");
    hears("UnlockStage", game.HeardIn(5));
    CHECK(game.errors == 0);
}
