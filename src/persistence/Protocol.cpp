#include "persistence/Protocol.h"
#include "account/Account.h"
#include "core/Service.h"
#include "core/Waits.h"
#include "data/GameVersion.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "data/updates/ContentCache.h"
#include "engine/PlainJson.h"
#include "engine/Random.h"
#include "engine/Time.h"
#include "engine/device/Device.h"
#include "engine/stores/Signature.h"
#include "engine/web/ThisMachine.h"
#include "foundation/FileUtils.h"
#include "persistence/Career.h"
#include "persistence/Persistence.h"

namespace
{
constexpr double configPollPeriod = 0.2;               // seconds of real time

WebForm CreateForm(const RequestRow& request, const std::string& token, WebForm fields)
{
    WebForm form;
    if (request.form != RequestForm::Bare && std::ranges::count(fields, Requests::FIELD_REQUEST_ID, &WebField::name) == 0)
        form.push_back(FormField(Requests::FIELD_REQUEST_ID, RandomId()));
    if (!token.empty())
        form.push_back(FormField(Requests::FIELD_USER_TOKEN, token));
    std::ranges::move(fields, std::back_inserter(form));

    const auto& switches = GlobalParams::instance().remoteControl;
    const bool byFamily = (request.family == RequestFamily::Multiplayer && switches.sendMultiplayerClientVersionToServer) ||
                          (request.family == RequestFamily::TimedEvent && switches.sendTimedEventClientVersionToServer);
    for (const bool isOn : {byFamily, switches.sendPostClientVersionToServer})         // with both, the server gets it twice
        if (isOn)
            form.push_back(FormField(Requests::FIELD_GAME_VERSION, GameVersion::versionAsLinearNumber()));
    return form;
}

std::string QueryText(const WebForm& query)
{
    std::string text;
    for (const WebField& field : query)
        text += fmt::format("{}{}={}", text.empty() ? '?' : '&', field.name, EscapeForAddress(field.value));
    return text;
}

bool IsWorthResending(const WebAnswer& failure)
{
    constexpr int passingTroubles[] = {504, 408, 503, 502, 500};
    const bool isTransportError = failure.result == WebResult::Answered || failure.result == WebResult::ConnectionFailed;
    return isTransportError && (failure.status == 0 || std::ranges::count(passingTroubles, failure.status) > 0);
}

bool IsTokenRefused(const WebAnswer& failure)
{
    const std::optional<RestError> refusal = GameErrors::ReadRefusal(failure.body);
    return refusal && (refusal->code == GameErrors::TOKEN_INVALID || refusal->code == GameErrors::TOKEN_NULL);
}

// The key of a text for the player. Before the connection stands, the server may have refused it for a reason.
std::string WhyOffline(const WebAnswer& failure, bool isOnline)
{
    switch (failure.obstacle)
    {
    case WebObstacle::UnknownName: return "#server_name_unknown";
    case WebObstacle::NobodyListens: return "#server_not_running";
    case WebObstacle::BadCertificate: return "#server_not_trusted";
    case WebObstacle::None: break;
    }
    if (failure.result == WebResult::TimedOut && !isOnline)
        return "#server_not_running";                  // or behind a firewall, which answers nothing either
    const std::optional<RestError> refusal =
        isOnline ? std::nullopt : GameErrors::ReadRefusal(failure.body);
    return refusal && LocDB::HasKey(refusal->LowerCaseKey()) ? refusal->LowerCaseKey() : "#no_internet_connection";
}

WebAnswer TimedOutAnswer()
{
    return {.result = WebResult::TimedOut, .error = "The operation has timed out"};
}

// Reads like a refusal of the server, so that callers have one way to tell the player.
WebAnswer OfflineAnswer()
{
    return {.result = WebResult::ConnectionFailed,
            .body = "{\"e\":" + ToPlainJson(RestError{GameErrors::OFFLINE_CODE, GameErrors::OFFLINE}) + "}",
            .error = "Protocol not initialized or offline"};
}

// Only who named a server on his own machine is led to programs there.
bool MayLead(const std::string& server, const std::string& address)
{
    return IsOnThisMachine(server) || !IsOnThisMachine(address);
}

// Nothing for what only looks like an answer, such as the login page of a hotel. Some of its texts are saved.
std::optional<ServerConfigResponseData> ReadConfiguration(const std::string& text, const std::string& from)
{
    const auto isGood = [&from](const std::string& address) { return IsAllowedAddress(address) && MayLead(from, address); };
    constexpr size_t mostBytes = 4000;
    ServerConfigResponseData config;
    if (text.size() > mostBytes || !FromPlainJson(text, config) || !isGood(config.server) ||
        (!config.cdnRoot.empty() && !isGood(config.cdnRoot)))
        return std::nullopt;
    return config;
}

std::string ReplaceMetaFileName(std::string path)
{
    constexpr std::string_view old = "_meta.json";
    for (size_t at = path.find(old); at != path.npos; at = path.find(old, at + 1))
        path.replace(at, old.size(), Requests::META_FILE_NAME);
    return path;
}

// Whether the path, joined to the root as it is, names a file below it. Where the root ends in its host, it must not go on with that.
bool StaysBelow(std::string_view root, std::string_view path)
{
    const auto isPlain = [](unsigned char c) { return std::isalnum(c) || c == '-' || c == '_' || c == '.' || c == '/'; };
    const size_t scheme = root.find("://");
    const bool endsInHost = scheme == root.npos || root.find('/', scheme + 3) == root.npos;
    return !path.empty() && std::ranges::all_of(path, isPlain) && path.find("..") == path.npos && path.find("//") == path.npos &&
           (!endsInHost || path.starts_with('/'));
}

struct AbortedAtEnd                                    // nobody waits for its answer any longer
{
    WebCall call;
    ~AbortedAtEnd() { call.Abort(); }
};
}

