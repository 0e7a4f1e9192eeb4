/*
 * Cuts the picture of a name into its letters, guided by the text that it is known to show.
 * Connected ink is gathered into pieces, pieces above one another are joined, and the count is
 * compared with the characters of the name, at rising thresholds until both agree. Only then are
 * pixels numbered by letter, the soft edges shared out and the letters copied. Pieces and letters
 * use the same owner list one after the other, so the renumbering between them must come before
 * the growing.
 */
#include "text/lettering/lettering_cut.h"

#include <algorithm>
#include <cstring>

namespace {

constexpr u32 kMaxPieces = 160;
constexpr i32 kNoLetter = -1;
constexpr i32 kSpeck = 2; // pixels
// Each pass adds one pixel, so this is the widest edge that a letter can get.
constexpr i32 kSoftEdge = 8;

// Letters that touch come apart when only their brightest parts count.
constexpr i32 kSolid[] = {128, 160, 192, 216, 236};

// For each pixel the piece or letter that it belongs to.
using Owners = std::vector<i32>;

i32 widthOf(const LetterBox &box)
{
    return box.right - box.left + 1;
}

// Fills from the start over neighbours to the sides, above and below, but not diagonally. The open
// pixels are kept in a list, so large pieces need no deep recursion.
void fillPiece(const InkRow &ink, i32 threshold, i32 start, i32 number, Owners *owners, InkPiece *piece)
{
    const i32 size = static_cast<i32>(ink.size());
    std::vector<i32> open = {start};
    (*owners)[start] = number;
    while (!open.empty()) {
        const i32 at = open.back();
        open.pop_back();
        const i32 x = at % kSheetWidth;
        piece->box.add(x, at / kSheetWidth);
        piece->area++;
        // `inside` is tested first, as `next` may lie outside the picture. A pixel is marked when
        // it is put on the list, so it can't get there twice.
        const auto visit = [&](i32 next, bool inside) {
            if (inside && (*owners)[next] == kNoLetter && ink[next] >= threshold) {
                (*owners)[next] = number;
                open.push_back(next);
            }
        };
        // Without the tests on x, a piece would run on from the end of one row into the next.
        visit(at - 1, x > 0);
        visit(at + 1, x < kSheetWidth - 1);
        visit(at - kSheetWidth, at >= kSheetWidth);
        visit(at + kSheetWidth, at + kSheetWidth < size);
    }
}

// Returns false when there are too many.
bool findPieces(const InkRow &ink, i32 threshold, Owners *owners, std::vector<InkPiece> *pieces)
{
    owners->assign(ink.size(), kNoLetter);
    pieces->clear();
    for (i32 i = 0; i < static_cast<i32>(ink.size()); i++) {
        if (ink[i] < threshold || (*owners)[i] != kNoLetter)
            continue;
        if (pieces->size() == kMaxPieces)
            return false;
        // A piece's number is its place in the list, and at first also its root.
        const i32 number = static_cast<i32>(pieces->size());
        fillPiece(ink, threshold, i, number, owners, &pieces->emplace_back(InkPiece{number}));
    }
    return true;
}

// An i and its dot stand above one another, and so do the parts of a colon.
bool belongTogether(const LetterBox &a, const LetterBox &b)
{
    // One less than the columns they share, so the test asks for at least half of the narrower
    // box. Columns 10 to 13 and 12 to 20 share two of four and belong together; with 13 to 20 they
    // would share one and not.
    const i32 overlap = std::min(a.right, b.right) - std::max(a.left, b.left);
    return std::min(widthOf(a), widthOf(b)) <= 2 * overlap + 2;
}

void joinPieces(std::vector<InkPiece> *pieces)
{
    const auto isRoot = [&](u32 i) { return (*pieces)[i].root == static_cast<i32>(i); };
    // Joining widens a box, which may then reach a piece that it missed before, so rounds go on
    // until one joins nothing.
    for (bool joined = true; joined;) {
        joined = false;
        for (u32 a = 0; a < pieces->size(); a++) {
            for (u32 b = a + 1; b < pieces->size(); b++) {
                InkPiece &first = (*pieces)[a], &second = (*pieces)[b];
                if (!isRoot(a) || !isRoot(b) || !belongTogether(first.box, second.box))
                    continue;
                first.box.add(second.box.left, second.box.top);
                first.box.add(second.box.right, second.box.bottom);
                first.area += second.area;
                // Everything under b moves to a at once, so a root always points directly to the
                // letter's piece and never to another joined one.
                for (InkPiece &piece : *pieces) {
                    if (piece.root == static_cast<i32>(b))
                        piece.root = static_cast<i32>(a);
                }
                joined = true;
            }
        }
    }
}

// The pieces that are letters, from left to right.
std::vector<i32> lettersOf(const std::vector<InkPiece> &pieces)
{
    std::vector<i32> letters;
    for (i32 i = 0; i < static_cast<i32>(pieces.size()); i++) {
        if (pieces[i].root == i && pieces[i].area > kSpeck)
            letters.push_back(i);
    }
    std::ranges::stable_sort(letters, {}, [&](i32 i) { return pieces[i].box.left; });
    return letters;
}

// The letter that most of a pixel's neighbours belong to.
i32 ownerAround(const Owners &owners, i32 at)
{
    const i32 x = at % kSheetWidth;
    i32 around[8], count = 0;
    for (i32 row = at - kSheetWidth; row <= at + kSheetWidth; row += kSheetWidth) {
        if (row < 0 || row >= static_cast<i32>(owners.size()))
            continue;
        for (i32 step = -1; step <= 1; step++) {
            if (x + step >= 0 && x + step < kSheetWidth && owners[row + step] != kNoLetter)
                around[count++] = owners[row + step];
        }
    }
    i32 best = kNoLetter, most = 0;
    for (i32 i = 0; i < count; i++) {
        const i32 votes = static_cast<i32>(std::count(around, around + count, around[i]));
        if (votes > most) {
            best = around[i];
            most = votes;
        }
    }
    return best;
}

// Gives each letter the soft edge around it.
void growLetters(const InkRow &ink, Owners *owners)
{
    for (i32 pass = 0; pass < kSoftEdge; pass++) {
        // Each pass reads the old owners and writes a copy. Written in place, a letter would
        // spread through a whole row in one pass and take the edge of the next one.
        Owners grown = *owners;
        for (u32 i = 0; i < ink.size(); i++) {
            if (ink[i] && (*owners)[i] == kNoLetter)
                grown[i] = ownerAround(*owners, static_cast<i32>(i));
        }
        if (grown == *owners)
            return;
        *owners = std::move(grown);
    }
}

CutLetter cutLetter(i32 number, std::span<const u8> pixels, const InkRow &ink, const Owners &owners)
{
    CutLetter letter{};
    for (i32 i = 0; i < static_cast<i32>(ink.size()); i++) {
        if (owners[i] != number)
            continue;
        letter.full.add(i % kSheetWidth, i / kSheetWidth);
        if (ink[i] >= kCoreInk)
            letter.core.add(i % kSheetWidth, i / kSheetWidth);
    }

    const LetterBox &box = letter.full;
    // New bytes are 0, so pixels in the box that belong to a neighbouring letter stay transparent.
    letter.pixels.resize(4 * widthOf(box) * (box.bottom - box.top + 1));
    u8 *out = letter.pixels.data();
    for (i32 y = box.top; y <= box.bottom; y++) {
        for (i32 x = box.left; x <= box.right; x++, out += 4) {
            const i32 at = y * kSheetWidth + x;
            if (owners[at] != number)
                continue;
            std::memcpy(out, &pixels[4 * at], 3);
            // Ink becomes the alpha, so the old outline around the letter fades out of the glyph.
            out[3] = ink[at];
        }
    }
    return letter;
}

} // namespace

