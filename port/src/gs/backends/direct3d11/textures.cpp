/*
 * Creates, fills, copies and reads back the textures of the Direct3D 11 back end. make_texture
 * builds all of them: the game's textures, handed out as GsTexture handles, the colour, alpha and
 * depth textures of each target, and the copies that draws sample. Targets come into being through
 * target_ensure and keep their size until scale_changed drops them, which also makes the copies
 * again, because both take their side from gsScale.
 */
#include "gs/backends/direct3d11/device.h"
#include "gs/backends/direct3d11/direct3d11.h"
#include "gs/backends/picture.h"

#include <bit>
#include <cstdlib>
#include <cstring>

namespace direct3d11 {
namespace {

Texture *textureOf(GsTexture handle)
{
    return reinterpret_cast<Texture *>(handle);
}

// What the pixels of one level take; the kinds are those of GsBackend::tex_create.
u32 levelBytes(i32 kind, u32 width, u32 height)
{
    constexpr u32 kBlockBytes[] = {0, 8, 16, 16};
    // Block formats store 4 by 4 pixels at a time, so both sides round up to whole blocks. At 10
    // by 6 pixels, kind 1 takes 3 * 8 * 2 = 48 bytes, while kind 0 takes 10 * 4 * 6 = 240.
    return kind == 0 ? width * 4 * height : (width + 3) / 4 * kBlockBytes[kind] * ((height + 3) / 4);
}

} // namespace

i32 targetSide()
{
    return static_cast<i32>(1024 * gsScale);
}

// Gives null as soon as the image or one of its views fails; what was made until then goes with
// the unique_ptr. With depth set, the format argument is ignored and no render target view is
// made, even if one is asked for.
TexturePtr make_texture(u32 width, u32 height, DXGI_FORMAT format, bool renderTarget, bool depth, u32 levels)
{
    // The depth image is typeless because it gets both a depth view and a shader view, which read
    // the same bits under different formats.
    const D3D11_TEXTURE2D_DESC desc{width, height, levels, depth ? DXGI_FORMAT_R32G8X24_TYPELESS : format,
                                    D3D11_USAGE_DEFAULT};
    auto texture = std::make_unique<Texture>();
    texture->levels = static_cast<i32>(levels);
    if (!checked(d3d->dev->CreateTexture2D(&desc, &texture->image), "dev->CreateTexture2D(&d,nullptr,&t->image)") ||
        !checked(d3d->dev->CreateShaderResourceView(texture->image, &texture->srv),
                 "dev->CreateShaderResourceView(t->image,&s,&t->srv)"))
        return nullptr;
    if (depth && !checked(d3d->dev->CreateDepthStencilView(texture->image, &texture->dsv),
                          "dev->CreateDepthStencilView(t->image,&v,&t->dsv)"))
        return nullptr;
    if (renderTarget && !depth &&
        !checked(d3d->dev->CreateRenderTargetView(texture->image, &texture->rtv),
                 "dev->CreateRenderTargetView(t->image,nullptr,&t->rtv)"))
        return nullptr;
    return texture;
}

// Writes width * height * 4 bytes to out, without gaps between the rows. The CPU cannot map a
// default-usage texture, so the image is first copied into a staging texture of the same size.
i32 read_texture(ID3D11Texture2D *image, u8 *out, i32 width, i32 height, bool scaled)
{
    if (!image)
        return 0;
    D3D11_TEXTURE2D_DESC desc;
    image->GetDesc(&desc);
    desc.MipLevels = 1;
    desc.Usage = D3D11_USAGE_STAGING;
    Held<ID3D11Texture2D> read;
    if (!checked(d3d->dev->CreateTexture2D(&desc, &read), "dev->CreateTexture2D(&d,nullptr,&read)"))
        return 0;
    unbind();
    d3d->ctx->CopySubresourceRegion(read, image);
    D3D11_MAPPED_SUBRESOURCE mapped;
    if (!checked(d3d->ctx->Map(read, &mapped), "ctx->Map(read,0,D3D11_MAP_READ,0,&m)"))
        return 0;

    // Picks the texel under the middle of each output pixel. At gsScale 2, pixel 0 reads texel 1
    // and pixel 1 reads texel 3; unscaled, the position is the texel itself.
    const auto source = [=](i32 at) { return static_cast<u32>(scaled ? (at + 0.5F) * gsScale : at); };
    for (i32 y = 0; y < height; y++) {
        // The driver may pad rows, so the step from one to the next is RowPitch and not width * 4.
        const u8 *row = static_cast<const u8 *>(mapped.pData) + std::size_t{source(y)} * mapped.RowPitch;
        for (i32 x = 0; x < width; x++, out += 4)
            std::memcpy(out, row + std::size_t{source(x)} * 4, 4);
    }
    return 1;
}

void copy_texture(const TexturePtr &from, const TexturePtr &to)
{
    if (!from || !to)
        return;
    unbind();
    d3d->ctx->CopySubresourceRegion(to->image, from->image);
}

// Side and formats match those of the targets, since a region copy cannot scale or convert: R8 for
// the alpha bytes, RGBA8 for the colour.
void copies()
{
    const auto side = static_cast<u32>(targetSide());
    d3d->dateCopy = make_texture(side, side, DXGI_FORMAT_R8_UNORM, false, false, 1);
    d3d->auxCopy = make_texture(side, side, DXGI_FORMAT_R8_UNORM, false, false, 1);
    d3d->feedback = make_texture(side, side, DXGI_FORMAT_R8G8B8A8_UNORM, false, false, 1);
}

// The handle is the Texture's address, released from its unique_ptr, so the holder must give it
// back to tex_destroy. 0 means failure, and a level count of 0 or less becomes 1.
GsTexture tex_create(u32 width, u32 height, i32 kind, i32 levels)
{
    constexpr DXGI_FORMAT kFormats[] = {DXGI_FORMAT_R8G8B8A8_UNORM, DXGI_FORMAT_BC1_UNORM, DXGI_FORMAT_BC2_UNORM,
                                        DXGI_FORMAT_BC3_UNORM};
    if (width == 0 || height == 0 || kind < 0 || kind > 3)
        return 0;
    const u32 levelCount = levels > 0 ? static_cast<u32>(levels) : 1;
    return reinterpret_cast<GsTexture>(make_texture(width, height, kFormats[kind], false, false, levelCount).release());
}

i32 tex_upload(GsTexture handle, i32 level, u32 width, u32 height, i32 kind, const void *pixels, u32 length)
{
    // Takes over the pixels, which must come from malloc: they are freed on every way out, also
    // when the upload is refused.
    const std::unique_ptr<void, decltype(&std::free)> owned{const_cast<void *>(pixels), std::free};
    const Texture *texture = textureOf(handle);
    // A length of 0 skips the size check. Width and height serve only this check; the upload
    // itself goes by the level's own size.
    if (!texture || level < 0 || level >= texture->levels || !pixels ||
        (length && length < levelBytes(kind, width, height)))
        return 0;
    d3d->ctx->UpdateSubresource(texture->image, static_cast<u32>(level), pixels);
    return 1;
}

void tex_destroy(GsTexture handle)
{
    delete textureOf(handle);
}

void target_ensure(i32 index)
{
    Target &target = d3d->targets[index];
    // The colour texture stands for all three, so an existing target costs nothing here.
    if (target.colour)
        return;
    const auto side = static_cast<u32>(targetSide());
    target.colour = make_texture(side, side, DXGI_FORMAT_R8G8B8A8_UNORM, true, false, 1);
    target.aux = make_texture(side, side, DXGI_FORMAT_R8_UNORM, true, false, 1);
    target.depth = make_texture(side, side, DXGI_FORMAT_R32G8X24_TYPELESS, false, true, 1);
}

void target_drop(i32 index)
{
    d3d->targets[index] = {};
}

i32 read_target(i32 index, u8 *out)
{
    const TexturePtr &colour = d3d->targets[index].colour;
    return colour ? read_texture(colour->image, out, kPictureWidth, kPictureHeight, true) : 0;
}

void target_copy(i32 from, i32 to)
{
    copy_texture(d3d->targets[from].colour, d3d->targets[to].colour);
}

void scale_changed()
{
    unbind();
    for (i32 i = 0; i < gsTargetCount; i++)
        target_drop(i);
    d3d->gradeCopy = nullptr;
    d3d->balanceFresh = true;
    copies();
}

} // namespace direct3d11

ID3D11ShaderResourceView *GsDx11_StripTexture(const void *pixels, i32 width, i32 height)
{
    using namespace direct3d11;
    if (!d3d || width <= 0 || height <= 0)
        return nullptr;
    const TexturePtr texture =
        make_texture(static_cast<u32>(width), static_cast<u32>(height), DXGI_FORMAT_R8G8B8A8_UNORM, false, false, 1);
    if (!texture)
        return nullptr;
    d3d->ctx->UpdateSubresource(texture->image, 0, pixels);
    // The local TexturePtr lets go of its reference on return. This extra one belongs to the
    // caller, who gives it back through GsDx11_StripTextureFree.
    texture->srv->AddRef(); // the view keeps the image
    return texture->srv;
}

void GsDx11_StripTextureFree(ID3D11ShaderResourceView *view)
{
    if (view)
        view->Release();
}
