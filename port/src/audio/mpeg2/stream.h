// An open video: finds the pictures in the file and the headers that say how each is to be decoded.
#pragma once

#include "audio/mpeg2/slice.h"

#include <cstdio>
#include <memory>
#include <vector>

class BitReader;

class Mpeg2Stream {
public:
    explicit Mpeg2Stream(std::FILE *file) : file_(file) {}

    // Decodes the next picture. Returns false at the end.
    bool next();
    const Mpeg2Picture &picture() const { return picture_; }

private:
    struct CloseFile {
        void operator()(std::FILE *file) const { std::fclose(file); }
    };

    bool more();
    std::size_t findPicture(std::size_t from);
    void readUnit(u8 kind, std::span<const u8> data);
    void readSequence(std::span<const u8> data);
    void readExtension(std::span<const u8> data);
    void readMatrix(BitReader &bits);

    std::unique_ptr<std::FILE, CloseFile> file_;
    std::vector<u8> packet_;
    std::vector<u8> video_; // what was read and not decoded yet
    Mpeg2Picture picture_;
    Mpeg2SliceFormat format_{};
    bool isIntra_ = false;
    bool isFrame_ = false;
};
