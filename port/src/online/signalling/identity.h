// The player's anonymous accounts, one for each service. Each running copy of the game uses accounts of its own: they
// lie in numbered slots, and a copy holds the first free one. Only the client's thread uses them.
#pragma once

#include "online/json.h"
#include "platform/file_lock.h"

#include <array>
#include <string>

namespace signalling {

struct Identity {
    std::string accessToken;  // never on disk
    std::string refreshToken; // gets a new access token, once
    std::string userId;
    std::string path;  // of the slot's file; empty: holds no slot
    u64 expiresAt = 0; // the access token; of Clock_Ms
    FileLock lockFile;
    bool isUnsaved = false; // the disk refused it

    // A renewal is on its way, or its answer never came: the service may have used up the refresh token, and given a
    // new one to nobody.
    bool isRenewalLost = false;
};

inline constexpr i32 kWorkerIdentity = 2; // those before it belong to the database projects
extern std::array<Identity, 3> &identities;
extern i32 activeProject;

bool identitySlotFor(Identity &identity, const std::string &slotName); // false when there is none
bool identitySlot();                                                   // for the active project's identity

// A service forgets the old refresh token at once, so what can't be written now is tried again in later passes.
void saveIdentityFor(Identity &identity);
void saveIdentities(); // those that still have to be; in each pass

// Keeps what a service answered to a sign-in. Returns false when it isn't complete.
bool storeSession(Identity &identity, const online::json &answer, u64 lifetime);
bool cloudStoreSession(const online::json &answer);

std::string userOf(const online::json &answer); // the id in an answer to a sign-in

void dropAccess(Identity &identity); // the service refused the access token
void wipe(std::string &secret);

std::string sessionFolder(); // empty when there is none

} // namespace signalling
