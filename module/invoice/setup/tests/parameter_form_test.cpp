// Every setting can be changed on its screen and read back, what does not fit is refused, and documents follow at once.
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/params/params.h"
#include "module/invoice/setup/parameter_form.h"
#include "platform/base/check.h"
#include "platform/database/errors.h"
#include "platform/database/test_database.h"
#include "platform/ui/controls/list.h"

// Gathers the text of each box in turn, through the handler set up in main. A check that counts
// messages has to clear it just before the click in question, because boxes from earlier steps
// stay in the list.
static QStringList told;
// Reply to yes/no boxes only; the handler in main answers the other kinds with mrOk, whatever
// stands here.
static int answer = mrYes;

// Plays a change made outside the screens. The SQL goes past the forms, so the parameters are
// loaded anew afterwards. Nothing here reaches a form that is already open, which the test with
// two users relies on.
static void Set(const char* sql)
{
    NeededSession().Connection().run(sql);
    NeededSession().ParamDoldur();
    RefreshFatParams();
}

// Reads the setting as text, so that switches, numbers and codes compare alike. A null comes back
// as an empty string and can't be told apart from one.
static QString Stored(const char* table, const QString& column)
{
    const auto row = NeededSession().Connection().run(
        "select " + column.toLower().toStdString() + "::text from " + table + " where sube_kodu=0");
    return QString::fromUtf8(row->text(0, 0).value_or(""));
}

// The program number is in force only while the form is built and its first messages run. The form
// stays open on return: the caller ends it with Close or the btnsatprTamam button, then runs
// ProcessMessages before opening the next.
template <class F> static F* Open(int program)
{
    const ProgramScope inForce(1, program);
    F* form = TForm::New<F>(nullptr);
    ProcessMessages();
    return form;
}

// The name has to be that of a component on the form, since the pointer is used as it comes. A
// component that isn't a TWinControl raises std::bad_cast, because the cast is to a reference.
static TWinControl& Part(TForm& form, const char* name)
{
    return dynamic_cast<TWinControl&>(*form.FindComponent(name));
}
static void ShowPageOf(TParametreFrm& form, TWinControl& control)
{
    // Climbs through all parents and doesn't stop at the first sheet. A control that lies on no
    // sheet leaves the active page as it is.
    for (TWinControl* around = control.Parent(); around; around = around->Parent())
        if (auto* page = dynamic_cast<TTabSheet*>(around))
            form.ParametreKontrol->SetActivePage(page);
}
static void Click(TParametreFrm& form, const char* name)
{
    ShowPageOf(form, Part(form, name));
    form.Click(Part(form, name));
}
static void Enter(TParametreFrm& form, const char* name, const char* text)
{
    // The page has to come to the front before the field can get the focus. A tab at the end of
    // the text moves the cursor out of the field, as a user would.
    ShowPageOf(form, Part(form, name));
    form.FocusControl(&Part(form, name));
    form.Type(text);
}

// What a user does: a click, another line of the list, a typed value that fits.
static void Change(TParametreFrm& form, const TParamRow& row)
{
    auto* control = &Part(form, row.name);
    ShowPageOf(form, *control);
    if (auto* combo = dynamic_cast<TComboBox*>(control))
        return form.Event([&] {
            const int step = QByteArray(row.name) == "cbo_Konaklama" ? 2 : 1;  // no two taxes stand in one extra cost
            combo->UserSelect(QByteArray(row.name) == "cbo_Siralama"
                    ? combo->Items.Count() - 1
                    : (combo->ItemIndex() + step) % combo->Items.Count());
        });
    if (auto* group = dynamic_cast<TRadioGroup*>(control))
        return form.Event([&] { group->UserSelect((group->ItemIndex() + 1) % group->Items.Count()); });
    if (dynamic_cast<TCheckBox*>(control)) {
        form.Click(*control);
        return;
    }
    form.FocusControl(control);
    // The lookup table is asked before the kind, so that a numeric field with one of these lookups
    // gets a code for that table and not the plain 7.
    const bool account = row.lookup && QByteArray(row.lookup->table) == "MUPLAN";
    form.Type(account                                                 ? "120-01-001\t"
            : row.lookup && QByteArray(row.lookup->table) == "STOKDP" ? "1\t"
            : row.kind == TParamKind::Number                          ? "7\t"
                                                                      : "K\t");
}

