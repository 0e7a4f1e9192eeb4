/*
 * Turns the bits of one slice into pixels of the picture. For each macroblock it reads the
 * distance from the last one and the type, then six blocks: four of brightness and one for each
 * colour difference. A block's mean value builds on the block before it in the same plane, so the
 * bits must be read strictly in order. A step that fails ends the slice, and the pixels not
 * reached stay as they were.
 */
#include "audio/mpeg2/slice.h"

#include "audio/mpeg2/bits.h"
#include "audio/mpeg2/transform.h"

#include <algorithm>
#include <bit>

namespace {

constexpr i32 kMaxCoefficient = 2047;

// Lives for one slice and holds format and picture by reference.
class SliceDecoder {
public:
    SliceDecoder(std::span<const u8> data, const Mpeg2SliceFormat &format, Mpeg2Picture &picture);
    void run(i32 row);

private:
    void readScale();
    i32 readIncrement();
    bool readType();
    i32 readDifference(bool colour);
    bool macroblock(i32 column, i32 row);
    bool block(i32 plane, i32 x, i32 y, i32 lineStep = 1);
    bool readCoefficients(i16 *block, i32 &sum);

    BitReader bits_;
    const Mpeg2SliceFormat &format_;
    Mpeg2Picture &picture_;
    const Mpeg2Codes &codes_;
    const Mpeg2Scan &scan_;
    i32 scale_ = 0;
    bool interlaced_ = false; // the macroblock's blocks have every other line
    i32 predictors_[3];       // of each plane's mean values
};

SliceDecoder::SliceDecoder(std::span<const u8> data, const Mpeg2SliceFormat &format, Mpeg2Picture &picture)
    : bits_(data), format_(format), picture_(picture), codes_(format.secondTable ? kCoefficients1 : kCoefficients0),
      scan_(format.alternateScan ? kAlternateScan : kZigzagScan)
{
    // Times 8 >> dcPrecision, as block() scales it, this is 1024 at each precision from 0 to 3.
    std::ranges::fill(predictors_, 128 << format.dcPrecision);
}

void SliceDecoder::run(i32 row)
{
    readScale();
    while (bits_.get(1))
        bits_.skip(8); // extra information

    // A start code follows the last macroblock.
    i32 column = -1;
    // A start code begins with 23 zeros. BitReader gives zeros behind its end too, so the loop
    // also stops where the data does.
    do {
        column += readIncrement();
        if (column >= picture_.columns() || !readType() || !macroblock(column, row))
            return;
    } while (bits_.peek(23));
}

void SliceDecoder::readScale()
{
    const u32 code = bits_.get(5);
    scale_ = format_.nonlinearScale ? kNonlinearScale[code] : 2 * code;
}

// How many macroblocks further the next one is.
i32 SliceDecoder::readIncrement()
{
    constexpr u32 escape = 0b1000, stuffing = 0b1111;
    // Beyond the last column of even the widest picture, so run() stops on it.
    constexpr i32 offThePicture = 1 << 16;
    i32 skipped = 0;
    for (;;) {
        const u32 next = bits_.peek(11);
        const auto number = kIncrements.find(next);
        if (number.length) {
            bits_.skip(number.length);
            return skipped + number.value + 1;
        }
        if (next != escape && next != stuffing)
            return offThePicture;
        // An escape and then the code for 5, whose value is 4, give 33 + 4 + 1 = 38.
        if (next == escape)
            skipped += 33;
        bits_.skip(11);
    }
}

bool SliceDecoder::readType()
{
    const bool keepsScale = bits_.get(1);
    // 1 keeps the scale, 01 brings a new one, and 00 ends the slice.
    if (!keepsScale && !bits_.get(1))
        return false;
    interlaced_ = !format_.frameBlocksOnly && bits_.get(1);
    if (!keepsScale)
        readScale();
    return true;
}

bool SliceDecoder::macroblock(i32 column, i32 row)
{
    const i32 x = column * 16, y = row * 16;
    const i32 lineStep = interlaced_ ? 2 : 1, lower = interlaced_ ? y + 1 : y + 8;
    return block(0, x, y, lineStep) && block(0, x + 8, y, lineStep) && block(0, x, lower, lineStep) &&
           block(0, x + 8, lower, lineStep) && block(1, x / 2, y / 2) && block(2, x / 2, y / 2);
}

i32 SliceDecoder::readDifference(bool colour)
{
    const auto size = (colour ? kColourSizes : kLightSizes).find(bits_.peek(10));
    bits_.skip(size.length);
    // No bits follow a size of 0, and peek(0) would shift by 64, which is undefined.
    if (!size.value)
        return 0;
    const i32 value = bits_.get(size.value);
    // A leading 0 marks a negative number. With size 3, the bits 101 are 5, and 010 are 2 - 8 + 1
    // = -5.
    return value >> (size.value - 1) ? value : value - (1 << size.value) + 1;
}

bool SliceDecoder::block(i32 plane, i32 x, i32 y, i32 lineStep)
{
    // Aligned because transformBlock() loads it with _mm_load_si128.
    alignas(16) i16 block[64] = {};
    predictors_[plane] += readDifference(plane);
    i32 sum = predictors_[plane] * (8 >> format_.dcPrecision);
    block[0] = static_cast<i16>(std::min(sum, kMaxCoefficient));
    if (!readCoefficients(block, sum))
        return false;

    // Encoder and decoder round alike only when the sum is odd.
    if (sum % 2 == 0)
        block[63] ^= 1;
    const i32 stride = picture_.stride(plane);
    transformBlock(block, picture_.plane(plane) + y * stride + x, lineStep * stride);
    return true;
}

bool SliceDecoder::readCoefficients(i16 *block, i32 &sum)
{
    BitReader bits = bits_; // a copy stays in registers while the block is written
    for (u32 position = 0;;) {
        const Mpeg2Code code = codes_.find(bits.peek(16));
        u32 run = code.run;
        i32 level = code.level;
        bool negative;
        if (run < Mpeg2Code::kEndOfBlock) {
            bits.drop(code.length);
            negative = bits.peek(1);
            bits.skip(1);
        } else if (run == Mpeg2Code::kEscape) {
            // One refill leaves enough bits for code, run and level together, so drop() will do
            // until the last of them.
            bits.drop(code.length);
            run = bits.peek(6);
            bits.drop(6);
            // Extends the sign of the 12 bits: 0xFFF becomes -1.
            level = static_cast<i32>(bits.peek(12) << 20) >> 20;
            bits.skip(12);
            negative = level < 0;
            level = std::abs(level);
            if (!level)
                return false;
        } else {
            bits.skip(code.length);
            bits_ = bits;
            return run == Mpeg2Code::kEndOfBlock;
        }

        // Position 0 holds the mean value, so a first run of 0 leads to position 1.
        position += run + 1;
        if (position > 63)
            return false;
        const u32 index = scan_[position];
        const i32 product = level * 2 * scale_ * format_.matrix[index];
        // Level 3, scale 8 and factor 16 give 768 / 32 = 24. From 65536 on the quotient would pass
        // 2047, so it is held at 2047, or at 2048 for what becomes -2048.
        const i32 value = product < 65536 ? product / 32 : kMaxCoefficient + negative;
        block[index] = static_cast<i16>(negative ? -value : value);
        // Adding the size without its sign is enough, since block() only asks whether the sum is
        // even.
        sum += value;
    }
}

} // namespace

// The caller must keep row below picture.rows(), as only the column is checked on the way.
void decodeSlice(std::span<const u8> data, i32 row, const Mpeg2SliceFormat &format, Mpeg2Picture &picture)
{
    SliceDecoder(data, format, picture).run(row);
}
