/*
 * Runs web requests through one curl multi handle and holds them to a rule about addresses: https,
 * or plain http to this machine and to allowed servers at home. Add checks the address and sets up
 * a handle, Run drives the transfers, and curl's callbacks check each connection and collect
 * headers, body or file. A callback that stops a transfer first leaves the reason in it, which End
 * prefers to curl's own code. The finished flag is set last, when the answer is complete.
 */
#include "engine/web/Transfer.h"
#include "engine/web/ThisMachine.h"
#include <arpa/inet.h>
#include <curl/curl.h>
#include <fmt/format.h>
#include <mutex>

namespace
{
constexpr size_t mostHeaderBytes = 64 << 10;
constexpr long connectTimeout = 10;             // seconds
constexpr long mostConnections = 100;           // the others wait; each is an open file, and saving needs some too

bool IsThisMachine(std::string_view address)
{
    in_addr number;
    const bool isNumber = inet_pton(AF_INET, std::string(address).c_str(), &number) == 1;   // 127.0.0.1.example.com is none
    // Both forms of ::1 are needed: the host of a URL has brackets, the address of a connection
    // has none.
    return address == "::1" || address == "[::1]" || address == "localhost" || (isNumber && address.starts_with("127."));
}

// By the blocks that are kept for such networks, and for those that a VPN makes between a few computers.
bool IsNumberAtHome(const std::string& address)
{
    in_addr number;
    if (inet_pton(AF_INET, address.c_str(), &number) != 1)
        return false;
    // In the machine's byte order the first number of the address is on top, so a shift leaves
    // just the block's leading bits.
    const uint32_t bits = ntohl(number.s_addr);
    return bits >> 24 == 10 || bits >> 20 == (172 << 4 | 1) || bits >> 16 == (192 << 8 | 168) || bits >> 22 == (100 << 2 | 1);
}

// Nobody can own such a name on the internet: racing.local, racing.lan, homeserver.
bool IsNameAtHome(std::string_view host)
{
    for (const std::string_view ending : {".local", ".lan"})
        if (host.ends_with(ending))
            host.remove_suffix(ending.size());
    const auto isLetter = [](unsigned char c) { return std::isalpha(c); };
    const auto fits = [&](unsigned char c) { return isLetter(c) || std::isdigit(c) || c == '-' || c == '_'; };
    // Dots do not fit, so after the ending only a single name may remain: racing.lan passes,
    // a.b.lan does not. A letter is required because digits alone can be read as an address.
    return host != "localhost" && std::ranges::any_of(host, isLetter) && std::ranges::all_of(host, fits);
}

// Written by the main thread, read by that of the requests.
std::vector<HomeAddress> allowedAtHome;
std::mutex allowedAtHomeLock;

// Compares exactly, which suits hosts that come from Part, as those are in lower case.
bool IsAllowedAtHome(std::string_view host, int port = 0)              // 0: any
{
    const std::lock_guard guard(allowedAtHomeLock);
    return std::ranges::any_of(allowedAtHome, [&](const HomeAddress& home) { return home.host == host && (port == 0 || home.port == port); });
}

std::string Part(CURLU* url, CURLUPart part)
{
    char* text = nullptr;
    if (curl_url_get(url, part, &text, CURLU_DEFAULT_PORT) != CURLUE_OK)
        return "";
    std::string copy = text;
    curl_free(text);
    if (part == CURLUPART_HOST)
        std::ranges::transform(copy, copy.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    return copy;
}

// Sorts an address by its scheme and host. One that cannot be parsed leaves each flag false, and
// so is neither https nor local.
struct Address
{
    explicit Address(const std::string& url)
    {
        CURLU* parsed = curl_url();
        if (curl_url_set(parsed, CURLUPART_URL, url.c_str(), 0) == CURLUE_OK)
        {
            const std::string scheme = Part(parsed, CURLUPART_SCHEME), host = Part(parsed, CURLUPART_HOST);
            isHttps = scheme == "https";
            isOnThisMachine = IsThisMachine(host);
            // Any port will do here; isNamedServer below asks for the very port too.
            isLocalHttp = scheme == "http" && (isOnThisMachine || IsAllowedAtHome(host));
            isNamedServer = isLocalHttp && IsAllowedAtHome(host, std::atoi(Part(parsed, CURLUPART_PORT).c_str()));
        }
        curl_url_cleanup(parsed);
    }
    bool isHttps = false, isLocalHttp = false;         // local: on this machine, or at home
    bool isOnThisMachine = false;
    bool isNamedServer = false;                        // the very one at home that the player has named
};

// Its false turns into 0 in the header and body callbacks, and curl ends a transfer when fewer
// bytes were taken than it handed over.
bool Refuse(Transfer& transfer, WebResult why, const char* error)
{
    transfer.refusal = why;
    transfer.answer.error = error;
    return false;
}

// Called once the connection stands and before anything is sent: names may lead elsewhere than they say.
int CheckConnection(void* context, char* address, char*, int, int)
{
    Transfer& transfer = *static_cast<Transfer*>(context);
    const char* url = nullptr;
    // This is the address after redirects, so each hop is judged by where it leads and not by the
    // first address.
    curl_easy_getinfo(transfer.handle, CURLINFO_EFFECTIVE_URL, &url);
    const Address reached(url);
    const bool isOnThisMachine = reached.isOnThisMachine || (!reached.isHttps && IsThisMachine(address));  // of https it may be a proxy's
    const bool isAtHome = IsThisMachine(address) || IsNumberAtHome(address) || IsAllowedAtHome(address);
    if (isOnThisMachine && !IsOnThisMachine(transfer.request.url) && !reached.isNamedServer)               // whose own name leads to 127.0.1.1
        Refuse(transfer, WebResult::NotAllowed, "A server elsewhere may not lead to this machine");
    else if (!reached.isHttps && !(reached.isLocalHttp && isAtHome))
        Refuse(transfer, WebResult::NotAllowed, "Plain http reaches only this machine, and the server at home that was named");
    // Answered means here that nothing has been refused so far; ResultOf reads it the same way.
    return transfer.refusal == WebResult::Answered ? CURL_PREREQFUNC_OK : CURL_PREREQFUNC_ABORT;
}

size_t TakeHeader(const char* data, size_t, size_t size, void* context)
{
    Transfer& transfer = *static_cast<Transfer*>(context);
    const std::string_view line(data, size);
    // Not set back at a redirect, so the limit holds for the headers of all hops together.
    transfer.headerBytes += size;
    if (transfer.headerBytes > mostHeaderBytes)
        return Refuse(transfer, WebResult::TooLarge, "The answer's headers are too long");
    if (line.starts_with("HTTP/"))              // a redirect had some of its own
        transfer.answer.headers.clear();
    // The status line and the empty line at the end usually have no colon and are passed over.
    const size_t colon = line.find(':');
    if (colon == line.npos)
        return size;
    // "ETag: x\r\n" has its colon at 4 and gives 6 to 7, the x. For a value of blanks alone end
    // lies before begin, and the larger of the two makes the length 0.
    const size_t begin = std::min(line.find_first_not_of(" \t", colon + 1), size);
    const size_t end = line.find_last_not_of(" \t\r\n") + 1;
    transfer.answer.headers.emplace_back(line.substr(0, colon), line.substr(begin, std::max(begin, end) - begin));
    return size;
}

int StatusOf(const Transfer& transfer)
{
    long status = 0;
    curl_easy_getinfo(transfer.handle, CURLINFO_RESPONSE_CODE, &status);
    return int(status);
}

void OpenFile(Transfer& transfer, bool goesOn)
{
    // SetUp had set this to the size of the file on disk, which is about to be emptied.
    if (!goesOn)                                // the server sends the whole, whatever it was asked for
        transfer.loaded = 0;
    // If this fails, file stays null and TakeBody reports that it cannot be saved.
    transfer.file = std::fopen(transfer.request.file.c_str(), goesOn ? "abe" : "wbe");
    if (transfer.file)
        std::setvbuf(transfer.file, nullptr, _IONBF, 0);           // the next request goes by its size
}

size_t TakeBody(const char* data, size_t, size_t size, void* context)
{
    Transfer& transfer = *static_cast<Transfer*>(context);
    const int status = StatusOf(transfer);
    const bool isForFile = !transfer.request.file.empty() && status >= 200 && status < 300;    // the text of an error is not
    // Must come before the counting below, as it may set loaded back to 0. Status 206 means that
    // the server sends only the missing rest, which is appended.
    if (isForFile && !transfer.file)
        OpenFile(transfer, status == 206);
    // Includes what the file held before, so the limit is for the whole. With 600 bytes on disk
    // and a limit of 1000, a piece of 500 makes 1100 and is refused before it is written.
    const int64_t loaded = transfer.loaded += int64_t(size);
    if (size_t(loaded) > transfer.request.mostBytes)
        return Refuse(transfer, WebResult::TooLarge, "The answer is longer than it may be");
    if (!isForFile)
        transfer.answer.body.append(data, size);
    else if (!transfer.file || std::fwrite(data, 1, size, transfer.file) != size)
        return Refuse(transfer, WebResult::NotSaved, "The file cannot be written");
    return size;
}

int TakeProgress(void* context, curl_off_t total, curl_off_t, curl_off_t, curl_off_t)
{
    // curl gives 0 as long as the length is unknown.
    static_cast<Transfer*>(context)->total = total;
    return 0;
}

void SetForm(Transfer& transfer, CURL* curl)
{
    const std::vector<WebField>& form = transfer.request.form;
    // Without binary fields the form is sent as one escaped line: the field "a b" with the value
    // "1&2" becomes a%20b=1%262.
    if (std::ranges::none_of(form, &WebField::binary))
    {
        std::string text;
        for (const WebField& field : form)
            text += (text.empty() ? "" : "&") + EscapeForAddress(field.name) + "=" + EscapeForAddress(field.value);
        // The size must be set first, because the next call copies that many bytes. After the copy
        // the local text may go.
        curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(text.size()));
        curl_easy_setopt(curl, CURLOPT_COPYPOSTFIELDS, text.c_str());
        return;
    }
    curl_mime* mime = curl_mime_init(curl);
    for (const WebField& field : form)
    {
        curl_mimepart* part = curl_mime_addpart(mime);
        curl_mime_name(part, field.name.c_str());
        curl_mime_data(part, field.value.data(), field.value.size());
        if (!field.binary)
            continue;
        curl_mime_type(part, "application/octet-stream");
        curl_mime_filename(part, (field.name + ".dat").c_str());   // servers take a part without a name for text
    }
    curl_easy_setopt(curl, CURLOPT_MIMEPOST, mime);
    // curl reads the form while it sends, so it is kept until the destructor frees it.
    transfer.sentForm = mime;
}

void SetHeaders(Transfer& transfer, CURL* curl)
{
    curl_slist* list = curl_slist_append(nullptr, "Expect:");      // or each long form waits a second for a go-ahead
    for (const auto& [name, value] : transfer.request.headers)
        list = curl_slist_append(list, (name + ": " + value).c_str());
    curl_easy_setopt(curl, CURLOPT_HTTPHEADER, list);
    // curl does not copy the list, which therefore has to live as long as the handle.
    transfer.sentHeaders = list;
}

void SetUp(Transfer& transfer, CURL* curl, const Address& address)
{
    const WebRequest& request = transfer.request;
    curl_easy_setopt(curl, CURLOPT_URL, request.url.c_str());
    curl_easy_setopt(curl, CURLOPT_USERAGENT, "racing");
    // Keeps curl from using signals for its timeouts, which do not go well with several threads.
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, request.method == WebMethod::Post ? 0L : 1L);   // a form is for whom it was sent to
    curl_easy_setopt(curl, CURLOPT_MAXREDIRS, 5L);
    curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
    // What began with https may not go on over plain http.
    curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR, address.isHttps ? "https" : "http,https");
    if (address.isLocalHttp)
        curl_easy_setopt(curl, CURLOPT_PROXY, "");                 // no proxy stands between us and it
    curl_easy_setopt(curl, CURLOPT_PREREQFUNCTION, CheckConnection);
    curl_easy_setopt(curl, CURLOPT_PREREQDATA, &transfer);
    curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT, connectTimeout);
    // Limits the whole transfer, from seconds to milliseconds: 2.5 gives 2500. The two options
    // after it end one that brings less than a byte a second for stallTimeout seconds.
    curl_easy_setopt(curl, CURLOPT_TIMEOUT_MS, long(request.timeout * 1000));
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_LIMIT, 1L);           // bytes a second
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_TIME, long(request.stallTimeout));
    curl_easy_setopt(curl, CURLOPT_HEADERFUNCTION, TakeHeader);
    curl_easy_setopt(curl, CURLOPT_HEADERDATA, &transfer);
    curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, TakeBody);
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, &transfer);
    curl_easy_setopt(curl, CURLOPT_XFERINFOFUNCTION, TakeProgress);
    curl_easy_setopt(curl, CURLOPT_XFERINFODATA, &transfer);
    // curl calls TakeProgress only when this is off.
    curl_easy_setopt(curl, CURLOPT_NOPROGRESS, 0L);
    SetHeaders(transfer, curl);
    if (std::error_code isMissing; !request.file.empty())
    {
        // With the error code a missing file does not throw, and the download starts from 0.
        const uintmax_t size = std::filesystem::file_size(request.file, isMissing);
        transfer.loaded = isMissing ? 0 : int64_t(size);
        // A file of 500 bytes holds 0 to 499, so "500-" asks for the rest. OpenFile decides by the
        // status whether the server went along with it.
        if (transfer.loaded > 0)
            curl_easy_setopt(curl, CURLOPT_RANGE, fmt::format("{}-", transfer.loaded.load()).c_str());
    }
    if (request.method == WebMethod::Head)
        curl_easy_setopt(curl, CURLOPT_NOBODY, 1L);
    if (request.method == WebMethod::Post)
        SetForm(transfer, curl);
}

