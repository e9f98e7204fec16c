#ifdef FROM_NOTES
uniform isampler2D notes;
uniform mat4 fromScreen; // from a pixel and its depth to a place beside the eye
vec3 worldPlace;
#else
in vec3 worldPlace;
in vec3 worldNormal;
in vec2 uv;
in vec4 tint;
#endif
#ifdef NOTED
out ivec4 result; // depth | normal | colour | metallic, roughness, open
#else
out vec4 result;
#endif

uniform vec4 material[4]; // colour | emission, alpha limit | metallic, roughness, bump scale | specular colour
uniform vec4 flatColor;
uniform sampler2D baseMap;
uniform sampler2D surfaceMap;
uniform sampler2D normalMap;
uniform sampler2D emissionMap;
uniform sampler2D occlusionMap;
uniform sampler2DShadow shadowMap;
uniform sampler2D maskMap;
uniform sampler2D heightMap;

vec3 toLight(vec3 c) { return c * (c * (c * 0.305306011 + 0.682171111) + 0.012522878); }

// Within half a step of 255 of the exact curve, and three times as fast as a power where the processor draws.
vec3 toScreen(vec3 c)
{
    vec3 s1 = sqrt(max(c, vec3(0.0))), s2 = sqrt(s1), s3 = sqrt(s2);
    return max(0.662002687 * s1 + 0.684122060 * s2 - 0.323583601 * s3 - 0.0225411470 * c, vec3(0.0));
}

// Keeps colours as they are up to 0.76 and bends only what is brighter, towards white.
vec3 toneMap(vec3 c)
{
    float low = min(c.r, min(c.g, c.b));
    float offset = low < 0.08 ? low - 6.25 * low * low : 0.04;
    c -= offset;
    float peak = max(c.r, max(c.g, c.b));
    if (peak < 0.76) return c;
    float bent = 1.0 - 0.0576 / (peak - 0.52);
    return mix(vec3(bent), c * (bent / peak), 1.0 / (0.15 * (peak - bent) + 1.0));
}

#if !defined(UNLIT) && !defined(FLAT)

// The room as a mirror shows it, blurred as the roughness asks: floor, walls with windows, a ceiling with rows of lamps.
vec3 mirrored(vec3 r, float roughness)
{
    float blur = 0.08 + roughness * 0.9;
    vec3 c = mix(groundColor.rgb, horizonColor.rgb, smoothstep(-0.25 - blur, 0.1 + blur * 0.5, r.y));
    c = mix(c, skyColor.rgb, smoothstep(0.2 - blur * 0.5, 0.6 + blur, r.y));
    float edge = 0.05 + roughness * 0.8;
    // Two rows of lamps at the ceiling. Far from the zenith they run together.
    float up = max(r.y, 0.05);
    float across = abs(abs(r.x / up) - 0.65);
    float along = abs(abs(r.z / up) - 1.2);
    float lamps = (1.0 - smoothstep(0.9 - edge, 0.9 + edge, along)) * (1.0 - smoothstep(0.2 - edge * 0.2, 0.2 + edge, across)) * smoothstep(0.05, 0.35 + roughness * 0.4, r.y);
    // A wall of windows on the right.
    float side = max(r.x, 0.05);
    float windows = (1.0 - smoothstep(0.35 - edge * 0.3, 0.35 + edge, abs(r.y / side - 0.25))) * smoothstep(0.3 - edge * 0.3, 0.6 + edge * 0.3, r.x);
    windows *= 0.75 + 0.25 * smoothstep(0.03, 0.03 + edge, abs(abs(r.z / side) - 0.4));
    return c + skyColor.w * (lamps * 1.6 + windows * 1.1) * (1.0 - 0.55 * roughness) * mix(horizonColor.rgb, vec3(1.0), 0.5);
}

vec3 ambient(vec3 n)
{
    vec3 c = mix(groundColor.rgb, horizonColor.rgb, smoothstep(-1.0, 0.25, n.y));
    c = mix(c, skyColor.rgb, smoothstep(-0.25, 1.0, n.y));
    return c * (1.0 + 0.2 * n.x + 0.2 * n.z); // more from the windows and from behind the eye, so that corners of a room differ
}

