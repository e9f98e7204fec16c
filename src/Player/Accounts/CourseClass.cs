using Player.CourseModel;
using Player.CourseModel.Records;

namespace Player.Accounts;

/// <summary>A group of learners in one course. The platform's list fills the fields by their names.</summary>
[Serializable]
public sealed class CourseClass
{
    public string id = "", name = "";

    /// <summary>The term; the earliest date there is where the platform tells none.</summary>
    [NonSerialized] public DateTime startDate, endDate;

    /// <summary>A short text for the right side of its row.</summary>
    public string rightDesc = "";

    public string courseID = "", courseName = "", coursePath = "";
    public ClassTeacher[] teachers = [];
    public int studentsCount;

    /// <summary>The signed-in user teaches it.</summary>
    [NonSerialized] public bool iAmTeacher;

    /// <summary>None where the address is not that of a course.</summary>
    [NonSerialized] public QVCourse? course;

    [NonSerialized] public ClassStudent[] students = [];

    /// <summary>What is known of the scores, by the address of the resource as the course writes it.</summary>
    [NonSerialized] public Dictionary<string, SrcStatisticsData> dicFromSrcPathToSrcStatisticsDatas = [];

    /// <summary>Members and course are there.</summary>
    [NonSerialized] public bool loaded;

    /// <summary>The own reports as the platform has them, by the address of the resource, with what had been handed in there when it was asked.</summary>
    [NonSerialized] internal readonly Dictionary<string, (string Text, SrcOpData? Known)> reports = [];

    /// <summary>A learner wants to see what the platform has, though the own record is at hand.</summary>
    [NonSerialized] public bool ignoreLocalOpData;
}

[Serializable]
public sealed class ClassTeacher
{
    public string account = "", userName = "";
}

[Serializable]
public sealed class ClassStudent
{
    public string account = "", username = "";
    public SrcRecord[] srcRecords = [];
}

/// <summary>What the platform may tell of a learner's resources.</summary>
[Serializable]
public sealed class SrcRecord
{
    public string srcPath = "";
    public bool finished;
    public float score;
    [NonSerialized] public DateTime date;
}

/// <summary>How a class did at one resource. All lists of learners are in the order of the platform's answer.</summary>
public sealed class SrcStatisticsData
{
    public string[] studentsNames = [];

    /// <summary>From their records; empty for who has none.</summary>
    public string[] studentsAccounts = [];

    /// <summary>Who has handed in.</summary>
    public bool[] haveRecords = [];

    public string[] stepsNames = [];

    /// <summary>What each step is worth; 0 where the records do not say.</summary>
    public float[] stepsFullScores = [];

    /// <summary>By learner and step.</summary>
    public float[,] studentsStepsScores = new float[0, 0];

    /// <summary>By learner and step: what his lesson did not have yet, or had no more. Those points are no 0.</summary>
    internal readonly HashSet<(int Student, int Step)> Unasked = [];

    public float[] studentsScores = [];

    /// <summary>Those without a record count, with 0.</summary>
    public float[] stepsAvgScores = [];

    /// <summary>What its learner had just handed in when the platform was asked.</summary>
    internal SrcOpData? Known;

    /// <summary>For which of its numbers the platform was asked: a course may examine a lesson before and after a chapter.</summary>
    internal string Id = "";

    /// <summary>Whether a chart of the one looks like that of the other.</summary>
    internal bool IsLike(SrcStatisticsData other) => studentsNames.SequenceEqual(other.studentsNames) && haveRecords.SequenceEqual(other.haveRecords) && studentsScores.SequenceEqual(other.studentsScores)
        && stepsNames.SequenceEqual(other.stepsNames) && studentsStepsScores.Cast<float>().SequenceEqual(other.studentsStepsScores.Cast<float>()) && Unasked.SetEquals(other.Unasked);

    /// <summary>The names; behind those that come twice stands the account.</summary>
    public string[] NamesApart(ClassStudent[] members)
    {
        var accounts = Pair(members).ToDictionary(pair => pair.Place, pair => pair.Member.account);
        var twice = studentsNames.GroupBy(name => name).Where(same => same.Count() > 1).Select(same => same.Key).ToHashSet();
        return [.. studentsNames.Select((name, place) => twice.Contains(name) && (accounts.GetValueOrDefault(place) ?? Of(studentsAccounts, place)) is { Length: > 0 } account ? $"{name}（{account}）" : name)];
    }

    /// <summary>The members with the place of their scores. Who has none gets no row.</summary>
    public IEnumerable<(ClassStudent Member, int Place)> Pair(ClassStudent[] members)
    {
        var free = Enumerable.Range(0, studentsScores.Length).ToHashSet();
        var places = new int?[members.Length];
        // The account is sure, a name only if nobody shares it, the place is what is left.
        var byAccount = free.Where(place => Of(studentsAccounts, place).Length > 0).ToLookup(place => Of(studentsAccounts, place), StringComparer.OrdinalIgnoreCase);
        Take(member => byAccount[member.account]);
        var (byName, namesakes) = (free.ToLookup(place => Of(studentsNames, place)), members.ToLookup(member => member.username));
        Take(member => member.username.Length > 0 && namesakes[member.username].Count() == 1 && byName[member.username].Count() == 1 ? byName[member.username] : []);
        for (var i = 0; i < members.Length; i++)
            if (places[i] is null && (Of(studentsNames, i).Length == 0 || Of(studentsNames, i) == members[i].username) && free.Remove(i)) places[i] = i;
        for (var i = 0; i < members.Length; i++)
            if (places[i] is { } place) yield return (members[i], place);

        void Take(Func<ClassStudent, IEnumerable<int>> find)
        {
            for (var i = 0; i < members.Length; i++)
                if (places[i] is null && find(members[i]).Where(free.Contains).Select(place => (int?)place).FirstOrDefault() is { } place && free.Remove(place)) places[i] = place;
        }
    }

    internal static string Of(string[] texts, int place) => place < texts.Length ? texts[place] : "";
}
