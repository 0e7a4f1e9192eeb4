// The look that players choose: shadows in corners, light from energy effects, colour balance and colour grade.
layout(location = 0) in vec2 uv;

layout(location = 0) out vec4 outColour;

layout(set = 2, binding = 0) uniform sampler2D src; // copy of the picture with its smaller levels
layout(set = 2, binding = 1) uniform sampler2D depthTex;
layout(set = 2, binding = 2) uniform sampler2D balanceTex; // running mean colour

layout(set = 3, binding = 0) uniform Params {
    vec4 g;     // saturation, saturation of dull colours, contrast, strength of the grade
    vec4 h;     // shadow tint, horizontal scale of distances in GS pixels
    vec4 o;     // strength of corner shadows, their radius across and down, debug view
    vec4 q;     // depth scale, strength of the balance, strength of energy light, number of lights
    vec4 L[32]; // a light in two: x, y, radius, depth; colour, intensity
} params;

float luma(vec3 c)
{
    return dot(c, vec3(0.2126, 0.7152, 0.0722));
}

float brightest(vec3 c)
{
    return max(c.r, max(c.g, c.b));
}

// 1 is the sky.
float distanceAt(vec2 at)
{
    return 1.0 - clamp(textureLod(depthTex, at, 0.0).r * params.q.x, 0.0, 1.0);
}

float cornerShadow(vec3 c)
{
    const vec2 kOffsets[8] = vec2[8](vec2(0.25, 0.05), vec2(-0.1, 0.4), vec2(0.55, -0.3), vec2(0.2, 0.7),
                                     vec2(-0.75, 0.25), vec2(0.9, 0.2), vec2(-0.3, -0.9), vec2(0.6, 0.75));
    float here = distanceAt(uv);
    if (params.o.x <= 0.0 || here >= 0.9999)
        return 1.0;

    float scale = clamp(0.05 / max(here, 0.002), 0.35, 2.5);
    float occlusion = 0.0;
    for (int i = 0; i < 8; i++) {
        vec2 off = kOffsets[i] * params.o.yz * scale;
        float r1 = (here - distanceAt(uv + off)) / max(here, 0.0005);
        float r2 = (here - distanceAt(uv - off)) / max(here, 0.0005);
        float spread = max(abs(r1), abs(r2));
        float crease = (r1 + r2) / 2.0;
        float symmetry = crease / max(spread, 1e-5);
        float valid = 1.0 - smoothstep(0.06, 0.15, spread);
        float contact = 1.0 - smoothstep(0.008, 0.02, spread);
        occlusion += smoothstep(0.0015, 0.012, crease) * max(smoothstep(0.65, 0.9, symmetry), contact) * valid;
    }
    float shade = 1.0 - params.o.x * clamp(occlusion / 8.0 * 1.8, 0.0, 1.0);
    // Bright things cast no dark.
    return mix(shade, 1.0, smoothstep(0.6, 0.85, brightest(c) * 0.5 + luma(c) * 0.5));
}

vec3 energyLight(vec3 c)
{
    float here = distanceAt(uv);
    if (params.q.z <= 0.0 || params.q.w <= 0.0 || here > 0.9999)
        return vec3(0.0);

    vec2 size = vec2(textureSize(src, 0));
    vec2 p = uv * vec2(1024.0, 1024.0 * size.y / size.x);
    vec3 light = vec3(0.0);
    for (int i = 0; i < min(int(params.q.w), 16); i++) {
        vec4 place = params.L[2 * i];
        vec4 shine = params.L[2 * i + 1];
        vec2 d = (p - place.xy) * vec2(params.h.w, 1.0);
        float reach = place.z * 2.4 + 24.0;
        float fall = exp(-dot(d, d) / (reach * reach) * 2.2);
        float there = 1.0 - place.w;
        float near = 1.0 - smoothstep(0.08, 0.45, abs(here - there) / max(there, 0.002));
        light += shine.rgb * fall * near * clamp(shine.a / 40.0, 0.25, 1.0);
    }
    return light * (1.0 - 0.8 * smoothstep(0.75, 0.95, brightest(c)));
}

// Takes out a part of the picture's colour cast, less where it is bright.
vec3 balanced(vec3 c, vec3 average)
{
    float brightness = luma(average);
    float k = params.q.y * (1.0 - smoothstep(0.55, 0.8, brightness)) * (1.0 - smoothstep(0.6, 0.9, brightest(c)));
    vec3 correction = clamp(mix(vec3(1.0), max(brightness, 0.02) / max(average, 0.02), k), 0.85, 1.15);
    return c * correction / max(luma(correction), 0.5);
}

vec3 graded(vec3 c)
{
    float saturation = brightest(c) - min(c.r, min(c.g, c.b));
    float boost = params.g.x + params.g.y * (1.0 - saturation);
    // Skin and sand change less.
    float warm = c.r >= c.g ? smoothstep(0.08, 0.4, c.r - c.b) : 0.0;
    boost = mix(boost, 1.0 + (boost - 1.0) * 0.35, warm);
    vec3 result = (mix(vec3(luma(c)), c, boost) - 0.5) * params.g.z + 0.5;
    float dark = 1.0 - clamp(luma(result), 0.0, 1.0);
    result += params.h.rgb * dark * dark * 0.08;
    return mix(c, clamp(result, 0.0, 1.0), params.g.w);
}

vec3 debugView(float shade, vec3 average)
{
    if (params.o.w > 3.5)
        return 0.55 * textureLod(src, uv, params.q.w).rgb + 0.45 * textureLod(src, uv, params.q.w + 1.5).rgb;
    if (params.o.w > 2.5)
        return average;
    if (params.o.w > 1.5)
        return fract(vec3(10.0, 100.0, 1000.0) * distanceAt(uv));
    return vec3(shade);
}

void main()
{
    vec3 c = textureLod(src, uv, 0.0).rgb;
    vec3 average = textureLod(balanceTex, vec2(0.5), 0.0).rgb;
    float shade = cornerShadow(c);
    if (params.o.w > 0.5) {
        outColour = vec4(debugView(shade, average), 1.0);
        return;
    }

    c *= shade;
    c += (1.7 * c + 0.05) * energyLight(c) * params.q.z;
    if (params.q.y > 0.0)
        c = balanced(c, average);
    if (params.g.w > 0.0)
        c = graded(c);
    outColour = vec4(clamp(c, 0.0, 1.0), 1.0);
}
