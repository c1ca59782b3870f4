// Changes every field of a document's header and of a line that can be typed, picked or ticked, and saves. Opened
// again, the document shows what stood there. A new field is in by itself; what is left alone stands below.
#include "module/core/session/login.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/entry/tests/typist.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/params/params.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/database/schema.h"
#include "platform/database/test_database.h"

// Names in one string are separated by single spaces, which IsLeft relies on.
static const struct {
    const char *fields, *why;
} kLeft[] = {
    {"Numara CariKod", "by which it is found"},
    {"Tipi cmbHalFat chbIlac chbIdis", "ask for a customer, fees or labels of their own"},
};

static bool IsLeft(const QString& field)
{
    // Splitting compares whole names: "Kod" is not left out merely because "CariKod" contains it.
    return std::ranges::any_of(
        kLeft, [&](const auto& each) { return QString(each.fields).split(' ').contains(field); });
}

static const struct {
    TAltFat kind;
    const char *name, *customer;
} kKinds[] = {{afSFat, "sales invoice", "120001"}, {afAFat, "purchase invoice", "320001"},
    {afSIrs, "sales waybill", "120001"}, {afAIrs, "purchase waybill", "320001"}, {afSSip, "order", "120001"},
    {afASip, "order to a supplier", "320001"}, {afSatTeklif, "offer", "120001"},
    {afAlTeklif, "offer of a supplier", "320001"}};

static void Settle()
{
    // Handling one message can bring up another, so this goes on until ProcessMessages returns
    // false.
    while (ProcessMessages()) {
    }
}

using TShown = QMap<QString, QString>;

static TShown Shown(const TForm& form, const TWinControl& page)
{
    // Only what is showing at this moment counts, so the right page has to be in front before the
    // call.
    TShown values;
    for (TWinControl* field : form.TabOrderList())
        if (page.Contains(field) && field->Showing() && field->Chars >= 0 && !IsLeft(field->Name())
            && (dynamic_cast<TCustomEdit*>(field) || dynamic_cast<TCheckBox*>(field) || dynamic_cast<TComboBox*>(field)
                || dynamic_cast<TRadioGroup*>(field) || dynamic_cast<TDateTimePicker*>(field)))
            values[field->Name()] = ValueOf(*field);
    return values;
}

// One document form and the keys pressed on it. A key may close the form, so the pressing methods
// ask Open() first, and they let messages settle before the next step looks at the result.
struct TDesk {
    TAltFat kind;
    const char* customer;
    TRef<TGnlFatFrm> form{TGnlFatFrm::FormOlustur(nullptr, kind)};

    bool Open() const { return form && form->Visible(); }
    bool At(const TTabSheet& page) const { return Open() && form->SayfaKontrol->ActivePage() == &page; }
    void Press(const char* keys) const
    {
        if (Open())
            form->Guard([&] { form->Type(keys); });
        Settle();
    }
    void F5() const
    {
        if (Open())
            form->Guard([&] { form->Key(VK_F5); });
        Settle();
    }
    void Begin() const
    {
        Press("1\n");
        // The customer is typed only when the focus has really come to CariKod; otherwise the code
        // would land in some other field.
        if (Open() && form->ActiveControl() && form->ActiveControl()->Name() == "CariKod")
            Press((std::string(customer) + '\n').c_str());
    }
    TShown Line() const
    {
        form->Guard([&] { form->KalemGetir(1, true); });
        Settle();
        return Shown(*form, *form->KalemTS);
    }
    void Leave() const
    {
        // The reference is asked first, since a save may already have closed the form and left
        // nothing to delete.
        if (form)
            delete form.get();
        Settle();
    }
};

// What the page showed when it was left. What the form refuses stays as it was on the next try: "refused" names it.
static bool TypeAll(const TDesk& desk, QSet<QString>& refused, TShown& header, TShown& line)
{
    // The set is captured by reference, so names refused in earlier tries are passed over in this
    // one.
    TTypist typist(*desk.form, [&](const QString& field) { return refused.contains(field) || IsLeft(field); });
    // Notes whom to leave alone on the next try: the changed field nearest before the focus or, if
    // there is none, the field that has the focus. It returns false so that a caller can leave
    // with it in one statement.
    const auto stopped = [&] {
        const QString culprit = typist.Culprit();
        refused += culprit.isEmpty() && desk.Open() && desk.form->ActiveControl()
            ? desk.form->ActiveControl()->Name()
            : culprit;
        return false;
    };
    desk.Begin();
    typist.ChangeAll(desk.form->UstTS);
    if (!desk.Open())
        return stopped();
    // Read before F5, which should lead on to the page of the lines.
    header = typist.Shown();
    desk.F5();
    if (!desk.At(*desk.form->KalemTS))
        return stopped();
    for (const auto& [field, keys] : {std::pair{"Kod", "STK-001\n"}, {"Miktar", "10\n"}, {"Fiyat", "50\t"}})
        TypeInto(field, keys);
    Settle();
    typist.ChangeAll(desk.form->KalemTS);
    // Read in the same way as main reads the reopened document, so both sides of the comparison
    // cover the page and not just the fields the typist changed.
    line = desk.Line();
    desk.F5();
    TypeInto("ToplamOKBtn", "\n");
    Settle();
    return true;
}

