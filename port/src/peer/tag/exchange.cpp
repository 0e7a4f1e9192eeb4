/*
 * Carries one battle's inputs between the game and the coordinator. Port_TagSendInput sends this
 * player's input for a numbered frame, and TagExchange_Receive puts the complete frames that come
 * back into the ring of sTagClient, where Port_TagTakeFrame takes them in order. A client that
 * plays alone fills the ring itself. In paced rooms, the frames that have come but aren't taken
 * are the backlog, which steers catching up and the delay. TagExchange_Follow has to see a new
 * epoch before its frames come, since the ring refuses those of another epoch.
 */
#include "peer/tag/exchange.h"

#include "core/environment.h"
#include "peer/tag/client.h"
#include "peer/tag/picture.h"
#include "peer/tag_lobby.h"

#include <algorithm>
#include <atomic>
#include <cstdio>

namespace {

// Bits of a record that last for one frame.
constexpr u8 kTargetPresses = 15;
constexpr u8 kCommandPresses = TagInputRecord::kR3 | TagInputRecord::kSelect | TagInputRecord::kCross;
constexpr u8 kTargetHeld = 0x30;

// While it is set, frames run without a picture and without a wait. The renderer and the pace ask, too.
std::atomic<i32> sCatchesUp;

bool isRunning()
{
    return sTagClient.room.phase == kRoomRunning;
}

// Starts at a backlog of 6 and stops at 2. Between 3 and 5 the state stays as it was, so it
// doesn't flip with every frame that comes or goes.
void catchUp()
{
    constexpr i32 kBegin = 5, kEnd = 2;

    const i32 backlog = TagExchange_Backlog(), was = sCatchesUp;
    const i32 is = backlog > kBegin || (was && backlog > kEnd);
    sCatchesUp = is;
    if (is != was && Port_GetEnv("KLX_RENDER_TEST"))
        std::fprintf(stderr, "tag catchup: active=%d backlog=%d next=%u latest=%u\n", is, backlog,
                     sTagClient.inputs.next, sTagClient.latestFrame);
}

void addPresses(TagInputRecord *to, const TagInputRecord &from)
{
    for (i32 i = 0; i < 4; i++)
        to->buttons[i] |= from.buttons[i];
    to->target |= from.target & kTargetPresses;
    to->special |= from.special;
    to->commands |= from.commands & kCommandPresses;
}

void send(u32 number, const TagInputRecord &input)
{
    auto record = Ttw_New<TagInputCommand>(kTagInput, sTagClient.room.epoch);
    record.frame = number;
    record.input = input;
    TagClient_Send(record);
}

// For frames that the battle has skipped, since the line wants inputs earlier than before.
TagInputRecord repeat(TagInputRecord input)
{
    input.target &= kTargetHeld;
    input.special = 0;
    return input;
}

// The frame number may jump ahead or fall back between calls, but numbers go out in rising order
// and none twice. With 40 sent last, a call for 43 sends 41 and 42 as repeats, then 43. A call for
// 39 sends nothing and keeps its presses for the next frame that goes out.
i32 sendPaced(u32 frame, const TagInputRecord &input)
{
    TagSentInputs *sent = &sTagClient.sentInputs;
    const u32 epoch = sTagClient.room.epoch;
    if (sent->epoch != epoch) {
        *sent = {.hasBegun = false, .epoch = epoch, .first = frame, .latest = 0, .last = {}, .presses = {}};
        sTagClient.margin = {};
    }
    if (sent->hasBegun && frame <= sent->latest) {
        addPresses(&sent->presses, input);
        return 1;
    }
    for (u32 skipped = sent->hasBegun ? sent->latest + 1 : frame; skipped < frame && isRunning(); skipped++)
        send(skipped, repeat(sent->last));
    TagInputRecord whole = input;
    addPresses(&whole, sent->presses);
    if (isRunning())
        send(frame, whole);
    sent->presses = {};
    // Kept without the presses added above, so that repeat doesn't send those buttons again for
    // skipped frames.
    sent->last = input;
    sent->latest = frame;
    sent->hasBegun = true;
    return isRunning();
}

// The other seats get neutral inputs. False as soon as the ring refuses one.
bool putAll(u32 frame, const TagInputRecord &own)
{
    const TtRoom &room = sTagClient.room;
    const i32 seat = Tt_Seat(&room, sTagClient.member);
    for (i32 i = 0; i < Tt_Count(&room); i++)
        if (Tt_InputPut(&sTagClient.inputs, room.epoch, i, frame, i == seat ? own : kTagNeutralInput))
            return false;
    return true;
}

// The battle runs here, and nothing has to travel.
i32 playAlone(u32 frame, const TagInputRecord &input)
{
    const u32 delay = static_cast<u32>(sTagClient.room.inputDelay);
    // Input begins at the delay, so without neutral frames before it Tt_InputTake would wait at
    // frame 0 for ever. With a delay of 3, frames 0, 1 and 2 are filled here.
    if (!sTagClient.inputs.next && frame == delay) {
        std::fprintf(stderr, "tag CPU battle: local input scheduling, humans=1 delay=%u\n", delay);
        for (u32 first = 0; first < delay; first++)
            if (!putAll(first, kTagNeutralInput))
                TagClient_Fail("Invalid CPU practice startup frame.");
    }
    if (!putAll(frame, input))
        TagClient_Fail("Invalid CPU practice input frame.");
    return isRunning();
}

// Whether this member's input was in time, as the coordinator tells with each frame.
void adjustMargin(const TagInputsRecord &frame)
{
    constexpr i32 kLongEnough = 341;
    constexpr u32 kPause = 8;

    const TagSentInputs &sent = sTagClient.sentInputs;
    TagMargin *margin = &sTagClient.margin;
    const i32 seat = Tt_Seat(&sTagClient.room, sTagClient.member);
    const bool isOwn =
        sent.hasBegun && sent.epoch == frame.epoch && frame.frame >= sent.first && frame.frame <= sent.latest;
    // Counts a frame once, and only if it lies in the range this client has sent for in this
    // epoch.
    if (frame.pace != kTagPaced || seat < 0 || !isOwn || frame.frame < margin->judged)
        return;
    margin->judged = frame.frame + 1;
    if (frame.lateSeats & 1u << seat) {
        margin->inTime = 0;
        // Inputs already under way were sent with the old margin, so after growth at frame 100,
        // late frames up to 107 add nothing more.
        if (margin->frames < TagMargin::kMost && frame.frame >= margin->growsFrom) {
            margin->frames++;
            margin->growsFrom = frame.frame + kPause;
        }
    } else if (++margin->inTime > kLongEnough) {
        // Comes after 342 frames in time with no late one between, ten seconds at 34.2 frames a
        // second.
        margin->frames = std::max(margin->frames - 1, 1);
        margin->inTime = 0;
    }
}

// False when the room has failed.
bool keep(const TagInputsRecord &frame)
{
    TtInputRing *ring = &sTagClient.inputs;
    if (sTagClient.isPaced) {
        adjustMargin(frame);
        // TagExchange_Receive has dropped frames before next, so the unsigned difference doesn't
        // wrap. From 512 on, the ring has no slot for the frame.
        if (frame.frame - ring->next >= TtInputRing::kFrames) {
            std::fprintf(stderr, "tag local backlog exceeded: next=%u incoming=%u capacity=%u\n", ring->next,
                         frame.frame, TtInputRing::kFrames);
            sTagClient.transport->fallBehind();
            const bool runsRoom = TagClient_IsHost() && !sTagClient.transport->description().empty();
            TagClient_Fail(runsRoom ? "This client fell too far behind the battle."
                                    : "This client fell too far behind the battle. The other players can continue.");
            return false;
        }
    }
    for (i32 seat = 0; seat < Tt_Count(&sTagClient.room); seat++) {
        if (Tt_InputPut(ring, frame.epoch, seat, frame.frame, frame.inputs[seat])) {
            TagClient_Fail("Invalid ZUV URAV input frame.");
            return false;
        }
    }
    return true;
}

// The frames that pass while an input is on its way to the coordinator, and some for a line that isn't steady.
i32 latency(i32 ping)
{
    constexpr i32 kFrames = 342, kTime = 10'000; // these battles have 34.2 frames a second

    if (ping <= 0)
        return 1;
    // Both are rounded up. A ping of 100 gives 2 frames there and 4 there and back, so a margin of
    // 1 makes 3 in all, and a margin of 2 or more makes 4.
    const i32 there = (ping * kFrames + 2 * kTime - 1) / (2 * kTime);
    const i32 thereAndBack = (ping * kFrames + kTime - 1) / kTime;
    return there + std::min(thereAndBack - there, sTagClient.margin.frames);
}

} // namespace

