#include "server/http/HttpFront.h"
#include <charconv>
#include <httplib.h>
#include <optional>
#include <string_view>

class HttpFront::Listener : public httplib::Server
{
public:
    // The library is built to let five connections wait. The sixth would try again a whole second later.
    void LetManyWait() { ::listen(svr_sock_, SOMAXCONN); }
    void CloseUnused() { ::close(svr_sock_.exchange(INVALID_SOCKET)); }

    std::atomic<bool> hasEnded = false;
};

namespace
{
using Fields = decltype(HttpRequest::fields);

constexpr size_t mostFields = 64;
constexpr time_t patience = 2;                         // seconds for which a silent connection may hold a thread

std::string Unescape(std::string_view text)
{
    std::string plain;
    plain.reserve(text.size());
    for (size_t i = 0; i < text.size(); ++i)
    {
        unsigned char code = 0;
        const char* digits = text.data() + i + 1;
        if (text[i] == '%' && i + 2 < text.size() && std::from_chars(digits, digits + 2, code, 16).ptr == digits + 2)
        {
            plain += char(code);
            i += 2;
        }
        else
            plain += text[i] == '+' ? ' ' : text[i];
    }
    return plain;
}

// The library's own reader stops at 8 KB, less than a profile.
bool ReadForm(std::string_view text, Fields& fields)
{
    for (size_t count = 0; !text.empty() && count < mostFields; ++count)
    {
        const std::string_view pair = text.substr(0, text.find('&'));
        const size_t equals = std::min(pair.find('='), pair.size());
        fields.emplace(Unescape(pair.substr(0, equals)), Unescape(pair.substr(std::min(equals + 1, pair.size()))));
        text.remove_prefix(std::min(pair.size() + 1, text.size()));
    }
    return text.empty();
}

// The status that refuses it, if any. Bytes are counted as they come, since a body may be packed or tell no length.
std::optional<int> ReadBody(const httplib::Request& request, const httplib::ContentReader& read, size_t mostBytes, Fields& fields)
{
    std::string text, repeated;
    std::string* target = &text;
    size_t bytes = 0, parts = 0;
    const auto take = [&](const char* data, size_t size)
    {
        target->append(data, size);
        return (bytes += size) <= mostBytes;
    };
    const auto beginPart = [&](const httplib::MultipartFormData& part)
    {
        const auto [field, isNew] = fields.emplace(part.name, "");
        target = isNew ? &field->second : &repeated;
        return ++parts <= mostFields;
    };
    if (request.is_multipart_form_data() ? read(beginPart, take) : read(take) && ReadForm(text, fields))
        return std::nullopt;
    return bytes > mostBytes ? 413 : 400;
}

HttpRequest Begin(const httplib::Request& request)
{
    return {request.method == "POST", request.path, {request.params.begin(), request.params.end()}};
}

void Write(HttpAnswer answer, httplib::Response& response)
{
    response.status = answer.status;
    response.body = std::move(answer.body);
    response.set_header("Content-Type", answer.type);
}
}

HttpFront::HttpFront(Options options) : m_options(std::move(options)), m_listener(std::make_unique<Listener>())
{
    using httplib::Request, httplib::Response;
    using Routing = httplib::Server::HandlerResponse;
    Listener& server = *m_listener;
    server.new_task_queue = [this] { return new httplib::ThreadPool(size_t(m_options.threads)); };
    server.set_keep_alive_max_count(1);                // a connection that stays open would keep a thread to itself
    server.set_keep_alive_timeout(patience).set_read_timeout(patience).set_tcp_nodelay(true);
    server.set_payload_max_length(m_options.mostBytes);
    server.set_socket_options([](int socket)           // not the library's, which lets two servers share a port unnoticed
    {
        const int on = 1;
        setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    });

    server.set_pre_routing_handler([this](const Request& request, Response& response)
    {
        const_cast<Request&>(request).ranges.clear();  // a thousand ranges would be a thousand copies of the answer
        if (request.method == "POST")
            return Routing::Unhandled;
        const bool isGet = request.method == "GET" || request.method == "HEAD";
        Write(isGet ? m_options.answer(Begin(request)) : m_options.refuse(405), response);
        return Routing::Handled;
    });
    server.Post(".*", [this](const Request& request, Response& response, const httplib::ContentReader& read)
    {
        HttpRequest post = Begin(request);
        const std::optional<int> refusal = ReadBody(request, read, m_options.mostBytes, post.fields);
        Write(refusal ? m_options.refuse(response.status == 413 ? 413 : *refusal) : m_options.answer(post), response);
    });
    server.set_error_handler(httplib::Server::HandlerWithResponse([this](const Request&, Response& response)
    {
        if (response.body.empty())
            Write(m_options.refuse(response.status), response);
        return Routing::Handled;
    }));
    server.set_post_routing_handler([this](const Request&, Response& response) { response.set_header("Date", m_options.date()); });

    const std::string thisMachine = "127.0.0.1";
    m_port = m_options.port == 0 ? server.bind_to_any_port(thisMachine) : server.bind_to_port(thisMachine, m_options.port) ? m_options.port : -1;
    if (m_port < 0)
        throw std::runtime_error("the port " + std::to_string(m_options.port) + " is taken, or not ours to take");
    server.LetManyWait();
}

void HttpFront::Start()
{
    m_thread = std::thread([this]
    {
        m_listener->listen_after_bind();
        m_listener->hasEnded = true;
    });
}

HttpFront::~HttpFront()
{
    if (!m_thread.joinable())
    {
        m_listener->CloseUnused();
        return;
    }
    while (!m_listener->is_running() && !m_listener->hasEnded)         // it would not hear of a stop before
        std::this_thread::yield();
    if (!m_listener->hasEnded)
        m_listener->stop();
    m_thread.join();
}
