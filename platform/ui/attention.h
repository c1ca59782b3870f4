// Something is ready, and the user may look at another window by now.
#pragma once
class TForm;

extern void (*CallUser)(TForm& form);  // does nothing without a display
