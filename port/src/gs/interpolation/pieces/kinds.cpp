/*
 * Matches the kinds of pieces in two neighbouring ticks and finds the kinds that only the camera
 * moves. A kind whose texture changed is first renamed in the previous tick, because the sorted
 * index of that tick and the table of the current one are both built from the kinds as they then
 * stand. Sampled corners are taken back by the camera's change and looked up among the previous
 * tick's vertices of the same kind. The share that lands decides the verdict, which planning reads
 * from the table.
 */
#include "gs/interpolation/pieces/kinds.h"

#include "gs/interpolation/pieces/reproject.h"
#include "gs/interpolation/views.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <vector>

namespace {

constexpr u32 kMaxKinds = 512;
InterpKind sInterpKinds[kMaxKinds]; // ascending
u32 sInterpKindCount;

struct KindState {
    u32 kind;
    u32 state;

    // Compares the kind before the state. Sorting, removing duplicates and taking the difference
    // of two lists all rely on this one order.
    auto operator<=>(const KindState &) const = default;
};

std::vector<KindState> kindsOf(const InterpTick &tick)
{
    std::vector<KindState> kinds;
    // Neighbours of one kind are skipped here to keep the list short, and the sort below brings
    // the remaining duplicates together.
    for (const InterpPiece &piece : std::span(tick.pieces, tick.pieceCount)) {
        const KindState kind{piece.kind, piece.state};
        if (kinds.empty() || kinds.back() != kind)
            kinds.push_back(kind);
    }
    std::ranges::sort(kinds);
    kinds.erase(std::ranges::unique(kinds).begin(), kinds.end());
    return kinds;
}

std::vector<KindState> missingIn(const std::vector<KindState> &others, const std::vector<KindState> &kinds)
{
    std::vector<KindState> missing;
    // Gives what `kinds` has and `others` lacks. Both lists have to be sorted, as kindsOf leaves
    // them.
    std::ranges::set_difference(kinds, others, std::back_inserter(missing));
    return missing;
}

void indexPrevious()
{
    // Numbers are sorted instead of the pieces, which have to stay in the order of their keys for
    // planning.
    for (u32 i = 0; i < sInterpPrevTick->pieceCount; i++)
        sInterpPrevByKind[i] = i;
    std::ranges::sort(sInterpPrevByKind, sInterpPrevByKind + sInterpPrevTick->pieceCount, {},
                      [](u32 i) { return sInterpPrevTick->pieces[i].kind; });
}

InterpKind *findKind(u32 kind)
{
    InterpKind *end = sInterpKinds + sInterpKindCount;
    InterpKind *found = std::ranges::lower_bound(sInterpKinds, end, kind, {}, &InterpKind::kind);
    return found != end && found->kind == kind ? found : nullptr;
}

void countKinds()
{
    sInterpKindCount = 0;
    for (const KindState &known : kindsOf(*sInterpTick)) {
        // The list ascends, so the kinds left out are those with the highest numbers, and findKind
        // gives null for them.
        if (sInterpKindCount == kMaxKinds)
            break;
        sInterpKinds[sInterpKindCount] = {};
        sInterpKinds[sInterpKindCount++].kind = known.kind;
    }
    for (const InterpPiece &piece : std::span(sInterpTick->pieces, sInterpTick->pieceCount)) {
        if (InterpKind *kind = findKind(piece.kind)) {
            kind->pieces++;
            // One flat piece is enough to keep the whole kind from being tested.
            kind->flat |= piece.flat;
        }
    }
}

bool wasThere(u32 kind, const ScreenPoint &place)
{
    for (const u32 i : Interp_PreviousOf(kind)) {
        const InterpPiece &piece = sInterpPrevTick->pieces[i];
        for (u32 v = piece.first; v < piece.end(); v++) {
            const GsDrawVertex &vertex = sInterpPrevVerts[v];
            // Any corner of any piece of the kind will do, and depth is not compared.
            if (std::abs(vertex.x - place.x) <= 1 && std::abs(vertex.y - place.y) <= 1)
                return true;
        }
    }
    return false;
}

void testCorners(const InterpPiece &piece, InterpKind *kind)
{
    for (u32 v = piece.first; v < piece.end(); v += 2) {
        ScreenPoint place;
        // A corner that cannot be taken back is not counted as tested, so it does not lower the
        // share that landed.
        if (!Interp_HasDistance(gsVerts[v]) || !interp_reproject_with(sInterpCamera->D, gsVerts[v], &place))
            continue;
        kind->tested++;
        kind->landed += wasThere(kind->kind, place);
    }
}

} // namespace

void Interp_FollowTextures()
{
    const std::vector<KindState> now = kindsOf(*sInterpTick), before = kindsOf(*sInterpPrevTick);
    const std::vector<KindState> gone = missingIn(now, before);
    bool changed = false;
    for (const KindState &added : missingIn(before, now)) {
        // The state has to point to exactly one vanished kind. With two of them it would be a
        // guess which one the new texture follows, so neither is renamed.
        if (std::ranges::count(gone, added.state, &KindState::state) != 1)
            continue;
        const u32 kind = std::ranges::find(gone, added.state, &KindState::state)->kind;
        for (InterpPiece &piece : std::span(sInterpPrevTick->pieces, sInterpPrevTick->pieceCount)) {
            if (piece.kind != kind)
                continue;
            piece.kind = added.kind;
            piece.key = Interp_PieceKey(added.kind, piece.tris);
            changed = true;
        }
    }
    // The new keys break the ascending order that the walk over both ticks needs.
    if (changed)
        Interp_SortPieces(sInterpPrevTick);
}

void Interp_FindStandingKinds()
{
    constexpr u32 kSamples = 16; // of each kind
    indexPrevious();
    countKinds();
    for (const InterpPiece &piece : std::span(sInterpTick->pieces, sInterpTick->pieceCount)) {
        InterpKind *kind = findKind(piece.kind);
        if (!kind || kind->flat || !interp_view_select(piece.view) || !sInterpCamera->haveD())
            continue;
        // Spreads the samples over the kind: of 100 pieces every 7th is tested, since 100 / 16 + 1
        // is 7, and of 15 pieces every one.
        if (kind->sampled++ % (kind->pieces / kSamples + 1) == 0)
            testCorners(piece, kind);
    }
    for (InterpKind &kind : std::span(sInterpKinds, sInterpKindCount))
        kind.standing = kind.tested >= 2 && kind.landed * 10 >= kind.tested * 6;
}

const InterpKind *Interp_Kind(u32 kind)
{
    return findKind(kind);
}

std::span<const u32> Interp_PreviousOf(u32 kind)
{
    // Relies on the index from Interp_FindStandingKinds, and is empty for a kind that the previous
    // tick did not have. The span points into that index, so it is good until the index is built
    // again.
    const auto found = std::ranges::equal_range(sInterpPrevByKind, sInterpPrevByKind + sInterpPrevTick->pieceCount,
                                                kind, {}, [](u32 i) { return sInterpPrevTick->pieces[i].kind; });
    return {found.begin(), found.end()};
}
