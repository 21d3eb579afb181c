#pragma once
// The whole game, and what the services around it have been told.
#include "economy/Customer.h"
#include "foundation/Lists.h"
#include "services/PlatformServices.h"

struct Observed : Customer
{
    using Lines = std::vector<std::string>;
    using Customer::Customer;

    // What one stand-in has logged since this was last asked.
    Lines Told(const std::string& service = "analytics")
    {
        const std::string log = ReadFile(GetFolders().data / "platform/services.log").value();
        Lines lines;
        for (const std::string& line : Split(log.substr(std::exchange(m_read, log.size())), "\n"))
            if (const size_t at = line.find(" " + service + ": "); at == line.find(' ') && at != line.npos)
                lines.push_back(line.substr(at + service.size() + 3));
        return lines;
    }

    static std::string NameOf(const std::string& event) { return event.substr(0, event.find(' ')); }
    static bool Has(const std::string& text, std::string_view part) { return text.find(part) != text.npos; }
    std::string Names() { return Join(" ", Map(Told(), NameOf)); }

private:
    size_t m_read = 0;
};
