// Letters with Alt for the buttons that no other key reaches.
#pragma once
class TForm;

// Marks one in the caption of each button of a tool bar, speed button and button that Tab passes, unless it has one.
void MarkButtons(TForm& form);
