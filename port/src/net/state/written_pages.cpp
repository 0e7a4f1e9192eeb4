#include "net/state/written_pages.h"

#include "core/start/exit.h"
#include "core/start/start.h"
#include "net/state/regions.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <span>

namespace {

struct StateTrack {
    u8 *base;
    u8 *shadow; // the region at the last note
    u32 pages;
    u32 used;  // as many as the region ever had
    u32 first; // in the numbering of all pages
};

StateTrack sTrack[2];
i32 sTracks;
u32 *sWritten;

// The game writes mostly the same pages, and comparing a page costs less than a write that the system has to note.
constexpr u32 kNotesUntilForgotten = 32;
u32 sNotes;

void follow(const StateRegion &region)
{
    StateTrack &track = sTrack[sTracks];
    track.base = static_cast<u8 *>(region.data());
    track.pages = static_cast<u32>(region.room / kPageSize);
    track.first = sTracks ? sTrack[sTracks - 1].first + sTrack[sTracks - 1].pages : 0;
    // The system gives memory for it only where it is written, like for the region.
    track.shadow = static_cast<u8 *>(std::calloc(track.pages, kPageSize));
    if (!track.shadow) {
        std::fputs("klw: state: no memory for the copy of the game's memory\n", stderr);
        Port_Exit(kExitNoData);
    }
    sTracks++;
}

// Among them are some that were written before the last note.
std::span<const u32> writtenPages(const StateTrack &track, bool forget)
{
    const auto list = forget ? WriteWatch_Take : WriteWatch_List;
    return {sWritten, list(track.base, track.used * kPageSize, sWritten)};
}

std::span<const StateTrack> getTracks()
{
    StateTrack *track = sTrack;
    for (const StateRegion &region : State_GetAllRegions()) {
        if (!region.isLarge())
            continue;
        track->used = std::max(track->used, static_cast<u32>((region.size + kPageSize - 1) / kPageSize));
        track++;
    }
    return {sTrack, track};
}

} // namespace

void Pages_Watch()
{
    if (sTracks)
        return;
    for (const StateRegion &region : State_GetAllRegions()) {
        if (region.isLarge())
            follow(region);
    }
    for (const StateTrack &track : std::span(sTrack, sTracks))
        WriteWatch_Start(track.base, track.pages * kPageSize);
    sWritten = new u32[std::max(sTrack[0].pages, sTrack[1].pages)];
}

void Pages_Note(std::vector<SavedPage> *before)
{
    const bool forget = sNotes++ % kNotesUntilForgotten == 0;
    for (const StateTrack &track : getTracks()) {
        for (const u32 page : writtenPages(track, forget)) {
            const u8 *now = track.base + page * kPageSize;
            u8 *shadow = track.shadow + page * kPageSize;
            if (!std::memcmp(now, shadow, kPageSize))
                continue;
            if (before) {
                SavedPage &saved = before->emplace_back();
                saved.number = track.first + page;
                std::memcpy(saved.bytes, shadow, kPageSize);
            }
            std::memcpy(shadow, now, kPageSize);
        }
    }
}

void Pages_PutBack()
{
    for (const StateTrack &track : getTracks()) {
        for (const u32 page : writtenPages(track, false))
            std::memcpy(track.base + page * kPageSize, track.shadow + page * kPageSize, kPageSize);
    }
}

void Pages_PutBack(const std::vector<SavedPage> &before)
{
    for (const SavedPage &saved : before) {
        const StateTrack &track = sTrack[sTracks > 1 && saved.number >= sTrack[1].first];
        const u64 offset = (saved.number - track.first) * kPageSize;
        std::memcpy(track.base + offset, saved.bytes, kPageSize);
        std::memcpy(track.shadow + offset, saved.bytes, kPageSize);
    }
}
