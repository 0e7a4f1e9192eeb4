// Menus' animations as another disc may have them: their clips show and say the same in the same order, but everything
// takes its time, lies at other depths and stands elsewhere in the file, and some take no input while they move.
#include "sys/flash/format.h"
#include "tests/disc/other_disc.h"
#include "tests/disc/themes/entries.h"

#include <algorithm>
#include <bit>
#include <stdexcept>
#include <string>
#include <utility>

namespace {

enum Tag : u16 { kEnd = 1, kPlace = 4, kRemove = 5, kActions = 12, kPlace2 = 26, kRemove2 = 28, kUnknown = 77 };
enum Action : u8 {
    kStop = 0x07,
    kGoToFrame = 0x81,
    kSignal = 0x83,
    kIgnored = 0x8A,
    kSetTarget = 0x8B,
    kGoToLabel = 0x8C
};

// The texts and pointers it hands out point into the bytes it reads, so those bytes must outlive
// them.
class Reader {
public:
    explicit Reader(const u8 *next) : next_(next) {}

    template <class T>
    T get()
    {
        // Copied out, as a value in the file may lie at an odd address.
        T value;
        std::memcpy(&value, next_, sizeof value);
        next_ += sizeof value;
        return value;
    }
    std::string_view text()
    {
        const std::string_view text = reinterpret_cast<const char *>(next_);
        next_ += text.size() + 1;
        return text;
    }
    const u8 *skip(std::size_t size) { return std::exchange(next_, next_ + size); }
    const u8 *next() const { return next_; }

private:
    const u8 *next_;
};

struct Record {
    FlashRecordHeader header;
    Bytes content;
};

Record readRecord(Reader &in)
{
    Record record = {in.get<FlashRecordHeader>(), {}};
    record.content.add(in.skip(record.header.length), record.header.length);
    return record;
}

// The length is counted anew from the content, so whoever changes a record needn't keep
// header.length right.
Bytes writeRecord(const Record &record)
{
    FlashRecordHeader header = record.header;
    header.length = record.content.size();
    return Bytes().put(header).add(record.content);
}

// One timeline, which is drawn while it is read.
class Timeline {
public:
    // frames_ points into the record passed in, not into the copy record_, so that record must
    // live until write() is done.
    Timeline(const Record &record, ThemeDraw &draw, bool isRoot) : record_(record), draw_(draw)
    {
        constexpr i32 kMostLayers = 3;
        // Depth 0 stays 0 and each next depth lands at least one higher, so what lies above what
        // stays the same. Gaps of 0, 2 and 0 turn depths 0, 1, 2, 3 into 0, 1, 4, 5.
        for (i32 depth = 0, last = 0; depth <= record.header.count; depth++) {
            depths_.push_back(static_cast<u16>(last));
            last += 1 + drawSome(30, kMostLayers);
        }
        bool isHurried = false;
        draw.set(&isHurried, draw.chance(20));
        Reader in(record.content.data());
        // The 1 only lets the loop begin. A frame of size 0 ends the timeline, and it is kept in
        // frames_ as well so that write() puts it back.
        for (u16 size = 1; size;) {
            const std::string_view label = in.text();
            size = in.get<u16>();
            const u8 *tags = in.skip(size);
            constexpr i32 kLongest = 12;
            // A hurried timeline drops the frames that only let time pass, unless they have a
            // label that something may jump to. The last frame has size 0, not kOnlyEnd, and so
            // stays.
            if (!isHurried)
                frames_.push_back({label, tags, size, drawSome(isRoot ? 40 : 10, kLongest)});
            else if (size != kOnlyEnd || !label.empty())
                frames_.push_back({label, tags, size, 0});
        }

        const auto label = std::ranges::find_if(frames_, [](const Frame &frame) { return !frame.label.empty(); });
        // The length of 5 takes in the closing zero, so that a longer name that starts with "pad"
        // doesn't match. A root that signals the pad itself from its first label on is left to do
        // so.
        constexpr std::string_view kPad("\x83pad\0", 5);
        const u8 *end = record.content.data() + record.content.size();
        if (isRoot && label != frames_.end() && std::search(label->tags, end, kPad.begin(), kPad.end(), isByte) == end)
            draw.set(&shutsPad_, draw.chance(50));
    }

