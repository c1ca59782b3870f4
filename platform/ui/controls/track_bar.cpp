#include "platform/ui/controls/track_bar.h"
#include "platform/ui/form.h"

void TTrackBar::Slide(int to)
{
    const int before = Position();
    SetPosition(to);
    if (Position() != before)
        OnChange(this);
}

bool TTrackBar::KeyAction(uint16_t key, unsigned shift)
{
    if (shift || (key != VK_LEFT && key != VK_RIGHT))
        return false;
    Slide(Position() + (key == VK_LEFT ? -Step : Step));
    return true;
}
