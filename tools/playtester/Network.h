#pragma once
// What lies between the driver's game and its server, and can be made to fail:
//
//     game.network.Break(Trouble::AnswerLost, "/purchase/receivePurchase", 1);      // the server does it, and the game asks again
//     game.network.Break(Trouble::Gone);                                            // for every request, until Mend
//
// Troubles outlast a restart. A request is sent four times before the game gives up, and each of them counts.
#include "engine/web/Web.h"
#include <climits>
#include <functional>

enum class Trouble : uint8_t
{
    Gone,                              // nobody takes the connection
    Busy,                              // status 503
    BusyForLong,                       // the same, after `slowSeconds`
    Refused,                           // status 413
    LoginPage,                         // a hotel answers in the server's place
    AnswerLost,                        // the server does what was asked, but nothing of its answer arrives
    CutOff,                            // the same, but the answer breaks off in the middle
    Slow,                              // the answer arrives after `slowSeconds`
};

class Network : public TaskOwner
{
public:
    double slowSeconds = 5;            // on the driver's clocks; the game waits for 10
    std::function<void(std::string& answer)> forge;    // a hostile server's words in place of the honest one's
    std::vector<WebRequest> sent;      // all that the game has tried, oldest first; of a long run only the last thousand

    void Break(Trouble trouble, std::string addressPart = "", int times = INT_MAX);
    void Mend() { m_faults.clear(); }
    int Count(std::string_view addressPart) const;     // among `sent`

    WebCall Carry(WebRequest request, WebCallback callback);           // for the game

private:
    struct Fault
    {
        Trouble trouble;
        std::string addressPart;
        int times;
    };

    Task Deliver(WebAnswer answer, WebCallback callback, double seconds);

    std::vector<Fault> m_faults;
};