void TagExchange_Receive(const TagInputsRecord &frame)
{
    const u32 epoch = sTagClient.room.epoch;
    if (frame.epoch > epoch)
        return TagClient_Fail("Unexpected ZUV URAV input epoch.");
    if (frame.epoch < epoch || !isRunning() || TagClient_PlaysAlone())
        return;
    if (frame.frame < sTagClient.inputs.next || !keep(frame))
        return;
    sTagClient.latestFrame = sTagClient.hasFrames ? std::max(sTagClient.latestFrame, frame.frame) : frame.frame;
    sTagClient.hasFrames = true;
    catchUp();
}

void TagExchange_Follow()
{
    const TtRoom &room = sTagClient.room;
    const TtInputRing &ring = sTagClient.inputs;
    const i32 count = Tt_Count(&room);
    // While the battle runs, only a new epoch resets the ring, since a reset throws away the
    // frames that wait in it.
    if (ring.epoch != room.epoch || (!isRunning() && ring.seatCount != count)) {
        Tt_InputsReset(&sTagClient.inputs, room.epoch, count);
        sTagClient.hasFrames = false;
    }
    catchUp();
}

i32 TagExchange_Backlog()
{
    if (!sTagClient.isPaced || !isRunning() || !sTagClient.hasFrames)
        return 0;
    // With 20 as the latest and 18 next, frames 18, 19 and 20 wait, which makes 3. Once they are
    // taken, next is 21 and the result 0.
    return std::max(static_cast<i32>(sTagClient.latestFrame - sTagClient.inputs.next) + 1, 0);
}

