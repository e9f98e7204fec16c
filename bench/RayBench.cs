/*
 * Times rays that fall from above into one mesh collider of hills. Hills builds the mesh as a wavy
 * grid, and a thousand prepared rays are then cast in turn.
 */
using System.Numerics;
using Engine.Physics;
using Engine.Rendering;
using Engine.Scenes;

namespace Bench;

internal static class RayBench
{
    public static void Run() => Measure.InEngine(() =>
    {
        var ground = new SceneObject("hills");
        // 708 points a side make 707 × 707 cells of two triangles, 999,698 in all.
        ground.Add<MeshCollider>(collider => collider.Mesh = Hills(708));
        // This first ray keeps whatever the first query has to prepare out of the timing.
        Colliders.Raycast(new(new(0, 50, 0), -Vector3.UnitY), out _);
        var random = new Random(1);
        var rays = new Ray[1000];
        for (var i = 0; i < rays.Length; i++)
        {
            // Rays start at height 40, above hills that reach 4 at most, and aim within 300 of the
            // middle, while the grid reaches over 350.
            var from = new Vector3(random.Next(-300, 300), 40, random.Next(-300, 300));
            rays[i] = new(from, Vector3.Normalize(new Vector3(random.Next(-300, 300), 0, random.Next(-300, 300)) - from));
        }
        var at = 0;
        Measure.Report("a ray into a million triangles", Measure.Time(() => Colliders.Raycast(rays[at++ % rays.Length], out _), 10_000), 0.1, "ms");
    });

    private static Mesh Hills(int side)
    {
        var positions = new Vector3[side * side];
        for (var z = 0; z < side; z++)
            for (var x = 0; x < side; x++)
                positions[z * side + x] = new(x - side / 2, 4 * MathF.Sin(x * 0.1f) * MathF.Cos(z * 0.13f), z - side / 2);
        var indices = new List<int>();
        for (var z = 0; z + 1 < side; z++)
            for (var x = 0; x + 1 < side; x++)
            {
                var corner = z * side + x;
                // Both triangles of a cell run the same way round, so they face the same side:
                // corner 0 gives 0, 708, 1 and 1, 708, 709.
                indices.AddRange([corner, corner + side, corner + 1, corner + 1, corner + side, corner + side + 1]);
            }
        return new("hills", positions, [.. indices]);
    }
}
