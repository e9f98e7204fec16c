using Engine.Base;
using Engine.Scenes;
using Player.Core;

namespace Player.Bridge;

/// <summary>Looks at a device again and again, from the moment on in which its port is open.</summary>
public abstract class FwvDeviceReader : FwvDevice
{
    /// <summary>How many seconds pass between two looks; 0 for one in every frame.</summary>
    public float resultDataStringInterval = 0.1f;

    /// <summary>How many seconds an attempt to connect may take; 0 for any time.</summary>
    private protected virtual float Patience => 0;

    private protected virtual void OnConnected() { }

    /// <summary>Begins to ask a device that has to be asked; <see cref="Read"/> follows when it has answered.</summary>
    private protected virtual Task? Ask() => null;

    /// <summary>Takes what there is.</summary>
    private protected abstract void Read();

    private protected override IEnumerator<IWait?> ProcessInfo()
    {
        double began = Now, tried = began;
        while (Port == null || !Port.IsOpen)
        {
            KeepTrying();
            if (Patience > 0 && Now - began > Patience)
            {
                Log.Warn(PortKind + "连接超时，接收中止", this);
                // Whoever works a device that was off until now would wait for ever.
                TipsWinManager.Tell("没有连上设备。接通以后，请重新打开", TipsKind.Warning);
                EndTransData();
                yield break;
            }
            yield return null;
        }
        OnConnected();
        while (transferring)
        {
            // Its line may be pulled out and put in again. One that somebody has closed stays closed.
            if (Port != null && Port.IsLost) KeepTrying();
            if (Ask() is { IsCompleted: false } asked) yield return Wait.For(asked);
            Read();
            yield return resultDataStringInterval > 0 ? Wait.Seconds(resultDataStringInterval) : null;
        }

        // The device may be switched on after the scene.
        void KeepTrying()
        {
            if (Now - tried < DevicePort.BetweenAttempts.TotalSeconds) return;
            tried = Now;
            if (Port != null) Port.OpenPort();
        }
    }
}
