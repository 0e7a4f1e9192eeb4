/*
 * Tells the service of a match under a serial and recognises the answer by it. A command that
 * isn't taken leaves `serial` alone and is tried again after `pause` instead of `patience`.
 */
#include "online/matches/news.h"

#include "online/signalling/client.h"

namespace online {

u32 watchSerial = 900'000;

MatchNews::MatchNews(u64 patience, u64 pause) : patience(patience), pause(pause), project(KlxSignal_Project()) {}

bool MatchNews::isForService() const
{
    return project == KlxSignal_Project();
}

void MatchNews::tell(u32 number, const char *command, const json &message)
{
    const bool isTaken = KlxSignal_Command(kSignalMatch, number, command, compact(message).c_str());
    if (isTaken)
        serial = number;
    next = Clock_Ms() + (isTaken ? patience : pause);
}

bool MatchNews::takeAnswer(u32 number)
{
    // An answer to an earlier telling carries an older serial and is turned away here.
    if (!number || number != serial)
        return false;
    serial = 0;
    next = Clock_Ms() + pause;
    return true;
}

i32 outcomeOf(i32 result)
{
    constexpr i32 kFirstWon = 1, kSecondWon = 2, kNeither = 2;
    // Both bits, 1 | 2 = 3, match neither constant and give 2, just like no bit at all.
    const i32 winners = result & (kFirstWon | kSecondWon);
    return winners == kFirstWon ? 0 : winners == kSecondWon ? 1 : kNeither;
}

} // namespace online