static void Compare(const char* name, const TShown& before, const TShown& now)
{
    // A field that is absent now takes its old value as the default and so counts as equal. The
    // comma keeps the counting in the same statement as the printing.
    for (const auto& [field, value] : before.asKeyValueRange())
        if (now.value(field, value) != value)
            std::printf("%s: %s was left as \"%s\", now it shows \"%s\"\n", name, qPrintable(field), qPrintable(value),
                qPrintable(now.value(field))),
                failures++;
}

// The company asks for more than a new one does.
static void ShowMoreFields()
{
    static const QStringList settings{"satistaek", "alistaek", "ozel_kod1", "ozel_kod2", "aciklama", "c_yedek2",
        "c_yedek3", "ek_alan", "farkli_teslim_yeri", "satis_depo_kodu", "tevkifatiade", "halfaturasi", "ilacfaturasi",
        "idisfaturasi", "gekapuygulamasi", "irsmaliyet", "sipmaliyet", "mal_bazi_iskontosu"};
    // The three tables do not share all these columns, so the catalogue is asked before a setting
    // is switched on.
    for (const char* table : {"tblsfatuprm", "tblafatuprm", "tblteklifprm"})
        for (const QString& setting : settings)
            if (db::CatalogueOf(table)->column(setting.toStdString()))
                Database().run(Sql("update %1 set %2='E'", SqlPiece{table}, SqlPiece{setting}).toStdString());
}

int main(int count, char** names)
{
    std::setbuf(stdout, nullptr);
    const db::TestDatabase database;
    {
        // The settings are written before nothingStays begins, so its Undo does not take them
        // back, and the second login reads them from the start.
        const auto first = LogIn({"demo", "demo"}, database.login());
        const SessionScope inForce(first.get());
        ShowMoreFields();
    }
    const db::TestCase nothingStays(database);
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const TPreparedAnswers answers(TypistsAnswers());
    int fields = 0;
    for (const auto& [kind, name, customer] : kKinds) {
        // Part of a name is enough: "waybill" walks both the sales and the purchase waybill.
        if (count > 1 && !QString(name).contains(names[1]))  // to look at one kind
            continue;
        const ProgramScope program(KindProgram(kind));
        QSet<QString> refused;
        TShown header, line;
        // The header table itself tells whether the save went through, so the result of TypeAll is
        // not needed.
        const auto isStored = [&, kind] {
            return Value(Sql("select count(*) from %1 where update_kodu is null", SqlPiece{AltFatUstTablo[kind]}))
                != "0";
        };
        // A try begins with the database undone and the cached parameters read again. Only the
        // refused names are carried over, so a later try gets further than the one before, for at
        // most 30 tries.
        for (int i = 0; i < 30 && !isStored(); i++) {
            nothingStays.Undo();
            session->ParamDoldur();
            RefreshFatParams();
            const TDesk desk{kind, customer};
            TypeAll(desk, refused, header, line);
            desk.Leave();
        }
        CHECK(isStored());
        const TDesk desk{kind, customer};
        desk.Begin();
        TShown again;
        // Fields are looked up by name, not by what is showing, because the reopened form may have
        // another page in front.
        for (const QString& field : header.keys())
            if (const auto* control = dynamic_cast<const TWinControl*>(desk.form->FindComponent(field)))
                again[field] = ValueOf(*control);
        Compare(name, header, again);
        desk.F5();
        Compare(name, line, desk.Line());
        desk.Leave();
        fields += int(header.size() + line.size());
        nothingStays.Undo();
    }
    // Guards against a run that passes because hardly anything was compared. With a kind picked by
    // argument the sum is naturally smaller.
    CHECK(count > 1 || fields > 200);
    return failures;
}
