// How long the fighters' motions last, and what happens when: also in their first and last frames, several at once, and
// in motions in which the sample has nothing.
#include "objects/animation/clip.h"
#include "objects/object.h"
#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/themes/entries.h"

#include <algorithm>
#include <cstring>

namespace {

using Event = BtlMotionEvent;

// What can be added to a motion at will. Opening and closing a hit are not among them, because
// those belong in pairs, which drawHits() sees to. Shifted entries are neighbouring bits of one
// kind, so that each can be drawn by itself.
constexpr u64 kAnywhere[] = {Event::kStreaks,
                             Event::kShowsPart2,
                             Event::kHidesPart2,
                             Event::kSpeaks,
                             Event::kSounds,
                             Event::kSounds << 1,
                             Event::kSounds << 2,
                             Event::kSounds << 3,
                             Event::kFlashes,
                             Event::kHides,
                             Event::kShows,
                             Event::kNoSpark,
                             Event::kHurts,
                             Event::kVanishes,
                             Event::kShowsPart3,
                             Event::kHidesPart3,
                             Event::kVibrates,
                             Event::kMovesMouth,
                             Event::kMovesMouth << 1,
                             Event::kMovesMouth << 2,
                             Event::kShakesCamera,
                             Event::kWidensEyes,
                             Event::kFreesFace,
                             Event::kSpeaksAgain,
                             Event::kBegins,
                             Event::kFires,
                             Event::kCue1,
                             Event::kCue2,
                             Event::kCue3,
                             Event::kStrikes,
                             Event::kStrikesLightly,
                             Event::kSelectsNode};

// Takes a motion apart into head, events and the rest, changes them and puts them together again.
// The tracks in the head and the records of events are places in words of four bytes, counted from
// the start of the motion, while rest_ begins behind the events. So when an event is added, these
// places must move by its size.
class Clip {
public:
    Clip(ThemeDraw &d, const Bytes &bytes) : d_(d)
    {
        std::memcpy(&head_, bytes.data(), sizeof head_);
        // The number of events has to be known first, as it also tells where the rest begins.
        events_.resize(head_.eventCount);
        std::memcpy(events_.data(), bytes.data() + sizeof head_, events_.size() * sizeof(Event));
        const u32 start = placeOfRest();
        rest_.add(bytes.data() + start, bytes.size() - start);
    }

    Bytes draw()
    {
        // Comes first, since later steps place events by the new length.
        drawLength();
        for (Event &event : events_)
            drawEvent(&event);
        drawMoreEvents();
        drawHits();
        drawHit();
        // Added events stand at the end until now, which drawHits() relies on to find the sample's
        // own first. A stable sort keeps the order of those that share a frame.
        std::ranges::stable_sort(events_, {}, [](const Event &event) { return u16{event.frame}; });
        // The count is one byte: up to 12 drawn events and 6 for further hits come on top of the
        // sample's.
        head_.eventCount = static_cast<u8>(events_.size());
        Bytes bytes = Bytes().put(head_);
        for (const Event &event : events_)
            bytes.put(event);
        return bytes.add(rest_);
    }

private:
    u32 placeOfRest() const { return static_cast<u32>(sizeof head_ + events_.size() * sizeof(Event)); }
    // If head and events take 100 bytes, word 30 is byte 120 of the motion and byte 20 of rest_.
    u8 *at(u32 words) { return rest_.data() + 4 * words - placeOfRest(); }

    // From a pose that is held to a long scene.
    void drawLength()
    {
        i32 length = head_.length;
        // Offers 60 of 100 motions their old length, 8 a length of 1 to 4 frames, and 32 one from
        // half to three times the old.
        d_.set(&length, d_.chance(60) ? length : d_.chance(20) ? d_.between(1, 4) : d_.between(length / 2, length * 3));
        if (length == head_.length)
            return;
        // Multiplies first, so that less is lost: from 40 to 100 frames, 10 becomes 25. It reads
        // head_.length by reference, so the old length must stay there until everything is scaled.
        const auto scaled = [&](i32 frame) { return frame * length / head_.length; };
        for (Event &event : events_)
            event.frame = static_cast<u16>(scaled(event.frame));
        // A place of 0 means that there is no such track.
        for (const u16 track : head_.tracks) {
            if (track)
                scaleTrack(at(track), length, scaled);
        }
        head_.length = static_cast<u16>(length);
    }

    // Keys follow one another, so a short motion has only the first one.
    template <class Scaled>
    void scaleTrack(u8 *place, i32 length, const Scaled &scaled)
    {
        auto *track = reinterpret_cast<MotionTrack *>(place);
        auto *keys = reinterpret_cast<MotionKey *>(track + 1);
        // Tracks that only turn have their frames in a row behind the keys, which take 8 bytes
        // each; in others the frame is part of the key.
        auto *frames = reinterpret_cast<u16 *>(place + sizeof *track + 8 * track->count);
        for (i32 key = 0; key < track->count; key++) {
            if (track->flags & MotionTrack::kOnlyTurns)
                frames[key] = static_cast<u16>(scaled(frames[key]));
            else
                keys[key].frame = scaled(keys[key].frame);
        }
        if (length < track->count)
            track->count = 1;
    }

