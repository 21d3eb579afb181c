/*
 * Keeps the latest log lines, gathers a report in memory and writes it out as a folder, in two
 * steps that the caller drives. CreateUserReport picks the number and fills m_userReport once the
 * screenshot arrives; SendReport takes it out, adds the player's words and starts Submit, which
 * writes on a job and then records the number and calls back. Both steps share reportId, which
 * thus stands in the fields, in the summary and in the folder's name.
 */
#include "services/BugReports.h"
#include "account/Account.h"
#include "core/Service.h"
#include "data/GameVersion.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/Utf8.h"
#include "engine/device/Device.h"
#include "engine/jobs/Jobs.h"
#include "persistence/Persistence.h"
#include "services/ScreenshotUtils.h"
#include "services/ServicesEvents.h"
#include "services/Statistics.h"
#include "services/UserProfileSaveData.h"
#include <fmt/format.h>
#include <random>

namespace
{
// On any thread. The report's own text comes last, so a folder that has it is whole.
bool WriteReport(const UserReport& report, const std::filesystem::path& folder)
{
    // With an error code, create_directories reports a failure instead of throwing inside the job;
    // a folder that already exists is no error.
    std::error_code error;
    create_directories(folder, error);
    bool written = !error && WriteFileWhole(folder / "screenshot.png", EncodePng(report.screenshot));
    for (const auto& [name, content] : report.attachments)
    {
        const std::optional<std::filesystem::path> file = ResolvePath(folder, name + ".txt");      // a server has a say in the name
        // After one failure the && skips every later write, report.txt included. A name that
        // cannot be resolved counts as a failure too.
        written = written && file && WriteFileWhole(*file, content);
    }
    std::string text = report.summary + "\n\n";
    for (const UserReport::Entries* entries : {&report.dimensions, &report.fields})
        for (const auto& [name, value] : *entries)
            text += fmt::format("{}: {}\n", name, value);
    return written && WriteFileWhole(folder / "report.txt", text);
}

std::string FolderNameOfReport(int reportId)           // "2021-03-04-48211"
{
    return fmt::format("{:.10}-{}", ToString(Statistics::LocalNow()), reportId);
}
}

bool BugReportingManager::IsEnabled()
{
    return DependencyInjector::Resolve<BugReports>() != nullptr;
}

bool BugReports::IsSummaryValid(std::string_view summary)
{
    return CountCharacters(summary) >= 2;
}

bool BugReports::IsEmailValid(std::string_view email)
{
    const size_t at = email.find('@');
    return at != email.npos && email.find('.', at) != email.npos;
}

void BugReports::Awake()
{
    m_logged = Logged().Subscribe([this](LogLevel, std::string_view line)
    {
        constexpr size_t mostLines = 100;
        // The line is kept after this call, so it is copied out of the view. The 101st line pushes
        // out the oldest.
        m_lastLogLines.emplace_back(line);
        if (m_lastLogLines.size() > mostLines)
            m_lastLogLines.pop_front();
    });
}

void BugReports::CreateUserReport(bool needFullScreenshot, BugReportingManager::Source source)
{
    // 0 to 99999. It is set at once, while the rest of the report waits for the end of the frame;
    // until then prepared() still shows an earlier report, if there is one.
    reportId = int(std::random_device()() % 100'000);
    m_creating = ScreenshotUtils::TakeScreenshot(*this, needFullScreenshot ? 2048 : 512, [this, source](Picture screenshot)
    {
        // Gather comes first, because it replaces the whole report and with it any picture set
        // before.
        m_userReport = Gather(source);
        m_userReport->screenshot = std::move(screenshot);
    });
}

UserReport BugReports::Gather(BugReportingManager::Source source) const
{
    // Indexed by the value of Source, so the order must follow that enum: Purchase is 1 and gives
    // "Purchase". A new source needs its name here.
    constexpr const char* sources[] = {"Common", "Purchase", "Sync", "Multiplayer"};
    const UserProfileSaveData& user = Record<UserProfileSaveData>();
    const std::string userId = user.svUserId.value_or("");
    // The names of attachments become file names in WriteReport, hence the cut to 100 bytes and
    // the fixed word for a player without an id.
    UserReport report{
        .dimensions = {{"Platform.Version", GameVersion::platformAndVersionAsString()},
                       {"ReportSource", fmt::format("{}.{}", PlatformName(), sources[int(source)])}},
        .fields = {{"ReportId", std::to_string(reportId)}, {"UserId", userId}, {"FacebookId", user.fbLoggedUserId.value_or("")},
                   {"ProgressEssence", ProfileSync::GetProgressForReport()}, {"Purchases", Statistics::GetPurchasesSummary()},
                   {"BugReports", Statistics::GetBugReportSummary()}},
        .attachments = {{"Profile_" + (userId.empty() ? "emptySvId" : userId.substr(0, 100)), ProfileSync::GetProfileForReport()},
                        {"Log", fmt::format("{}\n", fmt::join(m_lastLogLines, "\n"))}},
    };
    // Listeners get a pointer to this local report: they must add to it during the call and not
    // keep it. The screenshot is not in it yet.
    GlobalEventSystem<BugReportGatheredEvent>::Raise({&report});
    return report;
}

bool BugReports::SendReport(const std::string& summary, const std::string& email, const std::string& description, OnSent onEndSending)
{
    // While another report is being written, the prepared one stays where it is and can be sent
    // later.
    if (m_submitting.IsRunning() || !m_userReport)
    {
        onEndSending(false);
        return false;
    }
    // Taking the report out leaves m_userReport empty, so the same one cannot be sent twice.
    UserReport report = *std::exchange(m_userReport, std::nullopt);
    // For example "48211: Car stuck [120]G3B1": the number, the summary, the length of the
    // description and the store's response counts.
    report.summary = fmt::format("{}: {} [{}]{}", reportId, summary, CountCharacters(description),
                                 Statistics::saves().GetPurchaseResponseShortString());
    report.fields.emplace_back("Description", description);
    report.fields.emplace_back("Email", email);
    m_submitting = Submit(std::move(report), std::move(onEndSending));
    return true;
}

Task BugReports::Submit(UserReport report, OnSent onEndSending)
{
    // Copied before the wait, since CreateUserReport may pick a new number while the folder is
    // being written.
    const int id = reportId;
    lastSent = folder / FolderNameOfReport(id);
    // The job owns the report and the path, so it touches no member of this component from its
    // thread.
    Job<bool> writing = RunJob([report = std::move(report), place = lastSent] { return WriteReport(report, place); });
    const bool written = co_await writing;
    if (written)
        Statistics::OnSendBugReport(id);
    else
        LogWarning(fmt::format("The bug report cannot be written to {}: is the disk full?", lastSent.string()));
    onEndSending(written);
}
