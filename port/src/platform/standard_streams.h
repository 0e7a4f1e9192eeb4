// Where the standard output and the standard error go.
#pragma once

#include <cstdio>

bool Stream_IsOpen(std::FILE *stream);

// Whether anybody can read what is written to the stream.
bool Stream_HasPlace(std::FILE *stream);

// Makes a stream write to a new, empty file or a device. Returns false, and changes nothing, when it can't be opened.
bool Stream_Open(std::FILE *stream, const char *path);

// A closed stream gets a place where nobody reads. Else the next file that is opened would get what is written to it.
void Stream_Occupy(std::FILE *stream);

// The program goes on when whoever reads its output ends.
void Stream_OutliveReaders();

// Makes a stream write where the other does.
void Stream_Follow(std::FILE *stream, std::FILE *other);
