namespace Player.Bridge;

/// <summary>The folder from which a path of the bridge counts.</summary>
public enum DirType
{
    /// <summary>The resource's own folder if a <see cref="FarweaveSrc"/> above knows one, else the program's read-only data.</summary>
    MainSourcePath,

    /// <summary>The program's read-only data.</summary>
    StreamingAssets,

    /// <summary>What the program keeps from one run to the next.</summary>
    AppPersistantPath,

    /// <summary>The folder of the program itself.</summary>
    AppRootPath,

    /// <summary>The program's folder on the desktop.</summary>
    Desktop,

    /// <summary>The program's folder among the documents.</summary>
    Document,

    /// <summary>The path says by itself where it leads.</summary>
    Absolute,
}

/// <summary>What a file's name gets before its ending, so that it does not take the place of the one before.</summary>
public enum SuffixType { None, Time, Number }
