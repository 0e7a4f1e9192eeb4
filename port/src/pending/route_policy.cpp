// Until the route policy is built: the projects' addresses, and what opens or looks for a match.
#include "online/route_policy.h"

#include "online/services.h"

#include <algorithm>

#define PENDING __attribute__((weak))

namespace klxroute {

PENDING std::string Endpoint::host() const
{
    const std::string address = std::string(base).substr(std::string_view("https://").size());
    return address.substr(0, address.find(':'));
}

PENDING Endpoint endpoints(i32 project)
{
    return project ? Endpoint{"secondary", Service_Address(Service::kOnlineSecondary), ""}
                   : Endpoint{"primary", Service_Address(Service::kOnlinePrimary), ""};
}

PENDING bool admission(std::string_view command)
{
    constexpr std::string_view kCommands[] = {"create", "join", "queue", "ranked_queue", "list"};
    return std::ranges::find(kCommands, command) != std::end(kCommands);
}

} // namespace klxroute
