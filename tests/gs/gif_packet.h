// GifPacket: writes GS commands as the game's packets carry them.
//
//     GifPacket packet;
//     packet.reg(kGsPrim, kGsSprite).reg(kGsRgbaq, 0x80808080).vertex(10, 20).vertex(42, 52);
//     packet.send();
#pragma once

#include "gs/gif.h"
#include "gs/memory/memory.h"
#include "gs/registers.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <vector>

class GifPacket {
public:
    // Window coordinates run around the middle of a 4096 square; this much is taken off again by XYOFFSET.
    static constexpr u32 kOffset = 1792;

    // A register, as its 64 bits or as its layout.
    template <class Value>
    GifPacket &reg(u32 number, Value value)
    {
        if constexpr (std::is_integral_v<Value> || std::is_enum_v<Value>)
            return add(number, static_cast<u64>(value));
        else
            return add(number, std::bit_cast<u64>(value));
    }

    // Frame buffer, depth buffer, offset, scissor and tests as the game sets them up for a frame.
    GifPacket &target(u32 page, u32 depthPage = 224, u32 width = 512, u32 height = 448)
    {
        return reg(kGsFrame_1, GsFrame{.page = page, .width = width / 64, .psm = kGsCt32, .mask = 0})
            .reg(kGsZbuf_1, GsZbuf{.page = depthPage, .psm = kGsZ24 & 15, .readOnly = 0})
            .reg(kGsXyoffset_1, GsXyoffset{.x = kOffset * 16, .y = kOffset * 16})
            .reg(kGsScissor_1, GsScissor{.x0 = 0, .x1 = width - 1, .y0 = 0, .y1 = height - 1})
            .reg(kGsTest_1, 0x30000) // depth test: always
            .reg(kGsPrmodecont, 1);
    }

    // In pixels of the frame; draws when it completes a primitive.
    GifPacket &vertex(float x, float y, u32 z = 0)
    {
        const u64 fixedX = static_cast<u64>((x + kOffset) * 16), fixedY = static_cast<u64>((y + kOffset) * 16);
        return add(kGsXyz2, fixedX | fixedY << 16 | u64{z} << 32);
    }

    GifPacket &texel(float u, float v) { return add(kGsUv, static_cast<u64>(u * 16) | static_cast<u64>(v * 16) << 16); }

    GifPacket &st(float s, float t) { return add(kGsSt, std::bit_cast<u32>(s) | u64{std::bit_cast<u32>(t)} << 32); }

    GifPacket &colour(u32 rgba, float q = 1) { return add(kGsRgbaq, rgba | u64{std::bit_cast<u32>(q)} << 32); }

    // Loads an image into GS memory; `data` is padded to whole quadwords.
    GifPacket &image(u32 base, u32 bufferWidth, u32 psm, u32 width, u32 height, const void *data, u32 bytes)
    {
        reg(kGsBitbltbuf, u64{base} << 32 | u64{bufferWidth} << 48 | u64{psm} << 56);
        reg(kGsTrxpos, 0).reg(kGsTrxreg, GsTrxreg{.width = width, .height = height}).reg(kGsTrxdir, 0);
        constexpr u32 kMostBytes = 0x7FFF * 16; // that a tag can announce
        const u8 *from = static_cast<const u8 *>(data);
        for (u32 at = 0; at < bytes; at += kMostBytes)
            imageData(from + at, std::min(bytes - at, kMostBytes));
        return *this;
    }

    void send() const { Gs_Gif(words_.data(), static_cast<u32>(words_.size() / 2)); }

private:
    std::vector<u64> words_;
    std::size_t openTag_ = kNone; // of register writes, which the next one joins
    static constexpr std::size_t kNone = ~std::size_t{0};

    void imageData(const u8 *data, u32 bytes)
    {
        const u32 quadwords = (bytes + 15) / 16;
        const std::size_t at = words_.size();
        words_.resize(at + 2 + quadwords * 2);
        words_[at] = quadwords | 1ull << 15 | 2ull << 58;
        std::memcpy(&words_[at + 2], data, bytes);
        openTag_ = kNone;
    }

    GifPacket &add(u32 number, u64 value)
    {
        if (openTag_ == kNone || (words_[openTag_] & 0x7FFF) == 0x7FFF) {
            openTag_ = words_.size();
            words_.insert(words_.end(), {1ull << 15 | 1ull << 60, kGsAd});
        }
        words_[openTag_]++;
        words_.insert(words_.end(), {value, number});
        return *this;
    }
};
