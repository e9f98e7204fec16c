using Engine.Content;
using Engine.Files;
using Player.Core;
using Player.Hub;

namespace Player.Viewers;

/// <summary>
/// Asks the learner whether the programs of a resource may run, unless it comes with the installation or from a server that the
/// settings name. His answer holds until the program changes; for an author's own folder, in which it does all the time, for good.
/// </summary>
public static class ScriptPermission
{
    private const string Always = "*";

    /// <summary>Calls back at once where the answer is known, else when the learner has given it.</summary>
    public static void Ask(TextAsset program, Action<bool> answered)
    {
        if (program.Origin.Length == 0 || Provenance.IsKnown(program.Origin) || ComesAlong(program))
        {
            answered(true);
            return;
        }
        var entry = ActiveSrcListManager.Instance is var hub && hub != null ? hub.curActiveSrcCell : null;
        Consent.Current.Ask(new(program.Origin, $"Script {program.Origin}|{program.Name}", Provenance.IsAuthors(program.Origin) ? Always : Digest.Sha256(program.Bytes),
            $"“{Consent.Plain(entry?.Name ?? Address.NameWithoutEnding(program.Origin))}”带有自己的程序（{Consent.Plain(program.Name)}），来自：\n{Consent.OneLine(program.Origin)}\n\n它不是随本软件安装的，也不在设置的服务器上。只有信任提供者时才运行。",
            "运行程序", "不运行"), answered);
    }

    /// <summary>The programs of the sample lessons are of the installation, also where a lesson is opened as it lies in its folder.</summary>
    private static bool ComesAlong(TextAsset program)
    {
        var own = Path.Combine(Folders.Application, "resources", "scripts");
        return Directory.Exists(own) && Directory.GetFiles(own).Any(file => File.ReadAllBytes(file).AsSpan().SequenceEqual(program.Bytes));
    }
}
