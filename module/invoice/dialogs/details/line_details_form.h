// Pairs of texts beside a line: its machines, or its İDİS shipment and label numbers. Each change is written at once.
#pragma once
#include "module/invoice/engine/details/line_details.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/cx_grid.h"
#include "module/ui/import/data_import.h"
#include "platform/ui/controls/container.h"

// One row of the grid. Key links it to the stored row and is not shown; Selected is the tick that
// btnDeleteClick reads.
struct TDetailPair {
    int Key = 0;
    bool Selected = false;
    QString First, Second;
};
// First and Second have no caption here because it depends on the definition; FormCreate sets it.
GRID_FIELDS(TDetailPair, GRID_FIELD(Selected, .msg = 23610, .width = 60, .editable = true),
    GRID_FIELD(First, .width = 220), GRID_FIELD(Second, .width = 220))

struct TDetailPairDef {
    // Describes one of the two texts: the name of its control, its label, and the rule that typed
    // and imported values must meet.
    struct TPart {
        const char* control;
        int label;
        const char* pattern = "";  // what its text must look like
        // Number of the text shown when the pattern fails. It can stay 0 beside an empty pattern,
        // since Misfit then never returns this part.
        int refusal = 0;
    };
    // Names the form and also the row class of its Excel import.
    const char* name;
    int caption;
    // Only referred to, so the table must outlive the definition.
    const TDetailTable& table;
    TPart first, second;
    bool inSeries = false;  // many rows share a text: fields can be pinned, and rows are ticked to be deleted
};
extern const TDetailPairDef MachinePairs, ShipmentPairs;

class TLineDetailsForm : public TKorForm {
    // Stands before the controls because members are initialised in the order of their
    // declaration, and First and Second read def in their initialisers. It is a reference: the
    // definition must outlive the form.
    const TDetailPairDef& def;
public:
    TLineDetailsForm(TComponent* owner, const TDetailPairDef& def, const TGnlKalem& line, bool editable);

    // clang-format off
    Ctl<TPanel> pnlMain{this, "pnlMain", {.align = alTop}};
    Ctl<TKorEdit> First{pnlMain, def.first.control, {.label = def.first.label, .chars = 26, .max = 50}};
    Ctl<TCheckBox> PinFirst{pnlMain, "PinFirst", {.msg = 23611, .click = ON(PinClick)}};
    Ctl<TKorEdit> Second{pnlMain, def.second.control, {.label = def.second.label, .chars = 26, .max = 50}};
    Ctl<TCheckBox> PinSecond{pnlMain, "PinSecond", {.msg = 23611, .click = ON(PinClick)}};
    // Entering this field runs the same handler as btnSave, so a pair can be saved by moving on
    // from the texts.
    Ctl<TEdit> edtGolge{pnlMain, "edtGolge", {.chars = -1, .enter = ON(btnSaveClick)}};
    Ctl<TKorvanCxGrid> xgMain{this, "xgMain", {.align = alClient}};
    Ctl<TPanel> pnlButtons{this, "pnlButtons", {.align = alBottom}};
    Ctl<TKorBitButton> btnNew{pnlButtons, "btnNew", {.msg = 23612, .click = ON(btnNewClick)}};
    Ctl<TKorBitButton> btnSave{pnlButtons, "btnSave", {.msg = 9710, .click = ON(btnSaveClick)}};
    Ctl<TKorBitButton> btnSelectAll{pnlButtons, "btnSelectAll", {.msg = 23613, .click = ON(TickClick)}};
    Ctl<TKorBitButton> btnDeselectAll{pnlButtons, "btnDeselectAll", {.msg = 23614, .click = ON(TickClick)}};
    Ctl<TKorBitButton> btnDelete{pnlButtons, "btnDelete", {.msg = 9711, .click = ON(btnDeleteClick)}};
    Ctl<TKorBitButton> btnImportExcel{pnlButtons, "btnImportExcel", {.msg = 23615, .click = ON(btnImportExcelClick)}};
    Ctl<TKorBitButton> btnClose{pnlButtons, "btnClose", {.msg = 9712}};
    // clang-format on
    void EditRow(int record);  // into the fields
    bool DialogKey(uint16_t key, unsigned shift) override;
protected:
    void FormCreate(TComponent* sender) override;
private:
    const TDetailPairDef::TPart* Misfit(const QString& first, const QString& second) const;
    void Load();
    void BeginRow();
    void PinClick(TComponent*);
    void TickClick(TComponent* sender);
    void RowDblClick(TComponent*, int record, TGridCol*) { EditRow(record); }
    void btnNewClick(TComponent*) { BeginRow(); }
    void btnSaveClick(TComponent*);
    void btnDeleteClick(TComponent*);
    void btnImportExcelClick(TComponent*);

    const TLineDetails store;
    // Applied once, by FormCreate, to the fields and to the buttons other than btnClose.
    const bool fEnabled;
    // Each pair has its own allocation, so its address holds while the vector grows. After a
    // refill the grid is told by ApplyChanges.
    std::vector<std::unique_ptr<TDetailPair>> fGridList;
    int edited = 0;  // key of the row in the fields; 0: a new one
};
