using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;

namespace Player.Viewers;

// The media that belong to parts.
public sealed partial class PartsWin
{
    private const int MediaInALine = 2;

    /// <summary>The part whose media are listed.</summary>
    private PartBody? cell;

    private void ShowExtMedia(PartBody part)
    {
        cell = part;
        var media = PartMedia.Filled(part.Owner.GetAll<ExtMediaContainer>());
        extMediaBtnsParent.Active = media.Count > 0;
        mediaTitle.Text = Wording.Of(part.Title);
        mediaLines.Show(media.Chunk(MediaInALine), (Rows line, ExtMediaContainer[] few) => line.Show(few, (Button button, ExtMediaContainer one) =>
        {
            button.Label!.Text = Wording.Of(one.mediaName);
            PartMedia.ShowOn(button, one);
        }));
        StartRoutine(Reveal(part));
    }

    /// <summary>Brings the part's row into sight: it may have been picked in the scene, and its media take room from the list.</summary>
    private IEnumerator<IWait?> Reveal(PartBody part)
    {
        yield return null;
        uiContentParent.Reveal(part);
    }

    /// <summary>A click on one of a part's media.</summary>
    public void OpenMedia(ExtMediaContainer media) => PartMedia.Open(media, myStructSrc!.srcUrl, this);
}
