// A renderer that draws records made by hand, for tests of what every renderer has to do with them.
#pragma once

#include "gs/backends/backend.h"
#include "gs/draw/pipeline_key.h"
#include "gs/draw/records.h"

#include <array>
#include <span>
#include <string>
#include <vector>

// What most draws have: no blending, every channel written, any depth passes and is written.
constexpr u32 kOpaque = 1 << kKeyDepthTestShift | kKeyDepthWrite | 0xF << kKeyColourMaskShift;

// 0xAABBGGRR, as the GS has them: alpha 0x80 is opaque.
using Rgba = u32;

struct Box {
    float x0, y0, x1, y1;
};

class RecordRenderer {
public:
    explicit RecordRenderer(const GsBackend &backend);

    i32 target() const { return target_; }
    GsTexture texture(u32 width, u32 height, std::span<const Rgba> texels);

    // Appends records. The reference holds until the next one.
    GsDraw &record(GsDrawKind kind);
    GsDraw &sprite(const Box &box, Rgba colour, u32 key = kOpaque, float z = 0.5F);
    void clear();

    // The target's alpha bytes become the picture: red holds each.
    void showAlphaBytes();

    void frame();
    void save(const std::string &path) const;
    Rgba at(i32 x, i32 y) const { return picture_[static_cast<std::size_t>(y * 512 + x)]; }

private:
    i32 target_;
    GsTexture byteColours_ = 0;
    std::vector<Rgba> picture_;
};
