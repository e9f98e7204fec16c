using System.Text;

namespace Player.Shell;

/// <summary>The batch file that puts a new version in the place of this one, which has to end first.</summary>
internal static class UpdateScript
{
    /// <param name="unpacked">The folder with the new files; gone afterwards.</param>
    /// <param name="application">The folder of the installed program.</param>
    /// <param name="program">What is started at the end.</param>
    public static string Write(string unpacked, string application, string program)
    {
        var check = "";
        // The command interpreter reads files in the system's own letters, which may lack some of these. What it inherits comes whole.
        if (Ascii.IsValid(unpacked + application + program)) (unpacked, application, program) = (Quoted(unpacked), Quoted(application), Quoted(program));
        else
        {
            // Opened by hand, it would know no folder, and copy and delete anything.
            check = "if not defined NewPlayer exit\r\n";
            (unpacked, application, program) = (Pass("NewPlayer", unpacked), Pass("OldPlayer", application), Pass("PlayerProgram", program));
        }
        return "@echo off \r\n" + check
            + ":again\r\n"
            + "timeout /t 3 \r\n"
            + $"xcopy /y /s /e /v \"{unpacked}\\\" \"{application}\\\"\n"
            // On a slow machine the program takes longer to end. Its own file comes first, so that nothing is replaced before.
            + $"if errorlevel 1 if exist \"{unpacked}\" (echo Some files are still in use. Trying again... & goto again)\r\n"
            + "timeout /t 1\r\n"
            + $"del /s /q \"{unpacked}\"\n"
            + $"rd /s /q \"{unpacked}\"\n"
            + "timeout /t 1\r\n"
            + "echo Starting Program...\r\n"
            + $"start \"\" \"{program}\"\n"
            + "echo finish.\r\n"
            + "del %0\r\n"
            + "exit";
    }

    private static string Pass(string name, string value)
    {
        Environment.SetEnvironmentVariable(name, value);
        return $"%{name}%";
    }

    /// <summary>A single "%" would begin the name of a variable.</summary>
    private static string Quoted(string path) => path.Replace("%", "%%");
}
