// Which of the database service's projects is in use, and how players get from one to the other.
#include "online/signalling/database.h"
#include "online/signalling/identity.h"
#include "online/signalling/requests.h"
#include "online/update.h"
#include "online/version.h"
#include "platform/file.h"

#include <algorithm>
#include <ctime>

namespace signalling {

namespace {

// In milliseconds: a minute between checks, or five seconds when one is asked for soon.
constexpr u64 kCheckInterval = 60'000, kSoon = 5000;

std::string cachePath()
{
    const std::string folder = sessionFolder();
    return folder.empty() || !File_MakePrivateFolder(folder.c_str()) ? "" : folder + "/online-route.json";
}

// A document that doesn't decode leaves the update requirement as it was; one that does sets it
// anew, so a later policy can lift it.
bool accept(Database &database, const std::string &document)
{
    klxroute::Policy &policy = database.policy;
    if (!klxroute::decode(document, std::time(nullptr), policy, &policy))
        return false;
    constexpr i32 kOwnCapability = 1;
    // Either is enough: a policy with capability 2 makes this client too old whatever its version.
    const bool isTooOld = policy.capability > kOwnCapability || UpdateVer_Compare(kOwnVersion, policy.minimum) < 0;
    Update_SetOnlineRequired(policy.requiresUpdate && isTooOld);
    return true;
}

bool leaveQueue()
{
    json answer;
    return askProject("cancel", answer) && online::text(answer, "state") == "cancelled" &&
           askProject("leave", answer) && online::text(answer, "state") == "left";
}

// Whoever waits in a queue does so under the old policy, and has to come in again under the new one.
void migrate(Database &database, bool isToOtherProject)
{
    // Bound to the project still in use, as routeStep() switches activeProject only after this.
    u64 &avoidUntil = database.avoidUntil[activeProject];
    if (isToOtherProject)
        avoidUntil = 0;
    for (std::optional<Job> &queued : database.queued) {
        if (!queued)
            continue;
        // If the service doesn't confirm both steps, it may still hold the old search, so this
        // project is avoided until that is forgotten.
        if (!isToOtherProject && !leaveQueue())
            avoidUntil = std::max(avoidUntil, Clock_Ms() + kForgottenAfter);
        queued->serial = 0;
        searchAgain(std::move(*queued), 0);
        // Moving from the optional's job doesn't empty the optional.
        queued.reset();
    }
}

void refresh(Database &database)
{
    // Set before fetching, so a failed check also waits a minute.
    database.nextRouteCheck = Clock_Ms() + kCheckInterval;
    const std::optional<std::string> document = Update_FetchOnlineRoute([](i64) { return !state.stopping; });
    // A copy, because accept() overwrites the policy that is compared below.
    const klxroute::Policy old = database.policy;
    if (!document || !accept(database, *document))
        return;
    // Only an accepted document reaches the cache that loadPolicy() reads at the next start.
    File_Replace(cachePath().c_str(), *document);
    const bool isNewer = database.policy.epoch > old.epoch, isOther = database.policy.project != old.project;
    if ((isNewer || isOther) && heldGeneration().empty())
        migrate(database, isNewer && isOther);
}

} // namespace

void checkRouteSoon(Database &database)
{
    // The minimum never puts off a check that is due earlier.
    database.nextRouteCheck = std::min(database.nextRouteCheck, Clock_Ms() + kSoon);
}

void loadPolicy(Database &database)
{
    if (const auto document = File_ReadWhole(cachePath().c_str(), klxroute::kLongestDocument))
        accept(database, *document);
}

void routeStep(Database &database, bool isWanted)
{
    if (isWanted && Clock_Ms() >= database.nextRouteCheck)
        refresh(database);
    // While a room is held, the switch waits; a later step makes it once the generation is empty.
    if (!heldGeneration().empty() || database.policy.project == activeProject)
        return;
    disconnect(database.realtime);
    activeProject = database.policy.project;
    state.publishedProject = activeProject;
    database.calling = {};
}

} // namespace signalling