float sunlight(vec3 n, float facing)
{
#ifdef SHADOWS
    // Moved off the surface by about a pixel of the map, more where the sun grazes it.
    vec3 p = (worldToShadow * vec4(worldPlace + n * sunColor.w * (1.0 + 2.0 * (1.0 - facing)), 1.0)).xyz;
    // Farther from the sun than all that throws shadows, as a floor is, there are still theirs.
    if (any(lessThan(p, vec3(0.0))) || any(greaterThan(p.xy, vec2(1.0)))) return 1.0;
    // Each look mixes four pixels of the map, so that looks two pixels apart leave no gap: four of them, or nine in fine
    // pictures. Where those at the middle and the corners agree, the last four would say the same, and where the map is
    // finer than the picture, so do two corners.
    bool fine = heightLook.y > 0.0;
    vec2 s = (fine ? 2.0 : 1.0) / vec2(textureSize(shadowMap, 0));
    float lit = 0.0;
    int i = fine ? 0 : 1;
    // A processor works through the body once more if a loop is left at its head.
    while (true)
    {
        vec2 side = i == 0 ? vec2(0.0) : i < 5 ? vec2((i & 1) * 2 - 1, (i & 2) - 1) : (i & 1) == 1 ? vec2(i - 6, 0.0) : vec2(0.0, i - 7);
        lit += texture(shadowMap, p + vec3(side * s, 0.0));
        i++;
        if (i == 9 || i == 5 && (!fine || lit == 0.0 || lit == 5.0) || i == 3 && heightLook.y < 0.0 && (lit == 0.0 || lit == 2.0)) break;
    }
    return mix(1.0, lit / float(fine ? i : i - 1), sunDirection.w);
#else
    return 1.0;
#endif
}

// How much of the light from all around reaches a surface that looks up: things close by that are higher take some.
float grounded(vec3 n)
{
#ifdef GROUNDED
    if (n.y < 0.1) return 1.0;
    vec2 at = worldPlace.xz * heightPlace.xy + heightPlace.zw;
    float here = worldPlace.y - heightLook.x;
    vec2 heights = texture(heightMap, at).rg - here;
    float near = max(heights.x - 0.004, 0.0), far = max(heights.y - 0.01, 0.0);
    return 1.0 - n.y * (0.38 * near / (near + 0.05) + 0.4 * far / (far + 0.5));
#else
    return 1.0;
#endif
}

vec3 diffuseColor, specularColor;
float roughness4, viewing;

// Light from one direction, split into what the surface scatters and what it mirrors.
void shine(vec3 n, vec3 v, vec3 l, vec3 light, inout vec3 scattered, inout vec3 reflected)
{
    float facing = dot(n, l);
    if (facing <= 0.0) return;
    vec3 h = normalize(l + v);
    float nh = max(dot(n, h), 0.0), lh = max(dot(l, h), 0.0);
    float d = nh * nh * (roughness4 - 1.0) + 1.0;
    float spread = roughness4 / (d * d);
    float visible = 0.25 / max(lh * lh * (1.0 - roughness4 * 0.5) + roughness4 * 0.25, 0.05);
    float grazing = (1.0 - lh) * (1.0 - lh);
    vec3 mirror = specularColor + (1.0 - specularColor) * grazing * grazing * (1.0 - lh);
    light *= facing;
    scattered += light * diffuseColor;
    reflected += light * mirror * min(spread * visible, 60.0);
}

vec3 bumped(vec3 n)
{
#ifdef NORMAL_MAP
    vec3 dx = dFdx(worldPlace), dy = dFdy(worldPlace);
    vec2 ux = dFdx(uv), uy = dFdy(uv);
    vec3 a = cross(dy, n), b = cross(n, dx);
    vec3 t = a * ux.x + b * uy.x, s = a * ux.y + b * uy.y;
    float size = inversesqrt(max(max(dot(t, t), dot(s, s)), 1e-20));
    vec3 bump = texture(normalMap, uv).xyz * 2.0 - 1.0;
    return normalize(t * size * bump.x * material[2].z - s * size * bump.y * material[2].z + n * bump.z);
#else
    return n;
#endif
}

