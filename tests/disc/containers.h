// The disc keeps its numbered files in four containers. An index says how many sectors each file takes.
#pragma once

#include "tests/disc/bytes.h"

#include <array>
#include <filesystem>

inline constexpr u32 kSector = 2048;

using ContainerCounts = std::array<u32, 4>;
inline constexpr ContainerCounts kEnglishCounts = {50503, 3400, 32775, 30000};
inline constexpr ContainerCounts kSpanishCounts = {50503, 3400, 32774, 30000};

// Where a numbered file lies in the sample data: "zuq4us1/02069.bin".
std::string containerPath(i32 container, u32 number);
std::string containerPath(i32 id); // by the number that the game calls it
inline constexpr std::string_view kContainerFolder = "zuq4us";
inline constexpr const char *kContainerIndex = "disc/BIN/QXR4.BIN";

// What the sample lacks takes no sectors.
Bytes writeContainerIndex(const std::filesystem::path &sample, const ContainerCounts &counts);
Bytes writeContainer(const std::filesystem::path &sample, i32 container, u32 count);
