// What the GS does with a pixel: texture function, alpha tests, whole-number depth, and the alpha byte as it stores it.
//
// NO_FRAG_DEPTH leaves depth to the GPU, which can then reject hidden pixels early. GS_BLOCK reads work buffers the way
// the console does at its own resolution. PLAIN_TEXTURE knows neither 2D art nor replacements, destination alpha and
// fades, NO_TEXTURE no texture at all.
//
// Mesa's software driver runs both sides of every branch, and makes a new program for each value that alone decides a
// branch. So most draws get a program without what they don't need, and parameters choose between results.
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
    vec4 extra; // depth maximum, 1: colour is multiplied by alpha, 2: alpha alone, start and width of a fade-in
} params;

const int kFrameBuffer = 2;
const int kReplacement = 3;
const float kAlphaUnit = 255.0 / 128.0;

#ifndef NO_TEXTURE
#ifndef PLAIN_TEXTURE
// 2D art is sampled where the GS samples it: once for a GS pixel, at its corner. At the output pixels' own centres the
// edge of a sprite would show the next picture of its sheet.
vec2 spriteCoordinate(vec2 uv, vec2 dx, vec2 dy)
{
    float n = abs(params.misc.w);
    vec2 corner = floor(gl_FragCoord.xy / n) * n;
    vec2 inside = gl_FragCoord.xy - corner;
    vec2 at = uv - (dx * inside.x + dy * inside.y);

    vec2 o = inside / n;
    vec2 texels = vec2(dx.x, dy.y) * n * params.orig.xy; // of the game's texture, per GS pixel
    // The 1/64 decides for coordinates that lie exactly between two texels.
    vec2 texel = floor(at * params.orig.xy + sign(texels) / 64.0);
    vec2 snapped = (texel + mix(1.0 - o, o, greaterThanEqual(texels, vec2(0.0)))) / params.orig.xy;
    vec2 carried = at + (o - 0.5) * vec2(dx.x, dy.y) * n;
    vec2 replaced = mix(carried, snapped, lessThan(abs(abs(texels) - 1.0), vec2(0.02)));
    bool snaps = params.mode.x == kReplacement && params.orig.w == 0.0;
    vec2 smoothed = snaps ? replaced : uv;
    vec2 halfTexel = 0.5 / vec2(textureSize(tex, 0));
    smoothed = clamp(smoothed, params.rect.xy + halfTexel, params.rect.zw - halfTexel);
    return params.misc.w > 0.0 ? at : smoothed;
}
#endif

#ifdef GS_BLOCK
// The mean of the output texels that stand for one GS texel. At twice the console's resolution the filter itself makes
// it from one sample.
vec4 block(vec2 c, vec2 gsTexel)
{
    c = clamp(c, params.rect.xy, params.rect.zw);
    int samples = params.orig.x < 2.5 ? 1 : 4;
    vec2 q = samples == 1 ? vec2(0.0) : 0.25 * gsTexel;
    vec4 sum = vec4(0.0);
    for (int i = 0; i < samples; i++) {
        sum += textureLod(tex, c + q, 0.0);
        q = vec2(-q.y, q.x);
    }
    return sum / float(samples);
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
    bool frameBuffer = params.mode.x == kFrameBuffer;
    vec2 uv = stq.xy / stq.z;
#ifndef PLAIN_TEXTURE
    vec2 ofSprite = spriteCoordinate(uv, dFdx(uv), dFdy(uv));
    uv = params.misc.w != 0.0 ? ofSprite : uv;
#endif
    vec2 inside = clamp(uv, params.rect.xy, params.rect.zw);
    uv = frameBuffer ? inside : uv;

    vec4 texel;
#ifdef GS_BLOCK
    if (frameBuffer && params.orig.x > 1.5)
        texel = blockFiltered(uv);
    else
#endif
        texel = texture(tex, uv);

    texel.a *= frameBuffer ? 1.0 : kAlphaUnit;
#ifndef PLAIN_TEXTURE
    // Compression moves a replacement's opaque 0x80 by a few steps, and later draws test that bit.
    float opaque = texel.a > 0.93 && texel.a < 1.0 ? 1.0 : texel.a;
    float limited = params.orig.z < 1.0 ? min(texel.a, params.orig.z) : opaque;
    texel.a = params.mode.x == kReplacement ? limited : texel.a;
#endif
    return texel;
}