Protocol::Protocol(std::vector<std::string> configPathes, Transport transport)
    : m_configPathes(std::move(configPathes)), m_nonce(RandomName())
{
    m_transport = [this, carry = std::move(transport)](WebRequest request, WebCallback callback)
    {
        if (!m_configServerIndex || MayLead(m_configPathes[*m_configServerIndex], request.url))    // lists of content name addresses too
            return carry(std::move(request), std::move(callback));
        CoroutineUtilities::CallOnNextFrame(*this, [callback = std::move(callback)]
        {
            callback({.result = WebResult::NotAllowed, .error = "A server elsewhere may not lead to this machine"});
        });
        return WebCall();
    };
    PreWarmAndStartConnection();
}

Protocol& Protocol::GetProtocol()
{
    static Protocol& offline = *new Protocol;
    return current ? *current : offline;
}

// The connection

void Protocol::PreWarmAndStartConnection()
{
    if (!HasServer() || m_state == InitializeState::Process || m_state == InitializeState::Success)
        return;
    m_state = InitializeState::Process;
    ProtocolInitialize();
}

// Asks all addresses for the configuration, one a frame. The first good answer wins.
Task Protocol::ProtocolInitialize()
{
    struct Attempt                                     // answers may still come when it is over
    {
        size_t serversChecked = 0, winner = 0;
        std::optional<ServerConfigResponseData> config;
    };
    const auto attempt = std::make_shared<Attempt>();
    const std::string subPath = fmt::format("{}{}/{}?language={}&{}={}", Requests::CONFIG_SUB_PATH,
                                            GameVersion::platformAndVersionAsString(), landscape, DeviceLanguage(),
                                            Requests::FIELD_NONCE, m_nonce);
    for (size_t index = 0; index < m_configPathes.size(); ++index)
    {
        const WebCallback count = [attempt, index, from = m_configPathes[index]](const WebAnswer& answer)
        {
            ++attempt->serversChecked;
            if (attempt->config || !answer.Succeeded())
                return;
            attempt->config = ReadConfiguration(answer.body, from);
            attempt->winner = index;
        };
        WebRequest request;
        request.url = m_configPathes[index] + subPath;
        Bear(std::move(request), count, count, ContentCache::MostBytes);
        co_await NextFrame();
    }
    while (!attempt->config && attempt->serversChecked < m_configPathes.size())
        co_await RealSeconds(configPollPeriod);
    if (attempt->config)
        OnInitializeSuccess(attempt->winner, *attempt->config);
    else
        OnInitializeError();
}

