// A renderer that draws nothing and remembers everything, to look at what it was asked for.
#pragma once

#include "gs/backends/backend.h"
#include "gs/draw/records.h"

#include <map>
#include <vector>

struct RecordedTexture {
    u32 width, height;
    i32 format;
    std::vector<std::vector<u8>> levels;

    u32 pixel(u32 x, u32 y) const;
};

struct RecordedFrame {
    u64 time;    // when it was done
    i32 mainFbp; // that it was taken from
    std::vector<GsDraw> draws;
    std::vector<GsDrawVertex> verts;
    std::vector<GsVuBlock> blocks;
};

struct RecordingBackend {
    // Makes it the renderer in use, with empty lists.
    RecordingBackend();
    ~RecordingBackend();

    std::map<GsTexture, RecordedTexture> textures;
    std::vector<u32> pipelineKeys; // by pipeline
    std::vector<RecordedFrame> frames;
    std::vector<std::pair<i32, i32>> copies; // of targets
    std::vector<i32> droppedTargets;
    i32 slots = 1000;
    u64 (*frameEnd)(u64 start) = nullptr; // when a frame is done that was begun then
};

// What it answers for a target's colour.
constexpr GsTexture kTargetColour = 0x100000000;
