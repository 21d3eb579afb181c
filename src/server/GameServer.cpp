/*
 * Serves a game over HTTP from one folder: the routes' handlers, the configuration that tells a
 * game where to find things, and the content. The constructor claims the folder, repairs and opens
 * the database, and starts the front last, which passes requests to Answer. A route runs as one
 * transaction in RunRoute, and AnswerRoute runs it a second time when room could be made. Requests
 * and the log's writer share one connection and take turns by m_sqlLock. Handlers refuse by
 * throwing a Refusal, which becomes an ordinary answer.
 */
#include "server/GameServer.h"
#include "engine/Log.h"
#include "engine/LogLimit.h"
#include "engine/stores/Signature.h"
#include "server/AccountRoom.h"
#include "server/Accounts.h"
#include "server/DatabaseRepair.h"
#include "server/http/HttpFront.h"
#include <atomic>
#include <fcntl.h>
#include <fmt/chrono.h>
#include <sodium.h>
#include <sys/file.h>
#include <thread>
#include <unistd.h>

// A locked file, which the system lets go of however the program ends.
class GameServer::FolderClaim
{
public:
    explicit FolderClaim(const std::filesystem::path& folder)
    {
        // True just when the folder is new, so one that the operator made keeps the permissions he
        // gave it.
        if (std::filesystem::create_directories(folder))
            std::filesystem::permissions(folder, std::filesystem::perms::owner_all);
        // Without O_CLOEXEC a program started from this one would inherit the file, and hold the
        // lock after the server is gone.
        m_file = open((folder / "server.lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
        if (m_file < 0)
            throw std::runtime_error(fmt::format("{} cannot be written", folder.string()));
        if (flock(m_file, LOCK_EX | LOCK_NB) != 0)
        {
            // When a constructor throws, its destructor doesn't run, so the file is closed by
            // hand.
            close(m_file);
            throw std::runtime_error(fmt::format("another server runs on {}", folder.string()));
        }
    }
    // A copy would close the same descriptor a second time.
    FolderClaim(const FolderClaim&) = delete;
    ~FolderClaim() { close(m_file); }

private:
    int m_file;
};

// The system would keep the database's log for half a minute before it writes it to the disk. Nobody waits for this: were it a part of
// each request, a hundred players would wait for one another. In a quiet moment it is carried over into the database: one changed bit
// in it takes back all that came later.
struct GameServer::DiskWriter
{
    DiskWriter(std::filesystem::path log, std::function<void()> carryOver) : m_log(std::move(log)), m_carryOver(std::move(carryOver)) {}

    std::atomic<bool> hasNews = false;

private:
    void Write(std::stop_token stop)
    {
        constexpr int quietMoment = 2;                 // rounds
        // The stop is looked at once a round, so the destructor may wait half a second for the
        // thread.
        for (int quietRounds = 0; !stop.stop_requested();)
        {
            std::this_thread::sleep_for(std::chrono::milliseconds(500));
            // The flag is cleared before the file is synced. A commit during the sync sets it
            // again and gets the next round; cleared afterwards, it would be lost.
            if (!hasNews.exchange(false))
            {
                // Equal, not "at least", so the log is carried over once in each quiet spell.
                // After news in round 1, rounds 2 and 3 are quiet: it happens in round 3, and not
                // again in round 4.
                if (++quietRounds == quietMoment)
                    m_carryOver();
                continue;
            }
            quietRounds = 0;
            // A sync concerns the file and not who wrote to it, so a second, read-only descriptor
            // will do. No log means nothing to sync.
            if (const int file = open(m_log.c_str(), O_RDONLY | O_CLOEXEC); file >= 0)
            {
                fdatasync(file);
                close(file);
            }
        }
    }

    std::filesystem::path m_log;
    std::function<void()> m_carryOver;
    // Must stay the last member: the thread starts when all that it uses is there, and is stopped
    // and joined before any of that is destroyed.
    std::jthread m_thread{[this](std::stop_token stop) { Write(stop); }};
};

namespace
{
constexpr std::string_view contentRoot = "/content", storedFilesRoot = "/files/";      // the second behind the first
constexpr int answersKeptForAccount = 100;             // a request is repeated at once, or not at all
constexpr size_t mostRequestIdBytes = 64;

// Both tables have a column `account`, by which ForgetAccount finds them. The index spares
// MakeRoomFor a walk through all files for each account that it weighs.
constexpr const char* ownTables = R"(
    CREATE TABLE IF NOT EXISTS answers (account INTEGER NOT NULL, requestId TEXT NOT NULL, status INTEGER NOT NULL,
                                        body TEXT NOT NULL, UNIQUE (account, requestId));
    CREATE TABLE IF NOT EXISTS files   (name TEXT PRIMARY KEY, account INTEGER NOT NULL, bytes BLOB NOT NULL);
    CREATE INDEX IF NOT EXISTS filesOfAccount ON files (account);
)";

Routes WithOwnTables(Routes routes)
{
    // Added to the routes' own list, since the repair and the constructor both need the complete
    // one.
    routes.tables.insert(routes.tables.begin(), {ownTables, accountRoomTables});
    return routes;
}

HttpAnswer RefusalAnswer(const Refusal& refusal)
{
    return {refusal.status, "{\"e\":" + ToPlainJson(refusal.error) + "}"};
}

HttpAnswer StatusAnswer(int status)
{
    // So 503 becomes an internal error, 404 is not found, and anything else below 500, like 413, a
    // bad request.
    const char* code = status >= 500 ? GameErrors::INTERNAL_ERROR : status == 404 ? GameErrors::NOT_FOUND : GameErrors::BAD_REQUEST;
    return RefusalAnswer({{status, code}, status});
}

std::string WebDate(DateTime time)
{
    const std::time_t seconds = (time.ticks - DateTime::From(1970, 1, 1).ticks) / DateTime::TicksPerSecond;
    // HTTP wants English names whatever the system's language, hence the classic locale. 86400
    // seconds give "Fri, 02 Jan 1970 00:00:00 GMT".
    return fmt::format(std::locale::classic(), "{:%a, %d %b %Y %H:%M:%S} GMT", fmt::gmtime(seconds));
}

Account AccountOf(Sql& sql, const HttpRequest& request)                 // an empty one where it has no good token
{
    const auto token = request.fields.find(Requests::FIELD_USER_TOKEN);
    return token == request.fields.end() ? Account() : AccountOfToken(sql, token->second).value_or(Account());
}

void Authenticate(Call& call)
{
    // A missing token and an empty one get the same error, an unknown one another. Both are thrown
    // before the handler runs.
    if (!call.Has(Requests::FIELD_USER_TOKEN) || call.fields.find(Requests::FIELD_USER_TOKEN)->second.empty())
        throw Refusal{{401, GameErrors::TOKEN_NULL}, 401};
    const std::optional<Account> account = AccountOfToken(call.sql, call.fields.find(Requests::FIELD_USER_TOKEN)->second);
    if (!account)
        throw Refusal{{401, GameErrors::TOKEN_INVALID}, 401};
    call.account = account->id;
    call.userId = account->userId;
}

// A refusal is an answer like any other, but undoes what the handler had begun.
HttpAnswer RunHandler(const Routes::Route& route, Call& call)
{
    // Rolling back to the savepoint leaves the transaction open, so the refusal itself can still
    // be stored and committed. Exceptions of other types pass through and end the whole
    // transaction in RunRoute.
    call.sql.Run("SAVEPOINT handler");
    try
    {
        return {200, "{\"d\":" + route.answer(call) + "}"};
    }
    catch (const Refusal& refusal)
    {
        call.sql.Run("ROLLBACK TO handler");
        return RefusalAnswer(refusal);
    }
}

// What has changed nothing may run again. So who only looks gets his answer also from a server whose disk is full.
HttpAnswer RunHandlerOnce(const Routes::Route& route, Call& call)
{
    const std::string& id = call.Text(Requests::FIELD_REQUEST_ID, mostRequestIdBytes);
    // A game that lost the answer sends the same id again and gets the stored one, without a
    // second run of the handler.
    if (const auto known = call.sql.Row("SELECT status, body FROM answers WHERE account = ? AND requestId = ?", call.account, id))
        return {known->Int(0), known->Text(1)};
    const int64_t changedBefore = call.sql.rowsChangedEver();
    const HttpAnswer answer = RunHandler(route, call);
    if (call.sql.rowsChangedEver() == changedBefore)
        return answer;
    NoteVisit(call.sql, call.account, call.visitor, call.nowSeconds());
    // In the same transaction as the handler's changes: both are kept or neither, so a repeated
    // request can't find the one without the other.
    call.sql.Run("INSERT INTO answers (account, requestId, status, body) VALUES (?, ?, ?, ?)", call.account, id, answer.status,
                 answer.body);
    // LIMIT -1 means no limit, so all but the latest 100 go. With 101 stored answers the oldest
    // one is deleted.
    call.sql.Run("DELETE FROM answers WHERE rowid IN (SELECT rowid FROM answers WHERE account = ? ORDER BY rowid DESC LIMIT -1 OFFSET ?)",
                 call.account, answersKeptForAccount);
    return answer;
}
}

// The order of the members matters, and C++ takes it from the class, not from this list. The claim
// comes before the repair, so that no second server touches the file meanwhile, and the repair
// before m_sql, since it may put another file in the place of the old one.
GameServer::GameServer(ServerOptions options, Routes routes)
    : m_options(std::move(options)), m_routes(WithOwnTables(std::move(routes))), m_claim(std::make_unique<FolderClaim>(m_options.folder)),
      m_wasDamaged(RepairDatabase(m_options.folder / "server.db", m_routes.tables)), m_sql(m_options.folder / "server.db"),
      m_content(m_options.folder / "content")
{
    if (sodium_init() < 0)
        throw std::runtime_error("there is no source of random numbers for tokens");
    // The folder is ours alone, which spares each request its file locks. It comes first: else the database makes a file to share, for
    // which a full disk has no room.
    m_sql.Script("PRAGMA locking_mode = EXCLUSIVE");
    // What is committed is with the system, so it survives a kill. A power cut may take the last second, never a part of a request.
    m_sql.Script(m_options.waitsForDisk ? "PRAGMA synchronous = NORMAL" : "PRAGMA synchronous = OFF");
    // For many players a log, which is carried over in quiet moments, since that waits for the disk. In a player's own game none: one changed bit
    // in it would take back all that was done since.
    m_sql.Script(m_options.hasManyPlayers ? "PRAGMA journal_mode = WAL; PRAGMA wal_autocheckpoint = 4000" : "PRAGMA journal_mode = TRUNCATE");
    // One transaction holds all the set-up up to the COMMIT, so a start that fails halfway leaves
    // no half-made tables. The negative cache size counts KiB, here about 32 MB.
    m_sql.Script("PRAGMA temp_store = MEMORY; PRAGMA cache_size = -32000; PRAGMA secure_delete = OFF; BEGIN IMMEDIATE");
    for (const char* tables : m_routes.tables)
        m_sql.Script(tables);
    LimitDatabase(m_sql, m_options.mostBytes);
    m_tokenPrefix = LoginTokenPrefix(m_sql);
    if (m_options.hasManyPlayers)
        m_clock.emplace(m_sql);
    // Without many players the journal is no log, so there would be nothing to sync or carry over.
    if (m_options.hasManyPlayers && m_options.waitsForDisk)
        m_diskWriter = std::make_unique<DiskWriter>(m_options.folder / "server.db-wal", [this] { CarryLogOver(); });
    m_sql.Script("COMMIT");
    m_secret = SecretOfServer(m_sql);
    m_sql.onDamage = m_options.onDamage;

    m_front = std::make_unique<HttpFront>(HttpFront::Options{
        .host = m_options.host, .port = m_options.port, .mostBytes = Call::mostBytes, .patience = m_options.patience,
        .account = [this](const HttpRequest& request)
        {
            const std::lock_guard guard(m_sqlLock);
            return AccountOf(m_sql, request).userId;
        },
        .answer = [this](const HttpRequest& request) { return Answer(request); }, .refuse = StatusAnswer,
        .date = [this] { return WebDate(m_options.clock()); }});
    // The port is asked of the front, so this has to follow its making. It has to precede Start,
    // as the first request may already ask for the address.
    if (m_options.address.empty())
        m_options.address = fmt::format("http://127.0.0.1:{}", port());
    m_front->Start();
}

// Defined here, where the classes behind the unique_ptrs are complete; in the header they could
// not be deleted.
GameServer::~GameServer() = default;

int GameServer::port() const
{
    return m_front->port();
}

void GameServer::WithDatabase(const std::function<void(Sql&)>& use)
{
    // Requests that need the database wait until `use` returns, so it should be short.
    const std::lock_guard guard(m_sqlLock);
    use(m_sql);
}

void GameServer::CarryLogOver()
{
    // The lock also makes sure that no request is in the middle of its transaction, in which
    // SQLite would refuse the checkpoint.
    const std::lock_guard guard(m_sqlLock);
    try
    {
        m_sql.Run("PRAGMA wal_checkpoint(TRUNCATE)");
    }
    catch (const SqlError& error)                      // on a full disk the log stays
    {
        // Caught here because an exception that left the writer's thread would end the program.
        // Logged once, as each quiet spell tries again.
        LogOnce(LogLevel::Warning, fmt::format("[Server] The database's log stays: {}", error.what()));
    }
}

HttpAnswer GameServer::Answer(const HttpRequest& request)
{
    const std::string_view path = request.path;
    // Lives until the function returns, so it covers the lines logged in the catch blocks too.
    const LogLimit limit([&] { return MayLog(request.visitor); });
    try
    {
        // Differs exactly when the methods agree: a GET route with no POST, or a POST route with
        // one. A known path asked for with the wrong method goes on and ends at 404.
        for (const Routes::Route& route : m_routes.routes)
            if (route.request.path == path && route.request.isGet() != request.isPost)
                return AnswerRoute(route, request);
        if (!request.isPost && path.starts_with(Requests::CONFIG_SUB_PATH))
            return AnswerConfiguration(request);
        if (!request.isPost && path.starts_with(contentRoot))
            return AnswerContent(path.substr(contentRoot.size()));
        return StatusAnswer(404);
    }
    catch (const Refusal& refusal)
    {
        return RefusalAnswer(refusal);
    }
    catch (const SqlFull&)
    {
        LogOnce(LogLevel::Error, "[Server] The disk is full, or the database has the size that it may have. Nothing new can be stored: "
                                 "nobody can join, race in the league or save to the cloud");
        return RefusalAnswer({{507, GameErrors::SERVER_FULL}, 507});
    }
    catch (const std::exception& error)
    {
        // The reason stays in the log; the player gets just the general 500.
        LogError(fmt::format("[Server] {:.80} failed: {}", path, error.what()));
        return StatusAnswer(500);
    }
}

HttpAnswer GameServer::AnswerConfiguration(const HttpRequest& request) const
{
    // The proof signs the nonce together with the address, so a proof for one address doesn't fit
    // another. A request without a nonce gets an empty one.
    const auto nonce = request.fields.find(Requests::FIELD_NONCE);
    const auto list = [](const char* kind) { return fmt::format("/{}/{}", kind, Requests::META_FILE_NAME); };
    const ServerConfigResponseData config{
        .server = address(), .cdnRoot = address() + std::string(contentRoot), .dictionaryFilePath = list("Database"),
        .stageFilePath = list("Stages"), .commonFilePath = list("Common"), .imagesFilePath = list("Images"),
        .localizationFilePath = list("Localization"), .carCustomizationFilePath = list("CarCustomization"),
        .tempRoot = std::string(storedFilesRoot), .eternalRoot = std::string(storedFilesRoot), .tokenPrefix = m_tokenPrefix,
        .proof = nonce == request.fields.end() ? "" : Signature::Of(nonce->second + '\n' + address(), m_secret)};
    return {200, ToPlainJson(config)};
}

HttpAnswer GameServer::AnswerContent(std::string_view path)
{
    HttpAnswer answer{.type = "application/octet-stream"};
    if (path.starts_with(storedFilesRoot))
    {
        // Held for stored files alone. The content folder needs no database, so its downloads
        // don't wait for the handlers.
        const std::lock_guard guard(m_sqlLock);
        const auto file = m_sql.Row("SELECT bytes FROM files WHERE name = ?", path.substr(storedFilesRoot.size()));
        if (!file)
            return StatusAnswer(404);
        answer.body = file->Text(0);
        return answer;
    }
    // The caller cut off "/content" by its letters, so "/contents" arrives here as "s" and is no
    // path of ours.
    if (!path.starts_with('/'))
        return StatusAnswer(404);
    path.remove_prefix(1);
    // The list comes first, since it is made on the spot and need not exist as a file. Its body is
    // sent from memory, while a found file is handed on by its path.
    if (auto list = m_content.List(address() + std::string(contentRoot), path))
        answer.body = std::move(*list);
    else if (const auto file = m_content.Find(path))
        answer.file = *file;
    else
        return StatusAnswer(404);
    return answer;
}

HttpAnswer GameServer::AnswerRoute(const Routes::Route& route, const HttpRequest& request)
{
    // Held over both runs and the making of room, so no other request can take up the freed pages
    // in between.
    const std::lock_guard guard(m_sqlLock);
    try
    {
        return RunRoute(route, request);
    }
    catch (const SqlFull&)
    {
        // RunRoute has rolled back by now, so MakeRoomFor can begin its own transaction. When it
        // can't help, the same exception goes on to Answer and becomes a 507.
        if (!MakeRoomFor(m_sql, AccountOf(m_sql, request).id))
            throw;
    }
    // Starts from nothing with a new Call, as all that the first run did is undone. A second
    // failure is not caught here.
    return RunRoute(route, request);
}

HttpAnswer GameServer::RunRoute(const Routes::Route& route, const HttpRequest& request)
{
    const DateTime now = m_options.clock();
    Call call{.sql = m_sql, .fields = request.fields, .now = m_clock ? m_clock->At(now) : now, .date = m_options.calendar(),
              .server = address(), .visitor = request.visitor};
    const int64_t changedBefore = m_sql.rowsChangedEver();
    try
    {
        m_sql.Run("BEGIN");
        if (route.request.needsToken())
            Authenticate(call);
        // Other requests go straight to the handler, and their answers are not stored.
        const bool mayComeAgain = route.request.form == RequestForm::IdAndToken && call.Has(Requests::FIELD_REQUEST_ID);
        HttpAnswer answer = mayComeAgain ? RunHandlerOnce(route, call) : RunHandler(route, call);
        const bool hasChanges = m_sql.rowsChangedEver() != changedBefore;
        // Within the transaction, so the clock is stored together with the changes. A request that
        // changed nothing writes nothing here either.
        if (m_clock && hasChanges)
            m_clock->Keep(m_sql);
        m_sql.Run("COMMIT");
        // After the COMMIT: set earlier, the writer could clear it and sync a log that doesn't
        // have this commit yet.
        if (m_diskWriter && hasChanges)
            m_diskWriter->hasNews = true;
        // Logged after the commit, so no line tells of something that was then undone. A repeated
        // request has no news, since its handler didn't run.
        if (answer.status != 200)
            LogInfo(fmt::format("[Server] Refused {} from {}, player {}: {}", request.path, call.visitor, call.userId,
                                GameErrors::ForLog(answer.body)));
        else if (!call.news.empty())
            LogInfo("[Server] " + call.news);
        return answer;
    }
    catch (...)
    {
        // Leaves the connection without an open transaction, or the next BEGIN on it would fail.
        m_sql.RollBack();
        throw;
    }
}

// A few lines an hour for each visitor, whatever his requests cause.
bool GameServer::MayLog(std::string_view visitor)
{
    constexpr int mostOfVisitor = 20, mostOfAll = 500;
    const int64_t now = m_options.clock().ticks / DateTime::TicksPerSecond;
    // The second count is skipped once the first is over: a visitor's 21st line doesn't use up the
    // 500 that all share.
    return m_linesLogged.Count(visitor, now) <= mostOfVisitor && m_linesLogged.Count("all", now) <= mostOfAll;
}
