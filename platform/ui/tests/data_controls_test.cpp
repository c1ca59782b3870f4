/*
 * Binds a form of data controls to TTable, a data set in memory, and checks the traffic both ways.
 * The table tells of state, field and record changes and the controls read it again; input in a
 * control first puts the table into dsEdit, and its text reaches the row when the focus leaves or
 * when Post() sends UpdateRecord. main is one long run in which the checks build on the row, the
 * state and the focus left by earlier steps.
 */
#include "platform/ui/controls/data_controls.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/ui/form.h"

// A table in memory: two rows, texts only. A field refuses texts that begin with "x".
class TTable : public TDataSet {
public:
    // Looks up the table's current row at the time of the call, so the same cell gives another
    // value after MoveBy(). A name without an entry in the row, like TARIH, reads as empty and
    // therefore as null.
    struct TCell : TField {
        TCell(TTable& t, const char* n) : table(t), name(n) {}
        const QString& FieldName() const override { return name; }
        TFieldType DataType() const override { return ftString; }
        int Size() const override { return 20; }
        bool IsNull() const override { return AsString().isEmpty(); }
        QString AsString() const override { return table.rows[table.row].value(name); }
        int AsInteger() const override { return AsString().toInt(); }
        double AsFloat() const override { return AsString().toDouble(); }
        long double AsExtended() const override { return AsFloat(); }
        bool AsBoolean() const override { return AsString() == "E"; }
        QDateTime AsDateTime() const override { return {}; }
        QByteArray AsBytes() const override { return {}; }
        QVariant Value() const override { return AsString(); }
        void Set(const QVariant& value) override
        {
            // Refusing before Edit() and the write leaves both the state and the row as they were.
            if (value.toString().startsWith('x'))
                throw std::invalid_argument("refused");
            table.Edit();
            table.rows[table.row][name] = value.toString();
            table.Tell(DataEvent::FieldChanged, this);
        }
        TTable& table;
        const QString name;
    };
    using TDataSet::TDataSet;
    TDataSetState State() const override { return state; }
    TField* FindField(const QString& name) override
    {
        auto found = std::ranges::find(cells, name, &TCell::name);
        return found == cells.end() ? nullptr : &*found;
    }
    TField& Fields(int i) override { return cells[size_t(i)]; }
    int FieldCount() const override { return int(cells.size()); }
    bool CanModify() const override { return !locked; }
    bool Edit() override
    {
        if (locked)
            return false;
        if (state == dsBrowse) {
            state = dsEdit;
            Tell(DataEvent::StateChanged);
        }
        return true;
    }
    int MoveBy(int distance) override
    {
        // Posting first puts pending input into the row it was typed for. The caller keeps the
        // target within the two rows.
        Post();
        row += size_t(distance);
        Tell(DataEvent::RecordChanged);
        return distance;
    }
    int RowCount() const override { return 2; }
    int RowIndex() const override { return int(row); }
    QString RowText(int r, int f) const override { return rows[size_t(r)].value(cells[size_t(f)].name); }
    bool ReadOn(bool) override { return false; }
    void Post()
    {
        // Has to come before the state changes: controls answer with Set(), whose Edit() would
        // otherwise turn dsBrowse back into dsEdit.
        Tell(DataEvent::UpdateRecord);
        state = dsBrowse;
    }
    std::vector<QMap<QString, QString>> rows{
        {{"KOD", "A1"}, {"TIP", "S"}, {"KDV", "E"}, {"ACIK", "bir\niki"}}, {{"KOD", "B2"}, {"TIP", "A"}, {"KDV", "H"}}};
    std::vector<TCell> cells{{*this, "KOD"}, {*this, "TIP"}, {*this, "KDV"}, {*this, "ACIK"}, {*this, "TARIH"}};
    size_t row = 0;
    TDataSetState state = dsBrowse;
    bool locked = false;
};

struct TDataForm : TForm {
    TDataForm() : TForm(nullptr, "DataForm") {}
    Own<TTable> Tablo{this, "Tablo"};
    Own<TDataSource> Ds{this, "Ds"};
    Ctl<TDBEdit> Kod{this, "Kod", {.source = Ds, .field = "KOD", .exit = ON(KodExit)}};
    Ctl<TDBRadioGroup> Tip{this, "Tip", {.source = Ds, .field = "TIP"}};
    Ctl<TDBCheckBox> Kdv{this, "Kdv", {.source = Ds, .field = "KDV", .click = ON(KdvClick)}};
    Ctl<TDBMemo> Acik{this, "Acik", {.source = Ds, .field = "ACIK"}};
    Ctl<TDBComboBox> Secim{this, "Secim", {.source = Ds, .field = "TIP"}};
    Ctl<TDBText> Yazi{this, "Yazi", {.source = Ds, .field = "KOD"}};
    Ctl<TDBEdit> Tarih{this, "Tarih", {.source = Ds, .field = "TARIH"}};
    void KodExit(TComponent*) { exits++; }
    void KdvClick(TComponent*) { clicks++; }
    void KodGetText(TField&, QString& text, bool) { text = '<' + text + '>'; }
    int exits = 0, clicks = 0;
};

