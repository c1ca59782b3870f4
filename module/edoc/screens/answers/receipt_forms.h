// What the user says to a received e-waybill: to the whole, or line by line; and which quantities a purchase waybill
// takes from it.
#pragma once
#include "module/edoc/engine/exchange/response_documents.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/hosting_grid.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/date.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/controls/list.h"

// Shows the form that fits the flag of the answer, which ObjeDoldur has filled, and writes into it what the user says.
// False: he gave up, or there is no series for answers, which he was told.
bool AskReceiptAnswer(TComponent* owner, TEIrsaliyeYanitObj& answer);

// Answers the whole waybill with one number and one note. It knows nothing of the answer object:
// title, note and number come in through the constructor, and the caller fetches the results.
class TfrmIrsRedKabulAcik : public TKorForm {
public:
    TfrmIrsRedKabulAcik(
        TComponent* owner, const QString& caption, const QString& description, const QString& proposedNumber);
    bool NeedsFormNavigator() const override { return false; }
    // Both remain empty if the user cancels, so the modal result has to be checked before they are
    // used.
    QString RedKabulAcik, YanitId;  // after OK
    // clang-format off
    Ctl<TGroupBox> grpYanit{this, "grpYanit", {.align = alClient}};
    Ctl<TKorEdit> edtYanitNo{grpYanit, "edtYanitNo", {.label = 31620, .chars = 18, .max = 16}};
    Ctl<TMemo> memRedKabul{grpYanit, "memRedKabul", {.label = 509, .chars = 50, .max = 4000}};
    Ctl<TPanel> pnlAlt{this, "pnlAlt", {.align = alBottom}};
    Ctl<TKorBitButton> btnTamam{pnlAlt, "btnTamam", {.msg = 1015, .click = ON(btnTamamClick)}};
    // Has no click handler here; the constructor turns it into the cancel button with
    // MakeCancelButton.
    Ctl<TKorBitButton> btnIptal{pnlAlt, "btnIptal", {.msg = 1029}};
    // clang-format on
private:
    void btnTamamClick(TComponent*);
};

