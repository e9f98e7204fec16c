// The heights around each place, mixed over a hand's width (red) and over an arm's length (green).
out vec4 result;

uniform sampler2D heightMap;
uniform vec4 look; // smaller versions of the map to look at, size of a pixel of this picture

// Four looks, so weighted that no pixel of the small version can be told from its neighbours.
float heightAt(vec2 at, float version)
{
    float size = exp2(version) / float(textureSize(heightMap, 0).x);
    vec2 p = at / size - 0.5, f = fract(p), f2 = f * f, f3 = f2 * f;
    vec2 w1 = (4.0 - 6.0 * f2 + 3.0 * f3) / 6.0;
    vec2 first = (1.0 - f) * (1.0 - f) * (1.0 - f) / 6.0 + w1;
    vec2 a = (p - f - 0.5 + w1 / first) * size, b = (p - f + 1.5 + f3 / 6.0 / (1.0 - first)) * size;
    return mix(
        mix(textureLod(heightMap, b, version).r, textureLod(heightMap, vec2(a.x, b.y), version).r, first.x),
        mix(textureLod(heightMap, vec2(b.x, a.y), version).r, textureLod(heightMap, a, version).r, first.x), first.y);
}

void main()
{
    vec2 at = gl_FragCoord.xy * look.z;
    result = vec4(heightAt(at, look.x), heightAt(at, look.y), 0.0, 0.0);
}
