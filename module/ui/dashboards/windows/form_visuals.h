// Visuals that belong to a form and follow what stands in it: beside an invoice the customer's movements.
#pragma once
#include <QString>
#include <vector>
class TBasisKorForm;
struct TFilterLine;

bool HasVisuals(const TBasisKorForm& form);  // there is one to see, or the user may add some
void ShowDV(TBasisKorForm& form);            // one is shown at once; several, and who may define them, are asked for

enum TFormVeriGorselTip : uint8_t { fdvGorsel, fdvRaporTasklak };  // a widget, a report draft
QString KindText(TFormVeriGorselTip kind);

struct TAttachedVisual {  // a row of FORMGORSEL
    int row, id;
    TFormVeriGorselTip kind;
    QString code, name;
    int unit, branch;
};
std::vector<TAttachedVisual> AttachedVisuals(const QString& formName);  // those that still exist

using TControlTexts = std::vector<std::pair<QString, QString>>;  // the edits of a form: name, text
// With the texts of the controls that they name. Raises when one is missing: the visual would show everybody's rows.
std::vector<TFilterLine> RestrictionsOf(int attachedRow, const TControlTexts& controls);
void RunDraft(int draftKey, const std::vector<TFilterLine>& restrictions);
