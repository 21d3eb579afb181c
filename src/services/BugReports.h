#pragma once
// Puts a bug report together and hands it in. Nothing leaves the machine: a report is a folder that the player can pass on.
#include "engine/render/Texture.h"
#include "services/Services.h"
#include <deque>
#include <filesystem>

struct UserReport
{
    using Entries = std::vector<std::pair<std::string, std::string>>;  // names with their texts

    std::string summary;
    Entries dimensions, fields, attachments;
    Picture screenshot;
};

class BugReports : public Component
{
public:
    using OnSent = std::function<void(bool)>;

    std::filesystem::path folder;                      // of all reports
    std::filesystem::path lastSent;                    // the folder of the latest one
    int reportId = 0;                                  // of the one that is prepared; the player sees it

    static bool IsSummaryValid(std::string_view summary);
    static bool IsEmailValid(std::string_view email);

    void CreateUserReport(bool needFullScreenshot, BugReportingManager::Source source);        // ready when this frame is
    bool IsCreatingReport() const { return m_creating.IsRunning(); }
    const UserReport* prepared() const { return m_userReport ? &*m_userReport : nullptr; }
    void ClearReport() { m_userReport.reset(); }

    // Uses the prepared report up. False, which `onEndSending` hears too: there is none, or another is on its way.
    bool SendReport(const std::string& summary, const std::string& email, const std::string& description, OnSent onEndSending);

private:
    void Awake() override;
    UserReport Gather(BugReportingManager::Source source) const;
    Task Submit(UserReport report, OnSent onEndSending);

    std::optional<UserReport> m_userReport;
    Task m_creating, m_submitting;
    std::deque<std::string> m_lastLogLines;
    Subscription m_logged;
};
