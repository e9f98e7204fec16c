using System.Runtime.InteropServices;
using System.Runtime.Intrinsics;
using Engine.Base;
using Engine.Hosting;
using Engine.Input;
using Engine.Rendering;
using Engine.Scenes;
using Engine.Video;
using Player.Core;

namespace Player.Bridge;

/// <summary>The pictures of this machine's camera, as in a mirror if it looks at the learner.</summary>
public sealed class WebCameraDataPort : DevicePort
{
    internal override Outside Kind => Outside.Camera;

    private const int MiddleButton = 2;

    /// <summary>The one that woke last.</summary>
    public static WebCameraDataPort? Instance => World.Latest<WebCameraDataPort>();

    /// <summary>Whether left and right are exchanged.</summary>
    public bool forceFrontalCamera = true;

    /// <summary>Whether each picture is copied for others.</summary>
    public bool toTex2D;

    /// <summary>Shows the picture, if it is set.</summary>
    public Renderer? targetRenderer;
    public Texture?[] calibrationTex2Ds = [];

    private WebCamera? capture;
    private long copied;
    private double nextAttempt;
    private bool isWanted, isGranted, isWaitingToCaptureImage;
    private uint[] mirrored = [];

    /// <summary>False while the machine has no camera.</summary>
    public bool portEnable { get; private set; } = true;

    public IReadOnlyList<string> cameraDeviceNames { get; private set; } = [];

    /// <summary>The camera's own picture, which goes when the port closes.</summary>
    public Texture? webCamTexture => capture?.Texture;

    /// <summary>The picture as others read it. It changes with the camera, and stays as it is when the port closes.</summary>
    public Texture? resultTex2D { get; private set; }

    /// <summary>The picture as the camera sees it.</summary>
    public Texture? oriTex2D => forceFrontalCamera ? webCamTexture : resultTex2D;

    /// <summary>Whether pictures come.</summary>
    public override bool IsOpen => portEnable && capture is { Problem: null, Texture: not null };

    /// <summary>The chosen camera; none for the usual one.</summary>
    public string? DeviceName
    {
        get;
        set
        {
            if (field == value) return;
            if (value is not null && !WebCamera.Devices.Contains(value)) throw new ArgumentException($"{nameof(WebCameraDataPort)}: provided DeviceName is not correct device identifier");
            field = value;
            StopCapture();
            if (isWanted) Capture();
        }
    }

    public void InitializePort(int deviceNum, bool forceFrontalCamera, bool needCalibrate)
    {
        if (!FindCameras()) return;
        if (deviceNum >= 0 && deviceNum < cameraDeviceNames.Count) DeviceName = cameraDeviceNames[deviceNum];
        this.forceFrontalCamera = forceFrontalCamera;
    }

    public void OpenPort(bool needTex2D)
    {
        toTex2D = needTex2D;
        OpenPort();
    }

    private protected override void BeginToOpen()
    {
        isWanted = true;
        if (capture is not { Problem: null }) Capture();
        if (!portEnable) TipsWinManager.Tell("这台电脑上没有找到摄像头", TipsKind.Warning);
    }

    public override void ClosePort()
    {
        var wasOpen = IsOpen;
        isWanted = false;
        StopCapture();
        resultTex2D = null;
        DeviceName = null;
        if (wasOpen) Log.Info("摄像头关闭.", this);
    }

    /// <summary>Copies the latest picture now.</summary>
    public void UpdateWebCamTextureToTexture2D() => UpdateWebCamTextureToTexture2D(capture);

    public void UpdateWebCamTextureToTexture2D(WebCamera? cameraTexture)
    {
        if (cameraTexture is not { Texture: not null } camera) return;
        copied = camera.Number;
        var (width, height) = (camera.Width, camera.Height);
        // A camera may tell its size late, and change it.
        if (resultTex2D is null || (resultTex2D.Width, resultTex2D.Height) != (width, height)) resultTex2D = new(width, height) { Name = "Camera picture" };
        var points = MemoryMarshal.Cast<byte, uint>(camera.Pixels);
        if (forceFrontalCamera)
        {
            if (mirrored.Length != points.Length) mirrored = new uint[points.Length];
            for (var start = 0; start < mirrored.Length; start += width) Mirror(points.Slice(start, width), mirrored.AsSpan(start, width));
            points = mirrored;
        }
        Fill(resultTex2D, points);
    }

    /// <summary>Keeps the camera on until <see cref="StopWaitingToCapture"/> or the middle button of the mouse.</summary>
    public IEnumerator<IWait?> WaitToCaptureImageSaveByMouse1_2()
    {
        while (!IsOpen)
        {
            Log.Info("数据站尚未打开，请等待", this);
            yield return null;
        }
        for (isWaitingToCaptureImage = true; isWaitingToCaptureImage && !Mouse.Released(MiddleButton);) yield return null;
        isWaitingToCaptureImage = false;
    }

    public void StopWaitingToCapture() => isWaitingToCaptureImage = false;

    /// <summary>Asked by users too: the port's own object may be hidden.</summary>
    internal override void Receive()
    {
        if (!isWanted) return;
        if (capture is { Problem: not null } && Time.Real >= nextAttempt) Capture();
        if (capture is not null && toTex2D && capture.Number > copied) UpdateWebCamTextureToTexture2D();
        if (targetRenderer != null && (resultTex2D ?? webCamTexture) is { } shown && targetRenderer.Material.MainTexture != shown) targetRenderer.Material.MainTexture = shown;
    }

    protected override void OnUpdate() => Receive();

    private bool FindCameras()
    {
        cameraDeviceNames = WebCamera.Devices;
        portEnable = cameraDeviceNames.Count > 0;
        if (!portEnable) Log.Info("不存在可用的摄像头设备", this);
        return portEnable;
    }

    /// <summary>Looks through the camera as soon as the learner allows it, if that is still wanted then.</summary>
    private void Capture()
    {
        StopCapture();
        nextAttempt = Time.Real + 2;
        if (!FindCameras()) return;
        if (isGranted)
        {
            capture = WebCamera.Look(DeviceName);
            return;
        }
        Permissions.Ask("android.permission.CAMERA", answer =>
        {
            isGranted = answer == PermissionAnswer.Granted;
            if (!isGranted) Log.Info("需要摄像头权限", this);
            else if (isWanted && capture is null) capture = WebCamera.Look(DeviceName);
        });
    }

    private void StopCapture()
    {
        capture?.Dispose();
        (capture, copied) = (null, 0);
    }

    /// <summary>Eight points at a time: a picture has a million.</summary>
    private static void Mirror(ReadOnlySpan<uint> from, Span<uint> to)
    {
        var done = 0;
        for (; done <= from.Length - 8; done += 8)
            Vector256.Shuffle(Vector256.Create(from.Slice(from.Length - 8 - done, 8)), Vector256.Create(7u, 6, 5, 4, 3, 2, 1, 0)).CopyTo(to[done..]);
        for (; done < from.Length; done++) to[done] = from[from.Length - 1 - done];
    }

    private static unsafe void Fill(Texture texture, ReadOnlySpan<uint> points)
    {
        fixed (uint* first = points) texture.Update(0, 0, texture.Width, texture.Height, (nint)first, texture.Width * 4);
    }
}
