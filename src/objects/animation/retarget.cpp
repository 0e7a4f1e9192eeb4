/*
 * Fits the position keys of a clip made for one body to the body of another object. SourceBody
 * picks the rest positions and the height factor of the source, and BtlObjAnim_Retarget moves each
 * key from the source's rest to the object's own. The keys are changed in place, so a second run
 * over the same data would shift them again.
 */
#include "objects/animation/clip.h"
#include "objects/object.h"
#include "sys/disc_table.h"
#include "sys/files/file.h"

DISC_TABLE Vec3 gObjReferenceSkeleton[BtlMotion::kTracks]; // where its nodes are, counted from those above them

namespace {

Vec3 restOf(const ModelPart *part)
{
    return {part->rest.x, part->rest.y, part->rest.z};
}

// The body that a clip was made for.
class SourceBody {
public:
    // The factor is the object's proportion over the source's: 1.32 against the common 1.1 gives
    // 1.2, and the reference counts as 1. If the common table is absent or too short, the donor is
    // the source. When that is the object itself, the factor is 1 and the keys stay practically
    // unchanged.
    SourceBody(const BtlObj *object, const BtlObj *donor, MotionSource source) : donor_(donor)
    {
        constexpr Real kCommonProportion = 1.1_r;
        const Real own = object->model->proportion;
        if (source == kFromReference) {
            rows_ = gObjReferenceSkeleton;
            factor_ = own;
        } else if (source == kFromCommon && commonRows(object)) {
            rows_ = commonRows(object);
            factor_ = own / kCommonProportion;
        } else {
            factor_ = own / donor->model->proportion;
        }
    }

    bool find(i32 node, Vec3 *rest) const
    {
        // Rows answer for every node, while a donor may lack one; the rest is then not written and
        // the caller skips the track.
        if (rows_) {
            *rest = rows_[node];
            return true;
        }
        const ModelPart *part = BtlObj_FindBound(donor_, node);
        if (part)
            *rest = restOf(part);
        return part != nullptr;
    }
    Real factor() const { return factor_; }

private:
    static const Vec3 *commonRows(const BtlObj *object)
    {
        const u8 *table = object->files.commonTables;
        // The table is used only if it has room for a row per track, as find() doesn't check the
        // index.
        return table && File_GetRoom(table) >= sizeof gObjReferenceSkeleton ? reinterpret_cast<const Vec3 *>(table)
                                                                            : nullptr;
    }

    const BtlObj *donor_;
    const Vec3 *rows_ = nullptr;
    Real factor_;
};

} // namespace

void BtlObjAnim_Retarget(BtlMotion *clip, const BtlObj *object, const BtlObj *donor, MotionSource source)
{
    const SourceBody body(object, donor, source);
    for (i32 node = 0; node < BtlMotion::kTracks; node++) {
        const std::span<MotionKey> keys = MotionClip_GetKeys(clip, node);
        const ModelPart *part = keys.empty() ? nullptr : BtlObj_FindBound(object, node);
        Vec3 from;
        if (!part || !body.find(node, &from))
            continue;
        const Vec3 to = restOf(part);
        for (MotionKey &key : keys) {
            const Vec3 p = key.position;
            // Only the height is scaled. With rests at -10 and -12 and a factor of 1.2, a key at
            // -15 goes to 1.2 * -5 - 12 = -18.
            key.position = {(p.x - from.x) + to.x, body.factor() * (p.y - from.y) + to.y, (p.z - from.z) + to.z};
        }
    }
}