i32 Port_TagSendInput(u32 frame, const TagInputRecord *record)
{
    if (!sTagClient.transport || !isRunning())
        return 0;
    TagInputRecord input = *record;
    input.cameraDistance = static_cast<u8>(0x80 + TagPicture_OwnCamera());
    if (TagClient_PlaysAlone())
        return playAlone(frame, input);
    if (sTagClient.isPaced)
        return sendPaced(frame, input);
    send(frame, input);
    return isRunning();
}

i32 Port_TagTakeFrame(TagInputRecord *records)
{
    const bool isTaken = isRunning() && !Tt_InputTake(&sTagClient.inputs, records);
    catchUp();
    return isTaken;
}

i32 Port_TagDelay()
{
    constexpr i32 kMost = 120;

    if (sTagClient.isLocal || TagClient_PlaysAlone() || !sTagClient.isPaced || !sTagClient.transport)
        return sTagClient.room.inputDelay;
    const i32 backlog = TagExchange_Backlog();
    if (sTagClient.transport->isDirect() && TagClient_IsHost())
        return backlog;
    // The frames of the backlog have come with their inputs, so a new input has to aim beyond
    // them. A backlog of 2 and a latency of 3 give 5.
    return std::min(backlog + latency(Port_TagPing()), kMost);
}

i32 Port_TagCatchup()
{
    return sCatchesUp;
}