WebResult ResultOf(const Transfer& transfer, int code)
{
    // Comes first, since curl reports a stop by one of our callbacks as an error of its own, which
    // would look like a failed connection.
    if (transfer.refusal != WebResult::Answered)
        return transfer.refusal;
    if (code == CURLE_OK)
        return WebResult::Answered;
    return code == CURLE_OPERATION_TIMEDOUT ? WebResult::TimedOut : WebResult::ConnectionFailed;
}

WebObstacle ObstacleOf(int code)
{
    switch (code)
    {
    case CURLE_COULDNT_RESOLVE_HOST: return WebObstacle::UnknownName;
    case CURLE_COULDNT_CONNECT: return WebObstacle::NobodyListens;
    case CURLE_PEER_FAILED_VERIFICATION: return WebObstacle::BadCertificate;
    default: return WebObstacle::None;
    }
}
}

bool IsAllowedAddress(const std::string& url)
{
    const Address address(url);
    return address.isHttps || address.isLocalHttp;
}

bool IsOnThisMachine(const std::string& url)
{
    return Address(url).isOnThisMachine;
}

// Only reads the address and allows nothing by itself; that takes AllowPlainHttp. Anything but
// plain http leaves the host empty, which is neither a name nor a number at home.
std::optional<HomeAddress> ReadHomeAddress(const std::string& url)
{
    HomeAddress home;
    CURLU* parsed = curl_url();
    if (curl_url_set(parsed, CURLUPART_URL, url.c_str(), 0) == CURLUE_OK && Part(parsed, CURLUPART_SCHEME) == "http")
        home = {Part(parsed, CURLUPART_HOST), std::atoi(Part(parsed, CURLUPART_PORT).c_str())};
    curl_url_cleanup(parsed);
    home.isName = IsNameAtHome(home.host);
    return home.isName || IsNumberAtHome(home.host) ? std::optional(home) : std::nullopt;
}

