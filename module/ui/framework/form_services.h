// Small services between forms, their controls and the data behind them. They work on the headless controls: without a
// form or an active control nothing happens, so that the same code runs in a worker.
#pragma once
#include <QDateTime>
#include <QString>
class TButton;
class TForm;
class TWinControl;
class TStatusBar;
class TStatusPanel;

// "#n" is message n of the invoice catalogue, whoever opens the picker or grid, "#-n" one of the common catalogue.
// Anything else stays as it is.
QString ResolveCaptionCodes(const QString& text, bool withoutMarks = false);

// "Tamam" or "Kaydet" on the page that is shown, else "İleri"; null: none is usable
TButton* ConfirmButton(const TForm& form);
TButton* SaveButton(const TForm& form);  // "Kaydet" alone

QString GetActiveControlText();  // of the screen's active form, trimmed
// an empty text and a control that cannot take one: nothing
void SetControlText(TWinControl* control, const QString& text);
// what a key or a menu chose for the field in use: nothing where the user could not type it either
void FillField(TWinControl* field, const QString& text);
bool SelectGridComponent(TForm& form);                    // the focus goes to its first grid
bool TriggerSpeedButton(TForm& form);                     // presses the picker of the active control
TStatusPanel* StatusPanelAt(TStatusBar& bar, int index);  // in reading order; null when there is none

// What a last-value memory keeps: an empty text replaces a value only where the setting SONDEGER / BOSGEC is on.
void AssignUnlessEmpty(QString& lastValue, const QString& text);
// A year typed with one or two digits: asks whether this century is meant. True: the date was changed.
bool ConfirmDateBelow1900(QDateTime& date);
// More than a year before the work date, or a month after it: asks whether the year is meant.
bool ConfirmDistantDate(const QDateTime& date);