// What the eye sees of a surface: the light of sun and lamps that it scatters, and the room in it as in a mirror.
vec4 seen(vec3 n, float roughness, float open, vec3 emission, float alpha)
{
    vec3 v = normalize(eye.xyz - worldPlace);
    roughness4 = roughness * roughness * roughness * roughness;
    viewing = max(dot(n, v), 0.001);

    vec3 scattered = vec3(0.0), reflected = vec3(0.0);
    float facing = dot(n, sunDirection.xyz);
    if (facing > 0.0) shine(n, v, sunDirection.xyz, sunColor.rgb * sunlight(n, facing), scattered, reflected);

#ifdef MORE_LIGHTS
    // Left at its end, as the other loop.
    for (int i = 0; ; )
    {
        vec3 to = lightPlace[i].xyz - worldPlace;
        float distance2 = max(dot(to, to), 1e-4);
        float inRange = clamp(1.0 - distance2 * distance2 * lightPlace[i].w * lightPlace[i].w, 0.0, 1.0);
        vec3 l = to * inversesqrt(distance2);
        float strength = inRange * inRange / max(distance2, 0.01);
        if (lightDirection[i].w > 0.0)
        {
            float inside = clamp(-dot(l, lightDirection[i].xyz) * lightDirection[i].w + lightEdge[i / 4][i % 4], 0.0, 1.0);
            strength *= inside * inside;
        }
        vec3 light = lightColor[i].rgb * strength;
#ifdef LIGHT_MASK
        if (lightColor[i].w > 0.0)
        {
            vec4 m = worldToMask * vec4(worldPlace, 1.0);
            vec4 mask = texture(maskMap, m.xy / m.w * vec2(0.5, -0.5) + 0.5);
            light *= toLight(mask.rgb) * mask.a;
        }
#endif
        if (strength > 0.0) shine(n, v, l, light, scattered, reflected);
        if (++i >= lightCount) break;
    }
#endif

    open *= grounded(n);
    scattered += ambient(n) * diffuseColor * open;
    // How much of the room a surface mirrors, by roughness and angle.
    vec4 r = roughness * vec4(-1.0, -0.0275, -0.572, 0.022) + vec4(1.0, 0.0425, 1.04, -0.04);
    float a004 = min(r.x * r.x, exp2(-9.28 * viewing)) * r.x + r.y;
    vec2 share = vec2(-1.04, 1.04) * a004 + r.zw;
    reflected += mirrored(reflect(-v, n), roughness) * (specularColor * share.x + share.y) * open;

#ifdef BLENDED
    // Glass is nearly clear, yet what it mirrors covers what lies behind: highlights make it solid.
    vec3 glow = (reflected + emission) * groundColor.w;
    float cover = clamp(max(glow.r, max(glow.g, glow.b)), 0.0, 1.0) * min(alpha * 4.0, 1.0);
    float solid = alpha + (1.0 - alpha) * cover;
    vec3 light = (scattered * groundColor.w * alpha + glow * max(cover, alpha)) / max(solid, 1e-4);
    return vec4(toScreen(toneMap(light)), solid);
#else
    return vec4(toScreen(toneMap((scattered + reflected + emission) * groundColor.w)), 1.0);
#endif
}

#endif

#ifdef FROM_NOTES

// The eight sides of a figure around a point, unfolded into a square.
vec3 unfolded(int note)
{
    vec2 at = vec2(note & 0xFFFF, note >> 16 & 0xFFFF) / 32767.5 - 1.0;
    vec3 n = vec3(at, 1.0 - abs(at.x) - abs(at.y));
    float under = max(-n.z, 0.0);
    n.xy -= vec2(at.x < 0.0 ? -under : under, at.y < 0.0 ? -under : under);
    return normalize(n);
}

