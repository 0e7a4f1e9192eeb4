#include "platform/graphics/card.h"

#include <cstdio>
#include <initializer_list>
#include <unistd.h>

bool GraphicsCard_Exists()
{
    // Drivers that don't come with the kernel have nodes of their own.
    for (const char *node : {"/dev/nvidiactl", "/dev/dxg"}) {
        if (access(node, F_OK) == 0)
            return true;
    }
    constexpr int kFirstRenderNode = 128;
    constexpr int kRenderNodes = 64;
    for (int i = 0; i < kRenderNodes; i++) {
        char node[32];
        std::snprintf(node, sizeof(node), "/dev/dri/renderD%d", kFirstRenderNode + i);
        if (access(node, F_OK) == 0)
            return true;
    }
    return false;
}
