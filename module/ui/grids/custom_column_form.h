// Where a user adds columns to a list: title, field name, width, kind of number and the expression. Leaving the
// expression by Tab saves; a column that the list cannot run is not saved.
#pragma once
#include "module/ui/controls/branch_panel.h"
#include "module/ui/controls/combos.h"
#include "module/ui/controls/edits.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/korvan_grid2.h"

// Edits the extra columns of a single grid. The data controls are bound to dsGridCustomCol, so
// what is typed goes into the current record and reaches the table only through Post.
class TGridCustomColWizard : public TKorForm {
public:
    TGridCustomColWizard(const QString& gridQuery, const TWinControl& grid);

    // clang-format off
    Own<TXQuery> XqGridCustomCol{this, "XqGridCustomCol"};
    // Declared before the controls that take it as their source, because members are constructed
    // in the order of declaration.
    Own<TDataSource> dsGridCustomCol{this, "dsGridCustomCol"};
    Ctl<TGroupBox> GroupBox1{this, "GroupBox1", {.msg = -7131}};
    // Shows the query of the grid for reference; it cannot be edited.
    Ctl<TMemo> MemoGridQuery{GroupBox1, "MemoGridQuery", {.chars = 90}};
    Ctl<TPanel> pnlKolon{this, "pnlKolon"};
    Ctl<TDBKEdit> edCaption{pnlKolon, "edCaption", {.label = -7133, .chars = 35, .max = 35, .source = dsGridCustomCol,
        .field = "COLUMNCAPTION"}};
    Ctl<TDBKEdit> edFieldName{pnlKolon, "edFieldName", {.label = -6757, .chars = 25, .max = 50,
        .source = dsGridCustomCol, .field = "FIELDNAME"}};
    // Shows captions but stores the number of the kind in NDS.
    Ctl<TKorComboBox> cbNds{pnlKolon, "cbNds", {.label = -2151, .chars = 25, .source = dsGridCustomCol,
        .field = "NDS"}};
    // Four characters limit the width to 9999; the lower limit of 1 is checked before posting.
    Ctl<TDBKEdit> edWitdh{pnlKolon, "edWitdh", {.label = -7134, .chars = 6, .max = 4, .source = dsGridCustomCol,
        .field = "COLUMNWIDTH"}};
    Ctl<TSubeIsletme> SubeIsl{this, "SubeIsl"};
    Ctl<TGroupBox> GroupBox2{this, "GroupBox2", {.msg = -7136}};
    Ctl<TMemo> memoTemplate{GroupBox2, "memoTemplate", {.chars = 90}};
    Ctl<TDBMemo> memoSQLColumn{GroupBox2, "memoSQLColumn", {.chars = 90, .source = dsGridCustomCol,
        .field = "COLUMNQUERY"}};
    // Holds no data. It stands after the expression so that moving on by Tab enters it, and
    // entering it saves the record.
    Ctl<TKorEdit> GolgeText{GroupBox2, "GolgeText", {.chars = -1, .enter = ON(GolgeTextEnter)}};
    Ctl<TKorvanGrid2> XgGridCustomCol{this, "XgGridCustomCol"};
    // clang-format on
protected:
    void FormCreate(TComponent* sender) override;
private:
    void GolgeTextEnter(TComponent*);
    void XqGridCustomColAfterInsert(TXKorSet& set);
    void XqGridCustomColBeforePost(TXKorSet& set);
    void dsGridCustomColStateChange(TComponent*);
    // Fixed for the life of the form: the query against which each column is tried, and the name
    // under which it is stored.
    const QString gridQuery, controlName;
    // A reference, so the grid must outlive the form.
    const TWinControl& grid;
};
