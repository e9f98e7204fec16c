using Engine.Devices.OpenXr;

namespace Engine.Hosting;

/// <summary>The headset's program holds ours, and nobody can go on or leave: what the learner has is kept, and a window of the system says what helps.</summary>
public static class StandStill
{
    /// <summary>Keeps what would be lost if the learner ended the program from outside, and says whether there was something. Called on another thread, while the frame loop stands still.</summary>
    public static Func<bool>? Keep { get; set; }

    internal static Action Begin()
    {
        var isKept = Keep?.Invoke() == true;
        return () => Window.ShowProblem(
            ("头显没有反应", $"头显的程序“{Headset.Runtime}”没有反应，课程停住了。\n结束这个程序，课程就会继续。{(isKept ? "\n\n您的成绩已保存在这台电脑上。" : "")}"),
            ("The headset does not answer", $"The headset's program \"{Headset.Runtime}\" does not answer,\nand the lesson stands still. End that program, and the lesson goes on.{(isKept ? "\n\nYour results are kept on this machine." : "")}"));
    }
}
