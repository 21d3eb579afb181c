#pragma once
// The client of the game server (docs/requests.md). A request is a row of Requests.h and its fields:
//
//     Protocol::GetProtocol().Ask<TimedEvent>(Requests::TE_HARD_ADD, {FormField("value", 5)},
//                                             [self = Ref<MyClass>(this)](const TimedEvent& event) { ... },
//                                             [](const ServerError& error) { GameErrors::ShowWindow(nullptr, error, "HardAdd"); });
//
// Exactly one of the two is called, on the main thread and in a later frame, also offline; neither once the game has ended.
// Either may be empty. Requests wait until a server has told where it is.
#include "engine/Signal.h"
#include "engine/web/Web.h"
#include "persistence/server/GameErrors.h"
#include "persistence/server/Requests.h"

using WebForm = std::vector<WebField>;

inline WebField FormField(std::string name, std::string text) { return {std::move(name), std::move(text)}; }
inline WebField FormField(std::string name, int number) { return {std::move(name), std::to_string(number)}; }
inline WebField FormFlag(std::string name, bool isOn) { return {std::move(name), isOn ? "True" : "False"}; }
inline WebField FormFile(std::string name, std::string bytes) { return {std::move(name), std::move(bytes), true}; }

// Lets a task wait for what comes to a callback.
class AwaitedAnswer
{
public:
    WebCallback Receiver() const { return [answer = m_answer](const WebAnswer& arrived) { *answer = arrived; }; }
    bool hasArrived() const { return m_answer->has_value(); }
    auto Arrival() const { return Until([this] { return hasArrived(); }); }
    const WebAnswer& operator*() const { return m_answer->value(); }
    const WebAnswer* operator->() const { return &m_answer->value(); }

private:
    std::shared_ptr<std::optional<WebAnswer>> m_answer = std::make_shared<std::optional<WebAnswer>>();
};

class Protocol : public TaskOwner
{
public:
    enum class InitializeState : int { None, Process, Success, Error };
    using Transport = std::function<WebCall(WebRequest request, WebCallback callback)>;

    static constexpr const char* landscape = "PROD";
    static constexpr int ATTEMPTS_BEFORE_TOTAL_FAILURE = 3;            // sends after the first
    static constexpr float TIMEOUT = 10;                               // seconds of game time, for one send

    // Without an address to ask for the configuration, it stays offline and sends nothing.
    explicit Protocol(std::vector<std::string> configPathes = {}, Transport transport = ::Send);
    Protocol(const Protocol&) = delete;
    virtual ~Protocol() = default;

    static Protocol& GetProtocol();                    // the current one; while there is none, one that is offline
    static inline Protocol* current = nullptr;

    // The connection
    bool HasServer() const { return !m_configPathes.empty(); }         // to be tried, that is
    virtual bool IsOnline() const { return m_state == InitializeState::Success; }
    virtual bool IsConnectingInProgress() { return m_state == InitializeState::Process; }
    virtual bool IsInternetReachable() { return IsOnline(); }          // the server has been reached in this run
    void SetInitializeState(InitializeState state) { m_state = state; }
    void PreWarmAndStartConnection();                  // a new try, unless one is running or has succeeded
    void DelayIfNotInitialized(std::function<void()> action, std::function<void()> onOffline = {});
    std::string whyOffline() const { return HasServer() ? m_whyOffline : "#error_offline"; }       // the key of a text for the player
    std::string NamedServers() const;                  // by the player, whatever they say of themselves; empty for the game's own
    std::string GetConnectedServerName() const;        // "not_connected" until then
    bool IsTokenOfServer(std::string_view svLoginToken) const;         // not to be trusted with whom it may be sent to: audience() is
    const std::string& ServerId() const { return m_config.tokenPrefix; }       // by its own word, so no proof; empty until connected

    // Whom secrets and login tokens are for, whatever the player calls him: the server's address, and who serves its content, if that is
    // another. Nothing for the game's own, whose port changes.
    std::string audience() const;
    std::string identity() const;                      // the same wherever it moves, and nobody else's; of who proves none the audience
    bool isOwnServer = false;                          // inside this program, where no stranger reads along
    std::string WithBasePath(std::string_view path) const { return m_config.server + std::string(path); }

    // With the player's login token where the row asks for it. `query` goes into the address.
    void Send(const RequestRow& request, WebForm fields, WebCallback onNext, WebCallback onError, WebForm query = {});

    // The same, with the answer read and checked by T::IsNotValid.
    template<class T>
    void Ask(const RequestRow& request, WebForm fields, std::function<void(const T&)> onSuccess, OnServerError onFailed,
             WebForm query = {})
    {
        Send(request, std::move(fields),
             [onSuccess, onFailed](const WebAnswer& answer) { GameErrors::HandleServerRestError<T>(answer.body, onSuccess, onFailed); },
             [onFailed](const WebAnswer& failure) { if (onFailed) onFailed(GameErrors::HandleSystemError(failure)); },
             std::move(query));
    }

    // The server's time stands in the answer's header "Date".
    virtual void GetTime(WebCallback onNext, std::function<void()> onError);

    // Files: their bytes are the answer's body.
    void GetCDNMetaFile(std::string address, WebCallback onNext, WebCallback onError);      // a list of content
    void MP_LoadGhost(std::string ghostUrl, WebCallback onNext, WebCallback onError);
    void MP_LoadAvatar(std::string iconUrl, WebCallback onNext, WebCallback onError);

    // A file of that content goes on behind what `file` has of it. It may take as long as it flows; whoever stops the task keeps what
    // has come.
    Task SendGetCDNMetaDataContent(std::string address, std::filesystem::path file, WebCallback onEnd);

    WebCall SendOnce(WebRequest request, WebCallback callback) { return m_transport(std::move(request), std::move(callback)); }

    // Where the lists of new content stand; known once it is online.
    std::string cdnMetaDatabasePath, cdnMetaCommonPath, cdnMetaStagesPath, cdnMetaImagesPath, cdnMetaLocalizationPath,
                cdnMetaCarCustomizationPath;

    // Spare: persistence/spare/Protocol.cpp
    void AddInitializeErrorActions(Handler<> action);  // at once after a failure; an equal one counts once

private:
    struct Waiting
    {
        std::function<void()> action, onOffline;
    };

    Task ProtocolInitialize();
    void OnInitializeSuccess(size_t configServerIndex, ServerConfigResponseData config);
    void OnInitializeError();
    void SendWhenOnline(std::function<WebRequest()> makeRequest, WebCallback onNext, WebCallback onError);
    void LoadPlayersFile(std::string ServerConfigResponseData::*folder, std::string path, size_t mostBytes, WebCallback onNext,
                         WebCallback onError);
    Task Bear(WebRequest request, WebCallback onNext, WebCallback onError, size_t mostBytes);

    std::vector<std::string> m_configPathes;
    Transport m_transport;
    InitializeState m_state = InitializeState::None;
    std::optional<size_t> m_configServerIndex;
    ServerConfigResponseData m_config;
    const std::string m_nonce;                         // no proof is good for another run
    std::vector<Waiting> m_initializedActions;
    std::vector<Handler<>> m_initializeErrorActions;
    std::string m_whyOffline = "#no_internet_connection";              // by the last request that failed
};
