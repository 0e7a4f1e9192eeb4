// Small pictures that every renderer has to draw alike. Each is a list of the packets that the game would send.
//
// A test that looks at one, here or in a renderer's own tests:
//     const Screenshot picture = drawScene(scene("sprites"));
//     const Screenshot expected = drawInSoftware(scene("sprites"));
#pragma once

#include "platform/types.h"

#include <span>
#include <string>
#include <string_view>
#include <vector>

class DisplayList;

struct Scene {
    const char *name;
    void (*build)(DisplayList &list);
    bool onlySoftware = false; // uses formats that the other renderers leave out
};

std::span<const Scene> scenes();
const Scene &scene(std::string_view name);

// The frame buffer that scenes draw into: 0xBBGGRR for each pixel.
class Screenshot {
public:
    static constexpr u32 kWidth = 512;
    static constexpr u32 kHeight = 448;

    Screenshot() : pixels_(kWidth * kHeight) {}

    u32 at(u32 x, u32 y) const { return pixels_[y * kWidth + x]; }
    u32 *data() { return pixels_.data(); }

    // The part of the pixels, 0 to 1, that have a channel further than `tolerance` from the other picture's.
    double difference(const Screenshot &other, i32 tolerance) const;

    // The same for two that may lie a pixel apart: a pixel differs when none around it in the other picture is like it.
    double differenceInShape(const Screenshot &other, i32 tolerance) const;

    void savePng(const std::string &path) const;
    void savePngBeside(const Screenshot &other, const std::string &path) const;

private:
    std::vector<u32> pixels_;
};

// Draws with the renderer that KLW_GS and KLW_GPU_API name; the first drawing settles it for the process.
Screenshot drawScene(const Scene &scene);

// Draws with the software rasteriser, in a process of its own. Call it before this process draws anything.
Screenshot drawInSoftware(const Scene &scene);
