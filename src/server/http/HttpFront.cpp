#include "server/http/HttpFront.h"
#include <utility>                                     // which Boost forgets
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/core/tcp_stream.hpp>
#include <boost/beast/http.hpp>
#include <list>
#include <thread>

namespace asio = boost::asio;
namespace http = boost::beast::http;

namespace
{
using namespace std::chrono_literals;
using asio::ip::tcp;
using boost::system::error_code;
using Request = http::request<http::string_body>;

constexpr auto patience = 10s;                         // the game itself waits no longer for its answer
constexpr auto farewell = 1s;                          // for the rest of a request that is refused
constexpr size_t bytesAtOnce = 16 << 10, mostUnreadBytes = 128 << 10;  // heads have a limit of their own: 8 KB

struct Crowd
{
    size_t connections = 0, bytes = 0;
};
constexpr Crowd mostOfAll{800, 512 << 20}, mostOfVisitor{200, 128 << 20};

struct Connection
{
    boost::beast::tcp_stream stream;
    std::string visitor;
    size_t bytes = 0;                                  // that it has announced, or is to take
};

// Lets a coroutine wait, and go on also after a failure.
auto Into(error_code& error)
{
    return asio::redirect_error(asio::use_awaitable, error);
}

// A proxy adds the address that it sees, behind whatever the visitor claims. Of an IPv6 address the second half is his own choice.
std::string VisitorOf(const Request& request)
{
    const auto [begin, end] = request.equal_range("X-Forwarded-For");
    if (begin == end)
        return "";
    std::string text(std::prev(end)->value());
    text.erase(0, text.find_last_of(", ") + 1);
    error_code error;
    const asio::ip::address address = asio::ip::make_address(text, error);
    if (error || !address.is_v6() || address.to_v6().is_v4_mapped())
        return text;
    auto bytes = address.to_v6().to_bytes();
    std::fill(bytes.begin() + bytes.size() / 2, bytes.end(), 0);
    return asio::ip::address_v6(bytes).to_string();
}

// The status that tells a visitor what is wrong with his request; 0 when he is gone.
int RefusalOf(const error_code& error)
{
    if (error.category() != http::make_error_code(http::error::bad_method).category() || error == http::error::end_of_stream ||
        error == http::error::partial_message)
        return 0;
    return error == http::error::body_limit ? 413 : error == http::error::header_limit ? 431 : 400;
}
}

class HttpFront::Listener
{
public:
    explicit Listener(Options options) : m_options(std::move(options))
    {
        m_acceptor.open(tcp::v4());
        m_acceptor.set_option(tcp::acceptor::reuse_address(true));
        error_code error;
        m_acceptor.bind({asio::ip::address_v4::loopback(), uint16_t(m_options.port)}, error);
        if (error)
            throw std::runtime_error("the port " + std::to_string(m_options.port) + " is taken, or not ours to take");
        m_acceptor.listen();
    }

    int port() const { return m_acceptor.local_endpoint().port(); }

    void Start()
    {
        asio::co_spawn(m_io, Accept(), [](std::exception_ptr) {});
        m_thread = std::thread([this] { m_io.run(); });
    }

    ~Listener()
    {
        if (!m_thread.joinable())
            return;
        asio::post(m_io, [this] { End(); });
        m_thread.join();                               // it ends with the last connection
    }

private:
    asio::awaitable<void> Accept()
    {
        while (true)
        {
            error_code error;
            tcp::socket socket = co_await m_acceptor.async_accept(Into(error));
            if (m_isEnding)
                co_return;
            if (error)                                 // the system may have no room for another; then it will soon
            {
                asio::steady_timer pause(m_io, 50ms);
                co_await pause.async_wait(Into(error));
                continue;
            }
            socket.set_option(tcp::no_delay(true), error);
            const auto connection = m_connections.insert(m_connections.end(), Connection{boost::beast::tcp_stream(std::move(socket))});
            MakeRoom(*connection, mostOfAll, Anybody);
            asio::co_spawn(m_io, Serve(*connection), [this, connection](std::exception_ptr) { m_connections.erase(connection); });
        }
    }

