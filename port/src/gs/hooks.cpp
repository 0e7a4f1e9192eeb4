// Hooks of the game's own drawing code: the stage boundary's triangles, and the HUD trace of render tests.
#include "core/environment.h"
#include "gs/chain.h"
#include "gs/snapshots.h"

#include <cstdio>
#include <cstring>
#include <span>

namespace {

i32 sBoundaryBuildDepth;

float sTagTraceView[16];
float sTagTraceProjection[16];
float sTagTraceNear;

const char *traceSetting()
{
    static const char *setting = Port_GetTestEnv("KLX_TAG_HUD_LOG");
    return setting;
}

void printArray(const char *name, std::span<const float> values)
{
    std::fprintf(stderr, ",\"%s\":[", name);
    const char *separator = "";
    for (const float value : values) {
        std::fprintf(stderr, "%s%.8g", separator, static_cast<double>(value));
        separator = ",";
    }
    std::fputs("]", stderr);
}

} // namespace

void Port_BoundaryBegin()
{
    sBoundaryBuildDepth++;
}

i32 Port_BoundaryEnd()
{
    if (sBoundaryBuildDepth > 0)
        sBoundaryBuildDepth--;
    return sBoundaryBuildDepth;
}

i32 Port_BoundaryDrawing()
{
    return sBoundaryBuildDepth > 0;
}

const char *Port_TagHudView(const float view[16], const float projection[16], float nearPlane)
{
    const char *setting = traceSetting();
    if (!setting)
        return nullptr;
    std::memcpy(sTagTraceView, view, sizeof sTagTraceView);
    std::memcpy(sTagTraceProjection, projection, sizeof sTagTraceProjection);
    sTagTraceNear = nearPlane;
    return setting;
}

void Port_TagHudTrace(i32 actor, i32 front, i32 kind, const float basis[4], const float own[3], const float pos[3],
                      const float head[3], const float screen[3], const float marker[2], const float radar[5])
{
    if (!traceSetting() || gGsFrame % 20 != 0)
        return;
    std::fprintf(stderr, "taghud {\"frame\":%u,\"actor\":%d,\"front\":%d,\"kind\":%d,\"near\":%.8g", gGsFrame.load(),
                 actor, front, kind, static_cast<double>(sTagTraceNear));
    printArray("view", sTagTraceView);
    printArray("projection", sTagTraceProjection);
    printArray("basis", {basis, 4});
    printArray("own", {own, 3});
    printArray("pos", {pos, 3});
    printArray("head", {head, 3});
    printArray("screen", {screen, 3});
    printArray("marker", {marker, 2});
    printArray("radar", {radar, 5});
    std::fputs("}\n", stderr);
}
