using Farweave;

namespace Player.Bridge;

/// <summary>Writes texts into files.</summary>
public sealed class WOutTextToTxtFile : WOutFileBase
{
    /// <summary>One file for each text, in the place of the one before if its name is the same.</summary>
    public void Out(string? text) => Write(".txt", path => GeneralUtility.SaveStringAsTxt(text, path));

    /// <summary>One more line of the file; a name with the time or a number begins a new one.</summary>
    public void Add(string? text) => Write(".txt", path => GeneralUtility.AddStringToTxt(text, path));
}
