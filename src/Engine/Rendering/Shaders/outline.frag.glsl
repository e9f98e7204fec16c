out vec4 result;

uniform sampler2D baseMap; // red where the shape is, green where it can be seen
uniform vec4 front;
uniform vec4 hidden;
uniform vec4 size; // of a pixel, then the line's width, then the number of looks around

// A sixteenth of a turn.
vec2 next(vec2 way) { return vec2(way.x * 0.9238795 - way.y * 0.3826834, way.x * 0.3826834 + way.y * 0.9238795); }

void main()
{
    vec2 here = gl_FragCoord.xy * size.xy;
    vec2 shape = texture(baseMap, here).rg;
    if (shape.r > 0.99) discard;
    // Is there shape within the line's width? An outer ring finds it; an inner one finds what is thinner than the line.
    // A processor goes round only as long as any of its pixels has to: the number of looks must not be known beforehand.
    float found = 0.0;
    vec2 way = vec2(1.0, 0.0);
    for (int i = 0; i < int(size.w) && found < 1.0 && shape.r <= 0.99; i++)
    {
        found = max(found, texture(baseMap, here + way * size.xy * size.z).r);
        if ((i & 1) == 0) found = max(found, texture(baseMap, here + way * size.xy * size.z * 0.5).r);
        way = next(way);
    }
    if (found <= 0.0) discard;
    // Where it can be seen is known in whole pixels only, so that the line's own edge has to look a little farther.
    float seen = 0.0;
    way = vec2(1.0, 0.0);
    for (int i = 0; i < int(size.w) && seen < 1.0 && found > 0.0; i++)
    {
        seen = max(seen, texture(baseMap, here + way * size.xy * (size.z + 1.0)).g);
        if ((i & 1) == 0) seen = max(seen, texture(baseMap, here + way * size.xy * size.z * 0.5).g);
        way = next(way);
    }
    vec4 color = mix(hidden, front, clamp(seen / found, 0.0, 1.0));
    result = vec4(color.rgb, color.a * found * (1.0 - min(shape.r, shape.g)));
}
