#include "server/http/HttpFront.h"
#include <utility>                                     // which Boost forgets
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/network_v6.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/core/tcp_stream.hpp>
#include <boost/beast/http.hpp>
#include <charconv>
#include <fmt/format.h>
#include <list>
#include <optional>
#include <thread>

namespace asio = boost::asio;
namespace http = boost::beast::http;

namespace
{
using namespace std::chrono_literals;
using asio::ip::tcp;
using boost::system::error_code;
using Request = http::request<http::string_body>;
using Clock = std::chrono::steady_clock;

constexpr auto farewell = 1s;                          // for the rest of a request that is refused
constexpr size_t bytesOfPiece = 64 << 10;              // of what is long, in one turn; a usual profile is one
constexpr size_t mostUnreadBytes = 128 << 10;          // heads have a limit of their own: 8 KB

struct Load
{
    size_t connections = 0, bytes = 0;                 // what has arrived, or waits to be taken
};
constexpr Load mostOfAll{800, 256 << 20};

struct Sender                                          // an address or an account
{
    double work = 0;                                   // seconds of ours, of late
    Load load;                                         // only of an address
};

struct Connection
{
    boost::beast::tcp_stream stream;
    std::array<std::shared_ptr<Sender>, 2> senders;    // his address, or the proxy's until we know it; his account, null until we know it
    Load load;                                         // none once it has been closed
    std::function<void()> goOn;                        // when his turn has come
};

// Lets a coroutine wait, and go on also after a failure.
auto Into(error_code& error)
{
    return asio::redirect_error(asio::use_awaitable, error);
}

double ProcessorTime()                                 // of this thread, in seconds; who meets a slow disk is not to blame for it
{
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}

// A proxy, which is on this machine, adds the address that it sees behind whatever the visitor claims.
asio::ip::address AddressOf(const tcp::socket& socket, const Request& request)
{
    error_code error;
    const asio::ip::address sender = socket.remote_endpoint(error).address();
    const auto [begin, end] = request.equal_range("X-Forwarded-For");
    if (begin == end || !sender.is_loopback())
        return sender;
    const std::string_view claimed(std::prev(end)->value().data(), std::prev(end)->value().size());
    const asio::ip::address seen = asio::ip::make_address(claimed.substr(claimed.find_last_of(", ") + 1), error);
    if (error)
        return sender;
    return seen.is_v6() && seen.to_v6().is_v4_mapped() ? asio::ip::make_address_v4(asio::ip::v4_mapped, seen.to_v6()) : seen;
}

// A line at home has many IPv6 addresses, and often 256 networks of them.
std::string VisitorOf(const asio::ip::address& address)
{
    constexpr int bitsOfLine = 56;
    return address.is_v4() ? address.to_string() : asio::ip::make_network_v6(address.to_v6(), bitsOfLine).canonical().to_string();
}

// Who has the beginning of a file asks for "bytes=1000-". Nothing for any other wish: then he gets the whole.
std::optional<uint64_t> BeginOfRest(std::string_view range, uint64_t size)
{
    constexpr std::string_view unit = "bytes=";
    uint64_t begin = 0;
    if (!range.starts_with(unit) || !range.ends_with('-'))
        return std::nullopt;
    range = range.substr(unit.size(), range.size() - unit.size() - 1);
    const auto [end, error] = std::from_chars(range.data(), range.data() + range.size(), begin);
    return error == std::errc() && end == range.data() + range.size() && begin < size ? std::optional(begin) : std::nullopt;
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
        error_code error;
        const tcp::endpoint place(asio::ip::make_address(m_options.host), uint16_t(m_options.port));
        m_acceptor.open(place.protocol());
        m_acceptor.set_option(tcp::acceptor::reuse_address(true));
        m_acceptor.bind(place, error);
        if (error == boost::system::errc::address_not_available)
            throw std::runtime_error("this machine does not have the address " + m_options.host);
        if (error)
            throw std::runtime_error("the port " + std::to_string(m_options.port) + " is taken, or not ours to take");
        m_acceptor.listen();
    }

