/*
 * Edits the pairs of texts of one invoice line in a window whose captions, patterns and table come
 * from a TDetailPairDef. Load copies the stored rows into fGridList, to which the grid is bound.
 * EditRow puts a row into the fields and its key into edited, BeginRow sets edited back to 0, and
 * btnSaveClick reads it to choose between changing and adding. Saving, deleting and importing go
 * to the store first and then call Load, so the grid shows what was stored.
 */
#include "module/invoice/dialogs/details/line_details_form.h"
#include "module/ui/framework/modal.h"
#include <QRegularExpression>

// The anchors make a pattern cover the whole text: SE-1234567 and AB1234567 fit, SE-12345678 does
// not. Machines have no patterns, and an empty pattern matches any text.
const TDetailPairDef MachinePairs{"frmMakineTechizatBilgi", 23616, MachineRows, {"edtID", 23617}, {"edtSiraNo", 23618}},
    ShipmentPairs{"frmIDISDetay", 23619, ShipmentRows, {"edtSevkiyatNo", 5909, R"(\ASE-[0-9]{7}\z)", 5901},
        {"edtEtiketNo", 5910, R"(\A[A-Za-z]{2}[0-9]{7}\z)", 5902}, true};

namespace {
// The names are neutral because one row type serves both definitions; btnImportExcelClick gives
// the columns their titles.
struct TPairExcelData : TBaseExcel {
    QString First, Second;
};
// The order counts, as the titles are set by index: field 0 is First, field 1 is Second. The
// length is that of the edit fields.
IMPORT_FIELDS(TPairExcelData, IMPORT_FIELD(First, .MaxLength = 50), IMPORT_FIELD(Second, .MaxLength = 50))
}

TLineDetailsForm::TLineDetailsForm(TComponent* owner, const TDetailPairDef& pairs, const TGnlKalem& line, bool editable)
    : TKorForm(owner, pairs.name, {.tag = pairs.caption, .width = 800, .height = 480, .catalogue = 1}), def(pairs),
      store(pairs.table, line), fEnabled(editable)
{
    // Without this the Tab key would stop at a pin between the two texts.
    PinFirst->TabStop = PinSecond->TabStop = false;
    MakeCancelButton(*btnClose);
}

void TLineDetailsForm::FormCreate(TComponent* sender)
{
    TKorForm::FormCreate(sender);
    // The grid is bound once, to the list itself, so Load has to refill this same list rather than
    // replace it.
    xgMain->BindToList(fGridList);
    xgMain->GetColumnByPropName("Selected")->Visible = def.inSeries;
    xgMain->GetColumnByPropName("First")->Caption = InvoiceText(def.first.label);
    xgMain->GetColumnByPropName("Second")->Caption = InvoiceText(def.second.label);
    xgMain->OnCellDblClick = Method(this, &TLineDetailsForm::RowDblClick);
    for (TControl* part : std::initializer_list<TControl*>{PinFirst, PinSecond, btnSelectAll, btnDeselectAll})
        part->SetVisible(def.inSeries);
    // The grid and btnClose are left out, so a form that is not editable can still be read and
    // closed.
    for (TControl* part : std::initializer_list<TControl*>{First, Second, PinFirst, PinSecond, edtGolge, btnNew,
             btnSave, btnSelectAll, btnDeselectAll, btnDelete, btnImportExcel})
        part->SetEnabled(fEnabled);
    Load();
}

// Return in the grid opens the focused row for editing; everywhere else the key keeps its usual
// handling.
bool TLineDetailsForm::DialogKey(uint16_t key, unsigned shift)
{
    if (key != VK_RETURN || ActiveControl() != xgMain)
        return TKorForm::DialogKey(key, shift);
    EditRow(xgMain->FocusedRecord());
    return true;
}

// Each pair is built anew and unticked, so ticks do not survive a reload. The fields and edited
// are left alone; callers that need them cleared call BeginRow afterwards.
void TLineDetailsForm::Load()
{
    const std::vector<TDetailRow> rows = store.Read();
    fGridList.clear();
    for (const TDetailRow& row : rows)
        fGridList.push_back(std::make_unique<TDetailPair>(row.Key, false, row.Values[0], row.Values[1]));
    xgMain->ApplyChanges();
}