// Has to happen before a request to that server is added, or Add refuses it.
void AllowPlainHttp(const HomeAddress& server)
{
    const std::lock_guard guard(allowedAtHomeLock);
    allowedAtHome.push_back(server);
}

std::string WhatIsWrongWith(const std::string& serverAddress)
{
    if (IsAllowedAddress(serverAddress) || ReadHomeAddress(serverAddress))
        return "";
    CURLU* parsed = curl_url();
    // Parsed once more only for the error code, which tells a bad port from other mistakes.
    const bool hasBadPort = curl_url_set(parsed, CURLUPART_URL, serverAddress.c_str(), 0) == CURLUE_BAD_PORT_NUMBER;
    curl_url_cleanup(parsed);
    if (hasBadPort)
        return "its port must be a number from 1 to 65535";
    if (!serverAddress.starts_with("http://"))
        return "an address looks like https://racing.example.org, or at home like http://192.168.1.5:8642";
    return "without https it must be at home: a number of your network or VPN, such as 192.168.1.5, a single name such as homeserver, "
           "or one that ends in .local or .lan";
}

std::string EscapeForAddress(std::string_view text)
{
    constexpr char digits[] = "0123456789ABCDEF";
    std::string escaped;
    for (const unsigned char c : text)
    {
        // The test for 128 keeps bytes of longer UTF-8 characters away from isalnum, whose answer
        // depends on the locale: é becomes %C3%A9.
        if ((c < 128 && std::isalnum(c)) || c == '-' || c == '.' || c == '_' || c == '~')
            escaped += char(c);
        else
            escaped += {'%', digits[c >> 4], digits[c & 15]};
    }
    return escaped;
}