    // A hit ends after it has begun. Techniques are fired from a hand, from both or from the mouth.
    void drawEvent(Event *event)
    {
        constexpr u64 kTechnique = Event::kBegins | Event::kFires | Event::kCue1 | Event::kCue2 | Event::kCue3;
        constexpr u32 kSides = 7 << 16;

        u16 frame = event->frame;
        u64 mask = event->mask;
        const i32 place = d_.between(0, 9);
        // A closer is not moved to the first frame, nor an opener to the last, which would turn
        // the hit around.
        if (place == 0 && !(mask & Event::kClosesHit))
            d_.set(&frame, 0);
        else if (place == 1 && !(mask & Event::kOpensHit))
            d_.set(&frame, head_.length);
        if (d_.chance(10))
            d_.set(&mask, mask | d_.any(kAnywhere));
        u32 argument = event->argument;
        // Looks at the new mask, so a technique that was added just above gets its sides too.
        if (mask & kTechnique)
            d_.set(&argument, d_.flags(kSides));
        event->frame = frame;
        event->mask = mask;
        event->argument = argument;
    }

    void drawMoreEvents()
    {
        constexpr u32 kNodes = (1 << 19) - 1;

        i32 more = 0;
        d_.set(&more, d_.chance(70) ? 0 : d_.between(1, 12));
        for (i32 i = 0; i < more; i++) {
            // One in five goes to the first frame, one in five to the last (80 * 0.25 = 20), and
            // the others anywhere.
            const i32 frame = d_.chance(20) ? 0 : d_.chance(25) ? i32{head_.length} : d_.between(0, head_.length);
            // Drawing again from what the last draw left keeps the nodes few.
            add({d_.any(kAnywhere), static_cast<u16>(frame), 0, d_.flags(d_.flags(d_.flags(kNodes)))});
        }
    }

    // What follows the events moves behind the new one.
    void add(Event event)
    {
        constexpr u16 kWords = sizeof(Event) / 4;
        // 0 stays 0, or a missing track would seem to be there.
        for (u16 &track : head_.tracks)
            track = track ? static_cast<u16>(track + kWords) : track;
        events_.push_back(event);
        // The new event moves as well: an opener copied from another still has the old place of
        // its hit.
        for (Event &other : events_)
            other.record = static_cast<u16>(other.record + kWords);
    }

    auto find(u64 mask)
    {
        return std::ranges::find_if(events_, [=](const Event &event) { return event.mask & mask; });
    }

    // The sample's only one becomes several, with breaks between them.
    void drawHits()
    {
        const auto opener = find(Event::kOpensHit), closer = find(Event::kClosesHit);
        i32 hits = 1;
        d_.set(&hits, d_.chance(60) ? 1 : d_.between(2, 4));
        if (opener == events_.end() || closer == events_.end())
            return;
        // That many hits and one break fewer, all of equal length. Four hits from frame 10 to 45
        // get 35 / 7 = 5 frames each: 10 to 15, 20 to 25, 30 to 35 and 40 to 45. If less than one
        // frame is left for each, the single hit stays.
        const i32 frames = (closer->frame - opener->frame) / (2 * hits - 1);
        if (hits == 1 || frames < 1)
            return;
        closer->frame = static_cast<u16>(opener->frame + frames);
        for (i32 hit = 1; hit < hits; hit++) {
            // Both are copied before add() runs, since it may move the events in memory; opener
            // and closer must not be used after that.
            for (Event event : {*find(Event::kOpensHit), *find(Event::kClosesHit)}) {
                event.frame = static_cast<u16>(event.frame + 2 * hit * frames);
                add(event);
            }
        }
    }

    // All hits of a motion share the sample's only volume.
    void drawHit()
    {
        const auto opener = find(Event::kOpensHit);
        if (opener == events_.end())
            return;
        // Still right after events were added, because the record and the start of the rest moved
        // by the same number of bytes.
        auto *hit = reinterpret_cast<MotionHit *>(at(opener->record));
        for (Real *place : {&hit->center.x, &hit->center.y, &hit->center.z})
            d_.set(place, d_.chance(70) ? 0.f : d_.between(-10.f, 10.f));
        for (Real *size : {&hit->size.x, &hit->size.y, &hit->size.z})
            d_.set(size, d_.chance(70) ? float(*size) : d_.between(1.f, 30.f));
        u64 mask = opener->mask;
        // Changes the first opener alone; those that drawHits() copied keep their mask.
        d_.set(&mask, d_.chance(50) ? mask : mask & ~u64{Event::kSphere});
        opener->mask = mask;
    }

    ThemeDraw &d_;
    BtlMotion head_;
    std::vector<Event> events_;
    Bytes rest_;
};

Bytes drawPacked(ThemeDraw &d, const Bytes &packed)
{
    const std::optional<Bytes> clip = unpack({packed.data(), packed.size()});
    // What cannot be unpacked stays as it is.
    return clip ? packAsItIs(Clip(d, *clip).draw()) : packed;
}

void drawTiming(OtherDisc &disc, ThemeDraw &d)
{
    constexpr i32 kFirstFile = 5150, kCharacters = 250, kFirstOwn = 29;

    for (i32 file = kFirstFile; file < kFirstFile + kCharacters; file++) {
        if (!disc.file(file).size())
            continue;
        std::vector<Bytes> motions = readArchive(disc.file(file));
        for (Bytes &motion : motions)
            motion = drawPacked(d, motion);
        disc.file(file) = writeArchive(motions);
    }
    for (const i32 file : fighterModels(disc)) {
        std::vector<Bytes> entries = readArchive(disc.file(file));
        // These motions are not packed, unlike those above. Entries are counted from 1, so the
        // first one is at index 28.
        for (i32 i = 0; i < BtlObjFiles::kOwnMotions; i++)
            entries[kFirstOwn - 1 + i] = Clip(d, entries[kFirstOwn - 1 + i]).draw();
        disc.file(file) = writeArchive(entries);
    }
}

const DiscTheme timing("timing", drawTiming);

} // namespace
