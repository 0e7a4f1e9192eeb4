/*
 * Turns a file's number within an edition into its path below the data folder.
 */
#include "setup/install/editions.h"

#include <cstdio>

// The order matters: the constants for the index, menu and boot program point into it, and so do
// the last eight verify entries.
const std::array<const char *, kLooseFiles> kVerifyLoose = {
    "disc/BIN/QXR4.BIN",     "disc/BIN/QXRP.BIN",     "disc/DATA/ZUQ4US.DIR",  "disc/DATA/WQ4USED.ADX",
    "disc/DATA/WQ4USED.PSS", "disc/DATA/WQ4USOP.ADX", "disc/DATA/WQ4USOP.PSS", "disc/SLUS_582.13",
};

std::string Edition::path(u32 number) const
{
    for (i32 container = 0; container < kContainers; container++) {
        if (number < counts[container]) {
            char path[32];
            std::snprintf(path, sizeof(path), "zuq4us%d/%05u.bin", container, number);
            return path;
        }
        // With counts of 100 and 50, number 120 becomes 20 in container 1, "zuq4us1/00020.bin".
        number -= counts[container];
    }
    return kVerifyLoose[number];
}
