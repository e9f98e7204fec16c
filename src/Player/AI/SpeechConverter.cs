using Engine.Scenes;
using Player.Bridge;

namespace Player.AI;

/// <summary>
/// What converters share that listen or speak: a connection over which a task runs. It is started, takes and gives text and
/// sound, is told that nothing further follows, and tells when it has finished.
/// </summary>
public abstract class SpeechConverter : ServiceConverter
{
    /// <summary>Where a whole class speaks at once, services take each connection, but refuse some tasks, and none of them a moment later.</summary>
    private const int MostRefusals = 2;
    protected const float BetweenTries = 0.5f;

    /// <summary>How often the present task was refused before it began.</summary>
    protected int refusals;

    /// <summary>So many seconds a service may take to answer.</summary>
    public float patience = 10;

    /// <summary>Keeps the sound of each run as a file in the learner's folder.</summary>
    public bool voiceRecord;

    /// <summary>The bytes of the run's sound, while it is kept.</summary>
    protected readonly List<byte> bytesList = [];

    /// <summary>Events are texts, and may come in pieces.</summary>
    private protected readonly JsonPieces events = new();

    protected WebsocketDataPort? dataPort;

    [Authored] protected string workspace = "", userAgent = "", dataInspection = "enable";

    protected override bool HasAccess => url.Length > 0 && Key.Length > 0 && workspace.Length > 0;

    /// <summary>Whether there is a service to talk to; without one a run only shows that the wiring is right.</summary>
    public bool IsSetUp => FindsAccess();

    protected bool IsConnected => dataPort != null && dataPort.IsOpen;

    public override void Initialize()
    {
        base.Initialize();
        if (dataPort == null) dataPort = Owner.GetAll<WebsocketDataPort>().Find(port => !Owner.GetAll<SpeechConverter>().Exists(other => other.dataPort == port)) is { } free ? free : Owner.Add<WebsocketDataPort>();
    }

    /// <summary>Connects unless it is connected, or about to be. Each run does so anew: a service closes connections that stand idle, which shows only at the next word.</summary>
    protected void Connect()
    {
        if (dataPort == null || dataPort.IsOpen || dataPort.IsConnecting || url.Length == 0) return;
        List<KeyValuePair<string, string>> headers = [new("Authorization", "bearer " + Key)];
        if (userAgent.Length > 0) headers.Add(new("user-agent", userAgent));
        if (workspace.Length > 0) headers.Add(new("X-DashScope-WorkSpace", workspace));
        headers.Add(new("X-DashScope-DataInspection", dataInspection));
        dataPort.InitializePort(url, headers);
    }

    protected void Disconnect()
    {
        if (dataPort == null) return;
        dataPort.ClearTask();
        dataPort.ClosePort();
    }

    /// <summary>Connects anew for a task that was refused: with that, services close the connection.</summary>
    /// <returns>False if it was refused too often.</returns>
    protected bool TriesAgain()
    {
        if (refusals++ >= MostRefusals) return false;
        Disconnect();
        events.Clear();
        Connect();
        return true;
    }

    protected override void Configure(string name, string value)
    {
        if (name == nameof(workspace)) workspace = value;
        else if (name == nameof(userAgent)) userAgent = value;
        else if (name == nameof(dataInspection)) dataInspection = value;
        else base.Configure(name, value);
    }

    /// <summary>Writes what was kept of the run's sound.</summary>
    protected void SaveRecording(string folder, int sampleRate)
    {
        if (bytesList.Count == 0) return;
        SoundUtility.Keep(folder, "", file => SoundUtility.SaveWav(file, [.. bytesList], sampleRate, 1, 16));
        bytesList.Clear();
    }
}
