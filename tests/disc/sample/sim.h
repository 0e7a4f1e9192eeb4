// The Sim's screens: its menu, the board of ten days with the small games, and what its results show beside the
// others'.
#pragma once

#include "tests/disc/bytes.h"
#include "tests/disc/canvas.h"
#include "tests/disc/menu_movie.h"

#include <map>

Bytes writeSimMenuMember();

struct SimResultParts {
    std::vector<MovieBitmap> bitmaps;
    std::vector<MovieClip> clips;
    std::vector<MovieLabel> labels;
};
SimResultParts describeSimResult();
std::map<i32, Canvas> drawSimResult(); // by their records

// Of the board's archive.
Bytes writeSimBoardMovie();
Bytes writeSimChangesMovie();
Bytes writeSimWindowMovie();
Bytes writeSimRoundMovie();
Bytes writeSimBoardPictures();
Bytes writeSimChangesPictures();
Bytes writeSimArrows();
Bytes writeSimWindowPictures();
Bytes writeSimRoundPictures();
Bytes writeSimFaces();

Bytes writeSimCardsMovie(i32 cards);
Bytes writeSimShuffleMovie();
Bytes writeSimRocksMovie();
Bytes writeSimCardsPictures();
Bytes writeSimShufflePictures();
Bytes writeSimRocksPictures();

Canvas drawSimArena();
Bytes writeSimScenes();
Bytes writeSimVisitors();
Bytes writeSimTexts();

// A word that shows as long as its plate is plain, and one for the lit plate, whose labels must name them.
std::vector<MovieClip> plainAndLitWord(const std::string &name, i32 x, i32 y, i32 plain, i32 lit);
std::vector<MovieLabel> wordPlateLabels(const std::string &name, i32 plain, i32 lit);
