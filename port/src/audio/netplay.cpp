/*
 * Keeps a view of each stream player that counts down in vertical blanks, so that the end of a
 * stream doesn't depend on the local file or device. view_start chooses the length and sets the
 * view, Port_AdxTick counts it down, and Port_AdxFollowViews brings the real players into line
 * with the views. In online play the length comes from tables of the disc's streams or from the
 * installed file, and the local file's length serves when those know nothing. Voice lines can be
 * exchanged for the same line in another language by shifting their file number.
 */
#include "audio/netplay.h"

#include "audio/adx/lengths.h"
#include "audio/adx/player.h"
#include "audio/mixer.h"
#include "audio/music.h"
#include "core/environment.h"
#include "core/files/content.h"
#include "core/files/host_files.h"
#include "core/host_state.h"
#include "net/session.h"
#include "peer/tag_room.h"
#include "platform/file.h"

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <cstring>
#include <optional>
#include <string>
#include <string_view>

PORT_GAME_STATE PortAdxView gPortAdxView[kAdxPlayers];

namespace {

// A numbered disc file by its path: .../zuq4us0/00123.bin.
struct DiscStream {
    std::string_view folder;
    i32 number;
};

// The folder points into the path, which must outlive the result. Without an earlier slash, npos +
// 1 wraps to 0 and the folder begins with the path.
std::optional<DiscStream> parsePath(std::string_view path)
{
    const auto slash = path.rfind('/');
    if (slash == path.npos || !path.ends_with(".bin"))
        return {};
    const auto before = path.rfind('/', slash - 1);
    DiscStream stream{path.substr(before + 1, slash - before - 1), 0};
    const char *last = path.data() + path.size() - 4;
    const auto [end, error] = std::from_chars(path.data() + slash + 1, last, stream.number);
    // The digits must reach right up to ".bin", so a name such as 123a.bin is refused.
    if (error != std::errc() || end != last || stream.number < 0)
        return {};
    return stream;
}

// As the file at hand has it.
i32 fileBlanks(const char *path)
{
    // 0 means that nothing can be played: the file is missing, or neither ADX nor a format that
    // PortMa_Format knows.
    std::FILE *file = File_Open(path, "rb");
    if (!file)
        return 0;
    u8 start[kAdxHeaderSize];
    const std::size_t read = std::fread(start, 1, sizeof(start), file);
    std::fclose(file);

    const AdxHeader header = readAdxHeader({start, read});
    if (!header.isAdx && !PortMa_Format(path))
        return 0;
    // A file that PortSongs_IsFile accepts has no end even when its header sets no loop.
    if (header.loops || PortSongs_IsFile(path))
        return kEndless;
    if (!header.isAdx)
        return PortMa_Blanks(path);
    return Music_GetBlanks(header.samples, header.rate);
}

// The values are signs: they multiply a range's distance to step to the other language's file.
enum VoiceLanguage : i32 { kFirstLanguage = -1, kSecondLanguage = 1 };

// The same line in this language; `path` when it is none. One that is to be heard must also have a sound: an
// installation has empty files for what its disc lacks.
const char *translateVoice(const char *path, VoiceLanguage language, char *buffer, i32 size)
{
    // Each range of voice lines lies this many files behind the same lines in the first language.
    struct Range {
        std::string_view folder;
        i32 first; // the id of the folder's first file
        i32 from, to;
        i32 distance;
    };
    constexpr Range ranges[] = {
        {"zuq4us0", 68800, 93802, 118801, 25000},
        {"zuq3us2", 3400, 34772, 36143, 1372},
        {"zuq3us2", 3400, 52274, 68373, 16100},
        {"zuq3us2", 3400, 68460, 68515, 56},
    };
    const auto stream = parsePath(path);
    if (!stream)
        return path;
    for (const Range &range : ranges) {
        const i32 number = stream->number + language * range.distance;
        // The larger number belongs to the second language in both directions, so from and to are
        // ids of that language alone. File 25002 of zuq4us0 has id 93802 and becomes 2; file 2
        // becomes 25002 by the same id. A line already in the wanted language falls outside the
        // range and keeps its path.
        const i32 id = range.first + std::max(number, stream->number);
        if (stream->folder != range.folder || id < range.from || id > range.to)
            continue;
        const auto folder = static_cast<int>(std::strrchr(path, '/') + 1 - path);
        const int length = std::snprintf(buffer, size, "%.*s%05d.bin", folder, path, number);
        const bool isHeard = language == kFirstLanguage; // else only its length counts
        // A path that doesn't fit the buffer is never used cut short. The file is opened just for
        // a line to be heard; for a length, the tables may know it without the file.
        if (length >= size || (isHeard && !fileBlanks(buffer)))
            return path;
        if (isHeard && Port_GetEnv("KLW_SND_VERBOSE"))
            std::fprintf(stderr, "adx: voice %#x played from the other voice set (%#x)\n", range.first + stream->number,
                         range.first + number);
        return buffer;
    }
    return path;
}

// The installation's own file, whatever the player put before it.
i32 installedBlanks(const DiscStream &stream)
{
    char name[32];
    std::snprintf(name, sizeof(name), "/%05d.bin", stream.number);
    return fileBlanks((std::string(Port_FileRoot()) + "/" + std::string(stream.folder) + name).c_str());
}

// The members of a room hear their own languages, and the battle must go on for all at the same time.
i32 sharedBlanks(const char *path)
{
    if (!Port_TagNetwork())
        return disc_blanks(path);
    char buffer[sizeof(PortAdxView::path)];
    // The second language is asked first whichever one the path names, so members with different
    // voices arrive at the same number. A path that is no voice line comes back unchanged and
    // gives its own length.
    const i32 second = disc_blanks(translateVoice(path, kSecondLanguage, buffer, sizeof(buffer)));
    return second ? second : disc_blanks(translateVoice(path, kFirstLanguage, buffer, sizeof(buffer)));
}

void followView(PortAdxPlayer &player)
{
    // Above the count of players in use, only those of the fighters follow their views.
    if (player.number() >= gPortAdxCount && !player.isFighters())
        return;
    const PortAdxView &view = gPortAdxView[player.number()];
    player.volume = view.volume;
    player.apply_volume();
    player.setPan(0, view.pan[0]);
    player.setPan(1, view.pan[1]);
    player.setPause(view.paused);

    char alternate[sizeof(view.path)];
    // The player may hold the alternate voice's path, so the view's path is translated before the
    // comparison. Otherwise the same line would look like another one and start again.
    const bool isOther = std::strcmp(player.path, Adx_AlternateVoice(view.path, alternate, sizeof(alternate))) != 0;
    // An ended view doesn't cut off its own file: the local file may last longer than the counted
    // length, and it may play out. A player already on the right file isn't restarted either.
    if (view.status == kAdxStopped || (view.status == kAdxEnded && isOther))
        player.stop();
    else if (view.status == kAdxPlaying && isOther)
        player.start(view.path);
}

} // namespace

