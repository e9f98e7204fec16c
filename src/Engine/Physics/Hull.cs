using System.Numerics;
using System.Runtime.CompilerServices;
using Engine.Rendering;

namespace Engine.Physics;

/// <summary>The convex hull of a mesh: what foil drawn tightly around it would look like.</summary>
internal sealed class Hull
{
    // In sizes of the mesh. What stands out less is smoothed away, or a fine sphere would keep all its corners.
    private const float Tolerance = 5e-4f;

    private static readonly ConditionalWeakTable<Mesh, Lazy<Mesh>> Known = [];

    private readonly List<Vector3> points;
    private readonly float tolerance;
    private readonly List<Face> faces = [];

    // Reused while faces are replaced: those that a point sees, and the edges around them.
    private readonly List<Face> seen = [];
    private readonly List<(int From, int To, Face Beyond)> rim = [];
    private readonly Dictionary<int, Face> fromCorner = [];

    private sealed class Face(int a, int b, int c)
    {
        public readonly int[] Corners = [a, b, c];

        /// <summary>Behind the edges from a to b, b to c and c to a.</summary>
        public readonly Face[] Neighbors = new Face[3];

        public readonly List<int> Outside = [];
        public bool Gone;

        // In double precision: thin faces are common, and a wrong slant of one would spoil the hull.
        public double X, Y, Z, Offset;
    }

    /// <summary>The hull of a mesh, made when first asked for and shared.</summary>
    public static Mesh Of(Mesh mesh) => Known.GetValue(mesh, static mesh => new(() => new Hull(mesh).ToMesh(mesh.Name))).Value;

    private Hull(Mesh mesh)
    {
        tolerance = MathF.Max(mesh.Bounds.Size.Length() * Tolerance, mesh.Bounds.Center.Length() * 1e-5f + 1e-7f);
        // Corners closer together than this would only make faces too thin to have a direction.
        points = [.. mesh.Positions.DistinctBy(point => Vector3.Round(point / tolerance))];
        if (points.Count == 0) return;
        var (a, b, c, d) = Begin();
        var center = (points[a] + points[b] + points[c] + points[d]) / 4;
        if (Vector3.Dot(Vector3.Cross(points[b] - points[a], points[c] - points[a]), points[a] - center) < 0) (b, c) = (c, b);
        Face[] first = [Add(a, b, c), Add(a, c, d), Add(a, d, b), Add(b, d, c)];
        foreach (var face in first)
            for (var i = 0; i < 3; i++)
                face.Neighbors[i] = first.First(other => HasEdge(other, face.Corners[(i + 1) % 3], face.Corners[i]));
        Share(Enumerable.Range(0, points.Count), first);

        var waiting = new Stack<Face>(first);
        while (waiting.TryPop(out var face))
            while (!face.Gone && face.Outside.Count > 0)
                foreach (var added in Grow(face)) waiting.Push(added);
    }

    /// <summary>Four corners that are no plane. A flat mesh is given a little thickness for it.</summary>
    private (int A, int B, int C, int D) Begin()
    {
        var a = Farthest(p => -p.X);
        var b = Farthest(p => Vector3.DistanceSquared(p, points[a]));
        if (Vector3.Distance(points[a], points[b]) < tolerance) b = Thicken(Vector3.UnitX, a);
        var line = Vector3.Normalize(points[b] - points[a]);
        var c = Farthest(p => Vector3.Cross(p - points[a], line).LengthSquared());
        if (Vector3.Cross(points[c] - points[a], line).Length() < tolerance)
            c = Thicken(Vector3.Cross(line, MathF.Abs(line.X) < 0.7f ? Vector3.UnitX : Vector3.UnitY), a);
        var normal = Vector3.Normalize(Vector3.Cross(line, points[c] - points[a]));
        var d = Farthest(p => MathF.Abs(Vector3.Dot(p - points[a], normal)));
        if (MathF.Abs(Vector3.Dot(points[d] - points[a], normal)) < tolerance) d = Thicken(normal, a);
        return (a, b, c, d);
    }

    /// <summary>Doubles all points a little aside, and gives the double of one of them.</summary>
    private int Thicken(Vector3 direction, int of)
    {
        var count = points.Count;
        for (var i = 0; i < count; i++) points.Add(points[i] + Vector3.Normalize(direction) * (4 * tolerance));
        return count + of;
    }

