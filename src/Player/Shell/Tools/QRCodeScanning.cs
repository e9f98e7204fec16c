/*
 * Reads a QR code from a live camera or a chosen picture file and hands its text to the callbacks
 * given to StartScanning. The camera path is the Scan routine, which asks for permission, picks a
 * device, waits for its first picture and then decodes about once a second until text is found.
 * The file path is ReadPicture, which runs with the camera off and turns it on again if nothing
 * was read. Both end in Take, which closes the window and passes the text on, or in Fail, which
 * shows and reports the reason. PauseScan is the common way to release the camera.
 */
using Engine.Base;
using Engine.Files;
using Engine.Hosting;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Engine.Video;
using ZXing;

namespace Player.Shell;

/// <summary>Reads a code before the camera, or in a picture, and tells it to whoever asked.</summary>
[OneInProgram]
public sealed class QRCodeScanning : Component
{
    private const string CameraKey = "webCamNum";

    /// <summary>A camera that is being switched on may send a few points first.</summary>
    private const int LeastSize = 16;

    /// <summary>A camera that has sent nothing for so many seconds is gone.</summary>
    private const double LongestPause = 5;

    private readonly BarcodeReaderGeneric barcodeReader = new();

    public static QRCodeScanning? Instance => World.Latest<QRCodeScanning>();

    [Part("Preview")] public Image cameraTexture = null!;
    [Part] public Button switchCameraBtn = null!;
    [Part] public Label statusText = null!;

    /// <summary>What was read last.</summary>
    [NotAuthored] public string str_ScanInfo = "";

    /// <summary>
    /// Both stay set after a result, so calling Scanning alone reports to whoever asked last.
    /// </summary>
    private Action<string>? curActionScanned, curActionScannedFailed;
    private WebCamera? webCamTexture;
    private IReadOnlyList<string> devices = [];
    /// <summary>
    /// Index into devices; -1 until the first scan has looked up the saved choice.
    /// </summary>
    private int webCamNum = -1;
    private Routine? scanning;

    private Engine.Interface.Window Window => Owner.Get<Engine.Interface.Window>()!;

    public bool IsOpen => Window.IsOpen;

    /// <param name="scanned">Gets the text; the window has closed then.</param>
    /// <param name="failed">Gets why nothing can be read; the window stays.</param>
    public void StartScanning(Action<string> scanned, Action<string> failed)
    {
        (curActionScanned, curActionScannedFailed) = (scanned, failed);
        Scanning();
    }

    public void Scanning()
    {
        Window.Open();
        // A scan under way goes on, and reports to the new callbacks, since they are looked up
        // when it ends.
        if (scanning is not { IsDone: false }) ResumeScan();
    }

    public void Stop()
    {
        PauseScan();
        Window.Close();
    }

    /// <summary>The camera goes off; the window stays.</summary>
    public void PauseScan()
    {
        // May be called repeatedly, and from within Scan itself by way of Take. A decoding task
        // still running is not cancelled; its result is simply not looked at any more.
        scanning?.Stop();
        webCamTexture?.Dispose();
        webCamTexture = null;
        cameraTexture.Texture = null;
        cameraTexture.Owner.Active = false;
    }

    public void ResumeScan()
    {
        PauseScan();
        // It may have been closed while a picture was chosen or read.
        if (Window.IsOpen) scanning = StartRoutine(Scan());
    }

    public void SwitchWebCam()
    {
        if (devices.Count < 2) return;
        // Wraps around: with three cameras, 2 is followed by 0.
        webCamNum = (webCamNum + 1) % devices.Count;
        ResumeScan();
    }

    public void OnLoadQRPicClicked()
    {
        PauseScan();
        FileDialog.Ask(new(FileChoice.Open, "选择要识别的二维码图片", "开始识别") { Filters = [new("二维码图片", ".png"), new("二维码图片", ".jpg")], AllFiles = false }, path =>
        {
            if (path is null) ResumeScan();
            else LoadQRPicFromAlbum(path);
        });
    }

    public void LoadQRPicFromAlbum(string path) => StartRoutine(ReadPicture(path));

    protected override void OnStart() => Window.onClosed.Add(PauseScan);

    protected override void OnDisable() => PauseScan();