// Ticks, unticks and chooses what the rule asks for.
static void Satisfy(TParametreFrm& form, const std::vector<TParamRow>& rows, const QString& rule)
{
    // Words are separated by spaces: NAME wants a setting on, !NAME wants it off, NAME=X wants a
    // value. Words with @ and names that aren't among the rows are passed over. Case doesn't
    // matter, as the extra needs in EveryColumnChanges are written in capitals.
    for (const QString& word : rule.split(' ', Qt::SkipEmptyParts)) {
        const QString name = word.section('=', 0, 0).remove('!');
        const auto row = std::ranges::find_if(
            rows, [&](const TParamRow& one) { return name.compare(one.name, Qt::CaseInsensitive) == 0; });
        if (word.startsWith('@') || row == rows.end())
            continue;
        // What a setting needs itself is put right first, because its box may be closed until
        // then. A setting that is to be off has no such needs.
        if (row->rule && !word.startsWith('!'))
            Satisfy(form, rows, row->rule);
        // A list takes its first line for =H and otherwise the second; a radio group takes its
        // second. A box is clicked only if it stands wrong: for !mussatsip when On gives true, for
        // EBAT_GIRILECEK when On gives false.
        if (auto* combo = dynamic_cast<TComboBox*>(&Part(form, row->name)))
            form.Event([&] { combo->UserSelect(word.contains("=H") ? 0 : 1); });
        else if (auto* group = dynamic_cast<TRadioGroup*>(&Part(form, row->name)))
            form.Event([&] { group->UserSelect(1); });
        else if (form.On(name) == word.startsWith('!'))
            Click(form, row->name);
    }
}

// Works in two passes. The first changes all rows that are usable when their turn comes, in one
// form, and saves once. The second takes the rows whose column still has its first value and gives
// each a form of its own, with its conditions met by Satisfy. A row that doesn't move even then is
// a failure. Hidden rows aren't changed, but their columns take part in the comparison after each
// save.
template <class F> static void EveryColumnChanges(int program, const char* table, const std::vector<TParamRow>& rows)
{
    // Settings that exclude each other without a rule between their boxes.
    static const QHash<QString, QString> needs = {{"TEVKIFATIADE", "KDVDEGIS"}, {"TEVKIFATIADEKDVKOD", "KDVDEGIS"},
        {"MUSSATSIP", "!EBAT_GIRILECEK"}, {"IKINCI_MIKTAR_GIRILSIN", "!ISKONTO5_HESAPLANSINMI"}};
    QHash<QString, QString> first;
    // Compares with the values from before the first pass, not with those of the last save. A
    // column that moved as a side effect of another setting therefore counts as changed and isn't
    // tried again.
    const auto changed = [&](const TParamRow& row) { return Stored(table, row.column) != first[row.column]; };
    for (const TParamRow& row : rows)
        if (row.column && row.kind != TParamKind::Note)
            first[row.column] = Stored(table, row.column);
    const auto save = [&](F* form, const char* what) {
        QHash<QString, QString> shown;
        const bool saved = form->Save();
        // The shown values are taken while the form and its query still exist; the database is
        // asked for its own only after the form has closed.
        for (auto column = first.cbegin(); column != first.cend(); ++column)
            shown[column.key()] = form->IQ_Fat_Prm->FieldByName(column.key()).AsString();
        // The comma keeps the count under the same if as the message. value() gives an empty text
        // when no box has spoken yet, where last() needs a list with something in it.
        if (!saved)
            std::printf("%s: %s\n", what, qPrintable(told.value(told.size() - 1))), failures++;
        form->Close();
        ProcessMessages();
        // A number may be shown with a decimal comma and stored with a point: 12,5 is turned into
        // 12.5 and equals a stored 12.50.
        for (auto field = shown.cbegin(); field != shown.cend(); ++field)
            if (const QString now = Stored(table, field.key());
                now != field.value() && now.toDouble() != QString(field.value()).replace(',', '.').toDouble())
                std::printf("%s: %s was shown, %s is stored\n", qPrintable(field.key()), qPrintable(field.value()),
                    qPrintable(now)),
                    failures++;
    };

    F* form = Open<F>(program);  // most of them at once
    // Usable is asked at each row's turn and not beforehand, because changes to earlier rows may
    // have opened or closed the box.
    for (const TParamRow& row : rows)
        if (row.column && row.kind != TParamKind::Note && !row.hidden && Part(*form, row.name).Usable())
            Change(*form, row);
    save(form, table);
    for (const TParamRow& row : rows) {  // the others, each with what it needs
        if (!row.column || row.kind == TParamKind::Note || row.hidden || changed(row))
            continue;
        form = Open<F>(program);
        // A name without an entry in needs gives an empty text, so only the row's own rule counts.
        // The extra conditions stand first in the joined text and are met first.
        Satisfy(*form, rows, needs.value(QString(row.name).toUpper()) + ' ' + (row.rule ? row.rule : ""));
        Change(*form, row);
        save(form, row.name);
        if (!changed(row))
            std::printf("%s: no way to change %s with %s\n", table, row.column, row.name), failures++;
    }
}