std::string WithoutQuery(std::string_view url)
{
    return std::string(url.substr(0, url.find_first_of("?#")));
}

Transfer::~Transfer()
{
    if (file)
        std::fclose(file);
    // The handle goes before the headers and the form, as it still refers to both. A transfer that
    // Add refused has none of them, and curl accepts null here.
    curl_easy_cleanup(handle);
    curl_slist_free_all(static_cast<curl_slist*>(sentHeaders));
    curl_mime_free(static_cast<curl_mime*>(sentForm));
}

Connections::Connections()
{
    curl_global_init(CURL_GLOBAL_DEFAULT);
    m_multi = curl_multi_init();
    curl_multi_setopt(m_multi, CURLMOPT_MAX_TOTAL_CONNECTIONS, mostConnections);
}

Connections::~Connections()
{
    // Handles must leave the multi handle before clear can destroy their transfers, and the multi
    // handle itself goes last.
    for (const auto& [handle, transfer] : m_transfers)
        curl_multi_remove_handle(m_multi, handle);
    m_transfers.clear();
    curl_multi_cleanup(m_multi);
}

// Belongs on the thread that calls Run: both change m_transfers without a lock.
void Connections::Add(std::shared_ptr<Transfer> transfer)
{
    const Address address(transfer->request.url);
    if (!address.isHttps && !address.isLocalHttp)
    {
        Refuse(*transfer, WebResult::NotAllowed, "Not an https address");
        transfer->answer.result = transfer->refusal;
        // A refused transfer never gets a handle or enters the map, so it is finished here and not
        // in End.
        transfer->finished = true;
        return;
    }
    transfer->handle = curl_easy_init();
    SetUp(*transfer, transfer->handle, address);
    curl_multi_add_handle(m_multi, transfer->handle);
    // The map keeps the transfer alive while curl holds its bare address for the callbacks.
    m_transfers.emplace(transfer->handle, std::move(transfer));
}

