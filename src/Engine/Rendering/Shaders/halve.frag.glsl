// The next smaller version of a map.
out vec4 result;

uniform sampler2D heightMap;

void main()
{
    ivec2 at = ivec2(gl_FragCoord.xy) * 2;
    result = 0.25 * (texelFetch(heightMap, at, 0) + texelFetch(heightMap, at + ivec2(1, 0), 0)
        + texelFetch(heightMap, at + ivec2(0, 1), 0) + texelFetch(heightMap, at + ivec2(1, 1), 0));
}
