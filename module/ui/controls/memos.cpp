/*
 * Entering, leaving and changing the note each end in Fit, which triples the closed height or
 * restores it.
 */
#include "module/ui/controls/memos.h"

TKorDBMemo::TKorDBMemo(TComponent* owner, const char* name) : TMemo(owner, name)
{
    SetShowHint(true);
    SetHeight(24);
}

void TKorDBMemo::Fit(bool open)
{
    // Taken once, before the first growth, so an opened height never becomes the closed one.
    if (!closed && Height())
        closed = Height();
    if (const int wanted = open ? closed * 3 : closed; wanted != Height())
        Place({Left(), Top(), Width(), wanted}, Given());
}

void TKorDBMemo::DoEnter()
{
    BringToFront();
    Fit(Lines.Count() > 1);
    TMemo::DoEnter();
}

void TKorDBMemo::DoExit()
{
    SetSelStart(0);
    Fit(false);
    SendToBack();
    TMemo::DoExit();
}

void TKorDBMemo::Change()
{
    TMemo::Change();
    SetHint(Text());
    Fit(Focused() && Lines.Count() > 1);
}
