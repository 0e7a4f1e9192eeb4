/*
 * Keeps the sign-in of each service in memory and in a file that belongs to this running copy. A
 * slot comes first: identitySlotFor locks the first free one, sets the path and loads what an
 * earlier run stored. storeSession then replaces the tokens after a sign-in and saves them, and
 * saveIdentities repeats saves that failed. An empty path means that no slot is held, and nothing
 * is written then.
 */
#include "online/signalling/identity.h"

#include "core/timing.h"
#include "online/route_policy.h"
#include "online/signalling/state.h"
#include "platform/file.h"

#include <SDL3/SDL_filesystem.h>
#include <SDL3/SDL_stdinc.h>
#include <algorithm>
#include <cstdlib>
#include <sodium.h>

namespace signalling {

namespace {

constexpr i32 kSlots = 16;
constexpr i64 kLongestFile = 4095;
constexpr std::size_t kLongestAccess = 8192, kLongestRefresh = 1024, kIdLength = 36;
constexpr u64 kWorkerLifetime = 840'000;

// A missing, too long or damaged file leaves the identity as it was. Each field is checked by
// itself, so a bad id doesn't cost the refresh token.
void load(Identity &identity)
{
    const std::optional<std::string> file = File_ReadWhole(identity.path.c_str(), kLongestFile);
    const json stored = online::parse(file.value_or(""));
    if (!stored.is_object())
        return;
    if (const std::string token = online::text(stored, "refresh_token"); token.size() <= kLongestRefresh)
        identity.refreshToken = token;
    if (const std::string id = online::text(stored, "user_id"); id.size() == kIdLength)
        identity.userId = id;
    identity.isRenewalLost = online::jsonFlag(stored, "renewal_lost");
}

bool isToken(const std::string &token, std::size_t longest)
{
    return !token.empty() && token.size() <= longest;
}

} // namespace

std::string userOf(const json &answer)
{
    const auto user = answer.find("user");
    return user == answer.end() ? "" : online::text(*user, "id");
}

// Not deleted, because endWithProgram gives up after a while and the client's thread may still use
// them during the exit.
std::array<Identity, 3> &identities = *new std::array<Identity, 3>;
i32 activeProject;

std::string sessionFolder()
{
    const char *const given = std::getenv("KLX_SIGNAL_SESSION_DIR");
    if (given && *given)
        return given;
    char *const preferences = SDL_GetPrefPath("Quillan", "Klexane");
    // SDL's path ends with a separator, so the name follows directly.
    const std::string folder = preferences ? std::string(preferences) + "network" : "";
    SDL_free(preferences);
    return folder;
}

bool identitySlotFor(Identity &identity, const std::string &slotName)
{
    const std::string folder = sessionFolder();
    if (folder.empty() || !File_MakePrivateFolder(folder.c_str()))
        return false;
    for (i32 slot = 0; slot < kSlots; slot++) {
        const std::string base = folder + "/" + slotName + "-" + std::to_string(slot);
        // The lock has a file of its own, as the .json one is replaced on saving. With slot name
        // "abc", a first copy holds abc-0.lock and a second one abc-1.lock.
        identity.lockFile = FileLock((base + ".lock").c_str());
        if (!identity.lockFile.isHeld())
            continue;
        identity.path = base + ".json";
        load(identity);
        return true;
    }
    return false;
}

bool identitySlot()
{
    // The slot is named after the first part of the host, "abc" for "abc.example.net". A slot
    // already held is kept.
    const std::string host = klxroute::endpoints(activeProject).host();
    Identity &identity = identities[activeProject];
    return !identity.path.empty() || identitySlotFor(identity, host.substr(0, host.find('.')));
}

void saveIdentityFor(Identity &identity)
{
    if (identity.path.empty())
        return;
    nlohmann::ordered_json content;
    content["refresh_token"] = identity.refreshToken;
    content["user_id"] = identity.userId;
    if (identity.isRenewalLost)
        content["renewal_lost"] = true;
    identity.isUnsaved = !File_ReplacePrivate(identity.path.c_str(), content.dump());
}

void saveIdentities()
{
    constexpr u64 kInterval = 1000;
    static Repeat attempt;
    if (std::ranges::none_of(identities, &Identity::isUnsaved) || !attempt.isDue(kInterval))
        return;
    for (Identity &identity : identities) {
        if (identity.isUnsaved)
            saveIdentityFor(identity);
    }
}

bool storeSession(Identity &identity, const json &answer, u64 lifetime)
{
    const std::string access = online::text(answer, "access_token"), refresh = online::text(answer, "refresh_token"),
                      id = userOf(answer);
    // Everything is checked before anything changes, so an incomplete answer leaves the old
    // session intact.
    if (!isToken(access, kLongestAccess) || !isToken(refresh, kLongestRefresh) || id.size() != kIdLength)
        return false;
    dropAccess(identity);
    identity.accessToken = access;
    identity.refreshToken = refresh;
    identity.userId = id;
    identity.isRenewalLost = false;
    identity.expiresAt = Clock_Ms() + lifetime;
    // A failed save doesn't make the sign-in fail; it only sets isUnsaved.
    saveIdentityFor(identity);
    return true;
}

bool cloudStoreSession(const json &answer)
{
    return storeSession(identities[kWorkerIdentity], answer, kWorkerLifetime);
}

void dropAccess(Identity &identity)
{
    wipe(identity.accessToken);
    // With 0 each comparison with Clock_Ms finds the token expired.
    identity.expiresAt = 0;
}

void wipe(std::string &secret)
{
    // clear alone would leave the bytes in memory, and an ordinary memset there may be optimised
    // away.
    sodium_memzero(secret.data(), secret.size());
    secret.clear();
}

} // namespace signalling
