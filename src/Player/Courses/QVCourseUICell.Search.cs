/*
 * Turns what is typed into a list of matching resources. SearchByText only notes the key and the
 * time; SearchWhenTyped, called by each update and when editing ends, passes a waiting key on to
 * SearchByCurKey. That one narrows the last result or searches the course anew, with routines of
 * the course that report each source through a callback.
 */
using Engine.Base;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;

namespace Player.Courses;

// The search through the course's resources, which lies over the lists while there is something to show.
public sealed partial class QVCourseUICell
{
    /// <summary>Seconds without a letter after which it begins.</summary>
    private const float delayTime = 0.5f;

    private readonly List<QVSource> found = [];
    /// <summary>
    /// Sources that a longer key rules out; emptied before each narrowing, while the found ones are
    /// carried over.
    /// </summary>
    private readonly HashSet<QVSource> gone = [];
    private Routine? curSearchCoroutine;
    private string curKey = "";
    private double lastUpdateTime;
    private bool waitingForSearch;

    [Part("Search")] public InputField searchInputField = null!;
    [Part("SearchWin")] public ShowOrHideBehavior showOrHideBehaviorAtSearchWin = null!;
    [Part("SearchWin/List")] public SceneObject searchResultUIParent = null!;
    [Part("NoResult")] public SceneObject noResultGO = null!;
    [Part("NoResult/Text")] public Label noResultText = null!;

    public void SearchByText(string text)
    {
        curKey = text.Trim();
        lastUpdateTime = Time.Now;
        waitingForSearch = curKey.Length > 0;
        // A key waits for the delay, but an emptied box clears the results at once.
        if (waitingForSearch) return;
        found.Clear();
        curCourse?.ClearResultList();
        showOrHideBehaviorAtSearchWin.Hide(false);
    }

    /// <summary>Narrows what was found for a part of the text, or searches the whole course.</summary>
    public void SearchByCurKey()
    {
        if (curCourse is not { } course) return;
        showOrHideBehaviorAtSearchWin.Show();
        if (course.curKeyString == curKey) return;
        // Going from "ab" to "abc" can use the old list, but only a finished one, or sources not
        // yet reached would be missing. Going from "ab" to "b" starts anew.
        if (course.curKeyString.Length > 0 && curKey.Contains(course.curKeyString) && course.CurSearchTaskFinished)
        {
            Log.Info("从老列表中进行搜索");
            gone.Clear();
            curSearchCoroutine = StartRoutine(course.SearcFromResultListByText(curKey, source => gone.Add(source)));
            found.RemoveAll(gone.Contains);
        }
        else
        {
            Log.Info("从库中进行搜索");
            // A search still running would add its finds for the old key to the new list.
            StopRoutine(curSearchCoroutine);
            found.Clear();
            course.ClearResultList();
            curSearchCoroutine = StartRoutine(course.SearcFromCourseSrcsListByText(curKey, found.Add));
        }
        noResultGO.Active = found.Count == 0;
        noResultText.Text = $"没有找到“{curKey}”";
        List(searchResultUIParent, found);
        searchResultUIParent.Get<ScrollView>()!.VerticalPosition = 1;
    }

    private void SearchWhenTyped(bool atOnce = false)
    {
        // Typed at 10.0, a key is held back up to and including 10.5. Asking for it at once skips
        // the delay, but not the test that something waits.
        if (!waitingForSearch || !atOnce && Time.Now <= lastUpdateTime + delayTime) return;
        waitingForSearch = false;
        SearchByCurKey();
    }
}