// Answers line by line, with the refused, missing, surplus and received quantities in a grid. It
// edits the caller's answer through a reference but writes to it only on OK, after the number, the
// date and the quantities have passed their checks.
class TfrmIrsRedKabulParcali : public TKorForm {
public:
    TfrmIrsRedKabulParcali(TComponent* owner, TEIrsaliyeYanitObj& answer, const QString& proposedNumber);
    bool NeedsFormNavigator() const override { return false; }
    // Counted from 1, as the grid's cells are. The table of columns and the list of cell texts in
    // ShowLines repeat this order, so a new column must be inserted in all three places.
    enum TColumn {
        cLine = 1,
        cName,
        cQuantity,
        cUnit,
        cRejected,
        cRejectedUnit,
        cShort,
        cShortUnit,
        cOver,
        cOverUnit,
        cReceived,
        cReceivedUnit,
        cDescription
    };
    // clang-format off
    Ctl<TPanel> pnlUst{this, "pnlUst", {.align = alTop}};
    // The constructor disables every control in this group, so a field meant for input must go
    // elsewhere.
    Ctl<TGroupBox> grpIrsaliye{pnlUst, "grpIrsaliye", {.msg = 31622}};
    Ctl<TKorEdit> edtIrsaliyeNo{grpIrsaliye, "edtIrsaliyeNo", {.label = 31623, .chars = 18}};
    Ctl<TKorEdit> edtGonderenVKN{grpIrsaliye, "edtGonderenVKN", {.label = 31624, .chars = 12}};
    Ctl<TKorEdit> edtGonderenUnvan{grpIrsaliye, "edtGonderenUnvan", {.label = 31625, .chars = 32}};
    Ctl<TKorMaskEdit> edtTarih{grpIrsaliye, "edtTarih", {.label = 503, .chars = 10}};
    Ctl<TDateTimePicker> edtSaat{grpIrsaliye, "edtSaat", {.label = 31626}};
    Ctl<TGroupBox> grpYanit{pnlUst, "grpYanit", {.msg = 31627}};
    Ctl<TKorEdit> edtYanitNo{grpYanit, "edtYanitNo", {.label = 31620, .chars = 18, .max = 16}};
    Ctl<TKorMaskEdit> edtYanitTarih{grpYanit, "edtYanitTarih", {.label = 31628, .chars = 10}};
    Ctl<TDateTimePicker> edtYanitSaat{grpYanit, "edtYanitSaat", {.label = 31629}};
    Ctl<TKorEdit> edtTeslimEden{grpYanit, "edtTeslimEden", {.label = 31630, .chars = 26, .max = 100}};
    Ctl<TKorEdit> edtTeslimAlan{grpYanit, "edtTeslimAlan", {.label = 31631, .chars = 26, .max = 100}};
    Ctl<TKorCompGrid> ncgKalem{this, "ncgKalem", {.align = alClient}};
    // This and the next four are the cell editors. They belong to the form, and ShowLines hides
    // them and hands each to its grid column; the position given here is only a starting value.
    Ctl<TKorEdit> edtRejectMiktar{this, "edtRejectMiktar", {.at = {0, 0, 100, 22}, .max = 24}};
    Ctl<TKorEdit> edtShortMiktar{this, "edtShortMiktar", {.at = {0, 0, 100, 22}, .max = 24}};
    Ctl<TKorEdit> edtOverMiktar{this, "edtOverMiktar", {.at = {0, 0, 100, 22}, .max = 24}};
    Ctl<TKorEdit> edtReceivedMiktar{this, "edtReceivedMiktar", {.at = {0, 0, 100, 22}, .max = 24}};
    Ctl<TKorEdit> edtDescription{this, "edtDescription", {.at = {0, 0, 100, 22}, .max = 255}};
    Ctl<TPanel> pnlAlt{this, "pnlAlt", {.align = alBottom}};
    Ctl<TKorBitButton> btnTamam{pnlAlt, "btnTamam", {.msg = 1015, .click = ON(btnTamamClick)}};
    Ctl<TKorBitButton> btnIptal{pnlAlt, "btnIptal", {.msg = 1029}};
    // clang-format on
private:
    // Meant to run once, from the constructor: it adds the columns, and a second call would add
    // them again.
    void ShowLines();
    double QuantityAt(int column, int row) const;  // raises for what is none
    // Returns changed copies of the lines; storing them is left to btnTamamClick.
    std::vector<TEIrsaliyeYanitKalemObj> TypedLines() const;
    // Copies the text of a cell into its editor; ncgKalemSetDataValue is the way back.
    void ncgKalemGetDataValue(TComponent*, int col, int row, const QString& text);
    // text is an output: the handler puts the editor's content there for the grid to store, and
    // may also adjust the received quantity of that row.
    void ncgKalemSetDataValue(TComponent*, int col, int row, QString& text);
    void btnTamamClick(TComponent*);
    // Belongs to the caller and has to outlive the form.
    TEIrsaliyeYanitObj& FYanitObj;
};

// Lets the user choose one of three quantity rules, with the first preselected. It neither reads
// nor changes an answer.
class TfrmEirsmikPol : public TKorForm {
public:
    explicit TfrmEirsmikPol(TComponent* owner);
    bool NeedsFormNavigator() const override { return false; }
    // Also 0 after a cancel, the same as the first choice, so only the modal result tells the two
    // apart.
    int SelectedMiktar = 0;  // TEirsMiktarFlag, after OK
    // clang-format off
    Ctl<TComboBox> cmbMiktarPol{this, "cmbMiktarPol", {.label = 31621, .chars = 34}};
    Ctl<TPanel> pnlAlt{this, "pnlAlt", {.align = alBottom}};
    Ctl<TKorBitButton> btnTamam{pnlAlt, "btnTamam", {.msg = 1015, .click = ON(btnTamamClick)}};
    Ctl<TKorBitButton> btnIptal{pnlAlt, "btnIptal", {.msg = 1029}};
    // clang-format on
private:
    void btnTamamClick(TComponent*);
};
