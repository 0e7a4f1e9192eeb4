/*
 * Strips the marks from a listed address and parses the rest.
 */
#include "net/matchmaking/found_address.h"

static bool take(std::string_view *text, std::string_view beginning)
{
    const bool isThere = text->starts_with(beginning);
    text->remove_prefix(isThere ? beginning.size() : 0);
    return isThere;
}

std::optional<FoundAddress> FoundAddress_Read(std::string_view text)
{
    // The order counts: "seen=relay=" sets both flags, while "relay=seen=" leaves "seen=" to the
    // parser.
    const bool isOnlySeen = take(&text, "seen="), isRelay = take(&text, "relay=");
    const auto address = text.find(':') == text.npos ? NetAddress_Parse(text, 0) : NetAddress_Parse(text);
    return address ? std::optional(FoundAddress{*address, isRelay, isOnlySeen}) : std::nullopt;
}
