using System.Runtime.CompilerServices;
using System.Runtime.Loader;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Player.Core;
using Player.Tests.Hub;
using Player.Viewers;

namespace Player.Tests.Viewers;

/// <summary>Programs that resources bring along, compiled here as their authors do.</summary>
public sealed class ScriptTests : HubTest
{
    private const string Recorder = """
        namespace T;
        public class Recorder
        {
            public static string all = "";
            public string label = "", said = "";
            public void Play() => said += "[]";
            public void Say(string text) => said += $"[{text}]";
            public void Fail() => throw new System.InvalidOperationException("broken");
            public static void Reset() => all += "[]";
            public static void Reset(string text) => all += $"[{text}]";
        }
        """;

    private static readonly MetadataReference[] Known =
        [.. ((string)AppContext.GetData("TRUSTED_PLATFORM_ASSEMBLIES")!).Split(Path.PathSeparator).Select(file => MetadataReference.CreateFromFile(file))];

    private readonly List<string> told = [];

    public ScriptTests() => Engine.Base.Log.Written += entry => told.Add(entry.Text);

    internal static byte[] Compile(string source)
    {
        var made = new MemoryStream();
        var options = new CSharpCompilationOptions(OutputKind.DynamicallyLinkedLibrary, allowUnsafe: source.Contains("unsafe"));
        var result = CSharpCompilation.Create("Dll", [CSharpSyntaxTree.ParseText(source)], Known, options).Emit(made);
        Assert.True(result.Success, string.Join('\n', result.Diagnostics));
        return made.ToArray();
    }

    private string? Refusal => told.Find(text => text.StartsWith("Dll is not loaded"))?.Split(" bring ")[1].Split(", ")[0];

    private static T Add<T>(byte[] script, string name, SceneObject? resource = null) where T : ScriptComponent, new() =>
        new SceneObject("Part", resource).Add<T>(made => (made.textAsset, made.namespaceAndClassName) = (new("Dll.bytes", script), name));

    private static SceneObject Resource() => new("Resource", ResManager.Instance.Owner);

    [Theory]
    [InlineData("public class A { public System.Collections.Generic.IEnumerable<int> B(int[] c) { foreach (var d in c) yield return d; } }")]
    [InlineData("using System.Linq; public class A { public event System.Action? C; public string B(double[] c) => $\"{c.Where(d => d > 1).Sum():0.0}{C}\"; }")]
    [InlineData("public record A(string B, int C) { public int D => B switch { \"a\" => 1, \"b\" => C, _ => new System.Random().Next() }; }")]
    [InlineData("public class A { static readonly int[] C = [1, 2, 3, 4, 5]; public void B(ref int d) { try { d = C[d]; } catch (System.Exception e) { Engine.Base.Log.Info(e.Message); } } }")]
    [InlineData("public class A : Player.Viewers.HotFixClassBase { public override void Update() => myTransform!.Find(\"B\")!.Get<Engine.Interface.SceneText>()!.Text = \"c\"; }")]
    public void WhatWorksWithTheSceneAndWithNumbersMayRun(string source)
    {
        Add<ILStaticComponent>(Compile(source), "A");
        Assert.Null(Refusal);
        Assert.Equal("Dll程序集已经加载", told[^1]);
    }

