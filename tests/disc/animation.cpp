/*
 * Builds an animation file from nested records, each with a kind, a count and the length of its
 * payload. A timeline collects tags for the frame begun last, and AnimationFile collects bitmaps,
 * shapes, clips and instances, which refer to each other by their position in these lists. Nothing
 * is laid out until write, so clips can be filled in any order, but a timeline needs a frame
 * before its first tag.
 */
#include "tests/disc/animation.h"

namespace {

constexpr int kShape = 4, kClip = 6;

// Bits, the most significant first, filled up to whole bytes.
class Bits {
public:
    void put(i32 value, i32 width)
    {
        for (i32 bit = width - 1; bit >= 0; bit--) {
            // Opens a new byte whenever the last one is full. The count goes up here already,
            // hence used_ - 1 below. The value 5 in three bits gives 0xA0.
            if (used_++ % 8 == 0)
                bytes_.put(u8{0});
            bytes_.data()[bytes_.size() - 1] |= static_cast<u8>((value >> bit & 1) << (7 - (used_ - 1) % 8));
        }
    }
    const Bytes &bytes() const { return bytes_; }

private:
    Bytes bytes_;
    i32 used_ = 0;
};

// The player's twentieth of a pixel is a little less than one, so whole pixels need one more to be reached.
i32 twentieths(i32 pixels)
{
    // 16 pixels become 321, -2 become -41, and 0 stays 0.
    return pixels * 20 + (pixels > 0) - (pixels < 0);
}

// A matrix that only moves.
Bytes translation(i32 x, i32 y)
{
    constexpr i32 kWidth = 16;
    if (x == 0 && y == 0)
        return Bytes().u8s({0});
    Bits bits;
    // 5 + 16 + 16 bits fill 5 bytes. Sixteen signed bits reach to 1638 pixels either way; beyond
    // that the sign would flip.
    bits.put(kWidth, 5);
    bits.put(twentieths(x), kWidth);
    bits.put(twentieths(y), kWidth);
    return Bytes().u8s({0x24}).add(bits.bytes());
}

Bytes record(u8 kind, std::size_t count, const Bytes &payload)
{
    return Bytes().put(kind).u8s({0}).put(static_cast<u16>(count)).put(payload.size()).add(payload);
}

Bytes table(u8 kind, const std::vector<Bytes> &entries)
{
    Bytes payload;
    for (const Bytes &entry : entries)
        payload.add(record(0, 0, entry));
    return record(kind, entries.size(), payload);
}

} // namespace

AnimationTimeline &AnimationTimeline::frame(std::string_view label)
{
    frames_.push_back({std::string(label), {}});
    return *this;
}

AnimationTimeline &AnimationTimeline::shape(u16 depth, i32 shape, i32 x, i32 y)
{
    // The second value says which fields follow: 0x02 kind and number, 0x04 a matrix, 0x08 a
    // colour change, 0x20 a name. Without 0x02, as in move and fade, the tag changes what already
    // stands at that depth.
    tags().put(u16{26}).u8s({0x06}).put(depth).u8s({kShape}).put(static_cast<u16>(shape)).add(translation(x, y));
    return *this;
}

AnimationTimeline &AnimationTimeline::clip(u16 depth, i32 definition, std::string_view name, i32 x, i32 y)
{
    tags().put(u16{26}).u8s({0x26}).put(depth).u8s({kClip}).put(static_cast<u16>(definition));
    tags().add(translation(x, y)).text(name);
    return *this;
}

AnimationTimeline &AnimationTimeline::move(u16 depth, i32 x, i32 y)
{
    tags().put(u16{26}).u8s({0x04}).put(depth).add(translation(x, y));
    return *this;
}

AnimationTimeline &AnimationTimeline::fade(u16 depth, i32 alpha)
{
    constexpr i32 kWidth = 10;
    Bits bits;
    bits.put(kWidth, 4);
    // Ten signed bits hold up to 511, enough for the full 256.
    bits.put(alpha, kWidth);
    tags().put(u16{26}).u8s({0x08}).put(depth).u8s({0x08}).add(bits.bytes());
    return *this;
}