    private int Farthest(Func<Vector3, float> reach)
    {
        var (best, most) = (0, float.NegativeInfinity);
        for (var i = 0; i < points.Count; i++)
            if (reach(points[i]) is var value && value > most) (best, most) = (i, value);
        return best;
    }

    private Face Add(int a, int b, int c)
    {
        var face = new Face(a, b, c);
        var (at, u, v) = (points[a], points[b], points[c]);
        double ux = (double)u.X - at.X, uy = (double)u.Y - at.Y, uz = (double)u.Z - at.Z;
        double vx = (double)v.X - at.X, vy = (double)v.Y - at.Y, vz = (double)v.Z - at.Z;
        double x = uy * vz - uz * vy, y = uz * vx - ux * vz, z = ux * vy - uy * vx;
        var length = Math.Sqrt(x * x + y * y + z * z);
        if (length > 0) (face.X, face.Y, face.Z) = (x / length, y / length, z / length);
        face.Offset = face.X * at.X + face.Y * at.Y + face.Z * at.Z;
        faces.Add(face);
        return face;
    }

    private double Height(Face face, int point)
    {
        var place = points[point];
        return face.X * place.X + face.Y * place.Y + face.Z * place.Z - face.Offset;
    }

    private static bool HasEdge(Face face, int from, int to)
    {
        for (var i = 0; i < 3; i++)
            if (face.Corners[i] == from && face.Corners[(i + 1) % 3] == to) return true;
        return false;
    }

    /// <summary>Gives each point that lies outside to one face that sees it.</summary>
    private void Share(IEnumerable<int> outside, IReadOnlyList<Face> among)
    {
        foreach (var point in outside)
            foreach (var face in among)
                if (Height(face, point) > tolerance)
                {
                    face.Outside.Add(point);
                    break;
                }
    }

    /// <summary>Pulls the hull out to the point farthest from a face; gives the faces that this made.</summary>
    private List<Face> Grow(Face face)
    {
        var tip = face.Outside.MaxBy(point => Height(face, point));
        var added = new List<Face>();
        // Faces that the tip lies level with should go too, or it would be joined to their edges by faces without area.
        // Where that tears the rim, they stay.
        if (!See(face, tip, tolerance * -0.02) && !See(face, tip, 0) && !See(face, tip, tolerance * 0.02))
        {
            face.Outside.Remove(tip);
            return added;
        }
        fromCorner.Clear();
        foreach (var (from, to, beyond) in rim)
        {
            var next = Add(from, to, tip);
            next.Neighbors[0] = beyond;
            for (var i = 0; i < 3; i++)
                if (beyond.Corners[i] == to && beyond.Corners[(i + 1) % 3] == from) beyond.Neighbors[i] = next;
            fromCorner[from] = next;
            added.Add(next);
        }
        foreach (var next in added)
        {
            var following = fromCorner[next.Corners[1]];
            next.Neighbors[1] = following;
            following.Neighbors[2] = next;
        }
        Share(seen.SelectMany(old => old.Outside).Where(point => point != tip), added);
        return added;
    }

    /// <summary>Removes the faces that a point sees and finds the rim around them, unless that is no single ring.</summary>
    private bool See(Face start, int tip, double least)
    {
        seen.Clear();
        rim.Clear();
        start.Gone = true;
        seen.Add(start);
        for (var at = 0; at < seen.Count; at++)
            foreach (var neighbor in seen[at].Neighbors)
                if (!neighbor.Gone && Height(neighbor, tip) > least)
                {
                    neighbor.Gone = true;
                    seen.Add(neighbor);
                }
        foreach (var face in seen)
            for (var i = 0; i < 3; i++)
                if (!face.Neighbors[i].Gone) rim.Add((face.Corners[i], face.Corners[(i + 1) % 3], face.Neighbors[i]));
        if (rim.Count > 2 && rim.DistinctBy(edge => edge.From).Count() == rim.Count) return true;
        foreach (var back in seen) back.Gone = false;
        return false;
    }

    private Mesh ToMesh(string name)
    {
        var numbers = new Dictionary<int, int>();
        var indices = faces.Where(face => !face.Gone).SelectMany(face => face.Corners)
            .Select(corner => numbers.TryGetValue(corner, out var number) ? number : numbers[corner] = numbers.Count).ToArray();
        return new(name, [.. numbers.Keys.Select(corner => points[corner])], indices);
    }
}