bool by_ticks()
{
    // The variables are read once, but the sessions are asked at each call, since they come and
    // go.
    static const bool always = Port_GetEnv("KLW_SYNCTEST") || Port_GetEnv("KLW_SOUND_TICKS");
    return always || Port_NetSession() || Port_TagNetwork();
}

i32 disc_blanks(const char *path)
{
    if (const auto stream = parsePath(path)) {
        const auto lengths = std::ranges::find(kStreamLengths, stream->folder, &StreamLengths::folder);
        const bool listed = lengths != kStreamLengths.end() && stream->number < std::ssize(lengths->blanks);
        // A number beyond the folder's table, or a folder without one, is measured from the
        // installed file.
        return listed ? lengths->blanks[stream->number] : installedBlanks(*stream);
    }
    const char *name = std::strstr(path, "disc/DATA/") ? std::strrchr(path, '/') + 1 : "";
    const auto length = std::ranges::find(kNamedStreamLengths, std::string_view(name), &NamedStreamLength::name);
    return length != kNamedStreamLengths.end() ? length->blanks : 0;
}

void view_start(i32 player, const char *path, bool found)
{
    const i32 here = found ? fileBlanks(path) : 0;
    i32 blanks = here;
    if (by_ticks() && (Port_NetActive() || Port_TagNetwork())) {
        // 0 means unknown, and the local length stays.
        if (const i32 original = sharedBlanks(path))
            blanks = original;
        static bool told;
        if (blanks != here && !told && !Port_TagNetwork()) {
            told = true;
            std::fprintf(stderr,
                         "klw: net: a sound stream here is not the original's length (%d blanks, the original %d): the "
                         "match counts with the original's\n",
                         here, blanks);
        }
    }

    PortAdxView &view = gPortAdxView[player];
    // Any length but 0 plays, also kEndless, and also a file that isn't here but whose original
    // length is known. The game then waits as long as it would with the file.
    view.status = blanks ? kAdxPlaying : kAdxStopped;
    view.blanksLeft = blanks;
    std::snprintf(view.path, sizeof(view.path), "%s", path);
    if (by_ticks() && Port_GetEnv("KLW_SND_VERBOSE")) {
        std::fprintf(stderr, "adx: player %d: %s counts as %d blanks (this copy's file: %d)\n", player, path, blanks,
                     here);
    }
}

void Port_AdxTick()
{
    for (PortAdxView &view : gPortAdxView) {
        // The count must be above 0, so an endless stream at -1 is never counted down. A pause
        // holds the count. With 2 blanks left, the second tick ends the stream.
        if (view.status == kAdxPlaying && !view.paused && view.blanksLeft > 0 && --view.blanksLeft == 0)
            view.status = kAdxEnded;
    }
}

void Port_AdxResync()
{
    {
        const MixerLock lock;
        Mixer_Silence(kAllBanks);
    }
    for (PortAdxPlayer &player : sPlayers) {
        player.stop();
        // With an empty path each player differs from its view, so Port_AdxFollowViews starts all
        // streams that should be playing, from their beginning.
        player.path[0] = 0;
    }
    Port_AdxFollowViews();
}

void Port_AdxFollowViews()
{
    std::ranges::for_each(sPlayers, followView);
}

const char *Adx_AlternateVoice(const char *path, char *buffer, i32 size)
{
    return Port_NetVoiceAlt() ? translateVoice(path, kFirstLanguage, buffer, size) : path;
}
