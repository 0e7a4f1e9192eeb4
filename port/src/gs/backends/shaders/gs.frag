// What the GS does with a pixel: texture function, alpha tests, whole-number depth, and the alpha byte as it stores it.
//
// NO_FRAG_DEPTH leaves depth to the GPU, which can then reject hidden pixels early. GS_BLOCK reads work buffers the way
// the console does at its own resolution.
//
// Alpha is 1.0 for the GS's 0x80, which it takes for opaque.
layout(location = 0) in vec4 colour;
layout(location = 1) in vec3 stq;

layout(location = 0) out vec4 outColour;
layout(location = 1) out vec4 outAux;
#ifndef NO_FRAG_DEPTH
layout(depth_less) out float gl_FragDepth;
#endif

layout(set = 2, binding = 0) uniform sampler2D tex;
layout(set = 2, binding = 1) uniform sampler2D dateTex;

layout(set = 3, binding = 0) uniform Params {
    ivec4 mode; // texturing, texture function, whether the texture's alpha counts, alpha test plus 1
    vec4 misc;  // alpha reference, destination alpha test, FBA, output pixels per GS pixel of 2D art
    vec4 rect;  // what may be sampled
    vec4 orig;  // of a replacement: size of the game's texture, its largest alpha, the smooth rule
    vec4 extra; // depth maximum, whether colour is multiplied by alpha, start and width of a fade-in
} params;

const int kFrameBuffer = 2;
const int kReplacement = 3;
const float kAlphaUnit = 255.0 / 128.0;

// 2D art is sampled where the GS samples it: once for a GS pixel, at its corner. At the output pixels' own centres the
// edge of a sprite would show the next picture of its sheet.
vec2 spriteCoordinate(vec2 uv, vec2 dx, vec2 dy)
{
    float n = abs(params.misc.w);
    vec2 corner = floor(gl_FragCoord.xy / n) * n;
    vec2 inside = gl_FragCoord.xy - corner;
    vec2 at = uv - (dx * inside.x + dy * inside.y);
    if (params.misc.w > 0.0)
        return at;

    if (params.mode.x == kReplacement && params.orig.w == 0.0) {
        vec2 o = inside / n;
        vec2 texels = vec2(dx.x, dy.y) * n * params.orig.xy; // of the game's texture, per GS pixel
        // The 1/64 decides for coordinates that lie exactly between two texels.
        vec2 texel = floor(at * params.orig.xy + sign(texels) / 64.0);
        vec2 snapped = (texel + mix(1.0 - o, o, greaterThanEqual(texels, vec2(0.0)))) / params.orig.xy;
        vec2 carried = at + (o - 0.5) * vec2(dx.x, dy.y) * n;
        uv = mix(carried, snapped, lessThan(abs(abs(texels) - 1.0), vec2(0.02)));
    }
    vec2 halfTexel = 0.5 / vec2(textureSize(tex, 0));
    return clamp(uv, params.rect.xy + halfTexel, params.rect.zw - halfTexel);
}

#ifdef GS_BLOCK
// The mean of the output texels that stand for one GS texel.
vec4 block(vec2 c, vec2 gsTexel)
{
    c = clamp(c, params.rect.xy, params.rect.zw);
    if (params.orig.x < 2.5)
        return textureLod(tex, c, 0.0);
    vec2 q = 0.25 * gsTexel;
    return (textureLod(tex, c - q, 0.0) + textureLod(tex, c + q, 0.0) + textureLod(tex, c + vec2(q.x, -q.y), 0.0) +
            textureLod(tex, c + vec2(-q.x, q.y), 0.0)) / 4.0;
}

vec4 blockFiltered(vec2 uv)
{
    vec2 gsTexels = vec2(textureSize(tex, 0)) / params.orig.x;
    vec2 at = uv * gsTexels - 0.5;
    vec2 between = fract(at);
    vec2 d = 1.0 / gsTexels;
    vec2 c = (floor(at) + 0.5) * d;
    return mix(mix(block(c, d), block(c + vec2(d.x, 0.0), d), between.x),
               mix(block(c + vec2(0.0, d.y), d), block(c + d, d), between.x), between.y);
}
#endif

