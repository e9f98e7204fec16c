namespace Engine.Net;

/// <summary>How a request ended.</summary>
public enum Outcome
{
    /// <summary>It has not ended.</summary>
    None,
    Success,

    /// <summary>No whole answer arrived: no such host or file, nobody listens, the line was cut, aborted, timed out.</summary>
    ConnectionError,

    /// <summary>The server answered with a status of 400 or above.</summary>
    HttpError,

    /// <summary>The answer arrived but could not be made into what was asked for.</summary>
    DataError,
}