void Protocol::OnInitializeSuccess(size_t configServerIndex, ServerConfigResponseData config)
{
    m_state = InitializeState::Success;
    m_configServerIndex = configServerIndex;
    m_config = std::move(config);
    cdnMetaDatabasePath = m_config.cdnRoot + ReplaceMetaFileName(m_config.dictionaryFilePath);
    cdnMetaStagesPath = m_config.cdnRoot + ReplaceMetaFileName(m_config.stageFilePath);
    cdnMetaCommonPath = m_config.cdnRoot + ReplaceMetaFileName(m_config.commonFilePath);
    cdnMetaImagesPath = m_config.cdnRoot + ReplaceMetaFileName(m_config.imagesFilePath);
    cdnMetaLocalizationPath = m_config.cdnRoot + ReplaceMetaFileName(m_config.localizationFilePath);
    cdnMetaCarCustomizationPath = m_config.cdnRoot + ReplaceMetaFileName(m_config.carCustomizationFilePath);
    const bool hasChosen = Career::IsAway() || DependencyInjector::Resolve<SaveDataProxy>();
    if (hasChosen && !Career::IsOf(audience()))        // it was off when the game started, and is another one by now
    {
        m_configServerIndex.reset();
        m_whyOffline = "#server_is_another";
        return OnInitializeError();
    }
    for (const Waiting& waiting : std::exchange(m_initializedActions, {}))
        if (waiting.action)
            waiting.action();
}

void Protocol::OnInitializeError()
{
    m_state = InitializeState::Error;
    for (Handler<>& action : std::exchange(m_initializeErrorActions, {}))
        action();
    for (Waiting& waiting : std::exchange(m_initializedActions, {}))
        CoroutineUtilities::CallOnNextFrame(*this, std::move(waiting.onOffline));
}

void Protocol::DelayIfNotInitialized(std::function<void()> action, std::function<void()> onOffline)
{
    if (IsOnline())
        return action ? action() : void();
    if (!HasServer())
    {
        CoroutineUtilities::CallOnNextFrame(*this, std::move(onOffline));
        return;
    }
    m_initializedActions.push_back({std::move(action), std::move(onOffline)});
    PreWarmAndStartConnection();                       // the next regular try may be far away, and a screen may be locked meanwhile
}

std::string Protocol::NamedServers() const
{
    return isOwnServer ? "" : fmt::format("{}", fmt::join(m_configPathes, " "));
}

std::string Protocol::GetConnectedServerName() const
{
    if (!m_configServerIndex)
        return "not_connected";
    const std::string& path = m_configPathes[*m_configServerIndex];
    return path.substr(path.find("://") + 3);
}

// Whoever serves the content has a part in it, or he could lead on to somebody else's server and change the game there.
std::string Protocol::audience() const
{
    if (isOwnServer || !m_configServerIndex)
        return "";
    const std::string lists[] = {cdnMetaDatabasePath, cdnMetaCommonPath, cdnMetaStagesPath, cdnMetaImagesPath, cdnMetaLocalizationPath,
                                 cdnMetaCarCustomizationPath};
    const bool servesAll = std::ranges::all_of(lists, [root = WithBasePath("/")](const std::string& list) { return list.starts_with(root); });
    return servesAll ? m_config.server : m_config.server + " by way of " + NamedServers();
}

// What a server has signed for its own address, nobody can pass on as his.
std::string Protocol::identity() const
{
    const std::string host = audience(), signer = Signature::SignerOf(m_nonce + '\n' + host, m_config.proof);
    return signer.empty() ? host : signer;
}

bool Protocol::IsTokenOfServer(std::string_view svLoginToken) const
{
    return !m_config.tokenPrefix.empty() && svLoginToken.starts_with(m_config.tokenPrefix);
}

// Requests

// Sends the same again after a trouble that may pass, at once. The server knows a repeated request by its id.
Task Protocol::Bear(WebRequest request, WebCallback onNext, WebCallback onError, size_t mostBytes)
{
    request.timeout = 0;                               // ours goes by the game's clock
    request.mostBytes = mostBytes;
    WebAnswer last;
    for (int resends = 0; resends <= ATTEMPTS_BEFORE_TOTAL_FAILURE; ++resends)
    {
        const AwaitedAnswer answer;
        const size_t bytesBefore = FileUtils::SizeOf(request.file);
        AbortedAtEnd sent;
        sent.call = SendOnce(request, answer.Receiver());
        const double end = request.file.empty() ? Time::Now() + TIMEOUT : std::numeric_limits<double>::infinity();
        co_await Until([&answer, end] { return answer.hasArrived() || Time::Now() >= end; });
        last = answer.hasArrived() ? *answer : TimedOutAnswer();
        if (!last.Succeeded())
            m_whyOffline = WhyOffline(last, IsOnline());
        const bool stopped = last.result == WebResult::ConnectionFailed || last.result == WebResult::TimedOut;
        if (!(stopped && !request.file.empty()) && !IsWorthResending(last))        // a file goes on where it stopped
            break;
        if (FileUtils::SizeOf(request.file) > bytesBefore)
            resends = 0;                               // the line breaks, but it flows
    }
    if (const WebCallback& callback = last.Succeeded() ? onNext : onError)
        callback(last);
}

