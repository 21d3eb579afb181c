/*
 * Fills in and sends the bug report dialog as a player would, then reads the folder it has
 * written. Reporter adds the two steps the dialog tests share: Fill enters one field and Send
 * submits and waits for the outcome. Both follow the chosen device, so one test body serves mouse,
 * keys and gamepad.
 */
#include "services/BugReports.h"
#include "engine/ui/controls/InputField.h"
#include "flow/UIModalWindowContext.h"
#include "services/Observed.h"
#include "services/Statistics.h"
#include "services/UserProfileSaveData.h"

namespace
{
struct Reporter : Observed
{
    void Fill(const char* field, const char* text)
    {
        Use(field);
        if (device == MenuDevice::Gamepad)             // as the keys on the screen do, which have tests of their own
        {
            Shown(field)->Get<InputField>()->Insert(text);
            return Use("done");
        }
        Write(text);
        // Leaves the field, so the next Fill starts from a finished entry.
        Type("tab");
    }

    void Send()
    {
        Press("submit", device);
        // The close button stands for the outcome, good or bad; the caller has to check which it
        // was.
        REQUIRE(RunUntil([] { return Shown("close"); }, 1));
    }
};
}

TEST_CASE("which addresses a bug report takes")
{
    // An address needs a dot after the @, so "a.b@c" fails although it has one before it.
    for (const auto& [address, isValid] : {std::pair("a@b.c", true), {"a.b@c.d", true}, {"a.b@c", false}, {"a.b", false}, {"", false}})
        CHECK(BugReports::IsEmailValid(address) == isValid);
    // A single letter is refused, even one that takes two bytes in UTF-8.
    CHECK_FALSE(BugReports::IsSummaryValid("я"));
}

TEST_CASE_FIXTURE(Reporter, "a bug report becomes a folder without any token, and the dialog of the error waits")
{
    SUBCASE("mouse") { device = MenuDevice::Mouse; }
    SUBCASE("keys") { device = MenuDevice::Keys; }
    SUBCASE("gamepad") { device = MenuDevice::Gamepad; }
    UserProfileSaveData& user = Record<UserProfileSaveData>();
    // Gives the profile a social token for the search through the files below.
    user.SetFBLoggedData("friend", "social-secret");
    LogInfo("The road has ended");
    bool isAnswered = false;
    UIModalWindowContext::Show("#something_went_wrong_title", {}, "#ui_ok", {}, [&] { isAnswered = true; })
        ->ShowBugReportingButton(BugReportingManager::Source::Sync);
    Run(0.5f);
    Use("bugReport");
    // Submitting the empty form must bring a hint and leave the dialog open for filling in.
    Use("submit");
    CHECK(Says("hint", "what happened"));
    Fill("summary", "No road");
    Fill("email", "me@example.org");
    Fill("details", "Ёж");
    Send();

    const BugReports& reports = Service<BugReports>();
    CHECK(Says("outcome", reports.lastSent.string()));
    const auto read = [&](const std::string& name) { return ReadFile(reports.lastSent / name).value(); };
    CHECK(read("report.txt").starts_with(std::to_string(reports.reportId) + ": No road [2]\n"));
    CHECK(Has(read("report.txt"), "ReportSource: Linux.Sync\n"));
    CHECK(Has(read("Log.txt"), "The road has ended"));
    CHECK(Has(read("Profile_" + user.svUserId.value() + ".txt"), "MoneySaveData"));
    CHECK(DecodePicture(read("screenshot.png")).value().width <= 512);
    for (const auto& file : std::filesystem::directory_iterator(reports.lastSent))
        for (const std::string& token : {user.svLoginToken.value(), user.fbLoggedUserToken.value()})
            CHECK_FALSE(Has(read(file.path().filename()), token));

    Use("close");
    Use("ok");
    CHECK(isAnswered);
    // Copied before the restart, so the check does not lean on a reference to a service from the
    // earlier run.
    const int id = reports.reportId;
    Restart();
    CHECK(Statistics::saves().bugReportIDs == std::vector{id});
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Reporter, "a report that cannot be written is not counted as sent")
{
    // A plain file under the folder's name keeps the report's folder from being created inside it.
    WriteFileWhole(Service<BugReports>().folder, "a file in the folder's place");
    // Starts empty, and an empty optional is not equal to false, so the check below also proves
    // that the callback was called.
    std::optional<bool> wasSent;
    UIBugReportContext::Show(ContextOwner::current(), false, [&](bool sent) { wasSent = sent; }, BugReportingManager::Source::Common);
    Fill("summary", "No road");
    Fill("email", "me@example.org");
    Send();
    CHECK(Says("outcome", "couldn’t be saved"));
    Use("close");
    Use("cancel");
    CHECK(wasSent == false);
    CHECK(Statistics::saves().bugReportIDs.empty());
}