// Texture functions: 0 modulates, 1 replaces, 2 and 3 add a highlight.
vec4 textured(vec4 texel, float vertexAlpha)
{
    int function = params.mode.y;
    vec3 lit = texel.rgb * colour.rgb * kAlphaUnit + (function > 1 ? colour.a : 0.0);
    float modulated = texel.a * vertexAlpha;
    float added = texel.a + vertexAlpha;
    float alpha = function == 0 ? modulated : texel.a;
    alpha = function == 2 ? added : alpha;
    vec4 result = vec4(function == 1 ? texel.rgb : lit, params.mode.z != 0 ? alpha : vertexAlpha);
    return min(result, vec4(vec3(1.0), kAlphaUnit)); // a byte each, before anything is blended
}
#endif

#if !defined(NO_TEXTURE) && !defined(PLAIN_TEXTURE)
bool passesDestinationAlpha()
{
    bool stored = texelFetch(dateTex, ivec2(gl_FragCoord.xy), 0).r >= 127.5 / 255.0;
    return params.misc.y == 0.0 || stored == (params.misc.y > 1.5);
}
#endif

// On whole numbers, as the GS does it: a texel of exactly the reference has to be equal to it.
bool passesAlpha(float a)
{
    float alpha = floor(a * 128.0 + 0.5);
    float exact = params.misc.x;
    // A replacement's filtered edge passes from its middle on.
    bool replacement = params.mode.x == kReplacement;
    float ref = replacement ? exact / 2.0 : exact;
    float tolerance = replacement ? max(ref, 0.5) : 0.5;
    bool less = alpha < ref;
    bool greater = alpha > ref;
    bool equal = abs(alpha - exact) < tolerance;
    // A bit for each test: none, never, always, less, not greater, equal, not less, greater, not equal.
    int passed = 5 | int(less) << 3 | int(!greater) << 4 | int(equal) << 5 | int(!less) << 6 | int(greater) << 7 |
                 int(!equal) << 8;
    return (passed >> params.mode.w & 1) != 0;
}

#ifndef NO_FRAG_DEPTH
// The GS's whole number, never above the interpolated depth, so that both kinds of depth test agree.
float wholeDepth(float z)
{
    float zMax = params.extra.x;
    float n = floor(z * zMax);
    float whole = n / zMax;
    whole = whole > z ? (n - 1.0) / zMax : whole;
    return zMax <= 0.0 || zMax >= 2e7 ? z : whole;
}
#endif

void main()
{
    // Neighbouring pixels need each other's coordinates, so nothing is discarded before the texture is read.
    vec4 c = vec4(colour.rgb, colour.a * kAlphaUnit);
#ifndef NO_TEXTURE
    vec4 withTexture = textured(sampled(), c.a);
    c = params.mode.x != 0 ? withTexture : c;
#endif

#if !defined(NO_TEXTURE) && !defined(PLAIN_TEXTURE)
    if (!passesDestinationAlpha())
        discard;
#endif
    if (!passesAlpha(c.a))
        discard;
#ifndef NO_FRAG_DEPTH
    gl_FragDepth = wholeDepth(gl_FragCoord.z);
#endif

#if !defined(NO_TEXTURE) && !defined(PLAIN_TEXTURE)
    float fade = smoothstep(0.0, 1.0, (gl_FragCoord.x - params.extra.z) / params.extra.w);
    c.a *= params.mode.x != 0 && params.extra.w != 0.0 ? fade : 1.0;
#endif
    // The GS's factor reaches 2, which blending cannot express.
    c.rgb = params.extra.y > 1.5 ? vec3(1.0) : c.rgb;
    c.rgb *= params.extra.y != 0.0 ? c.a : 1.0;
    outColour = clamp(c, 0.0, 1.0);

    float stored = clamp(c.a * 128.0 / 255.0, 0.0, 1.0);
    float marked = float(int(round(stored * 255.0)) | 128) / 255.0;
    outAux = vec4(params.misc.z != 0.0 ? marked : stored, 0.0, 0.0, 1.0);
}