AnimationTimeline &AnimationTimeline::remove(u16 depth, bool clip)
{
    tags().put(u16{5}).put(depth).u8s({clip ? kClip : kShape}).put(u16{0});
    return *this;
}

AnimationTimeline &AnimationTimeline::detach(u16 depth)
{
    tags().put(u16{28}).put(depth);
    return *this;
}

AnimationTimeline &AnimationTimeline::stop()
{
    return actions(Bytes().u8s({0x07}));
}

AnimationTimeline &AnimationTimeline::signal(std::string_view name, std::string_view value)
{
    return actions(Bytes().u8s({0x83}).text(name).text(value));
}

AnimationTimeline &AnimationTimeline::goToFrame(u16 number)
{
    return actions(Bytes().u8s({0x81}).put(number));
}

AnimationTimeline &AnimationTimeline::goToLabel(std::string_view label)
{
    return actions(Bytes().u8s({0x8C}).text(label));
}

AnimationTimeline &AnimationTimeline::actions(const Bytes &actions)
{
    // The zero ends the action list; without it the player would read the next tag as actions.
    tags().put(u16{12}).add(actions).u8s({0});
    return *this;
}

Bytes AnimationTimeline::write() const
{
    Bytes frames;
    for (const Frame &frame : frames_) {
        // Works on a copy, so the timeline stays as it is and can be written again. The closing 1
        // counts towards the frame's length.
        const Bytes body = Bytes(frame.tags).put(u16{1});
        frames.text(frame.label).put(static_cast<u16>(body.size())).add(body);
    }
    // An empty label with length 0 ends the list. An unlabelled frame can't be mistaken for it,
    // since its length is at least 2.
    frames.text("").put(u16{0});
    return record(0, depths_, frames);
}

i32 AnimationFile::bitmap(u16 width, u16 height)
{
    bitmaps_.push_back(Bytes().put(width).put(height));
    return static_cast<i32>(bitmaps_.size()) - 1;
}

i32 AnimationFile::shape(std::initializer_list<Part> parts)
{
    Bytes entry;
    entry.put(static_cast<u16>(parts.size()));
    for (const Part &part : parts) {
        entry.put(static_cast<i16>(part.bitmap)).put(u16{0}).put(part.colour);
        // The file wants left, right, top, bottom, an order that differs from the one in Part.
        entry.put(part.left).put(part.right).put(part.top).put(part.bottom);
    }
    shapes_.push_back(entry);
    return static_cast<i32>(shapes_.size()) - 1;
}

i32 AnimationFile::flatShape(i32 left, i32 top, i32 right, i32 bottom, u32 colour)
{
    return shape({{-1, colour, left, top, right, bottom}});
}

i32 AnimationFile::picture(i32 bitmap, u16 width, u16 height)
{
    return shape({{bitmap, 0x80808080, 0, 0, width, height}});
}

i32 AnimationFile::clip(u16 depths)
{
    // May move the clips in memory, so a timeline reference obtained from definition must not be
    // used after another clip is added.
    clips_.emplace_back(depths);
    return static_cast<i32>(clips_.size()) - 1;
}

i32 AnimationFile::still(i32 shape, i32 count)
{
    const i32 number = clip(1);
    definition(number).frame().shape(1, shape).stop();
    instances(number, count);
    return number;
}

void AnimationFile::instances(i32 clip, i32 count)
{
    for (i32 i = 0; i < count; i++)
        instances_.push_back(Bytes().put(static_cast<i16>(clip)));
}

AnimationTimeline &AnimationFile::root(u16 depths)
{
    // Replaces the whole root timeline, so calling it again discards the frames added before.
    return root_ = AnimationTimeline(depths);
}

Bytes AnimationFile::write() const
{
    Bytes clips;
    for (const AnimationTimeline &clip : clips_)
        clips.add(clip.write());

    Bytes file;
    file.u8s({'F', 'O', 'D', 0x11, 'L', 'I', 'T', 0});
    file.add(table(2, instances_)).add(table(3, bitmaps_)).add(table(4, shapes_));
    // The clips don't go through table, because each is already a record from its own write and
    // would be wrapped twice.
    file.add(record(6, clips_.size(), clips)).add(record(7, 1, root_.write()));
    return file.zeros(8);
}