    Record write()
    {
        // Only the copy is emptied; the frames still read from the constructor's record.
        record_.content = Bytes();
        for (const Frame &frame : frames_) {
            stops_ = false;
            if (!frame.label.empty() || !frame.size)
                openPad();
            Bytes tags = frame.size ? writeTags(Reader(frame.tags)) : Bytes();
            // Only writeTags finds out whether the frame stops, so the signal is put in front
            // afterwards. A labelled frame that stops at once doesn't shut the pad.
            if (!frame.label.empty() && shutsPad_ && !stops_) {
                tags = writePad("false").add(tags);
                isPadShut_ = true;
            }
            // A menu that is told of the stop goes on from there, one frame later.
            for (i32 i = 0; i < frame.before && !stops_; i++)
                record_.content.text("").put(kOnlyEnd).put(u16{kEnd});
            record_.content.text(frame.label).put(static_cast<u16>(tags.size())).add(tags);
        }
        // The header counts up to the highest depth, which has moved like the others.
        record_.header.count = depths_.back();
        return record_;
    }

private:
    static constexpr u16 kOnlyEnd = sizeof(u16); // a frame that only lets time pass

    struct Frame {
        std::string_view label;
        const u8 *tags;
        u16 size;
        i32 before; // frames that change nothing
    };

    // Where char is signed, 0x83 would be -125 and never equal the byte 131 without the cast.
    static bool isByte(u8 a, char b) { return a == static_cast<u8>(b); }

    static Bytes writePad(std::string_view isOpen)
    {
        return Bytes().put(u16{kActions}).put(u8{kSignal}).text("pad").text(isOpen).put(u8{0});
    }

    // Before another label, when the last one has come to no stop.
    void openPad()
    {
        // Asks and clears at once, so that each shutting is undone by one opening, here or at a
        // stop in writeActions.
        if (!std::exchange(isPadShut_, false))
            return;
        const Bytes tags = writePad("true").put(u16{kEnd});
        record_.content.text("").put(static_cast<u16>(tags.size())).add(tags);
    }

    i32 drawSome(u32 chance, i32 most)
    {
        i32 count = 0;
        draw_.set(&count, draw_.chance(chance) ? draw_.between(1, most) : 0);
        return count;
    }

    // After the flags come up to three groups of packed bits: a width in 5 bits, then one or two
    // numbers of that width. Flags 0x11 with a width of 9 take 5 + 2 * 9 = 23 bits, so 3 bytes are
    // skipped.
    static void skipMatrix(Reader &in)
    {
        constexpr u8 kPairs[][2] = {{0x01, 0x10}, {0x02, 0x08}, {0x04, 0x20}};
        const u8 flags = in.get<u8>();
        u32 bit = 0;
        for (const auto &[first, second] : kPairs) {
            if (flags & (first | second))
                skipNumbers(in, &bit, 5, !!(flags & first) + !!(flags & second));
        }
        in.skip((bit + 7) / 8);
    }

    static void skipColour(Reader &in)
    {
        u32 bit = 0;
        if (const u8 flags = in.get<u8>())
            skipNumbers(in, &bit, 4, std::popcount(flags));
        in.skip((bit + 7) / 8);
    }

    // Bits are counted from the reader's place, highest bit of a byte first. The reader itself
    // doesn't move, as groups may meet within a byte; the caller skips the whole bytes at the end.
    static void skipNumbers(const Reader &in, u32 *bit, i32 widthBits, i32 count)
    {
        u32 width = 0;
        for (; widthBits > 0; widthBits--, ++*bit)
            width = width << 1 | (in.next()[*bit / 8] >> (7 - *bit % 8) & 1);
        *bit += width * static_cast<u32>(count);
    }

    // Takes the reader by value and goes on until the end tag. Tags with a depth are copied whole
    // and only their depth is replaced; actions are written anew.
    Bytes writeTags(Reader in)
    {
        Bytes tags;
        for (;;) {
            if (drawSome(5, 1))
                tags.put(u16{kUnknown});
            if (const i32 sound = drawSome(2, 40))
                tags.put(u16{kActions}).put(u8{kSignal}).text("se").text(std::to_string(sound)).put(u8{0});
            const u8 *start = in.next();
            const u16 tag = in.get<u16>();
            // kPlace2 has a byte of flags between its tag and its depth.
            const u32 depthPlace = tag == kPlace2 ? 3 : 2;
            switch (tag) {
            case kEnd:
                return tags.put(tag);
            case kActions:
                tags.put(tag).add(writeActions(in));
                continue;
            case kRemove:
                in.skip(5);
                break;
            case kRemove2:
                in.skip(2);
                break;
            case kPlace:
            case kPlace2:
                skipPlace(in, tag);
                break;
            default:
                tags.put(tag);
                continue;
            }
            const u32 at = tags.size();
            u16 depth;
            std::memcpy(&depth, start + depthPlace, sizeof depth);
            // The depth is changed in the copy, at the same distance from the tag's start. A depth
            // above the header's count makes at() throw.
            tags.add(start, static_cast<std::size_t>(in.next() - start)).set(at + depthPlace, depths_.at(depth));
        }
    }

