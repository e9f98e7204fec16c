out vec4 result;

uniform sampler2D baseMap; // red where the shape is, green where it can be seen
uniform vec4 front;
uniform vec4 hidden;
uniform vec4 size; // of a pixel, then the line's width

vec2 toward(int i) { return vec2(cos(float(i) * 0.3926991), sin(float(i) * 0.3926991)) * size.xy; }

void main()
{
    vec2 here = gl_FragCoord.xy * size.xy;
    vec2 shape = texture(baseMap, here).rg;
    if (shape.r > 0.99) discard;
    // Is there shape within the line's width? An outer ring finds it; an inner one finds what is thinner than the line.
    float found = 0.0;
    for (int i = 0; i < 16; i++)
    {
        vec2 way = toward(i);
        found = max(found, texture(baseMap, here + way * size.z).r);
        if ((i & 1) == 0) found = max(found, texture(baseMap, here + way * size.z * 0.5).r);
    }
    if (found <= 0.0) discard;
    // Where it can be seen is known in whole pixels only, so that the line's own edge has to look a little farther.
    float seen = 0.0;
    for (int i = 0; i < 16; i++)
    {
        vec2 way = toward(i);
        seen = max(seen, texture(baseMap, here + way * (size.z + 1.0)).g);
        if ((i & 1) == 0) seen = max(seen, texture(baseMap, here + way * size.z * 0.5).g);
    }
    vec4 color = mix(hidden, front, clamp(seen / found, 0.0, 1.0));
    result = vec4(color.rgb, color.a * found * (1.0 - min(shape.r, shape.g)));
}
