/*
 * Plays a user at the edits of one form by moving the focus, typing and leaving with Tab or
 * Ctrl+Right, then compares the text shown with the value behind it. Bound controls reach an
 * in-memory row through Kaynak: what is typed ends in the field's Set, which announces the change
 * through the row. The steps share one form and one row, so they start from the focus, text and
 * values that earlier ones left. The last part builds a second form on the same row under a
 * session with another calendar.
 */
#include "module/core/format/calendar.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/ui/controls/combos.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/ui/clipboard.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/questions.h"

// One row in memory.
struct TOneRow : TDataSet {
    struct TValue : TField {
        QString name;
        TFieldType type;
        QVariant value;
        TOneRow* row;
        int size = 10;
        const QString& FieldName() const override { return name; }
        TFieldType DataType() const override { return type; }
        int Size() const override { return size; }
        bool IsNull() const override { return value.isNull(); }
        QString AsString() const override
        {
            return type == ftDate || type == ftDateTime ? value.toDateTime().toString("dd.MM.yyyy") : value.toString();
        }
        int AsInteger() const override { return value.toInt(); }
        double AsFloat() const override { return value.toDouble(); }
        long double AsExtended() const override { return value.toDouble(); }
        bool AsBoolean() const override { return value.toBool(); }
        QDateTime AsDateTime() const override { return value.toDateTime(); }
        QByteArray AsBytes() const override { return value.toByteArray(); }
        QVariant Value() const override { return value; }
        void Set(const QVariant& v) override
        {
            // The check comes before Edit, so a refused number such as 99999 leaves the value and
            // the row's state as they were.
            if (type == ftSmallint && v.toInt() > 32767)
                throw std::runtime_error("too large");
            row->Edit();
            value = v;
            // Told after the value is stored, so whoever reads the field in answer gets the new
            // one.
            row->Tell(DataEvent::FieldChanged, this);
        }
    };
    // Held by pointer because Add hands out references that main keeps while further fields are
    // added; fields stored directly would move when the vector grows.
    std::vector<std::unique_ptr<TValue>> fields;
    // closed stands for a row that may not be changed: Edit then sets editing to false and returns
    // false.
    bool editing = false, closed = false;
    TOneRow() : TDataSet(nullptr) {}
    TValue& Add(const char* name, TFieldType type, const QVariant& value)
    {
        fields.push_back(std::make_unique<TValue>());
        auto& f = *fields.back();
        f.name = name;
        f.type = type;
        f.value = value;
        f.row = this;
        return f;
    }
    TDataSetState State() const override { return editing ? dsEdit : dsBrowse; }
    TField* FindField(const QString& name) override
    {
        for (auto& f : fields)
            if (f->name.compare(name, Qt::CaseInsensitive) == 0)
                return f.get();
        return nullptr;
    }
    TField& Fields(int i) override { return *fields[size_t(i)]; }
    int FieldCount() const override { return int(fields.size()); }
    bool CanModify() const override { return !closed; }
    bool Edit() override { return editing = !closed; }
    int MoveBy(int) override { return 0; }
    int RowCount() const override { return 1; }
    int RowIndex() const override { return 0; }
    QString RowText(int, int field) const override { return fields[size_t(field)]->AsString(); }
    bool ReadOn(bool) override { return false; }
};

struct TProbeForm : TBasisKorForm {
    explicit TProbeForm(TDataSet& data) : TBasisKorForm(nullptr, "ProbeForm") { Kaynak->SetDataSet(&data); }
    // Stands before the edits because initialisers below take it, and members are built in the
    // order of their declaration.
    Own<TDataSource> Kaynak{this, "Kaynak"};
    Ctl<TKorEdit> Tutar{this, "Tutar", {.text = "Tutar", .nds = ndstTutar}};
    Ctl<TKorEdit> Oran__1{this, "Oran__1", {.text = "Oran", .nds = ndstOran}};
    Ctl<TKorEdit> Kod{this, "Kod", {.text = "Kod", .max = 15}};
    Ctl<TKorEdit> Bayt{this, "Bayt"};
    Ctl<TKorMaskEdit> Tarih{this, "Tarih"};
    Ctl<TDBKEdit> Isim{this, "Isim", {.source = Kaynak, .field = "ISIM"}};
    Ctl<TDBKEdit> Vade{this, "Vade", {.source = Kaynak, .field = "VADE"}};
    Ctl<TDBKEdit> Gun{this, "Gun", {.source = Kaynak, .field = "GUN"}};
    Ctl<TDBNumber> Fiyat{this, "Fiyat", {.nds = ndstFiyat, .source = Kaynak, .field = "FIYAT"}};
    Ctl<TKorComboBox> Tip{this, "Tip", {.source = Kaynak, .field = "TIP"}};
    Ctl<TStatusBar> Durum{this, "Durum", {.align = alBottom}};
    void FormCreate(TComponent* sender) override
    {
        Bayt->TypeOfField = taByte;
        Tarih->SetEditMask(GetDateEditMask());
        // Items and Values run in parallel: the box shows Satış where the field holds S. A change
        // to one list needs the same change at the same place in the other.
        Tip->Items.SetText("Alış\nSatış\nİade");
        Tip->Values.SetText("A\nS\nI");
        Tip->Reset();
        TBasisKorForm::FormCreate(sender);
    }
};