void Protocol::SendWhenOnline(std::function<WebRequest()> makeRequest, WebCallback onNext, WebCallback onError)
{
    DelayIfNotInitialized([=, this] { Bear(makeRequest(), onNext, onError, ContentCache::MostBytes); },
                          [onError] { if (onError) onError(OfflineAnswer()); });
}

// A server that has gone back to an older backup, or lost its data, doesn't know the token. Then the request goes out once more,
// with the token of a new sign-in.
void Protocol::Send(const RequestRow& request, WebForm fields, WebCallback onNext, WebCallback onError, WebForm query)
{
    const auto usedToken = std::make_shared<std::string>();
    const auto makeRequest = [this, request, usedToken, form = std::make_shared<const WebForm>(std::move(fields)),
                              query = std::move(query)]() -> WebRequest
    {
        const std::string token = request.needsToken() ? ProfileSync::TokenFor(audience()) : "";       // only now is it known for whom
        *usedToken = token;
        std::string address = WithBasePath(request.path) + QueryText(query);
        if (request.form == RequestForm::GetWithToken)
            address += fmt::format("{}{}={}", query.empty() ? '?' : '&', Requests::FIELD_USER_TOKEN, EscapeForAddress(token));
        if (request.isGet())
            return {.url = address};
        return {.url = address, .method = WebMethod::Post, .form = CreateForm(request, token, *form)};
    };
    SendWhenOnline(makeRequest, onNext, [=, this](const WebAnswer& failure)
    {
        const auto fail = [=] { if (onError) onError(failure); };
        if (!request.needsToken() || !IsTokenRefused(failure))
            return fail();
        ProfileSync::SignInAgain(*usedToken, [=, this] { SendWhenOnline(makeRequest, onNext, onError); }, fail);
    });
}

void Protocol::GetTime(WebCallback onNext, std::function<void()> onError)
{
    Send(Requests::TIME, {}, std::move(onNext), [onError](const WebAnswer&) { if (onError) onError(); });
}

void Protocol::GetCDNMetaFile(std::string address, WebCallback onNext, WebCallback onError)
{
    SendWhenOnline([address] { return WebRequest{.url = address}; }, std::move(onNext), std::move(onError));
}

Task Protocol::SendGetCDNMetaDataContent(std::string address, std::filesystem::path file, WebCallback onEnd)
{
    constexpr int longestStandstill = 5;               // seconds
    return Bear({.url = address, .stallTimeout = longestStandstill, .file = file}, onEnd, onEnd, ContentCache::MostBytes);
}

void Protocol::MP_LoadGhost(std::string ghostUrl, WebCallback onNext, WebCallback onError)
{
    LoadPlayersFile(&ServerConfigResponseData::tempRoot, ghostUrl, Requests::mostGhostBytes, onNext, onError);
}

void Protocol::MP_LoadAvatar(std::string iconUrl, WebCallback onNext, WebCallback onError)
{
    LoadPlayersFile(&ServerConfigResponseData::eternalRoot, iconUrl, Requests::mostAvatarBytes, onNext, onError);
}

void Protocol::LoadPlayersFile(std::string ServerConfigResponseData::*folder, std::string path, size_t mostBytes, WebCallback onNext,
                               WebCallback onError)
{
    const auto fail = [onError](const WebAnswer& why) { if (onError) onError(why); };
    DelayIfNotInitialized([=, this]
    {
        const std::string root = m_config.cdnRoot + m_config.*folder;
        if (StaysBelow(root, path))
            Bear({.url = root + path}, onNext, onError, mostBytes);
        else
            CoroutineUtilities::CallOnNextFrame(*this, [fail]
            {
                fail({.result = WebResult::NotAllowed, .error = "The file's address leads elsewhere"});
            });
    }, [fail] { fail(OfflineAnswer()); });
}
