// The disc keeps its numbered files in four containers, one after the other. How long each is stands in an index.
#pragma once

#include "setup/install/disc_image.h"

// The file of this path on the disc. Raises Stop when it is missing.
const IsoEntry &Container_DiscFile(const Iso &iso, const std::string &path);

// The index, for Container_Files. Raises Stop.
std::string Container_ReadIndex(Iso &iso);

// Where the container's files lie in the image, by number. Raises Stop.
std::vector<IsoEntry> Container_Files(const Iso &iso, const std::string &index, i32 container);