void main()
{
    ivec4 note = texelFetch(notes, ivec2(gl_FragCoord.xy), 0);
    vec4 place = fromScreen * vec4(gl_FragCoord.xy, intBitsToFloat(note.x), 1.0);
    worldPlace = eye.xyz + place.xyz / place.w;
    vec3 base = vec3(note.z & 0x7FF, note.z >> 11 & 0x7FF, note.z >> 22 & 0x3FF) / vec3(2047.0, 2047.0, 1023.0);
    base *= base;
    vec3 look = vec3(note.w & 0x3FF, note.w >> 10 & 0xFFF, note.w >> 22 & 0x3FF) / vec3(1023.0, 4095.0, 1023.0);
    specularColor = mix(vec3(0.04), base, look.x);
    diffuseColor = base * (1.0 - look.x);
    result = seen(unfolded(note.y), look.y, look.z, vec3(0.0), 1.0);
}

#else

#ifdef NOTED
int folded(vec3 n)
{
    n /= abs(n.x) + abs(n.y) + abs(n.z);
    vec2 side = vec2(n.x < 0.0 ? -1.0 : 1.0, n.y < 0.0 ? -1.0 : 1.0);
    vec2 at = n.z < 0.0 ? (1.0 - abs(n.yx)) * side : n.xy;
    ivec2 note = ivec2(at * 32767.5 + 32768.0);
    return note.x | note.y << 16;
}
#endif

void main()
{
    vec4 base = material[0] * tint;
#ifdef BASE_MAP
    vec4 picture = texture(baseMap, uv);
    base *= vec4(toLight(picture.rgb), picture.a);
#endif
#ifdef ALPHA_TEST
    if (base.a < material[1].w) discard;
    base.a = 1.0;
#endif
#if defined(HEIGHT)
    result = vec4(worldPlace.y - flatColor.x);
#elif defined(FLAT)
    result = flatColor;
#elif defined(UNLIT)
    result = vec4(toScreen(base.rgb), base.a);
#else
    float metallic = material[2].x, roughness = material[2].y, open = 1.0;
#if defined(METALLIC_GLOSS_MAP)
    vec4 s = texture(surfaceMap, uv);
    metallic *= s.r;
    roughness = 1.0 - (1.0 - roughness) * s.a;
#elif defined(METALLIC_ROUGHNESS_MAP)
    vec4 s = texture(surfaceMap, uv);
    metallic *= s.b;
    roughness *= s.g;
#endif
#ifdef SPECULAR_SETUP
    specularColor = material[3].rgb;
#ifdef SPEC_GLOSS_MAP
    vec4 s = texture(surfaceMap, uv);
    specularColor = toLight(s.rgb);
    roughness = 1.0 - (1.0 - roughness) * s.a;
#endif
    diffuseColor = base.rgb * (1.0 - max(specularColor.r, max(specularColor.g, specularColor.b)));
#else
    specularColor = mix(vec3(0.04), base.rgb, metallic);
    diffuseColor = base.rgb * (1.0 - metallic);
#endif
    vec3 n = bumped(normalize(gl_FrontFacing ? worldNormal : -worldNormal));
    roughness = clamp(roughness, 0.06, 1.0);
#ifdef OCCLUSION_MAP
    open = texture(occlusionMap, uv).r;
#endif
#ifdef NOTED
    ivec3 c = ivec3(sqrt(clamp(base.rgb, 0.0, 1.0)) * vec3(2047.0, 2047.0, 1023.0) + 0.5);
    ivec3 look = ivec3(clamp(vec3(metallic, roughness, open), 0.0, 1.0) * vec3(1023.0, 4095.0, 1023.0) + 0.5);
    result = ivec4(floatBitsToInt(gl_FragCoord.z), folded(n), c.r | c.g << 11 | c.b << 22, look.x | look.y << 10 | look.z << 22);
#else
    vec3 emission = material[1].rgb;
#ifdef EMISSION_MAP
    emission *= toLight(texture(emissionMap, uv).rgb);
#endif
    result = seen(n, roughness, open, emission, base.a);
#endif
#endif
}

#endif
