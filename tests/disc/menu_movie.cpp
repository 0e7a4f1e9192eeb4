/*
 * Turns lists of clips and labels into the bytes of an animation. The bitmaps come first, sorted
 * by slot, then the clips from the innermost outwards, since a clip is placed by the number it got
 * when it was defined. The root timeline places the outer clips, gives the start signals and
 * stops; after that comes a stretch of frames for each named label, which moves clips, gives
 * signals and stops again. Clips and root share the same helpers for moving, which find a clip by
 * its position in the list.
 */
#include "tests/disc/menu_movie.h"

#include "tests/disc/animation.h"
#include "tests/disc/moving_parts.h"

#include <algorithm>

namespace {

constexpr i32 kFramesBeforeSignals = 10;
constexpr i32 kMoveFrames = 8;
constexpr u16 kPictureDepth = 1;

// Begins in the frame that is current and ends in that of the last signal. Three signals take 13
// new frames, ten of them empty; an empty list adds none.
void signal(AnimationTimeline *timeline, const std::vector<std::pair<std::string, std::string>> &signals)
{
    if (!signals.empty()) {
        for (i32 i = 0; i < kFramesBeforeSignals; i++)
            timeline->frame();
    }
    for (const auto &[name, value] : signals)
        timeline->frame().signal(name, value);
}

struct Way {
    i32 left, frames;
};

// Sets one clip for one step of a label's way; `left` counts the steps still to come, so 0 is the
// last. A clip that the label names in both lists counts as coming in.
void moveClip(AnimationTimeline *timeline, const MovieClip &clip, u16 depth, const MovieLabel &label, const Way &way)
{
    const auto names = [&clip](const std::vector<std::string> &list) {
        return std::ranges::find(list, clip.name) != list.end();
    };
    const bool in = names(label.in), rolls = label.roll.x || label.roll.y;
    if (!in && !names(label.out))
        return;
    const ScreenPlace place = {clip.x, clip.y}, outside = {clip.x + clip.outside.x, clip.y + clip.outside.y};
    const i32 side = in ? 1 : -1;
    const ScreenPlace rolled = {clip.x + side * label.roll.x, clip.y + side * label.roll.y};
    // A row that rolls out heads for the far side of its roll until the last step, whose goal is
    // `outside`. So it rests where a later label expects it to start from. In a clip, where the
    // way has a single step, it heads for `outside` at once.
    const ScreenPlace away = rolls && (in || way.left > 0) ? rolled : outside;
    const ScreenPlace at = onTheWay(in ? away : place, in ? place : away, way.left, way.frames);
    timeline->move(depth, at.x, at.y);
}

// Those of `in` and `out` are put outside here too, unless they stay. moveClips sets them again in
// the same frame, so this has to run before its steps.
void beginPage(AnimationTimeline *timeline, const std::vector<MovieClip> &clips, const MovieLabel &label)
{
    for (std::size_t i = 0; i < clips.size(); i++) {
        const MovieClip &clip = clips[i];
        const bool stays = std::ranges::find(label.stay, clip.name) != label.stay.end();
        if (clip.outside.x || clip.outside.y)
            timeline->move(static_cast<u16>(kPictureDepth + 1 + i), clip.x + (stays ? 0 : clip.outside.x),
                           clip.y + (stays ? 0 : clip.outside.y));
    }
}

// The first step belongs to the frame that the caller has begun, and no frame follows the last
// one: 8 steps add 7 frames. What the caller writes next shares the frame of the last step.
void moveClips(AnimationTimeline *timeline, const std::vector<MovieClip> &clips, const MovieLabel &label, i32 frames)
{
    if (label.isPage)
        beginPage(timeline, clips, label);
    if (label.in.empty() && label.out.empty())
        return;
    for (i32 left = frames - 1; left >= 0; left--) {
        for (std::size_t i = 0; i < clips.size(); i++)
            moveClip(timeline, clips[i], static_cast<u16>(kPictureDepth + 1 + i), label, {left, frames});
        if (left > 0)
            timeline->frame();
    }
}

// Whatever jumps to a label places all clips anew, and they run the frame again in which they stopped. So that one
// gives no signals and places nothing.
void endLabel(AnimationTimeline *timeline, const std::vector<MovieClip> &clips, const MovieLabel &label, i32 frames)
{
    signal(timeline, label.signals);
    if (!label.signals.empty())
        timeline->frame();
    // What came in goes out by the same number of steps. The roll isn't passed on, so it heads
    // straight for `outside`.
    if (label.leaves)
        moveClips(timeline, clips, {.name = label.name, .out = label.in}, frames);
    timeline->stop();
}

class MovieWriter {
public:
    // Needs the bitmaps in rising order of their slots, as a slot is the count of bitmaps before
    // it. With slots 0, 1 and 5, small ones fill 2, 3 and 4. A slot given twice would push the
    // second picture to the next number.
    explicit MovieWriter(const std::vector<MovieBitmap> &bitmaps)
    {
        for (const MovieBitmap &bitmap : bitmaps) {
            addSmallBitmaps(bitmap.slot);
            addBitmap(bitmap.width, bitmap.height);
        }
    }