// With the first text pinned at SE-1234567, only the second is emptied and gets the focus, ready
// for the next label of that shipment.
void TLineDetailsForm::BeginRow()
{
    edited = 0;
    for (TKorEdit* field : {First.get(), Second.get()})
        if (field->Enabled())  // a pinned one keeps its text
            field->SetText({});
    FocusLater(First->Enabled() ? First : Second);
}

void TLineDetailsForm::EditRow(int record)
{
    const TDetailPair* row = xgMain->GetItem<TDetailPair>(record);
    // No row stands behind the record, as in an empty grid: the fields keep what they have.
    if (!row)
        return;
    edited = row->Key;
    // A pinned field is overwritten too, because the fields must show the row whose key is now in
    // edited.
    First->SetText(row->First);
    Second->SetText(row->Second);
    First->SelectAll();
    FocusLater(First->Enabled() ? First : Second);
}

void TLineDetailsForm::PinClick(TComponent*)
{
    // A pin is nothing but a disabled field: BeginRow and EditRow look at Enabled, not at the
    // check box.
    First->SetEnabled(!PinFirst->Checked());
    Second->SetEnabled(!PinSecond->Checked());
}

void TLineDetailsForm::TickClick(TComponent* sender)
{
    xgMain->CheckAll(*xgMain->GetColumnByPropName("Selected"), sender == btnSelectAll);
}

// Returns the first part whose text does not fit, or null if both do. The pointer leads into def,
// so callers can compare it with &def.first to find the field.
const TDetailPairDef::TPart* TLineDetailsForm::Misfit(const QString& first, const QString& second) const
{
    const auto fits = [](const QString& text, const char* pattern) {
        return QRegularExpression(pattern).match(text).hasMatch();
    };
    return !fits(first, def.first.pattern) ? &def.first : !fits(second, def.second.pattern) ? &def.second : nullptr;
}

void TLineDetailsForm::btnSaveClick(TComponent*)
{
    const QStringList values{First->Text(), Second->Text()};
    // Only two empty texts mean that nothing is to be saved, and the focus goes to the grid. A
    // single filled one goes on to the patterns.
    if (values.join(QString()).isEmpty())
        return FocusLater(xgMain);
    if (const TDetailPairDef::TPart* wrong = Misfit(values[0], values[1])) {
        ShowMessageDialog(InvoiceText(wrong->refusal), mkNotice);
        return FocusLater(wrong == &def.first ? First : Second);
    }
    // A key other than 0 changes that row; 0 adds a new one. BeginRow then clears the key, so the
    // next save adds instead of changing the same row again.
    edited ? store.Change({edited, values}) : store.Add({values});
    Load();
    BeginRow();
}

void TLineDetailsForm::btnDeleteClick(TComponent*)
{
    std::vector<int> keys;
    // In series the ticked rows go, otherwise the one row that EditRow has put into the fields.
    for (const auto& row : fGridList)
        if (def.inSeries ? row->Selected : row->Key == edited)
            keys.push_back(row->Key);
    store.Delete(keys);
    Load();
    // The fields may still hold a deleted row, and saving would then change a key that is gone.
    // Without series and without an opened row, typed text is kept.
    if (def.inSeries || edited)
        BeginRow();
}

void TLineDetailsForm::btnImportExcelClick(TComponent*)
{
    TImportRowClass rowClass = ImportClass<TPairExcelData>();
    rowClass.Name = def.name;
    rowClass.Fields[0].Properties.TitleDilKodu = def.first.label;
    rowClass.Fields[1].Properties.TitleDilKodu = def.second.label;
    // The sheet is held to the same patterns as typed pairs, and a row that breaks one is marked
    // with the same refusal text.
    const auto check = [this](TBaseExcel& row) {
        const auto& pair = static_cast<TPairExcelData&>(row);
        if (const TDetailPairDef::TPart* wrong = Misfit(pair.First, pair.Second))
            row.SetDurum(dsFail, InvoiceText(wrong->refusal));
    };
    const std::optional<TReturnList> sheet = ShowExcelImport(rowClass, {}, this, {.OnExcelValidationRequired = check});
    if (!sheet)
        return;
    std::vector<QStringList> rows;
    for (const auto& row : *sheet) {
        const auto& pair = static_cast<TPairExcelData&>(*row);
        rows.push_back({pair.First, pair.Second});
    }
    store.Add(rows);
    Load();
}
