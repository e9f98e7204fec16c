/*
 * Asks the learner for a file or folder and passes the choice to a callback. Show picks either the
 * program's own window or an Asking, which hands its question to SDL in unmanaged memory and stays
 * alive through a handle until Answered is called. When the system's dialog fails, Answered tries
 * once more without labels, and then falls back to the program's window. The two static fields are
 * shared by all instances, since that fallback comes from a static callback.
 */
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Engine.Base;
using Engine.Devices.OpenXr;
using Engine.Files;
using Engine.Interface;
using SDL;
using static SDL.SDL3;

namespace Engine.Hosting.Sdl;

/// <summary>The system's own file dialog; where there is none, a window of the program's.</summary>
internal sealed unsafe class SdlFileDialog : IFileDialog
{
    private static FileWindow? instead;
    /// <summary>
    /// Set by Show and cleared by Close, it is read only when the fallback is due: a question
    /// closed in the meantime opens no window.
    /// </summary>
    private static bool wanted;

    public void Show(FileQuestion question, Action<string?, FileFilter?> answer)
    {
        wanted = true;
        // Whoever wears a headset does not see the system's dialog. Among installed files it would not show those that the learner has added or changed.
        if (Headset.State == HeadsetState.Worn || question.StartFolder != "" && Disk.IsShipped(question.StartFolder)) instead = FileWindow.Show(question, answer);
        else new Asking(question, answer).Show();
    }

    /// <summary>The system's dialog can only be closed by the learner.</summary>
    public void Close()
    {
        // A system dialog that is open stays so, and its answer still reaches the callback after
        // this.
        wanted = false;
        if (instead != null) instead.Cancel();
    }

    /// <summary>One question with the texts that must stay in place until it is answered.</summary>
    private sealed class Asking(FileQuestion question, Action<string?, FileFilter?> answer)
    {
        private readonly FileQuestion question = question;
        private readonly Action<string?, FileFilter?> answer = answer;
        /// <summary>
        /// Its order is that of the native array, because SDL answers with an index into it. A null
        /// entry stands for all files.
        /// </summary>
        private readonly List<FileFilter?> filters = [.. question.Filters.Where(filter => filter.Endings.Length > 0)];
        /// <summary>
        /// All unmanaged memory of this question, the filter array included, so that one loop can
        /// free it.
        /// </summary>
        private readonly List<nint> texts = [];
        private bool labelled;

        /// <param name="labelled">Some older dialogs fail when they are to have labels of our own.</param>
        public void Show(bool labelled = true)
        {
            this.labelled = labelled;
            // Keeps the array from being empty. As it adds to the list, Show is meant for one call
            // on each Asking; the second try makes a new one.
            if (question.AllFiles || filters.Count == 0) filters.Add(null);
            var native = (SDL_DialogFileFilter*)Marshal.AllocCoTaskMem(filters.Count * sizeof(SDL_DialogFileFilter));
            texts.Add((nint)native);
            // Patterns go without leading dots and with semicolons between: ".png" and "jpg"
            // become "png;jpg".
            for (var i = 0; i < filters.Count; i++)
                native[i] = new()
                {
                    name = Text(filters[i]?.Name ?? "所有文件"),
                    pattern = Text(filters[i] is { } filter ? string.Join(';', filter.Endings.Select(ending => ending.TrimStart('.'))) : "*"),
                };

            var wishes = SDL_CreateProperties();
            SDL_SetStringProperty(wishes, SDL_PROP_FILE_DIALOG_TITLE_STRING, question.Title);
            if (labelled) SDL_SetStringProperty(wishes, SDL_PROP_FILE_DIALOG_ACCEPT_STRING, question.Button);
            // A folder is told from a file by the separator at its end.
            var name = question.Choice == FileChoice.Save ? question.FileName : "";
            // Saving "b.txt" in "/home/a" gives "/home/a/b.txt", opening there gives "/home/a/".
            // Trimming first avoids a double separator when the folder already ends in one.
            var place = question.StartFolder == "" ? name : Path.TrimEndingDirectorySeparator(question.StartFolder) + Path.DirectorySeparatorChar + name;
            if (place != "") SDL_SetStringProperty(wishes, SDL_PROP_FILE_DIALOG_LOCATION_STRING, place);
            if (Window.Current is { } window) SDL_SetPointerProperty(wishes, SDL_PROP_FILE_DIALOG_WINDOW_POINTER, (nint)window.Sdl.Handle);
            if (question.Choice != FileChoice.Folder)
            {
                // SDL keeps this pointer and does not copy the filters, so they must outlive this
                // method.
                SDL_SetPointerProperty(wishes, SDL_PROP_FILE_DIALOG_FILTERS_POINTER, (nint)native);
                SDL_SetNumberProperty(wishes, SDL_PROP_FILE_DIALOG_NFILTERS_NUMBER, filters.Count);
            }
            var kind = question.Choice switch
            {
                FileChoice.Open => SDL_FileDialogType.SDL_FILEDIALOG_OPENFILE,
                FileChoice.Save => SDL_FileDialogType.SDL_FILEDIALOG_SAVEFILE,
                _ => SDL_FileDialogType.SDL_FILEDIALOG_OPENFOLDER,
            };
            // Only native code knows of this object while the dialog is open; the handle keeps it
            // from being collected, and Answered frees it.
            SDL_ShowFileDialogWithProperties(kind, &Answered, GCHandle.ToIntPtr(GCHandle.Alloc(this)), wishes);
            SDL_DestroyProperties(wishes);
        }

        private byte* Text(string text)
        {
            texts.Add(Marshal.StringToCoTaskMemUTF8(text));
            return (byte*)texts[^1];
        }

        /// <summary>
        /// SDL may call this from another thread, so whatever opens a dialog or window is posted to
        /// the main thread. The answer itself is given on the calling thread.
        /// </summary>
        [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
        private static void Answered(nint self, byte** files, int filter)
        {
            var handle = GCHandle.FromIntPtr(self);
            var asking = (Asking)handle.Target!;
            handle.Free();
            foreach (var text in asking.texts) Marshal.FreeCoTaskMem(text);
            // A null list means failure; a cancelled dialog gives a list whose first entry is
            // null, which reaches the callback as a null path.
            if (files is null && asking.labelled)
            {
                MainThread.Post(() => new Asking(asking.question, asking.answer).Show(labelled: false));
                return;
            }
            if (files is null)
            {
                // SDL keeps its error for each thread, so it is read here and not in the posted
                // action.
                Log.Info($"The system shows no file dialog: {SDL_GetError()}");
                MainThread.Post(() => instead = wanted ? FileWindow.Show(asking.question, asking.answer) : null);
                return;
            }
            // The index is -1 where the dialog does not tell the filter; that gives null, just as
            // the entry for all files does.
            asking.answer(Marshal.PtrToStringUTF8((nint)files[0]), filter >= 0 && filter < asking.filters.Count ? asking.filters[filter] : null);
        }
    }
}
