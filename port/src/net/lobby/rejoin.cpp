// The token that lets this game back into its tournament, also after it was started anew.
#include "net/lobby/notes.h"
#include "net/lobby/tournament.h"
#include "online/digest.h"
#include "platform/file.h"

#include <cinttypes>
#include <cstdio>
#include <cstdlib>
#include <ctime>

namespace {

// Keeps at most one rejoin token, in memory and in a small text file beside the settings, so that
// it outlives the game. Rejoin_Load fetches it at the start, Rejoin_Take follows the owner's
// packets, and Rejoin_TokenFor gives it out again for the same room code. A tournament number of 0
// means that there is none. The file's fields must keep the same order in write and read.
constexpr char kTitle[] = "klw lobby rejoin 1";

struct KeptToken {
    RejoinToken token;
    std::string code; // of the lobby's room
};
KeptToken sKept;

// "" when there is to be no file.
std::string tok_path()
{
    constexpr size_t kLongestFolder = 580;
    const char *settings = std::getenv("KLW_SETTINGS");
    const std::string_view path = settings ? settings : "settings";
    // Without a separator, npos + 1 wraps to 0 and the file goes to the working directory.
    // "saves/settings" gives 6, hence "saves/lobby_rejoin.txt".
    const size_t folder = path.find_last_of("/\\") + 1;
    return path.empty() || folder > kLongestFolder ? "" : std::string(path.substr(0, folder)) + "lobby_rejoin.txt";
}

void write()
{
    const std::string path = tok_path();
    if (path.empty())
        return;
    // An empty code is written as "-", because sscanf skips blank lines and would take the
    // tournament's number for the code.
    const std::string text = std::string(kTitle) + "\n" + std::to_string(std::time(nullptr)) + "\n" +
                             (sKept.code.empty() ? "-" : sKept.code) + "\n" + std::to_string(sKept.token.tournament) +
                             "\n" + Upd_HexText(sKept.token.bytes.data(), sKept.token.bytes.size()) + "\n";
    File_Replace(path.c_str(), text);
}

// None when the text can't be read or is too old.
std::optional<KeptToken> read(const std::string &text)
{
    constexpr u64 kLongest = 3600;
    i64 time;
    char code[16], digits[35];
    KeptToken kept;
    const size_t title = text.find('\n');
    // The 16 bytes need 32 digits. Up to 34 are read, so that a longer text fails the test of its
    // length instead of being cut to fit.
    if (!text.starts_with(kTitle) || title == text.npos ||
        std::sscanf(text.c_str() + title, "%" SCNd64 " %15s %u %34s", &time, code, &kept.token.tournament, digits) !=
            4 ||
        std::string_view(digits).size() != 2 * kept.token.bytes.size())
        return std::nullopt;
    // Unsigned on purpose: a time 10 s in the future wraps to a huge age and is refused like an
    // old one, though the log shows -10.
    const u64 age = static_cast<u64>(std::time(nullptr)) - static_cast<u64>(time);
    if (age >= kLongest || !Upd_HexBytes(digits, kept.token.bytes)) {
        Notes_Log("the rejoin token file is %" PRId64 " s old: removed", static_cast<i64>(age));
        return std::nullopt;
    }
    kept.code = std::string_view(code) == "-" ? "" : code;
    return kept;
}

} // namespace

void Rejoin_Load()
{
    constexpr i64 kLongest = 1000;
    const std::string path = tok_path();
    if (path.empty() || !File_Exists(path.c_str()))
        return;
    // A file that can't be read becomes "", which fails at the title and is removed like an old
    // one.
    const auto kept = read(File_ReadWhole(path.c_str(), kLongest).value_or(""));
    if (!kept)
        return Rejoin_Forget("old or not readable");
    sKept = *kept;
    Notes_Log("a rejoin token from before (lobby %s, tournament %u)", sKept.code.c_str(), sKept.token.tournament);
}

void Rejoin_Take(const TokenPacket &packet)
{
    if (packet.kind == TokenPacket::kForget && sKept.token.tournament)
        Rejoin_Forget("the owner says it is not needed");
    // The service may have forgotten the old one.
    const std::string code = Packet_Text(packet.code, sizeof(packet.code));
    // The same notice may come repeatedly. Only a new one is written, so repeats don't renew the
    // time in the file.
    const bool isKnown =
        packet.tournament == sKept.token.tournament && packet.token == sKept.token.bytes && code == sKept.code;
    if (packet.kind != TokenPacket::kKeep || isKnown)
        return;
    sKept = {{packet.tournament, packet.token}, code};
    write();
    Notes_Log("a rejoin token kept for tournament %u (lobby %s)", packet.tournament, sKept.code.c_str());
}

RejoinToken Rejoin_TokenFor(const std::string &code)
{
    return code == sKept.code ? sKept.token : RejoinToken();
}

void Rejoin_Forget(const char *why)
{
    if (sKept.token.tournament)
        Notes_Log("the rejoin token is forgotten (%s)", why);
    sKept = {};
    // Also without a token in memory, since Rejoin_Load gets rid of unreadable files this way.
    if (const std::string path = tok_path(); !path.empty())
        std::remove(path.c_str());
}