    int port() const { return m_acceptor.local_endpoint().port(); }

    void Start()
    {
        asio::co_spawn(m_io, Accept(), [](std::exception_ptr) {});
        m_thread = std::thread([this] { Run(); });
    }

    ~Listener()
    {
        if (!m_thread.joinable())
            return;
        asio::post(m_io, [this] { End(); });
        m_thread.join();                               // it ends with the last connection
    }

private:
    // What has arrived is looked at before somebody has his turn, so that whoever asks for little is always among those who wait. In a
    // flood of requests, both get the same time.
    void Run()
    {
        constexpr std::chrono::microseconds longestLook = 2ms, leastWork = 500us;        // between two looks, each of which asks the system
        while (true)
        {
            const auto begin = Clock::now();
            while (m_io.poll_one() > 0 && Clock::now() - begin < longestLook) {}
            if (m_waiting.empty() && m_io.run_one() == 0)              // nothing is left to wait for
                return;
            const auto end = Clock::now();
            m_processorTime = ProcessorTime();
            while (!m_waiting.empty())
            {
                TakeTurn();
                if (Clock::now() - end >= std::max<Clock::duration>(end - begin, leastWork))
                    break;
            }
        }
    }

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
            const std::string neighbour = VisitorOf(AddressOf(socket, {}));
            const auto connection = m_connections.insert(m_connections.end(), Connection{boost::beast::tcp_stream(std::move(socket))});
            connection->senders = {SenderOf(neighbour)};
            Hold(*connection, 0);
            asio::co_spawn(m_io, Serve(*connection), [this, connection](std::exception_ptr)
            {
                LetGo(*connection);
                m_connections.erase(connection);
            });
        }
    }

    void End()
    {
        m_isEnding = true;
        m_acceptor.close();
        for (Connection& connection : m_connections)
            connection.stream.close();
    }

    // Where it is too much for us, the oldest go of whoever has most. So nobody loses a connection by what others leave open.
    void Hold(Connection& connection, size_t bytes)
    {
        LetGo(connection);
        if (!connection.stream.socket().is_open())     // it was to go, and is about to end
            return;
        connection.load = {1, bytes};
        for (Load* sum : {&m_load, &connection.senders.front()->load})
        {
            sum->connections += 1;
            sum->bytes += bytes;
        }
        while (m_load.connections > mostOfAll.connections || m_load.bytes > mostOfAll.bytes)
        {
            const auto scarce = m_load.connections > mostOfAll.connections ? &Load::connections : &Load::bytes;
            const auto most = std::ranges::max_element(m_connections, {}, [scarce](const Connection& other)
            {
                return other.load.*scarce > 0 ? other.senders.front()->load.*scarce : 0;
            });
            LetGo(*most);
            most->stream.close();
        }
    }

    void LetGo(Connection& connection)
    {
        for (Load* sum : {&m_load, &connection.senders.front()->load})
        {
            sum->connections -= connection.load.connections;
            sum->bytes -= connection.load.bytes;
        }
        connection.load = {};
    }

    asio::awaitable<void> Serve(Connection& connection)
    {
        boost::beast::tcp_stream& stream = connection.stream;
        boost::beast::flat_buffer unread(mostUnreadBytes);
        unread.reserve(bytesOfPiece);
        http::request_parser<http::string_body> parser;
        parser.body_limit(m_options.mostBytes);
        error_code error;

        stream.expires_after(m_options.patience);
        co_await http::async_read_header(stream, unread, parser, Into(error));
        Request& message = parser.get();
        HttpRequest request{.visitor = VisitorOf(AddressOf(stream.socket(), message))};
        LetGo(connection);
        connection.senders = {SenderOf(request.visitor)};
        Hold(connection, 0);
        if (!error && !parser.is_done())
            co_await ReceiveBody(connection, unread, parser.content_length().value_or(0), message.body(), error);
        const bool isWhole = !error;
        if (!isWhole && RefusalOf(error) == 0)
            co_return;

        co_await Turn(connection);
        const int refusal = isWhole ? Read(message, request) : RefusalOf(error);
        if (refusal == 0 && LevelOf(connection.senders.front()) > 0)   // else it does not matter whose it is
        {
            const std::string account = m_options.account(request);
            connection.senders.back() = SenderOf(account.empty() ? "no account at " + request.visitor : account);
            co_await Turn(connection);
        }
        HttpAnswer answer = refusal == 0 ? m_options.answer(request) : m_options.refuse(refusal);
        request.fields.clear();
        co_await Send(connection, std::move(answer), message, error);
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

    // It takes memory as it arrives, whatever length was announced; `unread` has its beginning.
    asio::awaitable<void> ReceiveBody(Connection& connection, const boost::beast::flat_buffer& unread, size_t length, std::string& body,
                                      error_code& error)
    {
        size_t arrived = std::min(length, unread.size());
        body.assign(static_cast<const char*>(unread.data().data()), arrived);
        while (!error && arrived < length)
        {
            body.resize(std::min(length, arrived + bytesOfPiece));
            Hold(connection, body.size());
            arrived += co_await connection.stream.async_read_some(asio::buffer(body) + arrived, Into(error));
            if (arrived < length)
                co_await Turn(connection);
        }
    }

    // The status with which it is refused, or 0. The message has no body afterwards.
    static int Read(Request& message, HttpRequest& request)
    {
        request.isPost = message.method() == http::verb::post;
        if (!request.isPost && message.method() != http::verb::get && message.method() != http::verb::head)
            return 405;
        if (message.chunked())
            return 411;                                // the game says how long its forms are
        const std::string target(message.target()), type(message[http::field::content_type]);
        const size_t query = std::min(target.find('?'), target.size());
        request.path = Unescape(target.substr(0, query));
        const bool isRead = ReadQuery(std::string_view(target).substr(std::min(query + 1, target.size())), request.fields) &&
                            (!request.isPost || ReadForm(type, message.body(), request.fields));
        message.body() = {};
        return isRead ? 0 : 400;
    }

    asio::awaitable<void> Send(Connection& connection, HttpAnswer answer, const Request& message, error_code& error)
    {
        const bool isHead = message.method() == http::verb::head;
        http::response<http::string_body> response;
        response.result(unsigned(answer.status));
        response.set(http::field::content_type, answer.type);
        response.set(http::field::date, m_options.date());
        response.keep_alive(false);                    // another connection costs little, one that stays open might be the oldest
        response.body() = std::move(answer.body);
        response.prepare_payload();
        uint64_t bytesOfFile = 0, sent = 0;
        if (!answer.file.empty())
        {
            std::error_code isGone;
            bytesOfFile = std::filesystem::file_size(answer.file, isGone);
            if (isGone)
                co_return;
            const std::string range(message[http::field::range]);
            if (const std::optional<uint64_t> begin = BeginOfRest(range, bytesOfFile))
            {
                sent = *begin;
                response.result(http::status::partial_content);
                response.set(http::field::content_range, fmt::format("bytes {}-{}/{}", sent, bytesOfFile - 1, bytesOfFile));
            }
            response.content_length(bytesOfFile - sent);
        }
        if (isHead)
            response.body().clear();

        Hold(connection, response.body().size());
        connection.stream.expires_after(m_options.patience);
        co_await http::async_write(connection.stream, response, Into(error));
        std::string piece(isHead ? 0 : std::min(bytesOfFile, uint64_t(bytesOfPiece)), '\0');
        for (; !error && sent < bytesOfFile && !piece.empty(); sent += piece.size())
        {
            co_await Turn(connection);
            connection.stream.expires_after(m_options.patience);       // as long as he takes some of it, he may take the rest
            piece.resize(std::min(bytesOfFile - sent, uint64_t(piece.size())));
            piece.resize(ReadPiece(answer.file, sent, piece, error));
            co_await asio::async_write(connection.stream, asio::buffer(piece), Into(error));
        }
    }

    // The file is open only meanwhile: a process may have few, and each connection is one already.
    static size_t ReadPiece(const std::filesystem::path& path, uint64_t from, std::string& piece, error_code& error)
    {
        boost::beast::file file;
        file.open(path.c_str(), boost::beast::file_mode::scan, error);
        if (!error)
            file.seek(from, error);
        return error ? 0 : file.read(piece.data(), piece.size(), error);
    }

    // Turns

    // Players who have caused as good as nothing are all alike, and go in the order of their arrival.
    static int LevelOf(const std::shared_ptr<Sender>& sender)
    {
        constexpr double step = 0.02;                  // seconds; a player in the game takes a thousandth of one
        return sender ? int(sender->work / step) : 0;
    }

    // Waits until nobody else waits who has made less work. What follows, up to the next co_await, is this one's work. Throws where the
    // connection has been closed meanwhile, which ends it.
    asio::awaitable<void> Turn(Connection& connection)
    {
        co_await asio::async_initiate<const asio::use_awaitable_t<>, void()>([this, &connection](auto handler)
        {
            const auto kept = std::make_shared<decltype(handler)>(std::move(handler));
            connection.goOn = [kept] { std::move(*kept)(); };
            m_waiting.push_back(&connection);
        }, asio::use_awaitable);
        if (!connection.stream.socket().is_open())
            throw boost::system::system_error(asio::error::operation_aborted);
    }

    void TakeTurn()
    {
        const auto levels = [](const Connection* waiting)
        {
            const auto& [address, account] = waiting->senders;
            return waiting->stream.socket().is_open() ? std::pair(LevelOf(address), LevelOf(account)) : std::pair(-1, 0);
        };
        auto next = std::ranges::find_if(m_waiting, [&](const Connection* waiting) { return levels(waiting) <= std::pair(0, 0); });
        if (next == m_waiting.end())                   // seldom, so a turn costs the same however many wait
            next = std::ranges::min_element(m_waiting, {}, levels);
        const std::function<void()> goOn = std::exchange((*next)->goOn, nullptr);
        const auto senders = (*next)->senders;
        m_waiting.erase(next);

        goOn();                                        // it may be gone afterwards
        const double now = ProcessorTime(), spent = now - std::exchange(m_processorTime, now);
        for (const std::shared_ptr<Sender>& sender : senders)
            if (sender)
                sender->work += spent;
        if (const auto time = Clock::now(); time >= m_nextForgetting)
            ForgetWork(time);
    }

    std::shared_ptr<Sender> SenderOf(const std::string& name)
    {
        std::shared_ptr<Sender>& sender = m_senders[name];
        if (!sender)
            sender = std::make_shared<Sender>();
        return sender;
    }

    // Half of it every few seconds.
    void ForgetWork(Clock::time_point now)
    {
        m_nextForgetting = now + 5s;
        std::erase_if(m_senders, [](const auto& sender)
        {
            constexpr double leastRemembered = 0.0001;
            sender.second->work /= 2;
            return sender.second->work < leastRemembered && sender.second.use_count() == 1;
        });
    }

    const Options m_options;
    asio::io_context m_io{1};
    tcp::acceptor m_acceptor{m_io};
    std::list<Connection> m_connections;               // the oldest first
    Load m_load;                                       // of all of them
    std::vector<Connection*> m_waiting;                // for their turn
    std::map<std::string, std::shared_ptr<Sender>> m_senders;
    double m_processorTime = 0;                        // at the end of the last turn
    Clock::time_point m_nextForgetting;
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