vec4 sampled()
{
    vec2 uv = stq.xy / stq.z;
    if (params.misc.w != 0.0)
        uv = spriteCoordinate(uv, dFdx(uv), dFdy(uv));
    if (params.mode.x == kFrameBuffer)
        uv = clamp(uv, params.rect.xy, params.rect.zw);

    vec4 texel;
#ifdef GS_BLOCK
    if (params.mode.x == kFrameBuffer && params.orig.x > 1.5)
        texel = blockFiltered(uv);
    else
#endif
        texel = texture(tex, uv);

    if (params.mode.x != kFrameBuffer)
        texel.a *= kAlphaUnit;
    if (params.mode.x == kReplacement) {
        // Compression moves an opaque 0x80 by a few steps, and later draws test that bit.
        if (params.orig.z < 1.0)
            texel.a = min(texel.a, params.orig.z);
        else if (texel.a > 0.93 && texel.a < 1.0)
            texel.a = 1.0;
    }
    return texel;
}

vec4 textured(vec4 texel, float vertexAlpha)
{
    vec4 c = vec4(colour.rgb, vertexAlpha);
    bool alphaCounts = params.mode.z != 0;
    if (params.mode.y == 0)
        return vec4(texel.rgb * c.rgb * kAlphaUnit, alphaCounts ? texel.a * c.a : c.a);
    if (params.mode.y == 1)
        return vec4(texel.rgb, alphaCounts ? texel.a : c.a);
    float highlit = params.mode.y == 2 ? texel.a + c.a : texel.a;
    return vec4(texel.rgb * c.rgb * kAlphaUnit + colour.a, alphaCounts ? highlit : c.a);
}

bool passesDestinationAlpha()
{
    bool stored = texelFetch(dateTex, ivec2(gl_FragCoord.xy), 0).r >= 127.5 / 255.0;
    return stored == (params.misc.y > 1.5);
}

// On whole numbers, as the GS does it: a texel of exactly the reference has to be equal to it.
bool passesAlpha(float a)
{
    float alpha = floor(a * 128.0 + 0.5);
    float exact = params.misc.x;
    // A replacement's filtered edge passes from its middle on.
    bool replacement = params.mode.x == kReplacement;
    float ref = replacement ? exact / 2.0 : exact;
    float tolerance = replacement ? max(ref, 0.5) : 0.5;
    switch (params.mode.w - 1) {
    case 0: return false;
    case 2: return alpha < ref;
    case 3: return alpha <= ref;
    case 4: return abs(alpha - exact) < tolerance;
    case 5: return alpha >= ref;
    case 6: return alpha > ref;
    case 7: return abs(alpha - exact) >= tolerance;
    default: return true;
    }
}

#ifndef NO_FRAG_DEPTH
// The GS's whole number, never above the interpolated depth, so that both kinds of depth test agree.
float wholeDepth(float z)
{
    float zMax = params.extra.x;
    if (zMax <= 0.0 || zMax >= 2e7)
        return z;
    float n = floor(z * zMax);
    float whole = n / zMax;
    return whole > z ? (n - 1.0) / zMax : whole;
}
#endif

void main()
{
    // Neighbouring pixels need each other's coordinates, so nothing is discarded before the texture is read.
    vec4 c = vec4(colour.rgb, colour.a * kAlphaUnit);
    if (params.mode.x != 0)
        c = textured(sampled(), c.a);

    if (params.misc.y != 0.0 && !passesDestinationAlpha())
        discard;
    if (params.mode.w != 0 && !passesAlpha(c.a))
        discard;
#ifndef NO_FRAG_DEPTH
    gl_FragDepth = wholeDepth(gl_FragCoord.z);
#endif

    if (params.mode.x != 0 && params.extra.w != 0.0)
        c.a *= smoothstep(0.0, 1.0, (gl_FragCoord.x - params.extra.z) / params.extra.w);
    // The GS's factor reaches 2, which blending cannot express.
    if (params.extra.y != 0.0)
        c.rgb *= c.a;
    outColour = clamp(c, 0.0, 1.0);

    float stored = clamp(c.a * 128.0 / 255.0, 0.0, 1.0);
    if (params.misc.z != 0.0)
        stored = float(int(round(stored * 255.0)) | 128) / 255.0;
    outAux = vec4(stored, 0.0, 0.0, 1.0);
}
