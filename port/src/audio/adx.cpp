/*
 * Carries out the game's stream calls on the table sPlayers and keeps a parallel record of each
 * player in gPortAdxView. A start call finds the path to play, hands it to the player for the
 * sound, and gives view_start the path whose length counts. Volume, pause and pan are written to
 * both records, so a change to one must reach the other. ADXT_GetStat then answers from the view
 * or from the player, depending on by_ticks() and on whether there is a sound device.
 */
#include "audio/adx.h"

#include "audio/adx/player.h"
#include "audio/device.h"
#include "core/environment.h"
#include "core/files/host_files.h"
#include "core/files/profile.h"
#include "core/host_state.h"
#include "net/session.h"
#include "peer/tag_room.h"
#include "platform/file.h"
#include "ui/accessibility.h"

#include <SDL3/SDL_filesystem.h>

#include <algorithm>
#include <cstdio>
#include <cstring>

PORT_GAME_STATE i32 gPortAdxCount;

namespace {

constexpr i32 kMorvekLines[] = {15196, 40196};
// For example, 15196 becomes 15145 and 40196 becomes 40145.
constexpr i32 kMorvekReplacement = 51; // the line that stands in for one is this many files before it

struct StreamFile {
    char path[512];
    bool exists;
};

// Two voice lines are not on the disc.
bool findExtraLine(i32 partition, i32 file, StreamFile &out)
{
    // The two numbers mean these lines in partition 0 only; elsewhere they are ordinary files.
    if (partition != 0 || !std::ranges::count(kMorvekLines, file))
        return false;
    // The first line is Japanese whatever the settings are. The second follows Port_NetVoiceAlt()
    // first and the profile's language after that.
    const char *language = Port_NetVoiceAlt() || file == kMorvekLines[0] ? "japanese"
                           : Port_GameProfileEnglish()                   ? "english"
                                                                         : "spanish";
    // SDL may have no base path to give; the file is then sought relative to the working
    // directory.
    const char *folder = SDL_GetBasePath();
    const int length =
        std::snprintf(out.path, sizeof(out.path), "%sqvo/audio/morvek/%s.adx", folder ? folder : "", language);
    // snprintf returns the length it needed, so 512 or more means that the path was cut, and a cut
    // path is not looked up.
    out.exists = length < static_cast<int>(sizeof(out.path)) && File_Exists(out.path);
    return out.exists;
}

StreamFile findDiscFile(i32 partition, i32 file, const char *name)
{
    if (partition == 0 && std::ranges::count(kMorvekLines, file))
        file -= kMorvekReplacement;
    StreamFile found;
    found.exists = Port_FilePath(partition, file, name, found.path, sizeof(found.path));
    return found;
}

// What this player hears may not be the disc's own stream, but it lasts as long for both sides of an online match.
void play(PortAdxPlayer *player, const char *heard, const char *counted)
{
    player->start(heard);
    view_start(player->number(), counted, true);
    // Written after view_start, which was given the counted path, so that the view ends up naming
    // what is heard. Port_AdxStoryProbe compares this path.
    std::strcpy(gPortAdxView[player->number()].path, heard);
}

// A file that is missing here still counts as playing in online play, if the disc has it: the other side may have it.
void startMissing(i32 player, const StreamFile &file)
{
    if (Port_GetEnv("KLW_SND_VERBOSE"))
        std::fprintf(stderr, "adx: player %d: sound file not found: %s\n", player, file.path);
    // Only the view is told here. The player itself is not touched, as there is nothing to give
    // it.
    if (by_ticks() && (Port_NetActive() || Port_TagNetwork()) && disc_blanks(file.path))
        view_start(player, file.path, false);
}

} // namespace

PortAdxPlayer *ADXT_Create(i32, void *, i32)
{
    // The count stops at 16, so from the sixteenth call on the answer is sPlayers[15], and the
    // stop below also ends whatever its earlier holder was playing.
    if (gPortAdxCount < kAdxFighterPlayers)
        gPortAdxCount++;
    PortAdxPlayer &player = sPlayers[gPortAdxCount - 1];
    player.stop();
    player.path[0] = 0;
    // A volume of 0 is full loudness, since volumes are in tenths of a decibel.
    player.paused = player.volume = 0;
    player.pan[0] = player.pan[1] = kAdxPanAutomatic;

    PortAdxView &view = gPortAdxView[player.number()];
    view = {};
    view.pan[0] = view.pan[1] = kAdxPanAutomatic;
    return &player;
}

PortAdxPlayer *Adx_Player(i32 number)
{
    // The number is not checked: it must be from 0 to kAdxPlayers - 1.
    return &sPlayers[number];
}

