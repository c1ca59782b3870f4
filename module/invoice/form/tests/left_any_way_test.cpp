// What is typed into a field counts whichever way its user goes on: by Enter, by F5, or with a click on a field before
// it.
#include "module/invoice/form/tests/demo_user.h"
#include "module/invoice/form/totals/totals_tab.h"

namespace {
enum TPage { header, lines, totals };
// Indexed by the way argument of Saved: 0 presses Enter, 1 presses F5, 2 clicks an earlier field.
const char* const kWays[] = {"Enter", "F5", "a click back"};

void Settle()
{
    while (ProcessMessages()) {
    }
}

class TFieldsOfDocument {
public:
    explicit TFieldsOfDocument(TTypingUser& who) : user(who) {}

    // Enter is the yardstick: what it saves for a field is what the other two ways must save too.
    // Each call of Saved works on a new document, so one way can't disturb the next. Begin runs
    // ahead of FieldsOf because the fields are read from the open form.
    void Check()
    {
        for (const TPage page : {header, lines, totals})
            for (const QString& field : (Begin(page), FieldsOf(page)))
                if (const QStringList first = Saved(page, field, 0);
                    !first.isEmpty())  // else it needs a code that exists
                    for (const int way : {1, 2})
                        Compare(field + ", left by " + kWays[way], Saved(page, field, way), first);
    }
private:
    TTypingUser& user;
    TGnlFatFrm* form = nullptr;
    QByteArray number{};
    int documents = 0;

    // Values are matched wherever they stand in the list. A changed value is printed by the loop;
    // one that is merely absent shows up only as a difference in size.
    static void Compare(const QString& what, const QStringList& found, const QStringList& expected)
    {
        for (const QString& value : found)
            if (!expected.contains(value))
                failures++, std::printf("%s: %s\n", qPrintable(what), qPrintable(value));
        if (found.size() != expected.size())
            failures++, std::printf("%s: %lld values, not %lld\n", qPrintable(what), found.size(), expected.size());
    }
    TTabSheet* Sheet(TPage page) const
    {
        return page == header ? form->UstTS : page == lines ? form->KalemTS : form->KayitTS;
    }
    // Tries at most five times, so a page that can't be reached doesn't hang the test, and stops
    // once the user is on another form.
    void GoTo(TPage page)
    {
        for (int i = 0; i < 5 && user.Form() == form && form->SayfaKontrol->ActivePage() != Sheet(page); i++)
            user.Totals(), Settle();
    }
    void TypeLines()
    {
        user.Line("STK-001", "10", "100");
        user.Line("STK-002", "5", "50");
    }
    void Begin(TPage page)
    {
        // The first document gets 1001, the next 1002. The number is what Saved later finds the
        // rows by, so it must not repeat within a run.
        number = QByteArray::number(1000 + ++documents);
        form = user.Open(1);
        user.Header(number);
        // No lines yet: Saved types them after the header field has been left.
        if (page == header)
            return;
        TypeLines();
        if (page == lines)
            form->Event([&] { form->KalemGetir(1, true); });
        GoTo(page);
        Settle();
    }
    QStringList FieldsOf(TPage page)
    {
        static const QStringList others{
            "Numara", "CariKod", "Kod", "Gib_Numara"};  // the document's own, or another one
        QStringList fields;
        for (const TWinControl* field : form->TabOrderList())
            if (field->TabStop && field->Enabled() && field->CanFocus() && Sheet(page)->Contains(field)
                && (dynamic_cast<const TTextControl*>(field) || dynamic_cast<const TCheckBox*>(field))
                && !field->Name().startsWith("KalemEkle") && !field->Name().startsWith("KalemlereGec")
                && !others.contains(field->Name()))
                fields += field->Name();
        return fields;
    }
    void Fill(TWinControl& field)
    {
        form->Click(field);
        if (dynamic_cast<TComboBox*>(&field))
            return void(form->Key(VK_DOWN));
        auto* const text = dynamic_cast<TCustomEdit*>(&field);
        if (!text)
            return;  // a box, which the click has ticked
        text->SelectAll();
        // Two dots in the present text mark a date, as in 01.01.2026, which gets eight digits;
        // anything else, such as 0,00, gets a 2.
        form->Type(field.Text().count('.') == 2 ? "01012027" : "2");
    }
    QStringList Saved(TPage page, const QString& name, int way)
    {
        Begin(page);
        Fill(*static_cast<TWinControl*>(form->FindComponent(name.toUtf8())));
        Settle();
        // The field to click for way 2, on the same page as the one under test.
        TWinControl* const before = page == header ? static_cast<TWinControl*>(form->Tarih)
            : page == lines                        ? static_cast<TWinControl*>(form->Miktar)
                                                   : form->Toplamlar->GenIsk1__1;
        if (way == 2)
            form->Click(*before);
        else
            form->Key(way ? VK_F5 : VK_RETURN);
        Settle();
        if (page == header)
            GoTo(lines), TypeLines();
        GoTo(totals);
        if (user.Form() == form && form->SayfaKontrol->ActivePage() == form->KayitTS)  // F5 has saved
            form->Toplamlar->ToplamOKBtn->Click(), Settle();
        // Gives one string per column, "sira key value", with the header row as 0. Columns that
        // differ between any two documents, such as their numbers, are left out, or no comparison
        // could match. For 1001 the pattern becomes '%01001'. An empty list makes Check pass over
        // the field.
        return Value(
            QString("select string_agg(concat_ws(' ', sira, key, value), chr(10) order by sira, key) from (select"
                    " 0 sira, to_jsonb(h) row from tblfatuirs h where fatirs_no like '%0%1' and"
                    " coalesce(update_kodu, '') <> 'Y' union all select sira, to_jsonb(l) from tblsthar l where"
                    " fisno like '%0%1') rows, jsonb_each_text(row) where key not in ('fatirs_no', 'fisno',"
                    " 'gib_fatirs_no', 'surum', 'inckeyno', 'kayittarihi', 'duzeltmetarihi')")
                .replace("%1", number))
            .split('\n', Qt::SkipEmptyParts);
    }
};
}

int main()
{
    return WorkInDemo({[](TTypingUser& user) {
        // Set before Check opens its first document, so every form is opened under the same
        // parameters.
        Parameter("satistaek='E', iskonto5_hesaplansi='E', vade_gun='E', mal_fazlasi_iskonto='E', ozel_kod1='E', "
                  "ambno_takibi='E', tutardan_birim_fiata='E'");
        TFieldsOfDocument(user).Check();
    }});
}
