using System.Runtime;
using Bench;
using Engine.Base;

// Measures the engine against its bounds, in one run. Say parts of names to take only some: "bench rays scenes".
Log.ToConsole = false;
Log.Written += entry => { if (entry.Level == LogLevel.Error) Console.Error.WriteLine(entry.Text); };
// As learners have it from the second start on: each kind of run remembers what had to be compiled.
ProfileOptimization.SetProfileRoot(AppContext.BaseDirectory);
ProfileOptimization.StartProfile($"{string.Join(' ', args.Take(2))}.compiled");
// Those that work all lessons take long, and want to be named. What follows them chooses lessons: "bench lessons titration".
string[] slow = ["lessons", "pictures"];
var words = args.SkipWhile(name => !slow.Contains(name)).Skip(1).ToArray();
(string Name, Action Run)[] parts =
[
    ("start", StartBench.Run),
    ("objects", SceneBench.Run),
    ("rays", RayBench.Run),
    ("drawing", DrawingBench.Run),
    ("interface", InterfaceBench.Run),
    ("still", StillBench.Run),
    ("arrivals", ArrivalBench.Run),
    ("bundles", BundleBench.Run),
    ("content", ContentBench.Run),
    ("hands", HandBench.Run),
    ("views", ViewBench.Run),
    ("pendisplay", PenDisplayBench.Run),
    ("packages", PackageBench.Run),
    ("courses", CourseBench.Run),
    ("home", HomeBench.Run),
    ("media", MediaBench.Run),
    ("chat", ChatBench.Run),
    ("speech", SpeechBench.Run),
    ("signin", SignInBench.Run),
    ("missions", MissionBench.Run),
    ("taskflows", TaskFlowBench.Run),
    ("reports", ReportBench.Run),
    ("hub", HubBench.Run),
    ("drags", DragBench.Run),
    ("bridge", BridgeBench.Run),
    ("structures", StructureBench.Run),
    ("uploads", UploadBench.Run),
    ("classes", ClassBench.Run),
    ("classroom", ClassroomBench.Run),
    ("panoramas", PanoramaBench.Run),
    ("quizzes", QuizBench.Run),
    ("resources", ResourceBench.Run),
    ("lessons", () => LessonsBench.Run(words)),
    ("pictures", () => PicturesBench.Run(words)),
];
Console.WriteLine($"{"measure",-58} {"value",10} {"",-5} {"bound",8}");
foreach (var (name, run) in parts)
    if (args.Length == 0 ? !slow.Contains(name) : args.Contains(name)) run();
return Measure.Over == 0 ? 0 : 1;
