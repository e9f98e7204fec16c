out vec4 result;

uniform sampler2D baseMap; // red where the shape is, green where it can be seen
uniform vec4 front;
uniform vec4 hidden;
uniform vec4 size; // of a pixel, then the line's width

void main()
{
    vec2 here = gl_FragCoord.xy * size.xy;
    float inside = texture(baseMap, here).r;
    if (inside > 0.99) discard;
    // Is there shape within the line's width? An outer ring finds it; an inner one finds what is thinner than the line.
    vec2 found = vec2(0.0);
    for (int i = 0; i < 16; i++)
    {
        float angle = float(i) * 0.3926991;
        vec2 way = vec2(cos(angle), sin(angle)) * size.xy;
        found = max(found, texture(baseMap, here + way * (size.z - 0.5)).rg);
        if ((i & 1) == 0) found = max(found, texture(baseMap, here + way * size.z * 0.5).rg);
    }
    vec4 color = mix(hidden, front, clamp(found.g / max(found.r, 0.01), 0.0, 1.0));
    result = vec4(color.rgb, color.a * found.r * (1.0 - inside));
}
