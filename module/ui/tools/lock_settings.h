// The dialog in which a user locks the record that a form shows, and chooses who may still work on it.
#pragma once
class TBasisKorForm;
void ShowLockSettings(TBasisKorForm& form);  // the caption of the form tells afterwards whether its record is locked