int main()
{
    auto* form = TForm::New<TDataForm>();
    TTable& table = *form->Tablo;
    form->Tip->Items.SetText("Satış\nAlış");
    // Items and Values pair up by line: a field value of "S" shows Satış, index 0. Both are filled
    // before the data set is connected, so that the first load can find its match.
    form->Tip->Values.SetText("S\nA");
    form->Secim->Items.SetText("A\nS");
    // Either of E and 1 stands for checked; E, the first, is what a click stores.
    form->Kdv->ValueChecked = "E;1";
    form->Kdv->ValueUnchecked = "H";
    form->Ds->SetDataSet(&table);
    CHECK(form->Kod->Text() == "A1" && form->Tip->ItemIndex() == 0 && form->Kdv->Checked()
        && form->Acik->Lines.Count() == 2);
    CHECK(form->Secim->ItemIndex() == 1 && form->Yazi->Caption() == "A1" && form->clicks == 0);

    form->Kod->SetFocus();
    form->Type("C3");
    CHECK(table.state == dsEdit && table.rows[0]["KOD"] == "A1" && form->Kod->Text() == "C3");  // stored on leaving
    form->Type("\t");
    CHECK(table.rows[0]["KOD"] == "C3" && form->Yazi->Caption() == "C3" && form->exits == 1);
    form->Kod->SetFocus();
    form->Type("x9\t");  // refused: the focus stays, its exit does not run, nobody is told
    CHECK(form->Kod->Focused() && form->Kod->SelLength() == 2 && form->exits == 1 && table.rows[0]["KOD"] == "C3");
    form->Kod->KeyAction(VK_ESCAPE, 0);  // gives the field's value back
    CHECK(form->Kod->Text() == "C3");
    form->Type("D4");
    // MoveBy() posts while row is still 0, so D4 lands there. Then the controls load row 1, and
    // undo must not reach back into the old record.
    table.MoveBy(1);  // a post asks the field that still has the focus
    CHECK(table.rows[0]["KOD"] == "D4" && form->Kod->Text() == "B2" && !form->Kod->CanUndo() && !form->Kdv->Checked());

    // Edit() now returns false, so typing, a click, a choice and a paste leave the controls
    // showing the record.
    table.locked = true;
    form->Kod->SetFocus();
    form->Type("Z");
    form->Kdv->Click();
    form->Tip->UserSelect(0);
    form->Acik->InsertText("nein", TInsert::Pasted);
    CHECK(form->Kod->Text() == "B2" && !form->Kdv->Checked() && form->Tip->ItemIndex() == 1
        && form->Acik->Text().isEmpty() && table.state == dsBrowse);
    table.locked = false;
    form->Ds->AutoEdit = false;  // only after an Edit of the program
    form->Type("Z");
    CHECK(form->Kod->Text() == "B2");
    form->Ds->AutoEdit = true;

    form->Kdv->SetFocus();
    form->Key(VK_SPACE);
    form->Tip->UserSelect(0);
    // A text set by program is stored by the post as well. clicks ends at 1 because the click on
    // the locked table did not count.
    form->Acik->SetText("by program");
    table.Post();
    CHECK(table.rows[1]["KDV"] == "E" && table.rows[1]["TIP"] == "S" && table.rows[1]["ACIK"] == "by program"
        && form->clicks == 1);
    form->Secim->SetFocus();
    // TIP is "S", index 1 of Secim, and up picks "A". The radio group shows the same field and
    // follows to index 1, Alış.
    form->Key(VK_UP);
    table.Post();
    CHECK(table.rows[1]["TIP"] == "A" && form->Tip->ItemIndex() == 1);

    form->Tarih->SetEditMask("!90/90/0000;1;_");
    form->Tarih->SetFocus();
    // The mask supplies the separators: eight typed digits are stored as 05.07.2024.
    form->Type("05072024\t");
    CHECK(table.rows[1]["TARIH"] == "05.07.2024");
    form->Tarih->SetFocus();
    form->Key(VK_DELETE);
    form->Type("\t");
    CHECK(table.rows[1]["TARIH"].isEmpty());  // nothing but blanks is no value

    table.cells[0].OnGetText = Method(form, &TDataForm::KodGetText);
    // Kod must be without the focus, or it would show the value being edited. MoveBy(0) stays on
    // the row but makes the controls read it again.
    form->Tip->SetFocus();
    table.MoveBy(0);
    CHECK(form->Kod->Text() == "<B2>" && form->Yazi->Caption() == "<B2>");
    form->Kod->SetFocus();  // the value itself is edited
    form->Type("E5\t");
    CHECK(form->Kod->Text() == "<E5>" && table.rows[1]["KOD"] == "E5");
    table.cells[0].OnGetText = {};
    table.MoveBy(0);

    CHECK(form->Kod->DataLink() == form->Kod.get() && form->Kod->Prop("DataField") == "KOD"
        && !static_cast<TControl*>(form)->DataLink());
    form->Tablo->Free();  // the controls live on without it
    CHECK(form->Kod->Text().isEmpty() && !form->Kod->Field());
    form->Free();
    return failures;
}