// Adding two opposite corners takes in a whole box, as joinPieces does.
void LetterBox::add(i32 x, i32 y)
{
    left = std::min(left, x);
    top = std::min(top, y);
    right = std::max(right, x);
    bottom = std::max(bottom, y);
}

// Pixels and ink must describe the same rows of kSheetWidth. Without a match no letters are
// returned, but the pieces and the count stay for the report.
NameCut Lettering_CutName(std::string_view name, std::span<const u8> pixels, const InkRow &ink)
{
    const auto wanted = name.size() - std::ranges::count(name, ' ');
    NameCut cut;
    Owners owners;
    std::vector<i32> letters;
    // The lowest threshold that gives the right count wins; higher ones part letters that touch,
    // but may also break thin ones.
    for (const i32 threshold : kSolid) {
        if (!findPieces(ink, threshold, &owners, &cut.pieces))
            return cut;
        joinPieces(&cut.pieces);
        letters = lettersOf(cut.pieces);
        cut.found = static_cast<i32>(letters.size());
        cut.matches = letters.size() == wanted;
        if (cut.matches)
            break;
    }
    if (!cut.matches)
        return cut;

    // From piece numbers to places from left to right. Specks lose their owner here, and a letter
    // next to them can take them in as part of its edge.
    for (i32 &owner : owners) {
        if (owner == kNoLetter)
            continue;
        const auto letter = std::ranges::find(letters, cut.pieces[owner].root);
        owner = letter == letters.end() ? kNoLetter : static_cast<i32>(letter - letters.begin());
    }
    growLetters(ink, &owners);
    for (u32 i = 0; i < name.size(); i++) {
        if (name[i] == ' ')
            continue;
        // The number of letters so far is also the next letter's place, so spaces in the name are
        // passed over without using one up.
        cut.letters.push_back(cutLetter(static_cast<i32>(cut.letters.size()), pixels, ink, owners));
        cut.letters.back().character = static_cast<u8>(name[i]);
        cut.letters.back().afterSpace = i > 0 && name[i - 1] == ' ';
    }
    return cut;
}