int main()
{
    // NDS/FIYAT gives prices three decimals, so 1234.5 appears as 1.234,500, and NDS/ORAN gives
    // rates none.
    TBasisClass session({}, std::make_shared<TG_VClass>(), SpecialParams({{"NDS/FIYAT", "3"}, {"NDS/ORAN", "0"}}));
    SessionScope inForce(&session);
    TOneRow row;
    auto& name = row.Add("ISIM", ftString, "Ali");
    auto& due = row.Add("VADE", ftDateTime, QDateTime(QDate(2024, 3, 15), QTime(14, 30)));
    auto& days = row.Add("GUN", ftSmallint, 1500);
    auto& price = row.Add("FIYAT", ftFloat, 1234.5);
    auto& kind = row.Add("TIP", ftString, "S");
    auto* form = TForm::New<TProbeForm>(row);
    form->Show();

    // Numbers: grouped while typed, all decimals when left; the last value comes back.
    form->Tutar->SetFocus();
    form->Type("1234567,5\t");
    CHECK(form->Tutar->Text() == "1.234.567,50" && form->Tutar->AsFloat() == 1234567.5);
    form->Oran__1->SetFocus();
    form->Type("18,5\t");  // rates have no decimals here
    CHECK(form->Oran__1->Text() == "18");
    form->Tutar->SetFocus();
    // The point is shown as a comma at once, but the missing zero comes only on leaving.
    form->Type("450.5");
    CHECK(form->Tutar->Text() == "450,5");
    form->Type("\t");
    CHECK(form->Tutar->Text() == "450,50" && form->Tutar->AsFloat() == 450.5);
    form->Tutar->SetFocus();
    form->Type("1.234.567,5\t");
    form->Tutar->SetFocus();
    // Typing right after entering replaces the whole amount; Ctrl+Right then brings back the last
    // value and goes on to the next field.
    form->Type("9");
    CHECK(form->Tutar->Text() == "9");
    form->Key(VK_RIGHT, ssCtrl);
    ProcessMessages();
    CHECK(form->Tutar->Text() == "1.234.567,50" && form->ActiveControl() == form->Oran__1);
    form->Tutar->SetFloat(12);
    CHECK(form->Tutar->Text() == "12,00");
    TClipboard::SetAsText("1.234,50 TL");
    form->Tutar->SetFocus();
    form->Tutar->PasteFromClipboard();
    CHECK(form->Tutar->AsFloat() == 1234.5);
    form->Bayt->SetFocus();
    // A byte ends at 255: 300 keeps the focus in the edit, 255 lets it go.
    form->Type("300\t");
    CHECK(form->ActiveControl() == form->Bayt);
    form->Type("\b");
    form->Bayt->SetText("255");
    form->Type("\t");
    CHECK(form->ActiveControl() != form->Bayt);
    form->Oran__1->SetEnabled(false);
    // The label of Oran__1 is named Oran_L, without the number, and is disabled along with its
    // edit.
    CHECK(!static_cast<TControl*>(form->FindComponent("Oran_L"))->Enabled());

    // Dates: the missing part comes from today; a wrong one keeps the field and says so.
    form->Tarih->SetFocus();
    form->Type("05022026\t");
    CHECK(form->Tarih->Text() == "05.02.2026");
    form->Tarih->SetFocus();  // a code that was meant for another field
    // A character follows only when the form did not use the key itself, as with a real keyboard.
    for (const char key : {'M', '1'})
        if (!form->Key(uint16_t(key)))
            form->Char(char16_t(key));
    CHECK_RAISES(EKorvanWarning, form->Key(VK_TAB));
    CHECK(form->ActiveControl() == form->Tarih && form->Tarih->Text() == "05.02.2026");
    form->Tarih->SetText("06.03.2026");
    form->Type("q");
    CHECK(form->Key(VK_RIGHT, ssCtrl) && form->Tarih->Text() == "05.02.2026");  // the last value counts all the same
    ProcessMessages();
    CHECK(form->ActiveControl() != form->Tarih);
    form->Tarih->SetFocus();
    // The year is today's, so the check goes no further than its first two digits.
    form->Type("0602\t");
    CHECK(form->Tarih->Text().startsWith("06.02.20") && form->Tarih->Modified);
    form->Tarih->SetFocus();
    form->Type("45132026");
    CHECK_RAISES(EKorvanWarning, form->Key(VK_TAB));
    CHECK(form->ActiveControl() == form->Tarih);
    form->Tarih->SetText("");
    form->Type("\t");
    CHECK(form->ActiveControl() != form->Tarih);

    // Bound edits.
    form->Isim->SetFocus();
    form->Type("Veli\t");
    CHECK(name.value == "Veli" && row.editing);
    // entered: the time of day went
    CHECK(form->Vade->Text() == "15.03.2024" && due.value.toDateTime().time() == QTime(0, 0));
    form->Type("16032024\t");
    CHECK(due.value.toDateTime().date() == QDate(2024, 3, 16));
    form->Vade->SetFocus();
    form->Type("45132024\t");
    // A bound date does not raise the warning as Tarih does; it keeps the focus and puts the
    // message in the status bar.
    CHECK(form->ActiveControl() == form->Vade && form->Durum->SimpleText() == GetModuleMessageText(-2577));
    form->Vade->SelectAll();
    form->Type("16032024\t");
    CHECK(form->Gun->Text() == "1.500");
    form->Type("99999\t");
    CHECK(form->ActiveControl() == form->Gun && days.value == 1500);  // refused by the field
    // Replaces the refused text, which would hold the focus in Gun when Fiyat is entered below.
    form->Gun->SetText("7");

    CHECK(form->Fiyat->Text() == "1.234,500");
    form->Fiyat->SetFocus();
    form->Type("450.5\t");
    CHECK(price.value == 450.5 && form->Fiyat->Text() == "450,500");
    form->Fiyat->SetFocus();
    // The plus key appends three zeros: 2 becomes 2.000, and ,25 then makes 2000.25.
    form->Type("2+,25\t");
    CHECK(price.value == 2000.25 && form->Fiyat->Text() == "2.000,250");
    CHECK(form->Tip->Text() == "Satış");
    form->Tip->UserSelect(2);
    form->Kod->SetFocus();
    CHECK(kind.value == "I");
    kind.Set("X");  // a code that the list does not know is shown as it stands
    CHECK(form->Tip->Text() == "X" && form->Tip->ItemIndex() == -1);
    row.closed = true;
    // With closed set the row cannot go back to editing, so the typed letters leave both text and
    // value alone.
    row.editing = false;
    form->Isim->SetFocus();
    form->Type("Can");
    CHECK(form->Isim->Text() == "Veli" && name.value == "Veli");
    form->Free();

    // In Iran people read and type their own dates; fields and programs keep ours.
    row.closed = false;
    TBasisClass abroad({.CalismaKulturNumarasi = 2}, std::make_shared<TG_VClass>(), {});
    SessionScope there(&abroad);
    due.Set(QDateTime(QDate(2026, 2, 5), QTime(0, 0)));
    auto* theirs = TForm::New<TProbeForm>(row);
    theirs->Show();
    // EditText is what the user sees, Text what programs read: 5 February 2026 is the 16th of the
    // eleventh month of 1404.
    CHECK(theirs->Vade->EditText() == "16.11.1404" && theirs->Vade->Text() == "05.02.2026");
    theirs->Vade->SetFocus();
    theirs->Type("1712\t");  // the year comes from today
    // Month and day are compared in the local calendar and the year is left out, since it depends
    // on the day of the run.
    CHECK(LocalizationConvert::GetLocalMonthFromDateTime(due.AsDateTime()) == 12
        && LocalizationConvert::GetLocalDayFromDateTime(due.AsDateTime()) == 17);
    // 21 March 2026 is the first day of 1405, so the year changes along with the month.
    theirs->Tarih->SetDate(DateOf(2026, 3, 21));
    CHECK(theirs->Tarih->EditText() == "01.01.1405" && theirs->Tarih->Date() == DateOf(2026, 3, 21));
    theirs->Free();
    return failures;
}