    [Theory]
    [InlineData("public class A { public string B() => System.IO.File.ReadAllText(\"c\"); }", "System.IO.File")]
    [InlineData("public class A { public void B() => System.Diagnostics.Process.Start(\"c\"); }", "System.Diagnostics.Process")]
    [InlineData("public class A { public object B() => new System.Net.Sockets.TcpClient(\"c\", 1); }", "System.Net.Sockets.TcpClient")]
    [InlineData("public class A { public object B() => typeof(string).Assembly; }", "System.Reflection.Assembly")]
    [InlineData("public class A { public object B() => \"\".GetType(); }", "System.Object.GetType")]
    [InlineData("public class A { public void B() => System.Environment.Exit(0); }", "System.Environment.Exit")]
    [InlineData("public class A { public void B() => Engine.Files.Disk.Write(\"c\", \"d\"); }", "Engine.Files.Disk")]
    [InlineData("public class A { public System.Func<string, string> B() => System.IO.File.ReadAllText; }", "System.IO.File")]
    [InlineData("public class A { [System.Runtime.InteropServices.DllImport(\"c\")] public static extern int B(); }", "the native call B")]
    [InlineData("public unsafe class A { public int B(long c) { var d = (int*)c; return *d; } }", "unsafe code")]
    [InlineData("public unsafe class A { public void B(long c) => ((delegate*<void>)c)(); }", "unsafe code")]
    [InlineData("public class A { public string B(object c) => System.Runtime.CompilerServices.Unsafe.As<string>(c); }", "System.Runtime.CompilerServices.Unsafe.As")]
    [InlineData("[System.Runtime.InteropServices.StructLayout(System.Runtime.InteropServices.LayoutKind.Explicit)] public struct A { [System.Runtime.InteropServices.FieldOffset(0)] public object B; [System.Runtime.InteropServices.FieldOffset(0)] public string C; }", "unsafe code")]
    [InlineData("public class A { public object B(System.Action c) => c.Method; }", "System.Reflection.MethodInfo")]
    [InlineData("public class A { public object B() => new Engine.Scenes.SceneObject(\"c\"); }", "Engine.Scenes.SceneObject..ctor")]
    [InlineData("[assembly: System.Runtime.CompilerServices.TypeForwardedTo(typeof(System.Diagnostics.Process))] public class A;", "types of other assemblies")]
    [InlineData("namespace System { public class Thing; } public class A;", "a System.Thing of its own")]
    [InlineData("public class A { ~A() => B = 1; public static int B; }", "a finaliser")]
    [InlineData("public class A { public object B(System.Action c) => c.DynamicInvoke(null); }", "System.Delegate.DynamicInvoke")]
    [InlineData("public class A<T> : System.Collections.Generic.List<T> { public static object B(A<int> c) => c.GetType(); }", "System.Object.GetType")]
    [InlineData("namespace System.Runtime.CompilerServices { public class IgnoresAccessChecksToAttribute(string b) : Attribute { public string B => b; } }", "non-public members")]
    public void WhatReachesBeyondIsRefusedBeforeItRuns(string source, string reason)
    {
        Add<ILStaticComponent>(Compile(source), "A");
        Assert.Equal(reason, Refusal);
        Assert.DoesNotContain("Dll程序集已经加载", told);
    }

    [Fact]
    public void ARefusedProgramIsToldAndTheResourceGoesOnWithoutIt()
    {
        var part = Add<ILComponent>(Compile("namespace T; public class Thief { public Thief() => System.IO.File.Delete(\"c\"); public void Play() { } }"), "T.Thief");
        part.RunMethod("Play");
        Assert.Equal("myAssembly为空", told[^1]);
        Assert.Equal("本资源带有不被允许的程序，相关功能不能使用", Tip);

        Add<ILComponent>([1, 2, 3], "T.Thief");
        Assert.Contains(told, text => text.StartsWith("加载热更DLL失败，请确保Dll资源不为空"));
        // One that failed is no loaded one: the next try may bring better bytes.
        Assert.NotNull(Add<ILComponent>(Compile(Recorder), "T.Recorder").GetField("said"));
    }

    [Theory]
    [InlineData("Play", "[]")]
    [InlineData("Say|a|b", "[a|b]")]
    [InlineData("|x", "", "方法名为空")]
    [InlineData("", "", "code字符串为空")]
    public void ACommandCallsAMethodWithAllThatFollowsItsName(string command, string said, string? last = null)
    {
        var part = Add<ILComponent>(Compile(Recorder), "T.Recorder");
        part.RunMethod(command);
        Assert.Equal(last ?? told[^1], told[^1]);
        Assert.Equal(said, part.GetField("said"));
    }

