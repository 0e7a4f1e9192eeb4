/*
 * Makes signed route policies for tests: default terms are turned into text, the text is signed,
 * and both go into one outer JSON object.
 */
#include "tests/online/route_document.h"

#include "core/version.h"

#include <ctime>

nlohmann::json RoutePolicy_Terms(int epoch, const std::string &active)
{
    const auto now = static_cast<unsigned long>(std::time(nullptr));
    return {{"schema", 1},     {"epoch", epoch},   {"issued_at", now},       {"expires_at", now + 3600},
            {"capability", 1}, {"active", active}, {"minimum", kOwnVersion}, {"require_update", false}};
}

std::string RoutePolicy_Document(const std::string &payload, const ReleaseSigner &signer)
{
    // The payload goes in as a string, so the reader gets exactly the signed bytes and need not
    // format the terms again.
    const nlohmann::json document = {{"payload", payload},
                                     {"signature", signer.sign("KLX-ONLINE-ROUTE-V1\n" + payload)}};
    return document.dump();
}

std::string RoutePolicy_Document(const nlohmann::json &terms, const ReleaseSigner &signer)
{
    return RoutePolicy_Document(terms.dump(), signer);
}