// One round of work, meant to be called again and again.
void Connections::Run()
{
    std::erase_if(m_transfers, [this](const auto& entry)
    {
        if (entry.second->aborted)
            curl_multi_remove_handle(m_multi, entry.first);
        return entry.second->aborted.load();
    });
    int running = 0, left = 0;
    curl_multi_perform(m_multi, &running);
    // End removes the handle, which makes the message invalid, so both values are read from it
    // before the call.
    while (const CURLMsg* message = curl_multi_info_read(m_multi, &left))
        if (message->msg == CURLMSG_DONE)
            End(message->easy_handle, message->data.result);
    // Sleeps for up to a second, unless a connection stirs or Wake is called.
    curl_multi_poll(m_multi, nullptr, 0, 1000, nullptr);
}

// May come from another thread, so that Run need not sleep out its second before its caller looks
// for new work.
void Connections::Wake()
{
    curl_multi_wakeup(m_multi);
}

void Connections::End(void* handle, int code)
{
    curl_multi_remove_handle(m_multi, handle);
    // Takes the transfer out of the map but keeps it alive until the end of this function.
    const std::shared_ptr<Transfer> transfer = std::move(m_transfers.extract(handle).mapped());
    WebAnswer& answer = transfer->answer;
    answer.status = StatusOf(*transfer);
    answer.result = ResultOf(*transfer, code);
    answer.obstacle = ObstacleOf(code);
    // A refusal has already written its own text, which says more than curl's.
    if (answer.error.empty() && code != CURLE_OK)
        answer.error = curl_easy_strerror(CURLcode(code));
    // Part of a body is not handed out as if it were the answer; the status and the headers stay.
    if (answer.result != WebResult::Answered)
        answer.body.clear();
    // Has to be last: whoever sees it set may read the answer at once.
    transfer->finished = true;
}