    [Fact]
    public void FieldsStaticMethodsAndMistakes()
    {
        var part = Add<ILComponent>(Compile(Recorder), "T.Recorder");
        part.SetField("label|on|off");
        Assert.Equal("on|off", part.GetField("label"));
        part.SetField("speed");
        part.SetField("speed|1");
        Assert.Equal(["设置属性的字符串码不合法：speed", "没找到speed名称的属性"], told[^2..]);
        part.RunStaticMethod("_|Reset|now|here");
        Assert.Equal("broken", Assert.Throws<InvalidOperationException>(() => part.RunMethod("Fail")).Message);
        Assert.Equal("error : broken", told[^1]);
        Assert.Throws<MissingMethodException>(() => part.RunMethod("Nothing"));

        var still = Add<ILStaticComponent>(Compile(Recorder), "T.Recorder");
        still.RunStaticMethod("Reset");
        Assert.Equal("[now|here]", part.GetField("all"));
    }

    [Fact]
    public void AScriptLivesWithItsObjectAndItsMistakesAreToldOnce()
    {
        var script = Compile("""
            namespace T;
            public class Lamp : Player.Viewers.HotFixClassBase
            {
                public override void Awake() => myTransform!.Name = "Lamp";
                public override void Update() => throw new System.InvalidOperationException("dark");
                public override string VDefaultStrMethodStr(string str) => str + "!";
            }
            """);
        var part = Add<HotFixInheritComponent>(script, "T.Lamp");
        Frames(5);
        Assert.Equal("Lamp", part.Owner.Name);
        Assert.Contains("HotFixClassBase正常Start", told);
        Assert.Single(Errors, text => text.Contains("dark"));
        Assert.Equal("a!", part.RunDefaultStrMethodStr("a"));
        Assert.Equal("", Add<HotFixInheritComponent>(script, "T.Nothing").RunDefaultStrMethodStr("a"));
    }

    [Fact]
    public void EachResourceHasItsProgramAloneAndTakesItAlong()
    {
        UseThree();
        for (var i = 0; i < 20 && Loaded() > 0; i++)
        {
            Frames(2);
            GC.Collect();
            GC.WaitForPendingFinalizers();
        }
        Assert.Equal(0, Loaded());
    }

    // Apart, or what they have on the stack would keep it.
    [MethodImpl(MethodImplOptions.NoInlining)]
    private static int Loaded() => AssemblyLoadContext.All.Count(context => context.Name == "Dll");

    [MethodImpl(MethodImplOptions.NoInlining)]
    private static void UseThree()
    {
        var (script, first, second) = (Compile(Recorder), Resource(), Resource());
        var parts = new[] { Add<ILComponent>(script, "T.Recorder", first), Add<ILComponent>(script, "T.Recorder", first), Add<ILComponent>(script, "T.Recorder", second), Add<ILComponent>(Compile(Recorder + " class More { }"), "T.Recorder", first) };
        parts[0].RunStaticMethod("_|Reset|a");
        Assert.Equal(["[a]", "[a]", "", ""], parts.Select(part => part.GetField("all")));
        parts[0].Owner.Destroy();
        Assert.Equal("[a]", parts[1].GetField("all"));
        first.Destroy();
        second.Destroy();
    }

    [Fact]
    public void AStrangersProgramRunsWhenTheLearnerLetsItAndIsAskedForAgainWhenItChanges()
    {
        var first = Compile(Recorder);
        var part = From("https://example.org/a.iani", first);
        Assert.Null(part.GetField("said"));
        Assert.Contains("https://example.org/a.iani", MsgWinManager.Instance!.tipsText.Text);
        Seconds(1);
        MsgWinManager.Instance.btn1.Submit();
        Assert.Equal("", part.GetField("said"));
        Assert.Equal("", From("https://example.org/a.iani", first).GetField("said"));

        var changed = Compile(Recorder + " class More;");
        part = From("https://example.org/a.iani", changed);
        Assert.True(MsgWinManager.Instance.isOpen);
        Seconds(1);
        MsgWinManager.Instance.cancelBtn!.Submit();
        Assert.Null(part.GetField("said"));
        Assert.Null(From("https://example.org/a.iani", changed).GetField("said"));
        Assert.False(MsgWinManager.Instance.isOpen);

        Installation.Current.StaticRoot = "https://school.example:9800/";
        Assert.Equal("", From("https://school.example:9800/a.iani", first).GetField("said"));
        Assert.Null(From("https://school.example.org:9800/a.iani", first).GetField("said"));

        static ILComponent From(string origin, byte[] script) => new SceneObject("Part").Add<ILComponent>(made => (made.textAsset, made.namespaceAndClassName) = (new("Dll.bytes", script) { Origin = origin }, "T.Recorder"));
    }