    private IEnumerator<IWait?> Scan()
    {
        Say("正在打开摄像头……");
        PermissionAnswer? answer = null;
        Permissions.Ask("android.permission.CAMERA", given => answer = given);
        yield return Wait.Until(() => answer is not null);
        if (answer != PermissionAnswer.Granted)
        {
            Fail("没有相机权限，无法打开摄像头。");
            yield break;
        }
        var begun = Time.Real;
        // The list is fetched anew at each check, for up to two seconds.
        yield return Wait.Until(() => (devices = WebCamera.Devices).Count > 0 || Time.Real - begun > 2);
        if (devices.Count == 0)
        {
            Fail("没有找到摄像头。");
            yield break;
        }
        if (webCamNum < 0) webCamNum = Preferences.GetInt(CameraKey);
        // The saved index may point past the end: a saved 2 with two cameras left becomes 0.
        if (webCamNum < 0 || webCamNum >= devices.Count) webCamNum = 0;
        switchCameraBtn.Owner.Active = devices.Count > 1;
        // The field lets PauseScan dispose of the camera while this routine waits.
        var camera = webCamTexture = WebCamera.Look(devices[webCamNum]);
        begun = Time.Real;
        yield return Wait.Until(() => IsReady(camera) || camera.Problem is not null || Time.Real - begun > 8);
        if (!IsReady(camera))
        {
            Fail(camera.Problem is null ? "摄像头未能启动。" : "打开摄像头失败。");
            yield break;
        }
        // Saved after the first picture, so a camera that did not start is not remembered.
        Preferences.SetInt(CameraKey, webCamNum);
        Say("把二维码对准取景框");

        Task<string?>? reading = null;
        var (seen, seenAt) = (camera.Number, Time.Real);
        for (var next = 0.0; ;)
        {
            if (camera.Number != seen) (seen, seenAt) = (camera.Number, Time.Real);
            else if (Time.Real - seenAt > LongestPause)
            {
                cameraTexture.Owner.Active = false;
                Fail("摄像头已断开，请重新连接后再扫描。");
                yield break;
            }
            cameraTexture.Texture = camera.Texture;
            cameraTexture.Owner.Active = true;
            if (reading is { IsCompleted: true })
            {
                // Read catches its exceptions, so null here means that this frame gave no text,
                // and another is tried.
                if (reading.Result is { } text)
                {
                    Take(text);
                    yield break;
                }
                reading = null;
            }
            // Once a second, and beside the frames: it takes a while.
            if (reading is null && Time.Real >= next)
            {
                // Counted from the start of a reading, and one runs at a time: begun at 10 and
                // taking 1.5 seconds, it is followed at about 11.5.
                next = Time.Real + 1;
                // Copied, because the camera goes on while the task reads.
                var (pixels, width, height) = (camera.Pixels.ToArray(), camera.Width, camera.Height);
                reading = Task.Run(() => Read(pixels, width, height));
            }
            yield return null;
        }
    }

    private IEnumerator<IWait?> ReadPicture(string path)
    {
        // Null means the file is no picture, an empty text that no code was found in it. A failure
        // to read the file leaves the task faulted, which must be checked before Result, as that
        // would throw.
        var reading = Task.Run(() => Picture.Decode(Disk.ReadBytes(path)) is { } picture ? Read(picture.Pixels, picture.Width, picture.Height) ?? "" : null);
        yield return Wait.For(reading);
        if (reading.IsFaulted || reading.Result is null) Fail("二维码文件加载出错。");
        else if (reading.Result.Length == 0) Fail("不能正确解析该图片。");
        else
        {
            Take(reading.Result);
            yield break;
        }
        ResumeScan();
    }

    private static bool IsReady(WebCamera camera) => camera is { Width: > LeastSize, Height: > LeastSize };

    private string? Read(byte[] pixels, int width, int height)
    {
        try { return barcodeReader.Decode(new RGBLuminanceSource(pixels, width, height, RGBLuminanceSource.BitmapFormat.RGBA32))?.Text; }
        catch (Exception e)
        {
            Log.Warn("识别二维码失败：" + e.Message);
            return null;
        }
    }

    private void Take(string text)
    {
        str_ScanInfo = text;
        Log.Info("扫描结果为：" + text, this);
        // Stops before the callback, so that a callback which starts a new scan does not have it
        // closed again.
        Stop();
        if (text.Length > 0) curActionScanned?.Invoke(text);
    }

    private void Fail(string reason)
    {
        Log.Warn(reason, this);
        Say(reason);
        curActionScannedFailed?.Invoke(reason);
    }

    private void Say(string text) => statusText.Text = text;
}
