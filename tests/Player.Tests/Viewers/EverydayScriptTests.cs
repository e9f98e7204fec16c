/*
 * Checks that ScriptCheck accepts ordinary C# as authors write it. Each case is a run of
 * statements that is set into the Start method of a fixed script, compiled with
 * ScriptTests.Compile and handed to ScriptCheck.Complaints together with what ScriptAccess.Read
 * returns. The complaints must match exactly: none for ordinary statements, and ScriptCheck.Unsafe
 * for the stackalloc case. The test never calls Start itself, so a case may hold statements that
 * would throw when run, such as the one with NotImplementedException.
 */
using Player.Viewers;

namespace Player.Tests.Viewers;

/// <summary>What authors write every day may run.</summary>
public sealed class EverydayScriptTests : PlayerTest
{
    /// <summary>
    /// Each string must compile on its own inside Start, using the script's text, name, count, list
    /// and Changed and its types Day, Point and Thing. Engine types from namespaces that the script
    /// does not import, such as Engine.Physics.BoxCollider, are written in full. Leaving complaint
    /// out means that nothing may be reported. The last case compiles without the unsafe keyword
    /// because stackalloc goes into a Span, yet it must be reported. Keeping the cases small lets a
    /// failure point to the construct that was refused.
    /// </summary>
    [Theory]
    [InlineData("foreach (var letter in name) text += letter;")]
    [InlineData("foreach (var child in myTransform!.Children) child.Active = !child.Active;")]
    [InlineData("for (var i = 0; i < myTransform!.Children.Length; i++) myTransform.Child(i).LocalPosition += new Vector3(0, i, 0);")]
    [InlineData("count = Convert.ToInt32(name) + Convert.ToInt32(2.5);")]
    [InlineData("List<int> numbers = [1, 2]; int[] more = [.. numbers, 3]; IReadOnlyList<string> names = [\"a\", name]; count = numbers.Count + more.Length + names.Count;")]
    [InlineData("count = int.TryParse(name, out var number) ? number : throw new ArgumentException(name);")]
    [InlineData("throw new NotImplementedException();")]
    [InlineData("try { count = 1 / count; } catch (DivideByZeroException) { count = 0; } catch (OverflowException e) when (e.Message.Length > 0) { } finally { count++; }")]
    [InlineData("try { Dictionary<string, int> known = new() { [\"a\"] = 1 }; count = known[name]; } catch (KeyNotFoundException e) { Log.Error(e.Message, e); } catch (NullReferenceException) { throw; }")]
    [InlineData("object o = count; try { text = (string)o; } catch (InvalidCastException) { text = o.ToString()!; }")]
    [InlineData("lock (list) list.Add(name);")]
    [InlineData("text = Guid.NewGuid().ToString(\"N\");")]
    [InlineData("text = Regex.Replace(name, \"[0-9]+\", \"\"); if (Regex.IsMatch(text, \"^a\")) text = Regex.Match(text, \"b\").Value;")]
    [InlineData("foreach (Match found in Regex.Matches(name, \"(a)(b)\")) text += found.Groups[1].Value;")]
    [InlineData("if (myTransform!.Get<Engine.Physics.BoxCollider>() is { } box) box.Enabled = false;")]
    [InlineData("if (myTransform!.GetBelow<Engine.Physics.Collider>() is { } any) any.Enabled = true;")]
    [InlineData("myTransform!.Get<Engine.Interface.Button>()!.onClick.Add(() => count++);")]
    [InlineData("myTransform!.GetBelow<Engine.Interface.Toggle>()!.onValueChanged.Add(on => text = on ? \"on\" : \"off\");")]
    [InlineData("myTransform!.GetBelow<Engine.Interface.Slider>()!.onValueChanged.Add(value => text = value.ToString(\"0.0\"));")]
    [InlineData("text = string.Join(\", \", list) + string.Join(' ', 1, 2, 3) + string.Concat(name, text, name, text, name, text);")]
    [InlineData("text = string.Format(\"{0} {1:0.00} {2} {3}\", name, 1.5, count, text);")]
    [InlineData("text = name.Split(',')[0].Trim().ToUpper().Replace(\"A\", \"b\").PadLeft(4)[1..^1];")]
    [InlineData("text = name switch { \"a\" => \"1\", { Length: > 3 } => \"2\", _ => \"3\" };")]
    [InlineData("var (a, b) = (1, 2f); (a, count) = (count, a); text = (a, b).ToString();")]
    [InlineData("list.Sort((a, b) => string.Compare(a, b, StringComparison.Ordinal)); list.RemoveAll(one => one.Length == 0); list.ForEach(one => text += one);")]
    [InlineData("text = list.Where(one => one != \"\").OrderBy(one => one.Length).Select(one => one + \"!\").FirstOrDefault() ?? \"none\";")]
    [InlineData("foreach (var group in list.GroupBy(one => one.Length).ToDictionary(one => one.Key, one => one.Count())) count += group.Value;")]
    [InlineData("var queue = new Queue<int>(); queue.Enqueue(1); var stack = new Stack<int>([1]); count = queue.Dequeue() + stack.Pop(); var set = new HashSet<string> { name }; foreach (var one in set) text += one;")]
    [InlineData("var linked = new LinkedList<int>(); linked.AddLast(1); var sorted = new SortedDictionary<string, int> { [\"a\"] = 1 }; foreach (var (key, value) in sorted) text += key + value;")]
    [InlineData("text = DateTime.Now.ToString(\"HH:mm\") + (DateTime.Now - DateTime.Today).TotalSeconds + TimeSpan.FromSeconds(3);")]
    [InlineData("var builder = new StringBuilder(); builder.Append(name).AppendLine().Append(count).Insert(0, \"a\"); text = builder.ToString();")]
    [InlineData("text = $\"{name,5}{count:000}{1.5f:0.0}{(count > 1 ? \"s\" : \"\")}\";")]
    [InlineData("count = Math.Clamp((int)MathF.Round(2.5f), 0, 3) + (int)Math.Sqrt(Math.Abs(-4)) + Random.Shared.Next(3); var more = (uint)count; count = (int)(more % 7u); count = new[] { 1, 2 }[more];")]
    [InlineData("myTransform!.LocalRotation = Quaternion.CreateFromAxisAngle(Vector3.UnitY, MathF.PI * Engine.Base.Time.Delta); myTransform.Position = Vector3.Lerp(myTransform.Position, Vector3.Zero, 0.5f);")]
    [InlineData("myTransform!.Get<Engine.Rendering.MeshRenderer>()!.Material.SetColor(\"_BaseColor\", new Engine.Rendering.Color(1, 0, 0, 1));")]
    [InlineData("foreach (Day day in Enum.GetValues<Day>()) text += day; if (Enum.TryParse<Day>(name, out var found)) text = found.ToString(); count = (int)Day.Sunday;")]
    [InlineData("IEnumerable<int> Count() { for (var i = 0; i < 3; i++) yield return i; } foreach (var i in Count()) count += i;")]
    [InlineData("Func<int, int> twice = x => x * 2; Action<string> say = x => text = x; say(twice(count).ToString()); Changed?.Invoke(name); Changed += x => text = x;")]
    [InlineData("using var thing = new Thing(); text = thing.Name;")]
    [InlineData("int? maybe = null; count = maybe ?? 3; if (maybe.HasValue) count = maybe.Value; text = nameof(count);")]
    [InlineData("var grid = new int[3, 3]; grid[1, 2] = 5; count = grid[1, 2] + grid.GetLength(0); var rows = new int[2][]; rows[0] = new int[3]; Array.Sort(rows[0]); count += rows[0].Max();")]
    [InlineData("count = text.IndexOf('a') + (char.IsDigit('1') ? 1 : 0) + 'a' + text[0] + (int)char.GetNumericValue('4'); text = new string('-', 3) + name.Substring(1) + text.Contains(\"a\") + string.IsNullOrEmpty(name);")]
    [InlineData("var copy = new Point(1, 2) with { X = 3 }; text = copy + \"\" + (copy == new Point(3, 2));")]
    [InlineData("Span<int> few = stackalloc int[3]; count = few.Length;", ScriptCheck.Unsafe)]
    public void IsNotRefused(string statements, string? complaint = null)
    {
        // The two dollar signs make only double braces a placeholder, so the single braces stay
        // part of the script: "count = 1;" yields "Start() { count = 1; }". All cases share this
        // text. Dropping a using, field or type from it would stop the cases that need it from
        // compiling, which says nothing about what the check refuses. myTransform is not declared
        // here and comes from the base class. Changed has to be declared in A itself, because C#
        // lets an event be invoked only inside the class that declares it.
        var script = ScriptTests.Compile($$"""
            using System; using System.Collections.Generic; using System.Linq; using System.Numerics; using System.Text; using System.Text.RegularExpressions; using Engine.Base; using Engine.Scenes;
            public enum Day { Monday, Sunday }
            public record Point(int X, int Y);
            public class Thing : IDisposable { public string Name { get; set; } = "a"; public void Dispose() { } }
            public class A : Player.Viewers.HotFixClassBase
            {
                private string text = "", name = "abc"; private int count; private readonly List<string> list = [];
                public event Action<string>? Changed;
                public override void Start() { {{statements}} }
            }
            """);
        // The lists are compared whole, so an unexpected extra complaint fails even the stackalloc
        // case, as does the same complaint given twice. The access rules are read afresh for each
        // case and not made up here, which means that a change to what ScriptAccess.Read returns
        // is tried against all of these statements. When an ordinary construct loses its
        // permission, the failing case shows the complaint that its author would cause.
        Assert.Equal(complaint is null ? [] : [complaint], ScriptCheck.Complaints(script, ScriptAccess.Read()));
    }
}