void ADXT_StartAfs(PortAdxPlayer *player, i32 partition, i32 file)
{
    if (!player)
        return;

    // Looked up even when an extra line will be heard, because the disc's file still decides how
    // long the line counts.
    const StreamFile disc = findDiscFile(partition, file, nullptr);
    if (StreamFile line; findExtraLine(partition, file, line)) {
        play(player, line.path, disc.exists ? disc.path : line.path);
        return;
    }
    if (!disc.exists) {
        startMissing(player->number(), disc);
        return;
    }
    char other[sizeof(disc.path)];
    // Only player 0 can get other music. The disc's path still sets the time and is the one that
    // PortA11y_StreamStart receives.
    const bool replaced =
        player->number() == 0 && Port_GameProfileAnimeMusicPath(partition, file, other, sizeof(other));
    play(player, replaced ? other : disc.path, disc.path);
    PortA11y_StreamStart(disc.path);
}

void ADXT_StartFname(PortAdxPlayer *player, const char *name)
{
    if (!player)
        return;

    // With partition -1 the name selects the file, and the replacement of the two lines doesn't
    // apply.
    const StreamFile found = findDiscFile(-1, 0, name);
    if (found.exists)
        play(player, found.path, found.path);
    else
        startMissing(player->number(), found);
}

void ADXT_Stop(PortAdxPlayer *player)
{
    if (!player)
        return;
    player->stop();
    // stop() leaves the path alone because start() also calls it when a file can't be played; an
    // explicit stop has to clear it here.
    player->path[0] = 0;
    gPortAdxView[player->number()].status = kAdxStopped;
}

void ADXT_Pause(PortAdxPlayer *player, i32 pause)
{
    if (!player)
        return;
    gPortAdxView[player->number()].paused = pause != 0;
    player->setPause(pause);
}

void ADXT_SetOutVol(PortAdxPlayer *player, i32 volume)
{
    if (!player)
        return;
    // Must come before the assignment below, or no change would ever be seen.
    if (Port_GetEnv("KLW_SND_VERBOSE") && volume != player->volume)
        std::fprintf(stderr, "adx: player %d volume %d\n", player->number(), volume);
    gPortAdxView[player->number()].volume = player->volume = volume;
    player->apply_volume();
}

i32 ADXT_GetOutVol(PortAdxPlayer *player)
{
    return player ? gPortAdxView[player->number()].volume : 0;
}

void ADXT_SetOutPan(PortAdxPlayer *player, i32 channel, i32 pan)
{
    if (!player || channel < 0 || channel > 1)
        return;
    gPortAdxView[player->number()].pan[channel] = pan;
    player->setPan(channel, pan);
}

i32 ADXT_GetStat(PortAdxPlayer *player)
{
    if (!player)
        return 0;
    // Without a sound device, the game goes on at the same pace as with one.
    if (by_ticks() || !Port_AudioPeekDevice())
        return gPortAdxView[player->number()].status;
    // No callback reports the end of a miniaudio sound, so it is noticed here, when the game asks.
    // For an ADX stream, feed() has already set the status.
    if (player->status == kAdxPlaying && !player->isSounding())
        player->status = kAdxEnded;
    return player->status;
}

void Port_AudioRefresh()
{
    for (PortAdxPlayer &player : sPlayers)
        player.apply_volume();
}

// Decodes the player's file a second time in a track of its own, so that the one being heard keeps
// its position. A player without an SDL stream, such as one on a miniaudio sound, answers -1.
i32 Port_AdxStoryProbe(i32 number, i32 partition, i32 file)
{
    if (number < 0 || number >= kAdxPlayers || !sPlayers[number].stream)
        return -1;
    const PortAdxPlayer &player = sPlayers[number];
    StreamFile wanted;
    if (!findExtraLine(partition, file, wanted))
        wanted = findDiscFile(partition, file, nullptr);
    const auto track = AdxTrack::open(File_ReadWhole(player.path).value_or(""), false);
    if (std::strcmp(gPortAdxView[number].path, wanted.path) || !track)
        return -1;

    // The player's own pan and mono setting are used, so a sound that is panned away lowers the
    // peak.
    track->mix = player.mix();
    const u32 wantedFrames = 5 * track->header().rate;
    StereoFrame frames[AdxTrack::kMaxFrames];
    u32 decoded = 0;
    i32 peak = 0;
    while (decoded < wantedFrames) {
        const u32 count = track->decode(frames);
        if (!count)
            break;
        decoded += count;
        for (const StereoFrame &frame : std::span(frames, count))
            peak = std::max({peak, std::abs(frame.left), std::abs(frame.right)});
    }
    const float gain = player.player_gain();
    std::fprintf(stderr, "story-audio ch=%d part=%d file=%d samples=%u peak=%d gain=%.4f paused=%d\n", number,
                 partition, file, decoded, peak, gain, player.paused);
    return gain == 0 || player.paused ? -2 : peak;
}
