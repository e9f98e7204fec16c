namespace Engine.Input;

/// <summary>Keys or buttons of one kind: which are held, and which went down or up in this frame.</summary>
internal sealed class Switches(int count)
{
    private readonly bool[] held = new bool[count], pressed = new bool[count], released = new bool[count];

    public bool Held(int at) => held[at];
    public bool Pressed(int at) => pressed[at];
    public bool Released(int at) => released[at];

    /// <summary>Whether any went down or up in this frame.</summary>
    public bool Changed { get; private set; }

    public void BeginFrame()
    {
        Array.Clear(pressed);
        Array.Clear(released);
        Changed = false;
    }

    /// <summary>
    /// False when the change has to wait for the next frame: a press and its release between two frames must be seen
    /// one after the other.
    /// </summary>
    public bool Turn(int at, bool down)
    {
        if (held[at] == down) return true;
        if (!down && pressed[at] || down && released[at]) return false;
        held[at] = down;
        (down ? pressed : released)[at] = Changed = true;
        return true;
    }

    public void Clear()
    {
        BeginFrame();
        Array.Clear(held);
    }
}
