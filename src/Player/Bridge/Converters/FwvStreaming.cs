namespace Player.Bridge;

/// <summary>Hands a value on in every frame, from its start until the run ends.</summary>
public abstract class FwvStreaming : FarWeaveBase
{
    /// <summary>Starts by itself when the scene begins.</summary>
    public bool startAtBeginning;

    public override void Initialize()
    {
        base.Initialize();
        if (startAtBeginning) StartTransData();
    }

    public virtual void StartTransData()
    {
        OnStartTransData();
        haveResultData = true;
    }
}