    // Nothing is kept from here: it only finds where the tag ends, so that writeTags can copy all
    // of it.
    static void skipPlace(Reader &in, u16 tag)
    {
        constexpr u8 kShape = 4, kClip = 6;
        // kPlace has no flags of its own and is read as if it had a kind and a matrix.
        const u8 flags = tag == kPlace2 ? in.get<u8>() : 0x06;
        in.skip(2);
        const u8 kind = flags & 0x02 ? in.get<u8>() : 0;
        if (flags & 0x02)
            in.skip(2);
        if (tag == kPlace && kind != kShape && kind != kClip)
            return;
        if (flags & 0x04)
            skipMatrix(in);
        if (flags & 0x08 || (tag == kPlace && kind == kClip))
            skipColour(in);
        if ((flags & 0x22) == 0x22)
            in.text();
    }

    Bytes writeActions(Reader &in)
    {
        Bytes actions;
        if (drawSome(10, 1))
            actions.put(u8{kIgnored}).u8s({1, 0, 0});
        for (;;) {
            const u8 action = in.get<u8>();
            // The pad opens ahead of the stop, since no later frame plays by itself to do it. The
            // flag is only cleared when the action is a stop.
            if (action == kStop && std::exchange(isPadShut_, false))
                actions.put(u8{kSignal}).text("pad").text("true");
            actions.put(action);
            if (action == 0)
                return actions;
            stops_ |= action == kStop;
            // Added and dropped frames shift the numbers of those behind them, while labels move
            // along with their frames.
            if (action == kGoToFrame)
                throw std::runtime_error("frames with numbers can't be moved");
            else if (action == kIgnored)
                actions.add(in.skip(3), 3);
            else if (action == kSignal)
                actions.text(in.text()).text(in.text());
            else if (action == kSetTarget || action == kGoToLabel)
                actions.text(in.text());
        }
    }

    Record record_;
    ThemeDraw &draw_;
    std::vector<u16> depths_; // where each depth lies now
    std::vector<Frame> frames_;
    bool stops_ = false;    // the frame that is written
    bool shutsPad_ = false; // while it plays what follows a label
    bool isPadShut_ = false;
};

void addSpareClips(ThemeDraw &draw, std::vector<Record> *clips)
{
    // Counts down from the old size, so the copies at the end aren't copied again.
    for (std::size_t i = clips->size(); i > 0; i--) {
        bool isSpare = false;
        draw.set(&isSpare, draw.chance(20));
        if (isSpare)
            clips->push_back(clips->at(i - 1));
    }
}

void changeRecord(ThemeDraw &draw, Record *record)
{
    const u8 kind = record->header.kind;
    if (kind != kFlashClipTable && kind != kFlashClips && kind != kFlashRoot)
        return;
    Reader in(record->content.data());
    std::vector<Record> parts;
    for (i32 left = kind == kFlashRoot ? 1 : record->header.count; left > 0; left--)
        parts.push_back(readRecord(in));
    // The table's parts are no timelines: they are copied and shuffled, and the count has to
    // follow. Clips and the root keep their order and number.
    if (kind == kFlashClipTable) {
        addSpareClips(draw, &parts);
        record->header.count = static_cast<u16>(parts.size());
        shuffle(draw, parts);
    }
    record->content = Bytes();
    for (const Record &part : parts)
        record->content.add(
            writeRecord(kind == kFlashClipTable ? part : Timeline(part, draw, kind == kFlashRoot).write()));
}

Bytes changeAnimation(ThemeDraw &draw, std::span<const u8> file)
{
    Reader in(file.data());
    Bytes changed;
    changed.add(in.skip(kFlashMagicSize), kFlashMagicSize);
    std::vector<Record> records;
    while (*in.next() != kFlashEnd) {
        records.push_back(readRecord(in));
        changeRecord(draw, &records.back());
    }
    // Whole records change places, each already rewritten, so nothing inside them depends on the
    // new order.
    shuffle(draw, records);
    for (const Record &record : records)
        changed.add(writeRecord(record));
    return changed.zeros(sizeof(FlashRecordHeader));
}

constexpr u8 kMagic[] = {'F', 'O', 'D', 0x11, 'L', 'I', 'T', 0};

bool isAnimation(std::span<const u8> file)
{
    // The size is asked first, so that equal() doesn't read past a short entry.
    return file.size() > sizeof kMagic && std::equal(std::begin(kMagic), std::end(kMagic), file.begin());
}

void drawMenus(OtherDisc &disc, ThemeDraw &draw)
{
    for (const i32 id : menuArchives()) {
        changeEntries(&disc.file(id), [&draw](std::span<const u8> entry) {
            return isAnimation(entry) ? std::optional(changeAnimation(draw, entry)) : std::nullopt;
        });
    }
}

const DiscTheme menus("menus", drawMenus);

} // namespace
