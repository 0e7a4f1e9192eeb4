/*
 * Runs the game as a host and a joiner, each in a folder of its own, and sends the joiner through
 * a door of the bad network to the host's port. `play` runs both side by side and waits for both;
 * `watch` adds a spectator, for which `port` must be fixed beforehand, as `play` doesn't hand back
 * the free one it picks. What each copy printed is read back as blanks.
 */
#include "tests/net/two_copies.h"

#include "tests/run/folder.h"

#include <future>
#include <sstream>

// Each line of KLW_TRACE is "vb", the blank and what it was like. A blank that ran again has more than one, and only
// the last one counts. A session within the running program counts from 1 again.
std::map<i32, std::string> readTrace(const std::string &output)
{
    constexpr i32 kMostAgain = 100;
    std::map<i32, std::string> blanks;
    std::istringstream lines(output);
    for (std::string line; std::getline(lines, line);) {
        i32 blank, length = 0;
        if (std::sscanf(line.c_str(), "vb %d %n", &blank, &length) != 1 || !length)
            continue;
        // From a highest blank of 500, 400 is one that ran again and replaces the old text, while
        // 399 must belong to a new session and clears the map.
        if (!blanks.empty() && blank < blanks.rbegin()->first - kMostAgain)
            blanks.clear();
        blanks[blank] = line.substr(static_cast<size_t>(length));
    }
    return blanks;
}

namespace {

NetCopy playOne(const TwoCopies &copies, const TwoCopies::Environment &own, const std::string &until,
                std::atomic<i32> *toGo)
{
    const TestFolder folder;
    ProgramStart start = {.program = kGame,
                          .environment = own,
                          .folder = folder / "",
                          .until = until,
                          .toGo = toGo,
                          .limit = copies.limit};
    // `insert` keeps what is there already: a copy's own settings come before those of both, and
    // these before the defaults below.
    start.environment.insert(copies.environment.begin(), copies.environment.end());
    start.environment.insert({{"KLW_DATA", kSampleData},
                              {"KLW_SAVES", folder / "saves"},
                              {"KLW_GS", "none"},
                              {"KLX_RENDER_TEST", "1"},
                              {"KLX_ANY_DISC", "1"},
                              {"KLW_NOSOUND", "1"},
                              {"KLW_SOUND_TICKS", "1"},
                              {"KLW_MODS_SETTINGS", ""},
                              {"KLW_TRACE", "1"}});
    const ProgramRun run = runProgram(start);
    return {run, readTrace(run.output)};
}

} // namespace

NetCopy watch(const TwoCopies &copies, TwoCopies::Environment own, const std::string &until, BadNetwork &network)
{
    own["KLW_NET_SPECTATE"] = "127.0.0.1:" + std::to_string(network.doorTo(copies.port));
    return playOne(copies, own, until, nullptr);
}

std::pair<NetCopy, NetCopy> play(const TwoCopies &copies, BadNetwork &network)
{
    const u16 port = copies.port ? copies.port : freePort();
    const std::string place = std::to_string(port), address = "127.0.0.1:" + std::to_string(network.doorTo(port));
    TwoCopies::Environment host = copies.host, joiner = copies.joiner;
    if (host.contains("KLW_LOBBY")) {
        // They arrange it themselves.
    } else if (copies.isInProgram) {
        host["KLW_SESSION_TEST"] = "1:-:" + place + ":300";
        joiner["KLW_SESSION_TEST"] = "2:" + address + ":300";
    } else {
        host["KLW_NET_HOST"] = place;
        joiner["KLW_NET_JOIN"] = address;
    }
    const bool endsTogether = copies.joinerUntil.empty();
    // With one text for both they share this counter; otherwise each has its own text and no
    // counter.
    std::atomic<i32> both = 2, *const toGo = endsTogether ? &both : nullptr;
    const std::string &joinerUntil = endsTogether ? copies.until : copies.joinerUntil;
    // `std::launch::async` is needed: a deferred call would start the joiner only at `get`, after
    // the host's run was over. `get` also waits, so the locals taken by reference outlive the
    // joiner.
    auto other = std::async(std::launch::async, [&] {
        copies.joinerWaits();
        return playOne(copies, joiner, joinerUntil, toGo);
    });
    NetCopy one = playOne(copies, host, copies.until, toGo);
    return {std::move(one), other.get()};
}
