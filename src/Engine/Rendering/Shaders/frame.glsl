// What every program of a view shares. Filled by FrameData, in this order.
#define MAX_LIGHTS 8
layout(std140) uniform Frame
{
    mat4 worldToClip;
    mat4 worldToShadow;
    mat4 worldToMask;
    vec4 eye;              // place
    vec4 sunDirection;     // towards the sun; w: how dark its shadows are
    vec4 sunColor;         // w: size of a shadow pixel in the world
    vec4 skyColor;         // w: how bright the room's lamps shine in mirrors
    vec4 horizonColor;
    vec4 groundColor;      // w: brightness of the whole picture
    vec4 heightPlace;      // from x and z in the world to a place in the height map: scale, offset
    vec4 heightLook;       // lowest height; y: 1 in fine pictures, -1 in quick ones that are less fine than the sun's map
    vec4 lightPlace[MAX_LIGHTS];      // w: 1 / range²
    vec4 lightColor[MAX_LIGHTS];      // w: 1 when the light passes through the mask picture
    vec4 lightDirection[MAX_LIGHTS];  // w: scale of a spot's edge, 0 for a point light
    vec4 lightEdge[MAX_LIGHTS / 4];    // offset of a spot's edge
    int lightCount;
};
