/*
 * Receives quality settings over TCP and puts each readable object that is in range into force in
 * the running game. The client keeps one socket that never waits and a buffer of text. Each call
 * of RecieveUpdate reads a little, cuts finished objects off the front of the buffer and hands
 * them to QualityManager after a range check. A lost connection drops the half-read text too, and
 * the next call dials again. Start comes first, as it sets the address that later attempts use.
 */
#include "render/QualityRemoteEditor.h"
#include "engine/Log.h"
#include "engine/PlainJson.h"
#include "render/QualityManager.h"
#include <arpa/inet.h>
#include <unistd.h>

namespace QualityRemoteEditor
{
// The caller owns the handle it gets and must close it. After a failure nothing stays open.
int OpenSocket(const std::string& address, int port, int (*attach)(int, const sockaddr*, socklen_t))
{
    sockaddr_in place{};
    place.sin_family = AF_INET;
    place.sin_port = htons(uint16_t(port));
    // A port beyond 16 bits would be cut by the cast above, 65537 to 1, so it is refused here.
    // inet_pton takes only dotted numbers: a host name fails too, without a lookup that could
    // wait.
    if (port < 0 || port > 0xFFFF || inet_pton(AF_INET, address.c_str(), &place.sin_addr) != 1)
        return -1;
    const int handle = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0), yes = 1;
    if (handle < 0)
        return -1;
    setsockopt(handle, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    // A socket that does not wait answers connect with EINPROGRESS while the handshake still runs,
    // so the handle may not be connected yet.
    if (attach(handle, reinterpret_cast<const sockaddr*>(&place), sizeof place) == 0 || errno == EINPROGRESS)
        return handle;
    close(handle);
    return -1;
}

namespace
{
constexpr size_t longestMessage = 64 << 10;        // bytes

// Up to the brace that closes the first object; 0 while that is still to come.
size_t LengthOfFirstObject(std::string_view text)
{
    // Braces in quotes do not count, and a backslash there skips the next character, so an escaped
    // quote does not end the string. {"a":"}"} gives 9: the brace at index 6 is quoted, the one at
    // 8 closes.
    int depth = 0;
    bool isInQuotes = false;
    for (size_t i = 0; i < text.size(); ++i)
    {
        if (isInQuotes && text[i] == '\\')
            ++i;
        else if (text[i] == '"')
            isInQuotes = !isInQuotes;
        else if (!isInQuotes && text[i] == '{')
            ++depth;
        else if (!isInQuotes && text[i] == '}' && --depth <= 0)
            return i + 1;
    }
    return 0;
}

// The name of a value that no card could draw with; null when all is well.
const char* FindValueOutOfRange(const QualitySettings& settings)
{
    const ShadowmapSystemSettings& baking = settings.shadowmapBakery;
    const ImposterSystemSettings& imposters = settings.imposterSettings;
    const struct { const char* name; double value, least, most; } limits[] = {
        {"textureSize", double(settings.textureSize), 0, 4},
        {"vSyncCount", double(settings.vSyncCount), 0, 4},
        {"lodBias", settings.lodBias, 0.05, 20},
        {"shaderQuality", double(settings.shaderQuality), 0, 2},
        {"resolutionScale", double(settings.mainRender.resolutionScale), 10, 200},
        {"antiAliasing", double(settings.mainRender.antiAliasing), 1, 8},
        {"depthMode", double(settings.mainRender.depthMode), 0, 24},
        {"realtimeReflections.textureSize", double(settings.realtimeReflections.textureSize), 0, 2048},
        {"updateMode", double(settings.realtimeReflections.updateMode), 0, 2},
        {"realtimeReflections.farClipPlaneScale", settings.realtimeReflections.farClipPlaneScale, 0, 4},
        {"depthMapSize", double(baking.depthMapSize), 16, 4096},
        {"depthBias", baking.depthBias, 0, 1},
        {"shadowMapSize", double(baking.shadowMapSize), 16, 2048},
        {"globalShadowMapSize", double(baking.globalShadowMapSize), 16, 2048},
        {"bakingDistance", baking.bakingDistance, 1, 2000},
        {"carDynamicShadow.textureSize", double(settings.carDynamicShadow.textureSize), 16, 2048},
        {"cameraLayerCullingSettings.farClipPlaneScale", settings.cameraLayerCullingSettings.farClipPlaneScale, 0.05, 4},
        {"minViewDistance", imposters.minViewDistance, 1, 10000},
        {"thresholdAngle", imposters.thresholdAngle, 0, 180},
        {"textureWidth", double(imposters.textureWidth), 1, 4096},
        {"textureHeight", double(imposters.textureHeight), 1, 4096},
    };
    // Both bounds are allowed. The test is written as a negation because NaN fails every
    // comparison: value < least would let it pass.
    for (const auto& limit : limits)
        if (!(limit.value >= limit.least && limit.value <= limit.most))
            return limit.name;
    return nullptr;
}
}

void Client::Start(const std::string& ipAddress, int port)
{
    m_ipAddress = ipAddress;
    m_port = port;
    Connect();
}

void Client::Connect()
{
    Disconnect();
    m_socket = OpenSocket(m_ipAddress, m_port, connect);
}

// Can be called again without harm: m_socket becomes -1 as the handle is closed, so no handle is
// closed twice. Half a message must go too, or the next connection's first bytes would be glued to
// it.
void Client::Disconnect()
{
    if (m_socket >= 0)
        close(std::exchange(m_socket, -1));
    m_received.clear();
}

void Client::Stop()
{
    Disconnect();
    m_ipAddress.clear();
}

// Asks the system, since m_socket is already set while the handshake runs. Without a socket the
// call fails on -1, which gives false.
bool Client::isConnected() const
{
    sockaddr_in peer{};
    socklen_t size = sizeof peer;
    return getpeername(m_socket, reinterpret_cast<sockaddr*>(&peer), &size) == 0;
}

void Client::RecieveUpdate()
{
    if (m_socket < 0)
        return Connect();
    char chunk[2048];
    const ssize_t count = recv(m_socket, chunk, sizeof chunk, 0);      // one a frame, so that no sender can hold the game up
    if (count < 0 && (errno == EAGAIN || errno == EINTR))
        return;
    // Zero means that the tool has closed its end.
    if (count <= 0)
        return Disconnect();
    m_received.append(chunk, size_t(count));
    ApplyWholeMessages();
    // Only an unfinished message is left by now. At 2048 bytes a call, it takes at least 33 calls
    // to get past 65536.
    if (m_received.size() <= longestMessage)
        return;
    LogError("[Quality] The editor sends a message without an end");
    Disconnect();
}

void Client::ApplyWholeMessages()
{
    while (const size_t length = LengthOfFirstObject(m_received))
    {
        QualitySettings settings;
        std::string error;
        const bool isRead = FromPlainJson(std::string_view(m_received).substr(0, length), settings, &error);
        // After the parsing, which reads straight from the buffer, but before the verdict: a
        // damaged message must go as well, or the loop would meet it for ever.
        m_received.erase(0, length);
        if (!isRead)
            LogError("[Quality] The editor's message is damaged: " + error);
        else if (const char* name = FindValueOutOfRange(settings))
            LogError(fmt::format("[Quality] The editor's {} is out of range", name));
        else
            QualityManager::SetQualitySettings(settings);
    }
}
}
