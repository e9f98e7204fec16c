using System.Text;
using Engine.Base;
using Engine.Files;
using Engine.Rendering;

namespace Farweave;

// Writing. What is read-only gets a copy of the learner's own; a failure is logged and nothing else.
public static partial class GeneralUtility
{
    /// <summary>What is written beside the frames, one after the other: the name of a file depends on those that are there.</summary>
    private static Task writing = Task.CompletedTask;

    internal static void WriteLater(Action write) => writing = writing.ContinueWith(_ => write(), TaskScheduler.Default);

    /// <summary>For whoever looks into a folder, clears it or ends: what was written a moment ago counts.</summary>
    internal static void FinishWriting() => writing.Wait();

    /// <summary>Puts a text into the place of what the file held.</summary>
    public static void SaveStringAsTxt(string? text, string? filePath) => Save(filePath, "SaveStringAsTxt", path =>
    {
        Disk.Write(path, text ?? "");
        Log.Info("Text saved at: " + path);
    });

    /// <summary>Adds a line to a file, which others may read meanwhile.</summary>
    public static void AddStringToTxt(string? textToAppend, string? filePath) => Save(filePath, "AddStringToTxt", path =>
    {
        EnsureParentDirectoryExists(path);
        using var file = new FileStream(PlaceToAppend(path), FileMode.OpenOrCreate, FileAccess.Write, FileShare.Read, bufferSize: 0);
        var end = file.Seek(0, SeekOrigin.End);
        try { file.Write(Encoding.UTF8.GetBytes(textToAppend + Environment.NewLine)); }
        catch (IOException)
        {
            // Half a line would be read as a whole one.
            file.SetLength(end);
            throw;
        }
    });

    /// <summary>Writes a picture as PNG.</summary>
    public static void SaveTextureAsImage(Texture? texture, string? filePath) => SavePicture(Read(texture), filePath);

    /// <summary>What a texture shows; none, which is logged, if it shows nothing any more.</summary>
    internal static Picture? Read(Texture? texture)
    {
        if (texture is null) Log.Error("SaveTextureAsImage: texture 为空");
        else if (texture.IsDisposed) Log.Error($"SaveTextureAsImage: 贴图“{texture.Name}”不可读，请保持贴图可读");
        else return texture.Read();
        return null;
    }

    /// <summary>For any thread.</summary>
    internal static void SavePicture(Picture? picture, string? filePath)
    {
        if (picture is not null) Save(filePath, "SaveTextureAsImage", path =>
        {
            Disk.Write(path, picture.EncodePng());
            Log.Info("Image saved at: " + path);
        });
    }

    private static void Save(string? path, string operation, Action<string> write)
    {
        if (string.IsNullOrEmpty(path))
        {
            Log.Error(operation + ": filePath 为空");
            return;
        }
        try { write(path); }
        catch (Exception e) { Log.Error($"{operation} 失败: {e.Message}"); }
    }

    /// <summary>A shipped file is copied first: its lines stay before the new one.</summary>
    private static string PlaceToAppend(string path)
    {
        var place = Disk.PlaceToWrite(path);
        if (Disk.IsShipped(path) && !File.Exists(place) && Disk.Exists(path)) Disk.Write(path, Disk.ReadBytes(path));
        return place;
    }
}
