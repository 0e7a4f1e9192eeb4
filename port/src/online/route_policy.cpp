/*
 * Decides which of two online projects is used, from a signed document. decode() checks the
 * signature, reads the payload strictly, tests its dates and compares it with the policy already
 * held; only a document that passes everything reaches the caller. endpoints() then turns the
 * policy's project number into an address and key. Fetching is separate and returns the text
 * without these checks.
 */
#include "online/route_policy.h"

#include "online/fetch.h"
#include "online/json.h"
#include "online/release_key.h"
#include "online/services.h"
#include "online/version.h"

#include <algorithm>
#include <optional>

using online::json;

namespace klxroute {

namespace {

constexpr std::string_view kSignedPrefix = "KLX-ONLINE-ROUTE-V1\n";
constexpr std::size_t kLongestPayload = 4096, kSignatureDigits = 128, kLongestVersion = 40;
constexpr u64 kClockSkew = 300, kLongestValidity = 86'400; // seconds

// The position here becomes Policy::project and also picks the row in endpoints(), so both tables
// must keep the same order.
constexpr const char *kProjects[] = {"primary", "secondary"};

// An exact count also refuses documents with members that this code doesn't know.
bool isObjectOf(const json &value, std::size_t members)
{
    return value.is_object() && value.size() == members;
}

// What the project's key has signed, or nothing.
json signedPayload(std::string_view document)
{
    if (document.size() > kLongestDocument)
        return {};
    const json outer = online::parse(document);
    const std::string payload = online::text(outer, "payload"), signature = online::text(outer, "signature");
    // The payload is a string inside the outer object, so the signature covers its exact
    // characters and it is parsed only once that matches. The prefix is signed too, which ties the
    // signature to this kind of document.
    if (!isObjectOf(outer, 2) || payload.size() > kLongestPayload || signature.size() != kSignatureDigits ||
        !ReleaseKey_HasSigned(std::string(kSignedPrefix) + payload, signature))
        return {};
    return online::parse(payload);
}

// A number in this range, written without sign, fraction and exponent.
std::optional<u64> number(const json &object, const char *key, u64 least, u64 most)
{
    const auto member = object.find(key);
    if (member == object.end() || !member->is_number_unsigned())
        return std::nullopt;
    const u64 value = member->get<u64>();
    return value >= least && value <= most ? std::optional(value) : std::nullopt;
}

std::optional<Policy> read(const json &payload)
{
    // A payload that failed before arrives as null; the lookups then find nothing and the result
    // is empty.
    const auto epoch = number(payload, "epoch", 1, INT32_MAX), capability = number(payload, "capability", 1, 100),
               issued = number(payload, "issued_at", 0, UINT64_MAX),
               expires = number(payload, "expires_at", 0, UINT64_MAX);
    if (!isObjectOf(payload, 8) || !number(payload, "schema", 1, 1) || !epoch || !capability || !issued || !expires)
        return std::nullopt;
    const auto *const project = std::ranges::find(kProjects, online::text(payload, "active"));
    const std::string minimum = online::text(payload, "minimum");
    const auto requirement = payload.find("require_update");
    if (project == std::end(kProjects) || minimum.size() > kLongestVersion || !UpdateVer_Parse(minimum) ||
        requirement == payload.end() || !requirement->is_boolean())
        return std::nullopt;
    return Policy{.epoch = *epoch,
                  .issuedAt = *issued,
                  .expiresAt = *expires,
                  .project = static_cast<i32>(project - kProjects),
                  .capability = static_cast<i32>(*capability),
                  .isValid = true,
                  .requiresUpdate = requirement->get<bool>(),
                  .minimum = minimum};
}

bool holdsAt(const Policy &policy, u64 now)
{
    // With the 300 seconds of skew, a policy issued at 1000 holds from 700 on. Requiring expiry
    // after issue also keeps the subtraction from wrapping below zero.
    return policy.issuedAt <= now + kClockSkew && policy.expiresAt > std::max(now, policy.issuedAt) &&
           policy.expiresAt - policy.issuedAt <= kLongestValidity;
}

// An old document that somebody sends again must not replace a newer one.
bool follows(const Policy &policy, const Policy &held)
{
    // Moving to the other project needs a higher epoch; within one epoch the project is fixed.
    // Equal values pass, so the held document can be taken again, but the minimum version never
    // goes down.
    return policy.epoch >= held.epoch && (policy.epoch != held.epoch || policy.project == held.project) &&
           policy.issuedAt >= held.issuedAt && UpdateVer_Compare(policy.minimum, held.minimum) >= 0;
}

} // namespace

std::string Endpoint::host() const
{
    const std::string address = base;
    const std::size_t start = address.find("://") + 3;
    return address.substr(start, address.find_first_of(":/", start) - start);
}

// Only 0 and 1 are valid, as both tables are indexed without a check; read() yields nothing else.
Endpoint endpoints(i32 project)
{
    constexpr struct {
        Service service;
        const char *key;
    } kRows[] = {{Service::kOnlinePrimary, "klx_publishable-primary-0123456789abcdefghijkl"},
                 {Service::kOnlineSecondary, "klx_publishable-secondary-0123456789abcdefghij"}};
    return {kProjects[project], Service_Address(kRows[project].service), kRows[project].key};
}

bool decode(std::string_view document, u64 now, const Policy &held, Policy *out)
{
    const std::optional<Policy> policy = read(signedPayload(document));
    // A held policy counts only if it is valid, so the first document has nothing to follow.
    if (!policy || !holdsAt(*policy, now) || (held.isValid && !follows(*policy, held)))
        return false;
    *out = *policy;
    return true;
}

bool admission(std::string_view command)
{
    constexpr std::string_view kCommands[] = {"create", "join", "queue", "ranked_queue", "list"};
    return std::ranges::find(kCommands, command) != std::end(kCommands);
}

} // namespace klxroute

std::optional<std::string> Update_FetchOnlineRoute(std::function<bool(i64 received)> goesOn)
{
    constexpr const char *kPath = "/Quillan/klexane-tag-team/online-routing/policy.json";
    return http_get(std::string(Service_Address(Service::kReleaseFiles)) + kPath, klxroute::kLongestDocument - 1,
                    nullptr, std::move(goesOn));
}
