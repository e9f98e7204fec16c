using Engine.Base;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>Begins a chain at the camera. Several can look through it at the same time.</summary>
public abstract class FwvCamera : FwvDevice
{
    /// <summary>Without one the port that woke last is taken.</summary>
    public WebCameraDataPort? dataPort;

    /// <summary>Gets the first picture of a run.</summary>
    public SceneEvent drivingEventByFirstDatum = new();

    private protected override string PortKind => "摄像头";

    private protected override DevicePort Bind()
    {
        if (dataPort == null) dataPort = WebCameraDataPort.Instance;
        if (dataPort == null) dataPort = Owner.Add<WebCameraDataPort>();
        // Whoever looks through it already has chosen.
        if (!dataPort.IsOpen) dataPort.InitializePort(0, true, false);
        return dataPort;
    }

    // Somebody else may have opened it without.
    private protected override void OnReading(bool begins)
    {
        if (begins) dataPort!.toTex2D = true;
    }

    private protected void DriveFirst()
    {
        haveResultData = true;
        if (!drivenByFirstDatum) DriveEventWithTexture2D(drivingEventByFirstDatum, dataPort!.resultTex2D, ref drivenByFirstDatum);
    }
}

/// <summary>Takes one photograph, half a second after the camera has begun to see, and switches it off.</summary>
public sealed class FwvCameraToTexture : FwvCamera
{
    private protected override IEnumerator<IWait?> ProcessInfo()
    {
        for (var began = Now; dataPort == null || !dataPort.IsOpen;)
        {
            if (Now - began > 10)
            {
                Log.Error("摄像头启动超时，抓取中止", source: this);
                EndTransData();
                yield break;
            }
            yield return null;
        }
        yield return Wait.Seconds(0.5f);
        if (dataPort != null)
        {
            dataPort.UpdateWebCamTextureToTexture2D();
            DriveFirst();
        }
        yield return null;
        EndTransData();
    }
}

/// <summary>Hands the camera's picture on in every frame until the run ends.</summary>
public sealed class FwvCameraToTextureStream : FwvCamera
{
    public SceneEvent drivingEventAllways = new(), drivingEventByLastDatum = new();

    private protected override IEnumerator<IWait?> ProcessInfo()
    {
        while (dataPort == null || dataPort.resultTex2D is null) yield return null;
        DriveFirst();
    }

    protected override void OnUpdateDrivingEvent()
    {
        if (dataPort != null && dataPort.resultTex2D is { } picture) DriveEventWithTexture2D(drivingEventAllways, picture, ref transferring);
    }

    private protected override void OnEnding()
    {
        if (!drivenByLastDatum && haveResultData && dataPort != null && dataPort.resultTex2D is { } picture) DriveEventWithTexture2D(drivingEventByLastDatum, picture, ref drivenByLastDatum);
    }
}

/// <summary>Says that a run has begun. What a camera's picture would be as JSON is not settled.</summary>
public sealed class FwvCameraToJson : FarWeaveBase
{
    public void StartTransData() => OnStartTransData();
}
