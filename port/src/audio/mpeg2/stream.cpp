/*
 * Cuts a program stream into pictures and decodes one with each call of next(). more() unwraps
 * packets from the file and appends their video bytes to video_, and findPicture() calls it until
 * a picture's start code turns up. next() then hands the units before the following picture to
 * readUnit() in their order, because headers leave their settings in format_, isIntra_ and
 * isFrame_ for the slices behind them. At last it drops those bytes from video_.
 */
#include "audio/mpeg2/stream.h"

#include "audio/mpeg2/bits.h"

#include <algorithm>
#include <cstdio>

namespace {

// Kinds of start codes, behind their 00 00 01.
enum : u8 {
    kPictureStart = 0x00,
    // Slices carry their row, counted from 1: 0x01 is row 0 and 0xAF is row 174.
    kFirstSlice = 0x01,
    kLastSlice = 0xAF,
    kSequenceHeader = 0xB3,
    kExtension = 0xB5,
    kProgramEnd = 0xB9,
    kPackHeader = 0xBA,
    kFirstVideo = 0xE0,
    kLastVideo = 0xEF,
};

// The largest number, so that std::min() with an end picks the end.
constexpr std::size_t kNone = ~std::size_t{0};

// Where the next start code begins.
std::size_t findStartCode(std::span<const u8> data, std::size_t from)
{
    // i is where the 01 would be. A byte above 1 can't be any of the three, so the search jumps
    // past it. i + 1 must exist, which lets callers read the kind at + 3.
    for (std::size_t i = from + 2; i + 1 < data.size(); i++) {
        if (data[i] > 1)
            i += 2;
        else if (data[i] == 1 && !data[i - 1] && !data[i - 2])
            return i - 2;
    }
    return kNone;
}

} // namespace

// Adds the next packet of video. Returns false at the end of the file.
bool Mpeg2Stream::more()
{
    const auto byte = [this] { return std::getc(file_.get()); };
    for (;;) {
        // Not 0, or a lone 01 at the start would pass for a start code without its zeros.
        u32 code = ~0u;
        while (code >> 8 != 1) {
            const int next = byte();
            if (next == EOF)
                return false;
            code = code << 8 | next;
        }
        const u8 kind = code & 0xFF;
        if (kind == kProgramEnd) {
            // Later calls then find the end of the file again.
            std::fseek(file_.get(), 0, SEEK_END); // whatever follows is none of the movie
            return false;
        }
        if (kind == kPackHeader) {
            u8 header[10];
            if (std::fread(header, sizeof(header), 1, file_.get()) != 1)
                return false;
            for (i32 stuffing = header[9] & 7; stuffing > 0; stuffing--)
                byte();
            continue;
        }

        // If the file ends at the first byte, the second is EOF too, so one check covers both.
        const int high = byte(), low = byte();
        if (low == EOF)
            return false;
        packet_.resize(high << 8 | low);
        // Packets of other kinds are read as well, so that nothing in them is taken for a start
        // code.
        if (std::fread(packet_.data(), 1, packet_.size(), file_.get()) != packet_.size())
            return false;
        if (kind < kFirstVideo || kind > kLastVideo || packet_.size() < 3)
            continue;
        // The third byte counts the header bytes behind it: with 5 there, the video begins at byte
        // 8.
        const std::size_t header = 3 + packet_[2];
        if (header > packet_.size())
            continue;
        video_.insert(video_.end(), packet_.begin() + header, packet_.end());
        return true;
    }
}

std::size_t Mpeg2Stream::findPicture(std::size_t from)
{
    for (;;) {
        const std::size_t found = findStartCode(video_, from);
        if (found != kNone && video_[found + 3] == kPictureStart)
            return found;
        if (found != kNone) {
            from = found + 3;
            continue;
        }
        // A code may lie across two packets.
        from = std::max(from, video_.size() < 3 ? 0 : video_.size() - 3);
        if (!more())
            return kNone;
    }
}

bool Mpeg2Stream::next()
{
    const std::size_t start = findPicture(0);
    if (start == kNone)
        return false;
    // Also reads far enough that all of this picture is in video_. Without a following picture the
    // rest of the data belongs to this one.
    std::size_t end = findPicture(start + 4);
    if (end == kNone)
        end = video_.size();

    // Made only after both searches, since more() may move the contents of video_.
    const std::span video(video_.data(), end);
    std::size_t unit = findStartCode(video, 0);
    while (unit != kNone) {
        const std::size_t following = findStartCode(video, unit + 3);
        const std::size_t data = unit + 4;
        // In 00 00 01 00 00 01 B3 the second code begins at 3 but the first one's data at 4, so
        // that data is empty.
        const std::size_t dataEnd = std::max(std::min(following, end), data); // damaged codes overlap
        // Headers that precede the next picture are read here too, behind this picture's slices.
        // The pixels survive a repeated sequence header because resize() does nothing when the
        // size is the same.
        readUnit(video[unit + 3], video.subspan(data, dataEnd - data));
        unit = following;
    }
    video_.erase(video_.begin(), video_.begin() + end);
    return picture_.rows() > 0 && picture_.columns() > 0;
}

void Mpeg2Stream::readUnit(u8 kind, std::span<const u8> data)
{
    constexpr u32 intra = 1;
    if (kind == kSequenceHeader) {
        readSequence(data);
    } else if (kind == kExtension) {
        readExtension(data);
    } else if (kind == kPictureStart) {
        BitReader bits(data);
        bits.skip(10); // its place among the others
        // The slices of other pictures are passed over, which leaves the last decoded one in
        // picture_.
        isIntra_ = bits.get(3) == intra;
    } else if (kind >= kFirstSlice && kind <= kLastSlice && isIntra_ && isFrame_ && kind <= picture_.rows()) {
        decodeSlice(data, kind - kFirstSlice, format_, picture_);
    }
}

void Mpeg2Stream::readSequence(std::span<const u8> data)
{
    BitReader bits(data);
    const i32 width = bits.get(12), height = bits.get(12);
    picture_.resize(width, height);
    bits.skip(32); // shape, rates and buffer size
    bits.skip(6);
    // Settings that hold unless an extension follows. The default matrix has to come before
    // readMatrix(), which may replace it.
    format_ = {};
    format_.matrix = kDefaultIntraMatrix;
    format_.frameBlocksOnly = true;
    isFrame_ = true;
    if (bits.get(1))
        readMatrix(bits);
}

void Mpeg2Stream::readExtension(std::span<const u8> data)
{
    constexpr u32 quantMatrix = 3, pictureCoding = 8, frameStructure = 3;
    BitReader bits(data);
    const u32 kind = bits.get(4);
    // Only the first matrix is read, the one for pictures that stand for themselves.
    if (kind == quantMatrix && bits.get(1))
        readMatrix(bits);
    if (kind != pictureCoding)
        return;

    bits.skip(16); // ranges of motion
    format_.dcPrecision = bits.get(2);
    isFrame_ = bits.get(2) == frameStructure;
    bits.skip(1);
    format_.frameBlocksOnly = bits.get(1);
    bits.skip(1);
    format_.nonlinearScale = bits.get(1);
    format_.secondTable = bits.get(1);
    format_.alternateScan = bits.get(1);
}

void Mpeg2Stream::readMatrix(BitReader &bits)
{
    // The values come in zigzag order even when alternateScan is set, and are stored in rows, as
    // readCoefficients() looks them up.
    for (const u8 index : kZigzagScan)
        format_.matrix[index] = static_cast<u8>(bits.get(8));
}