// Boxes whose setting has no column: each stays as it was left.
template <class F> static void EverySettingStays(int program, const std::vector<TParamRow>& rows)
{
    // Opens a form, does the deed on each chkEnter box that has a setting, and hands the form back
    // still open, so that the caller decides whether to save or just close it.
    const auto each = [&](const auto& deed) {
        F* form = Open<F>(program);
        for (const TParamRow& row : rows)
            if (row.setting && QByteArray(row.name).startsWith("chkEnter"))
                deed(*form, row);
        return form;
    };
    // The boxes have to be off at the start: one click on each turns them on, and the second round
    // turns them off again. A setting that is off is absent from the special parameters, so Has
    // answers for both states.
    for (const bool on : {true, false}) {
        Click(*each([](F& form, const TParamRow& row) { Click(form, row.name); }), "btnsatprTamam");
        ProcessMessages();
        each([&](F& form, const TParamRow& row) {
            if (form.On(row.name) != on || NeededSession().Settings().Has("FATURA", row.setting) != on)
                std::printf("%s is not kept\n", row.name), failures++;
        })->Close();
        ProcessMessages();
    }
}

int main()
{
    // Declared first so that it is destroyed last, after the answers, the scope and the session
    // that works on it.
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const TPreparedAnswers answers({.Question = [](const QString& text, int kind) {
        told += text;
        return kind == mkYesNo ? answer : int(mrOk);
    }});

    // A switch that was changed shows in the next document.
    const auto fields = [] {
        const ProgramScope program(1, 1);
        TGnlFatFrm* invoice = TGnlFatFrm::FormOlustur(nullptr, afSFat);
        // unused fields are gone
        const std::pair shown(invoice->TeslimatGrp.get() && invoice->TeslimatGrp->Visible(),
            invoice->OzelKod1.get() && invoice->OzelKod1->Visible());
        invoice->Free();
        return shown;
    };
    CHECK(fields() == std::pair(false, false));
    auto* form = Open<TSFatura_Parametreleri>(10);
    Click(*form, "FARKLI_TESLIM_YERI");
    Click(*form, "OZEL_KOD1");
    Click(*form, "btnsatprTamam");
    ProcessMessages();
    // Purchases must still say H: the two screens store in different tables, and a click on the
    // sales screen may not reach the other side.
    CHECK(GetFatParam(afSFat).FARKLI_TESLIM_YERI == 'E' && GetFatParam(afAFat).FARKLI_TESLIM_YERI == 'H'
        && fields() == std::pair(true, true));

    // Settings that need others open and close with them; what cannot be used is cleared.
    form = Open<TSFatura_Parametreleri>(10);
    CHECK(!Part(*form, "EKSIDE_CIKMA").Enabled() && !Part(*form, "ISKONTO5_TANIM").Enabled()
        && Part(*form, "ISKONTO3_TANIM").Enabled());
    // EKSIDE_CIKMA opens only with this box. Taking the box away again must clear the tick as
    // well, or a setting that nobody can reach on the screen would stay on.
    Click(*form, "EKSI_BAKIYE_GOSTERIM");
    Click(*form, "EKSIDE_CIKMA");
    CHECK(form->On("EKSIDE_CIKMA"));
    Click(*form, "EKSI_BAKIYE_GOSTERIM");
    CHECK(!form->On("EKSIDE_CIKMA") && !Part(*form, "EKSIDE_CIKMA").Enabled());
    Click(*form, "SIPARISFIFO");
    CHECK(form->On("SIPDEPOKODKULLAN"));
    auto& steps = dynamic_cast<TComboBox&>(Part(*form, "KacIskonto"));
    form->Event([&] { steps.UserSelect(2); });
    Click(*form, "MAL_BAZI_ISKONTOSU");
    CHECK(steps.ItemIndex() == 0 && form->IQ_Fat_Prm->FieldByName("KADEMELI").AsString() == "3");
    Click(*form, "MAL_BAZI_ISKONTOSU");
    CHECK(steps.ItemIndex() == 2);
    told.clear();
    Click(*form, "TevkifatIade");  // only while VAT is asked on each line
    CHECK(told.size() == 1 && told[0].contains("Her satırda KDV sorulsun mu") && !form->On("TevkifatIade"));
    // What is refused isn't announced first: with dimensions no order of a customer makes others.
    Satisfy(*form, SalesParameters(), "!mussatsip EBAT_GIRILECEK");
    told.clear();
    Click(*form, "mussatsip");
    CHECK(told.size() == 1 && told[0].startsWith("Ebat girilirken") && !form->On("mussatsip"));
    Click(*form, "EBAT_GIRILECEK");
    told.clear();
    Click(*form, "mussatsip");
    CHECK(told.size() == 1 && told[0].startsWith("Her müşteri siparişi kaydında") && form->On("mussatsip"));
    form->Close();
    ProcessMessages();
    // SIPARISFIFO was clicked above, but the form was closed without Save, so the table still
    // holds H.
    CHECK(Stored("tblsfatuprm", "SIPARISFIFO") == "H");

    // A value that does not fit is refused where it stands, and nothing is saved.
    struct {
        // tick is a box to click before the field is used, or null where none is needed; said is a
        // part of the last message.
        const char *tick, *field, *typed, *said;
    } const refused[] = {{"c_yedek1", "hizmetdepo", "0\t", "depo kodu girilmelidir"},
        {"c_yedek1", "hizmetdepo", "77\t", "Depo 77"}, {"FIAT_KONTROLU", "FIAT_ORANI_DUSUK", "101\t", "0 ile 100"},
        {nullptr, "tevkifatPay", "9\t", "paydasından"}, {nullptr, "TecTerKdvKodu", "999\t", "999"}};
    for (const auto& c : refused) {
        form = Open<TSFatura_Parametreleri>(10);
        told.clear();
        if (c.tick)
            Click(*form, c.tick);
        Enter(*form, c.field, c.typed);
        Click(*form, "btnsatprTamam");
        ProcessMessages();
        // The cursor must be on the refused field even though the save button was clicked after
        // it.
        if (told.isEmpty() || !told.last().contains(c.said) || !form->ActiveControl()
            || form->ActiveControl()->Name() != c.field)
            std::printf("%s %s: %s\n", c.field, c.typed, qPrintable(told.join(" / "))), failures++;
        form->Close();
        ProcessMessages();
    }
    // Two of the cases tick C_YEDEK1 before their field is refused. H here shows that the rest of
    // the form wasn't saved without that field.
    CHECK(Stored("tblsfatuprm", "C_YEDEK1") == "H");

    // Two users: different settings are both kept; of the same one the user hears, and his other changes stay on the
    // screen.
    form = Open<TSFatura_Parametreleri>(10);
    Click(*form, "BAZTSOR");
    // Has to run after the form was opened, so that the form still holds the older row. If Save
    // wrote all columns and not just the changed one, it would put the old SATIR_BAZI_FIAT back
    // over this E.
    Set("update tblsfatuprm set satir_bazi_fiat='E'");
    CHECK(form->Save() && Stored("tblsfatuprm", "BAZTSOR") == "E" && Stored("tblsfatuprm", "SATIR_BAZI_FIAT") == "E");
    form->Close();
    ProcessMessages();
    form = Open<TSFatura_Parametreleri>(10);
    Click(*form, "BAZTSOR");
    Click(*form, "KDVDEGIS");
    Enter(*form, "ISKONTO3_TANIM", "BENIM\t");
    // Three situations meet in one Save: ISKONTO3_TANIM was given different texts, KDVDEGIS was
    // set to the same E by both users, and BAZTSOR was changed only on the screen. The first is
    // enough to hold back all three.
    Set("update tblsfatuprm set iskonto3_tanim='ONUN', kdvdegis='E'");
    told.clear();
    CHECK(!form->Save() && told.size() == 1 && told[0].contains("başka bir kullanıcı")
        && Stored("tblsfatuprm", "BAZTSOR") == "E");
    // The other user's text has replaced the typed one, while the unsaved click on BAZTSOR is
    // kept. The next Save therefore goes through without further input.
    CHECK(Part(*form, "ISKONTO3_TANIM").Text() == "ONUN" && !form->On("BAZTSOR") && form->On("KDVDEGIS"));
    CHECK(form->Save() && Stored("tblsfatuprm", "BAZTSOR") == "H" && Stored("tblsfatuprm", "ISKONTO3_TANIM") == "ONUN");
    form->Close();
    ProcessMessages();

    // Captions of line notes and special parameters are saved with the rest, or not at all.
    form = Open<TSFatura_Parametreleri>(10);
    Click(*form, "c_yedek3");
    Enter(*form, "aciklama2", "Renk\t");
    // Renk was typed under the line chosen before this, Beden under the new one, so each caption
    // has to end up in a row of its own in tblssatirac.
    form->Event([&] { dynamic_cast<TComboBox&>(Part(*form, "cbSatirAc")).UserSelect(2); });
    Enter(*form, "aciklama1", "Beden\t");
    Click(*form, "chbCariBaziTev");
    form->Event([&] { dynamic_cast<TComboBox&>(Part(*form, "cmbCariBaziTev")).UserSelect(3); });
    {
        // Stands in a block of its own so that the failing calls are over before the next Save,
        // which has to succeed with the same contents of the screen.
        const db::ServerCalls failing(6);
        CHECK_RAISES(EKorDataBaseError, form->Save());
    }
    // The special parameter and the column must both be untouched, since one without the other
    // would be half a save. The tick stays on the form, so Save can simply be repeated.
    CHECK(!NeededSession().Settings().Has("FATURA", "TEVKIFATCARIBAZINDA") && Stored("tblsfatuprm", "C_YEDEK3") == "H"
        && form->On("c_yedek3"));
    CHECK(form->Save() && NeededSession().Settings().Text("FATURA", "TEVKIFATCARIBAZINDA") == "4");
    const auto notes = session->Connection().run(
        "select bgtip, aciklama1, aciklama2 from tblssatirac where fatno='BASLIK' order by bgtip");
    CHECK(
        notes->rows() == 2 && notes->text(0, 2) == "Renk" && notes->text(1, 0) == "6" && notes->text(1, 1) == "Beden");
    Click(*form, "chbCariBaziTev");
    CHECK(form->Save() && !NeededSession().Settings().Has("FATURA", "TEVKIFATCARIBAZINDA"));
    form->Close();
    ProcessMessages();

    // The limit of the year before counts for its invoices that come late, whatever is corrected in the new one.
    const int year = Today().date().year();
    Set(qPrintable(QString("update tblsfatuprm set fat_alt_limit=9900, siniryili=%1").arg(year - 1)));
    // Two corrections within one year. If the second save moved the limit along as the first one
    // does, the year before would end up with 1200 instead of its 9900.
    for (const char* renewed : {"1200\t", "12000\t"}) {
        form = Open<TSFatura_Parametreleri>(10);
        Enter(*form, "FAT_ALT_LIMIT", renewed);
        CHECK(form->Save());
        form->Close();
        ProcessMessages();
    }
    const PARAM& prm = GetFatParam(afSFat);
    const auto limitOf = [&](int ofYear) {
        return LimitOfYear(prm, DateOf(ofYear, 12, 31), prm.FAT_ALT_LIMIT, prm.FAT_ALT_LIMIT_ONCEKI);
    };
    CHECK(limitOf(year) == 12000 && limitOf(year - 1) == 9900);

    // Who may not change them can look at them.
    {
        const auto clerk = LogIn({"memur", "memur"}, database.login());
        // Takes the place of the outer scope until the block ends, so the form has to be opened
        // and closed inside it.
        const SessionScope inForce(clerk.get());
        form = Open<TSFatura_Parametreleri>(10);
        CHECK(!Part(*form, "btnsatprTamam").Enabled() && form->YetkiLbl->Visible() && !Part(*form, "KDV_DH").Usable()
            && form->On("KDV_DH"));
        form->Close();
        ProcessMessages();
    }

    for (const auto& rows : {SalesParameters(), PurchaseParameters()})
        for (const TParamRow& row : rows)
            CHECK(!row.text || HasModuleMessageText(row.text));

    // Every column, with all that a company can have.
    Set("update tblsfatuprm set tevkifatiadekdvkod='391-01-020'; update tblparam set seri_takibi='E'; update "
        "tblstokparam set esnekyap='E'; update tblmuhaprm set ref='E'");
    EverySettingStays<TSFatura_Parametreleri>(10, SalesParameters());
    EveryColumnChanges<TSFatura_Parametreleri>(10, "tblsfatuprm", SalesParameters());
    EveryColumnChanges<TAFatura_Parametreleri>(9, "tblafatuprm", PurchaseParameters());
    // The count of failures is the exit code, so 0 means success.
    return failures;
}
