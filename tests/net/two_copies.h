// Two copies of the program that play with each other through a bad network, and what both saw of their battles.
#pragma once

#include "tests/net/bad_network.h"
#include "tests/run/program.h"

#include <functional>
#include <map>
#include <string>

struct NetCopy {
    ProgramRun run;
    std::map<i32, std::string> blanks; // of battles: the clock, health and places

    bool said(const std::string &text) const { return run.errors.find(text) != std::string::npos; }
};

std::map<i32, std::string> readTrace(const std::string &output); // KLW_TRACE

struct TwoCopies {
    using Environment = std::map<std::string, std::string>;

    Environment environment; // of both; KLW_LOBBY says how they meet, if not through the network
    Environment host = {}, joiner = {};
    u16 port = 0;                              // the host's, if somebody else has to know it
    bool isInProgram = false;                  // the session begins in the running program, at its 300th blank
    std::function<void()> joinerWaits = [] {}; // before he starts

    std::string until = {};       // both end when both have said this
    std::string joinerUntil = {}; // or the joiner ends by himself, and so does the host
    std::chrono::seconds limit = kPatience;
};
std::pair<NetCopy, NetCopy> play(const TwoCopies &copies, BadNetwork &network);

// A third copy, which watches them until it says `until`.
NetCopy watch(const TwoCopies &copies, TwoCopies::Environment own, const std::string &until, BadNetwork &network);