    // Children and pictures are added before the clip itself, as its timeline refers to them by
    // their numbers. Returns the number by which a parent places it.
    i32 addClip(const MovieClip &clip)
    {
        const std::vector<i32> children = addChildren(clip.children);
        std::vector<i32> looks;
        for (const MovieLabel &label : clip.labels)
            looks.push_back(addPicture(label.slot, clip));
        const i32 picture = addPicture(clip.slot, clip);

        // Depth 1 is for the picture and the children follow from 2 on, so the highest depth is
        // one more than their count.
        const i32 number = file_.clip(static_cast<u16>(children.size() + 1));
        AnimationTimeline &timeline = file_.definition(number).frame();
        if (picture >= 0)
            timeline.shape(kPictureDepth, picture);
        place(&timeline, clip.children, children);
        // The frame in which a clip stops is run again, so the children are placed in the one
        // before it.
        if (!children.empty())
            timeline.frame();
        timeline.stop();
        for (std::size_t i = 0; i < clip.labels.size(); i++) {
            timeline.frame(clip.labels[i].name);
            if (looks[i] >= 0)
                timeline.shape(kPictureDepth, looks[i]);
            moveClips(&timeline, clip.children, clip.labels[i], 1);
            endLabel(&timeline, clip.children, clip.labels[i], 1);
        }
        file_.instances(number, 1);
        return number;
    }

    Bytes write(const std::vector<MovieClip> &clips, const std::vector<MovieLabel> &labels,
                const std::vector<std::pair<std::string, std::string>> &start)
    {
        const std::vector<i32> children = addChildren(clips);
        AnimationTimeline &root = file_.root(static_cast<u16>(clips.size() + 1));
        place(&root.frame(), clips, children);
        // The nameless label only sets how clips move at the start; its signals aren't given, as
        // those come from `start`. The loop below skips it.
        const auto first = std::ranges::find(labels, "", &MovieLabel::name);
        if (first != labels.end())
            moveClips(&root, clips, *first, kMoveFrames);
        for (const auto &[name, value] : start)
            root.frame().signal(name, value);
        root.stop();
        for (const MovieLabel &label : labels) {
            if (label.name.empty())
                continue;
            root.frame(label.name);
            MovieLabel rest = label;
            if (label.signalsFirst) {
                // Without `in` and `out` this only puts the page's clips at their places and adds
                // no frames.
                moveClips(&root, clips, {.name = label.name, .isPage = label.isPage, .stay = label.stay}, kMoveFrames);
                signal(&root, label.signals);
                root.frame();
                // Signals and page are left out here, or they would be given and set up a second
                // time. Without signals, endLabel stops in the frame of the last step.
                rest = {.name = label.name, .in = label.in, .out = label.out, .roll = label.roll};
            }
            moveClips(&root, clips, rest, kMoveFrames);
            endLabel(&root, clips, rest, kMoveFrames);
        }
        return file_.write();
    }

private:
    i32 addPicture(i32 slot, const MovieClip &clip)
    {
        if (slot < 0)
            return -1;
        // Slots beyond the listed bitmaps are filled up to this one, so the picture has a bitmap
        // to refer to.
        addSmallBitmaps(slot + 1);
        return file_.picture(slot, clip.width, clip.height);
    }

    void addSmallBitmaps(i32 count)
    {
        while (count_ < count)
            addBitmap(64, 32);
    }

    void addBitmap(u16 width, u16 height)
    {
        file_.bitmap(width, height);
        count_++;
    }

    std::vector<i32> addChildren(const std::vector<MovieClip> &clips)
    {
        std::vector<i32> numbers;
        for (const MovieClip &clip : clips)
            numbers.push_back(addClip(clip));
        return numbers;
    }

    // Clip i stands at depth 2 + i. moveClips and beginPage count the same way, so the three must
    // change together. Clips begin at `outside`, which is their place when they have none.
    static void place(AnimationTimeline *timeline, const std::vector<MovieClip> &clips, const std::vector<i32> &numbers)
    {
        for (std::size_t i = 0; i < clips.size(); i++) {
            const MovieClip &clip = clips[i];
            timeline->clip(static_cast<u16>(kPictureDepth + 1 + i), numbers[i], clip.name, clip.x + clip.outside.x,
                           clip.y + clip.outside.y);
        }
    }

    AnimationFile file_;
    i32 count_ = 0;
};

} // namespace

// As each signal takes a frame, 2 frames of waiting put the signal itself into the third.
std::vector<std::pair<std::string, std::string>> after(i32 frames, const std::string &name, const std::string &value)
{
    std::vector<std::pair<std::string, std::string>> signals(static_cast<std::size_t>(frames), {"wait", ""});
    signals.emplace_back(name, value);
    return signals;
}

std::vector<MovieLabel> plateLabels(i32 plain, i32 lit)
{
    return {{"fl_off_start", {}, plain}, {"fl_on_start", {}, lit}, {"fl_ok", {}, lit}};
}

Bytes writeMenuMovie(const std::vector<MovieBitmap> &bitmaps, const std::vector<MovieClip> &clips,
                     const std::vector<MovieLabel> &labels,
                     const std::vector<std::pair<std::string, std::string>> &start)
{
    // MovieWriter fills the gaps between slots while it goes up, so the caller's order can't be
    // kept.
    std::vector<MovieBitmap> sorted = bitmaps;
    std::ranges::sort(sorted, {}, &MovieBitmap::slot);
    return MovieWriter(sorted).write(clips, labels, start);
}

// Even this one gives the default start signal, "pad" as "true", before it stops.
Bytes writeEmptyMovie()
{
    return writeMenuMovie({}, {});
}
