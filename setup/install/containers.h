// The disc keeps its numbered files in four containers, one after the other. How long each is stands in an index.
#pragma once

#include "setup/install/disc_image.h"

// The file of this path on the disc. Raises Stop when it is missing.
const IsoEntry &disc_file(const Iso &iso, const std::string &path);

// The index, for container_files. Raises Stop.
std::string read_index(Iso &iso);

// Where the container's files lie in the image, by number. Raises Stop.
std::vector<IsoEntry> container_files(const Iso &iso, const std::string &index, i32 container);
