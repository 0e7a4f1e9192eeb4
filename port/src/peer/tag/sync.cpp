// What members tell their coordinator of the battle, so that he notices when two games part.
#include "core/environment.h"
#include "peer/tag/client.h"

#include <algorithm>
#include <cstdio>

// Collects one fighter's values for the report that Port_TagHash sends, so the fighters of a frame
// have to be passed before that call.
void Port_TagHashActor(i32 actor, i32 x, i32 y, i32 z, i32 health, i32 ki, i32 action, i32 target, i32 team,
                       i32 character, i32 costume)
{
    if (actor < 0 || actor >= kTtSeats)
        return;
    const i32 words[TagSyncRecord::kWords] = {x, y, z, health, ki, action, target, team, character, costume};
    std::ranges::copy(words, sTagClient.report.words[actor]);
    // This is the last index plus one and no count of calls: after fighters 0 to 3 it is 4. The
    // highest fighter must therefore come last.
    sTagClient.report.actors = actor + 1;
}

void Port_TagHash(u32 frame, u32 hash)
{
    const TtRoom &room = sTagClient.room;
    if (room.phase != kRoomRunning) {
        if (Port_GetTestEnv("KLX_TAG_ONLINE_TEST"))
            std::fprintf(stderr, "tag hash deferred: frame=%u epoch=%u phase=%d\n", frame, room.epoch, room.phase);
        return;
    }
    if (Port_GetTestEnv("KLX_TAG_ONLINE_TEST"))
        std::fprintf(stderr, "tag hash: epoch=%u frame=%u hash=%08x\n", room.epoch, frame, hash);
    sTagClient.report.epoch = room.epoch;
    sTagClient.report.frame = static_cast<i32>(frame);
    auto record = Ttw_New<TagSyncRecord>(kTagSyncReport, room.epoch);
    record.frame = sTagClient.report.frame;
    record.hash = hash;
    // The values go along only if the report covers as many fighters as the room counts. Otherwise
    // the coordinator gets the hash alone.
    if (sTagClient.report.actors == Tt_Count(&room)) {
        record.actors = sTagClient.report.actors;
        record.detail = kTagPaced;
        // Rows lie one after the other, so four fighters are the first four rows of the table.
        std::copy_n(&sTagClient.report.words[0][0], record.actors * TagSyncRecord::kWords, &record.words[0][0]);
    }
    TagClient_Send(record);
}