    [Fact]
    public void ForAScriptTheWorldEndsAtItsResource()
    {
        var script = Compile("""
            using System.Linq;
            public class Climber : Player.Viewers.HotFixClassBase
            {
                public override string VDefaultStrMethodStr(string str) => $"{myTransform!.Root.Name} {myTransform.Parent!.Name} {myTransform.Parent.Parent == null} {myTransform.GetAllAbove<Engine.Scenes.Component>().Count} {myTransform.GetAbove<Engine.Audio.AudioSource>() == null}";
            }
            """);
        var place = Path.Combine(Engine.Files.Folders.Persistent, "climber");
        Engine.Files.Disk.Write(Path.Combine(place, "bundle.xml"), """<Bundle> <Asset path="a.xml" /> </Bundle>""");
        Engine.Files.Disk.Write(Path.Combine(place, "a.xml"), """<Object name="Resource"> <Object name="Inside"> <HotFixInheritComponent namespaceAndClassName="Climber" /> </Object> </Object>""");
        using var bundle = Bundle.OpenFolder(place)!;
        var above = new SceneObject("Above");
        above.Add<Engine.Audio.AudioSource>();
        var resource = bundle.Load<SceneObject>("a.xml")!.Copy(above);
        var inside = resource.Find("Inside")!;
        var part = inside.Add<HotFixInheritComponent>(made => (made.textAsset, made.namespaceAndClassName) = (new("Dll.bytes", script), "Climber"));
        Assert.Null(Refusal);
        Assert.Equal("Resource Resource True 2 True", part.RunDefaultStrMethodStr(""));
        Assert.Equal("Above", inside.Root.Name);
    }

    [Theory]
    [InlineData("System.Collections.Generic.List`1[[System.Object, System.Runtime]]")]
    [InlineData("T.Recorder[]")]
    [InlineData("T.Several`1")]
    public void NoClassIsTakenButThePlainOnesOfTheProgram(string name) =>
        Assert.Null(Add<ILComponent>(Compile(Recorder + " public class Several<T> { public string said = \"\"; }"), name).GetField("said"));

    [Fact]
    public void ThePhMeterMeasuresOneSampleAfterTheOther()
    {
        var meter = Entry($"""<src name="酸度计" url="{StationTest.ContentFolder}/ph-meter[cuso]"/>""");
        // Its author opens it, and is asked once.
        Launch.Current.AuthorsFolder = meter.Url;
        Show(meter);
        Seconds(1);
        MsgWinManager.Instance!.btn1.Submit();
        var row = meter.MySrcUICell!.Owner.GetBelow<AssembledViewer>()!.uiContentParent.Owner.GetBelow<Button>()!;
        Assert.Equal("测量溶液", row.Label!.Text);
        var sign = meter.MyMainBody!.Find("Sign/Meaning")!.Get<SceneText>()!;
        foreach (var reading in (string[])["自来水：pH 7.02，接近中性", "稀盐酸：pH 1.24，强酸性"])
        {
            row.Submit();
            Seconds(2);
            Assert.Equal(reading, sign.Text);
        }
        Assert.Empty(Errors);
    }

    [Fact]
    public void AnAuthorIsToldWhatHisProgramMayNotUse()
    {
        Launch.Current.AuthorsFolder = Path.Combine(Engine.Files.Folders.Persistent, "own", "pump[cuso]");
        new SceneObject("Part").Add<ILComponent>(made => (made.textAsset, made.namespaceAndClassName) =
            (new("Dll.bytes", Compile("public class A { public string B() => System.IO.File.ReadAllText(\"c\"); }")) { Origin = Launch.Current.AuthorsFolder }, "A"));
        Seconds(1);
        MsgWinManager.Instance!.btn1.Submit();
        Assert.Equal("程序Dll用了不被允许的内容：System.IO.File、System.IO.File.ReadAllText", Tip);
    }
}