    void End()
    {
        m_isEnding = true;
        m_acceptor.close();
        for (Connection& connection : m_connections)
            connection.stream.close();
    }

    static bool Anybody(const Connection&) { return true; }

    // For one of those that belong together: the oldest others go. Whoever sends at once is never among them.
    template<class Belongs>
    void MakeRoom(const Connection& one, const Crowd& most, Belongs belongs)
    {
        Crowd crowd;
        for (auto connection = m_connections.rbegin(); connection != m_connections.rend(); ++connection)
        {
            if (!belongs(*connection) || !connection->stream.socket().is_open())       // it has just been closed
                continue;
            crowd.connections += 1;
            crowd.bytes += connection->bytes;
            if ((crowd.connections > most.connections || crowd.bytes > most.bytes) && &*connection != &one)
                connection->stream.close();
        }
    }

    void WaitFor(Connection& connection, size_t bytes)
    {
        connection.bytes = bytes;
        MakeRoom(connection, mostOfVisitor, [&](const Connection& other) { return other.visitor == connection.visitor; });
        MakeRoom(connection, mostOfAll, Anybody);
    }

    asio::awaitable<void> Serve(Connection& connection)
    {
        boost::beast::tcp_stream& stream = connection.stream;
        boost::beast::flat_buffer unread(mostUnreadBytes);
        unread.reserve(bytesAtOnce);
        http::request_parser<http::string_body> parser;
        parser.body_limit(m_options.mostBytes);
        error_code error;

        stream.expires_after(patience);
        co_await http::async_read_header(stream, unread, parser, Into(error));
        connection.visitor = VisitorOf(parser.get());
        if (!error && !parser.is_done())
        {
            WaitFor(connection, parser.content_length().value_or(m_options.mostBytes));
            co_await http::async_read(stream, unread, parser, Into(error));
        }
        const bool isWhole = !error;
        const int refusal = RefusalOf(error);
        if (!isWhole && refusal == 0)
            co_return;

        HttpAnswer answer = isWhole ? Answer(parser.get(), connection.visitor) : m_options.refuse(refusal);
        http::response<http::string_body> response;
        response.result(unsigned(answer.status));
        response.set(http::field::content_type, answer.type);
        response.set(http::field::date, m_options.date());
        response.keep_alive(false);                    // another connection costs little, one that stays open might be the oldest
        response.body() = std::move(answer.body);
        response.prepare_payload();
        if (parser.get().method() == http::verb::head)
            response.body().clear();

        WaitFor(connection, response.body().size());
        stream.expires_after(patience);
        co_await http::async_write(stream, response, Into(error));
        if (isWhole || error)
            co_return;

        // He may still be sending, and would lose the answer if we closed now.
        stream.socket().shutdown(tcp::socket::shutdown_send, error);
        stream.expires_after(farewell);
        while (!error)
        {
            unread.clear();
            co_await stream.async_read_some(unread.prepare(mostUnreadBytes), Into(error));
        }
    }

    HttpAnswer Answer(const Request& request, const std::string& visitor) const
    {
        const bool isPost = request.method() == http::verb::post;
        if (!isPost && request.method() != http::verb::get && request.method() != http::verb::head)
            return m_options.refuse(405);
        const std::string target(request.target()), type(request[http::field::content_type]);
        const size_t query = std::min(target.find('?'), target.size());
        HttpRequest read{.isPost = isPost, .path = Unescape(target.substr(0, query)), .visitor = visitor};
        const bool isRead = ReadQuery(std::string_view(target).substr(std::min(query + 1, target.size())), read.fields) &&
                            (!isPost || ReadForm(type, request.body(), read.fields));
        return isRead ? m_options.answer(read) : m_options.refuse(400);
    }

    const Options m_options;
    asio::io_context m_io{1};
    tcp::acceptor m_acceptor{m_io};
    std::list<Connection> m_connections;               // the oldest first
    bool m_isEnding = false;
    std::thread m_thread;
};

HttpFront::HttpFront(Options options) : m_listener(std::make_unique<Listener>(std::move(options))) {}
HttpFront::~HttpFront() = default;

int HttpFront::port() const
{
    return m_listener->port();
}

void HttpFront::Start()
{
    m_listener->Start();
}
