// A document of each kind is typed, saved, opened again and deleted, with each switch of the parameter screens turned
// over once. Without arguments a part of them: all take half an hour, or less in shares.
//   switched_documents_test all [SHARE OF]
//   switched_documents_test KIND SWITCH        one, or several with "+" between them, and all that was told
//   switched_documents_test mixed SEED COUNT   several switches at once, by chance
#include "module/core/settings/special_params.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/sources/order_tab.h"
#include "module/invoice/form/tests/agreeing_user.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/invoice/setup/parameter_rows.h"
#include "module/entry/exports.h"
#include "platform/base/errors.h"
#include "platform/database/schema.h"
#include "platform/database/test_database.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"
#include "suite/companies/parameters.h"
#include <random>

// One kind of document. name is what the command line calls it, headers and lines are the tables
// it is stored in, and typed pairs the name of a field with its text. TTypist looks up the field
// under the cursor there, so the order of the pairs doesn't matter, and a pair whose field doesn't
// come up is simply not used.
struct TKind {
    const char* name;
    TAltFat kind;
    const char *headers, *lines;
    QList<std::pair<QString, QString>> typed;  // into fields on the way; the others keep what they have
};
// Has to stand above kKinds: statics of one file are initialised in the order they are written,
// and the table copies these pairs.
static const std::pair<QString, QString> kCustomer{"CariKod", "120001"}, kSupplier{"CariKod", "320001"};
static const TKind kKinds[] = {{"sale", afSFat, "fatuirs", "sthar", {kCustomer}},
    {"purchase", afAFat, "fatuirs", "sthar", {kSupplier}}, {"sales-waybill", afSIrs, "fatuirs", "sthar", {kCustomer}},
    {"purchase-waybill", afAIrs, "fatuirs", "sthar", {kSupplier}},
    {"transfer", afLokalDepo, "fatuirs", "sthar", {{"GDKod", "2"}}},
    {"sales-order", afSSip, "sipamas", "sipatra", {kCustomer}},
    {"purchase-order", afASip, "sipamas", "sipatra", {kSupplier}},
    {"receipt", afAmbarG, "fatuirs", "sthar", {{"CikisYeri", "F"}, kCustomer}},
    {"issue", afAmbarC, "fatuirs", "sthar", {{"CikisYeri", "F"}, kCustomer}}};

// What fields take that a switch makes necessary, where it leaves them empty.
static const std::pair<const char*, const char*> kNeeded[] = {{"Aciklama", "Not"}, {"OzelKod2", "A"},
    {"ozelkod1_tablodan", "A"}, {"ProjeUst", "P"}, {"Proje", "P"}, {"PlasKod", "S"}, {"stra_PlasKod", "S"}};
// A price that nobody may change is that of the card, and VAT may be a part of the cost.
static const char* LinesOf(const TKind& kind)
{
    // Read when the result is checked, after the switch was turned, so that the expected lines
    // follow the switch.
    const PARAM prm = GetFatParam(kind.kind);
    // Card prices are expected only in sales invoices, waybills and orders. The test for VAT leans
    // on the order of TAltFat: kinds up to afAFat count.
    const bool byCard = prm.SAT_FIATA_MUD_ETME == 'E' && OneOf(kind.kind, {afSFat, afSIrs, afSSip}),
               withVat = prm.KDVEKLENSIN == 'E' && prm.KDV_DH != 'E' && kind.kind <= afAFat;
    // The quantity is 10 throughout. With VAT of 20 percent a typed 50 becomes 60, and the card
    // prices 100 and 250 become 120 and 300.
    return byCard ? withVat ? "10x120 10x300" : "10x100 10x250" : withVat ? "10x60 10x60" : "10x50 10x50";
}

static QStringList told;  // what boxes and the status line have said
// Set when there are arguments. A refusal that gave its reason is then printed as well, though it
// is no failure.
static bool talks = false;

// ---- Switches

using TValues = std::map<QString, QString>;  // of columns

static std::vector<TParamRow> ScreenOf(const TKind& kind)
{
    // The letter in AltFatGC decides: C takes the sales screen, anything else the purchase screen.
    // TableOf asks the same letter, so rows and table belong together.
    return AltFatGC[kind.kind] == 'C' ? SalesParameters() : PurchaseParameters();
}
static const char* TableOf(const TKind& kind) { return AltFatGC[kind.kind] == 'C' ? "tblsfatuprm" : "tblafatuprm"; }

static bool IsSwitch(const TParamRow& row)
{
    // Only settings with a fixed choice can be turned over without making up a value; typed ones
    // and hidden rows are left out.
    return row.column && !row.hidden
        && (row.kind == TParamKind::Check || row.kind == TParamKind::List || row.kind == TParamKind::Radio);
}

// A switch works only while those that its rule names stand as it wants them.
static void Allow(const std::vector<TParamRow>& rows, const TParamRow& row, TValues& values)
{
    for (const QString& word : QString(row.rule ? row.rule : "").split(' ', Qt::SkipEmptyParts)) {
        const QString name = word.section('=', 0, 0).remove('!');
        const auto other = std::ranges::find_if(rows, [&](const TParamRow& each) { return name == each.name; });
        // A column that already has a value keeps it. So the switch being turned wins over what
        // the rules ask for, and rules that name each other can't recurse without end.
        if (word.startsWith('@') || other == rows.end() || !IsSwitch(*other) || values.contains(other->column))
            continue;
        // !NAME gives the value for off, NAME=X the first character after the sign, and NAME alone
        // the value for on. NAME=HB, for instance, gives H.
        values[other->column] = word.startsWith('!') ? QString(other->unticked)
            : word.contains('=')                     ? word.section('=', 1).left(1)
                                                     : QString(other->ticked);
        Allow(rows, *other, values);
    }
}

// Ticks of the company's own screen and of those of e-documents.
static void TurnTick(const char* table, const char* column)
{
    // E becomes H, and anything else, null included, becomes E. The condition on the branch is
    // added only where the table has that column; elsewhere all rows change.
    Database().run(std::string("update ") + table + " set " + column + "=case when " + column
        + "='E' then 'H' else 'E' end" + (db::CatalogueOf(table)->column("sube_kodu") ? " where sube_kodu=0" : ""));
    ForgetParamQueries();
}

static void Turn(const TKind& kind, const TParamRow& row)
{
    const QString now = Value(QString("select %1::text from %2 where sube_kodu=0").arg(row.column, TableOf(kind)));
    TValues values;
    if (row.kind == TParamKind::Check)
        values[row.column] = now == row.ticked ? row.unticked : row.ticked;
    else {
        // Moves on to the next item. In a list of three the second gives the third, while the
        // third, or a stored value that isn't listed, gives the first.
        const auto at = std::ranges::find_if(row.items, [&](const TParamItem& item) { return now == item.value; });
        values[row.column] = at == row.items.end() || at + 1 == row.items.end()
            ? row.items[at == row.items.begin()].value
            : (at + 1)->value;
    }
    Allow(ScreenOf(kind), row, values);
    // Writes the switch together with the conditions that Allow added, so the form doesn't open
    // with a switch whose rule isn't met. An empty value is stored as null.
    for (const auto& [column, value] : values)
        Database().run(QString("update %1 set %2=%3 where sube_kodu=0")
                           .arg(TableOf(kind), column, value.isEmpty() ? QString("null") : '\'' + value + '\'')
                           .toStdString());
    RefreshFatParams();
    ForgetParamQueries();
}

// ---- The user

struct TTypist {
    // Only a reference, so the kind has to outlive the typist; those in kKinds do.
    const TKind& kind;
    TRef<TGnlFatFrm> form{TGnlFatFrm::FormOlustur(nullptr, kind.kind)};  // closes with its document
    // Do brings this up to date after each step. Once the form has closed it keeps the last field,
    // so that a message can still name the place.
    QString at{};                                                        // the field with the cursor

    void Do(const std::function<void()>& work)
    {
        if (!form)
            return;
        // Runs one action and then all messages that follow from it, as a form may put work off
        // until then. EAbort ends the action quietly and a warning goes into told. Other
        // exceptions pass up to Walk, which counts them as failures.
        try {
            work();
            while (ProcessMessages()) {
            }
        } catch (const EAbort&) {
        } catch (const EKorvanWarning& refusal) {  // on the screen a box shows it
            told += refusal.what();
        }
        // The action itself may have closed the form, so it is asked for again before anything is
        // read from it.
        if (!form)
            return;
        // Compared with the last entry, so that a status line standing unchanged over several keys
        // isn't noted each time.
        if (form->UstSB->SimplePanel() && told.value(told.size() - 1) != form->UstSB->SimpleText())
            told += form->UstSB->SimpleText();
        at = form->ActiveControl() ? form->ActiveControl()->Name() : QString();
    }
    void Press(const QString& keys)
    {
        Do([&] { form->Type(keys.toUtf8().constData()); });
    }
    QString Typed() const
    {
        // A text from typed is given even if the field is already filled, one from kNeeded only if
        // it is empty. An empty result means that Enter is pressed alone.
        const auto text = std::ranges::find(kind.typed, at, &std::pair<QString, QString>::first);
        if (text != kind.typed.end())
            return text->second;
        for (const auto& [field, needed] : kNeeded)
            if (at == field && form && TextOf(form->ActiveControl()).trimmed().isEmpty())
                return needed;
        return {};
    }
    void Through(const std::function<QString()>& text)  // with Enter to the stock field
    {
        // The limit of 60 ends the loop when a field doesn't let the cursor go. text is called
        // anew for each press because its answer depends on at.
        for (int i = 0; i < 60 && at != "Kod"; i++)
            Press(text() + '\n');
    }
    void Open(const QString& number)  // to the field after number and customer
    {
        // A kind that opens on the page of orders has to leave it first, or the number would be
        // typed in the wrong place.
        if (form->SayfaKontrol->ActivePage() == form->SipTS)
            Do([&] { form->Siparisler->SipAktarBtn->Click(); });
        Press(number + '\n');
        // Only if the cursor stops at the customer is there more to type; otherwise the document
        // is left where it opened.
        if (at == "CariKod")
            Press(Typed() + '\n');
    }
    void Save()
    {
        // F5 is pressed until the last page is reached, three times at most, in case a page can't
        // be left.
        for (int i = 0; i < 3 && form && form->SayfaKontrol->ActivePage() != form->KayitTS; i++)
            Do([&] { form->Key(VK_F5); });
        Do([&] { TypeInto("ToplamOKBtn", "\n"); });
        // This page may come up after the first button and wants a confirmation of its own. form
        // is tested again, since it closes with its document.
        if (form && form->SayfaKontrol->ActivePage() == form->VadelereBolTS)
            Do([&] { TypeInto("VadeTamamBtn", "\n"); });
    }
};

// ---- The document

static QString Header(const TKind& kind, const char* column, const QString& number)
{
    return Value(QString("select %1 from %2 where fatirs_no='%3'").arg(column, kind.headers, number));
}

// Two lines of 500, by what is stored of them.
static const char* const kSum =
    "select trim_scale(round(sum(round(l.sthar_gcmik*l.sthar_bf,2)*(1+case when h.kdv_dahilmi='E' then 0 else "
    "coalesce(l.sthar_kdv,0)/100 end)),2))::text||' '||string_agg(trim_scale(l.sthar_gcmik)||'x'||trim_scale("
    "l.sthar_bf),' ' order by l.sira) from %1 l join %2 h on h.fatirs_no=l.fisno and h.ftirsip=l.sthar_ftirsip where "
    "l.fisno='%3' and "
    "l.sthar_gckod='%4'";

// Goods and limits are enough for whatever asks after them.
static void SetUp()
{
    // The second statement sets the starting point for the last check in Walk: stock rows at 1000
    // in and 0 out, as they must be again after the deletion. Some inserts have no conflict
    // clause, so the rows of an earlier walk must be gone, which the Undo in main sees to.
    for (const char* sql :
        {"insert into tblstokph (sube_kodu,depo_kodu,stok_kodu,top_giris_mik) select "
         "0,d,s,1000 from generate_series(0,2) d, unnest(array['STK-001','STK-002']) s on conflict do "
         "nothing",
            "update tblstokph set top_giris_mik=1000,top_cikis_mik=0 where sube_kodu=0",
            "insert into tblcarisk (carikod,risklimiti) values ('120001',1000000),('320001',1000000)",
            "insert into tblozelkod1 (ozelkod,aciklama) values ('A','Kod') on conflict do nothing",
            "insert into tblproje (proje_kodu,proje_aciklama,tur) values ('P','Proje','M')",
            "insert into tblcariplasiyer (plasiyer_kodu,plasiyer_aciklama) values ('S','Plasiyer')",
            "insert into tblmuplan (hesap_kodu,hs_adi,agm) values "
            "('391-01-012','KDV','M'),('191-01-012','KDV','M'),('157-01-001','Yolda','M') on conflict do nothing",
            "update tblafatuprm set irsmuhkod='157-01-001'",
            "insert into tblozelkod2 (ozelkod,aciklama) values ('A','Kod') on conflict do nothing"})
        Database().run(sql);
}

static void Walk(const TKind& kind, const char* column, const std::function<void()>& turn, const QString& number)
{
    told.clear();
    const auto fail = [&](const char* what, const QString& found) {
        std::printf("%s %s: %s '%s', told '%s'\n", kind.name, column, what, qPrintable(found),
            qPrintable(told.join(" | ").left(300)));
        failures++;
    };
    try {
        // SetUp writes to the purchase parameters itself, so it runs before the turn, and the
        // refresh comes after both. In another order the form could open with older values.
        SetUp();
        turn();
        NeededSession().ParamDoldur();
        RefreshFatParams();
        {
            TTypist user{kind};
            user.Open(number);
            user.Through([&] { return user.Typed(); });
            for (const char* stock : {"STK-001", "STK-002"}) {
                user.Press(QString(stock) + '\n');
                // Quantity 10 and price 50 make the lines of 500 that LinesOf expects. If the
                // cursor is still on Kod, Through presses nothing and the next stock code follows.
                user.Through([&] { return user.at == "Miktar" ? "10" : user.at == "Fiyat" ? "50" : user.Typed(); });
            }
            user.Save();
            // A filled update_kodu counts as not saved. That is accepted as long as something was
            // said about it, since a turned switch may rightly forbid the document; silence is a
            // failure. Either way there is nothing further to check.
            if (Header(kind, "coalesce(update_kodu,'')", number) != "") {
                if (told.isEmpty())
                    fail("not saved, without a word, at", user.at);
                else if (talks)
                    std::printf("%s %s: refused at %s: %s\n", kind.name, column, qPrintable(user.at),
                        qPrintable(told.join(" | ")));
                return;
            }
        }
        // The sum comes back as the total, a space and the lines, for example 1200 10x50 10x50:
        // twice 500 plus VAT of 20 percent. With kdv_dahilmi at E no VAT is added, and the same
        // lines give 1000.
        const QString total = Header(kind, "trim_scale(geneltoplam)::text", number),
                      sum = Value(QString(kSum).arg(kind.lines, kind.headers, number, QChar(AltFatGC[kind.kind])));
        if (sum.section(' ', 0, 0) != total || sum.section(' ', 1) != LinesOf(kind))
            fail("saved with a total of", total + " for " + sum);
        // the customer owes the total, and the ledger has it on both sides
        const QString books = Value(
            QString("select coalesce(trim_scale(abs(sum(borc-alacak))),-1)||' '||(select "
                    "coalesce(sum(case when mgecdk like '%B' then -tutar else tutar end),0)=0 "
                    "from tblmuhagec where kayittipi in (1,2,4)) from cahar where belge_no='%1'")
                .arg(number));
        // -1 means that cahar has no entry for the number, which is accepted for each kind. The
        // second part has to be true in both cases: the amounts of the ledger cancel out to 0.
        if (books != "-1 true" && books != total + " true")
            fail("posted with", books);
        // A second form reads the document back, so the total compared below doesn't come from
        // what the first one still held.
        TTypist user{kind};
        user.Open(number);
        // Both totals are cut to two decimals and lose a closing .00, so that 1200 and 1200.00
        // meet as 1200.
        if (const QString shown = QString::number(user.form->GnlFat->Ust.GenelToplam, 'f', 2).remove(".00");
            QString::number(total.toDouble(), 'f', 2).remove(".00") != shown)
            fail("opened with a total of", shown);
        user.Do([&] { user.form->Key(VK_F7); });
        // The first number counts lines, headers and cahar entries left under this number; the
        // second counts stock rows that no longer stand at the 1000 and 0 of SetUp.
        const QString left = Value(
            QString("select (select count(*) from %1 where fisno='%3')+(select count(*) from %2 "
                    "where fatirs_no='%3')+(select count(*) from cahar where belge_no='%3')||' "
                    "'||(select count(*) from stokph where sube_kodu=0 and (top_giris_mik<>1000 or "
                    "top_cikis_mik<>0))")
                .arg(kind.lines, kind.headers, number));
        if (left != "0 0")
            fail("deleted, and there is", left);
    } catch (const std::exception& error) {
        fail("ended by", QString::fromUtf8(error.what()));
    }
}

int main(int count, char** arguments)
{
    // Without a buffer each line appears at once, even if a long run is broken off.
    std::setbuf(stdout, nullptr);
    const QString which = count > 1 ? arguments[1] : "";
    // Shares count from 0: "all 1 4" walks places 1, 5, 9 and so on, and shares 0 to 3 together
    // cover each place once. "all" alone divides by 1 and takes everything; without arguments
    // every 47th place is walked, beginning with the first.
    const int share = which == "all" && count > 3 ? atoi(arguments[2]) : 0,
              of = which == "all" ? count > 3 ? atoi(arguments[3]) : 1 : 47;
    talks = count > 1;
    const db::TestDatabase database;
    const db::TestCase each(database);
    // A plain pointer that ModulKapat closes at the end of main.
    TBasisClass* session = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &database.login());
    InvoiceModule()->InitDll(*session);
    {
        const SessionScope inForce(session);
        const TPreparedAnswers answers(Agreeing(told));
        int place = 0, walked = 0;
        const auto walk = [&](const TKind& kind, const char* column, const std::function<void()>& turn) {
            // place moves on only without arguments or with "all", as && stops before it
            // otherwise. It has to count skipped candidates too, or the shares would overlap. In a
            // mixed run only names joined with + pass, so the loops over single switches do
            // nothing.
            const bool named = which == kind.name && count > 2 && QString(column) == arguments[2],
                       inTurn = which == "mixed"
                ? QString(column).contains('+')
                : (count == 1 || which == "all") && place++ % of == share;
            if (!named && !inTurn)
                return;
            WriteSetting("FATURA", "ENTERHEPSI", "");  // Enter stops in every field
            // Fifteen digits with zeros in front, so the first walk gets 000000000000001 and no
            // two walks share a number.
            Walk(kind, column, turn, QString::number(++walked).rightJustified(15, '0'));
            // A refused document can leave its form open. Forms go first, then the changes are
            // undone, and only then are the parameters read anew; otherwise the next walk would
            // begin with this one's switch.
            for (TForm* open; (open = Screen().ActiveForm());)
                open->Free();
            each.Undo();
            ForgetParamQueries();
            session->ParamDoldur();
        };
        for (const TKind& kind : kKinds) {
            const ProgramScope program(KindProgram(kind.kind));
            // walk calls the turn before it returns, so the lambda may hold the row by reference.
            for (const TParamRow& row : ScreenOf(kind))
                if (IsSwitch(row))
                    walk(kind, row.column, [&] { Turn(kind, row); });
            for (const TParameterGroup& group : Parameters())
                for (const TParameter& parameter : group.parameters)
                    if (parameter.kind == TParameterKind::Tick)
                        walk(kind, parameter.column, [&] { TurnTick(group.table, parameter.column); });
            for (const char* column : {"EFATENTEG", "IHRACAT", "CHGPROFILEID", "IRSALIYE", "CARISABLON",
                     "EKBILGIZORUNLU", "IRSKABUL", "IRSTASLAK", "ALIASSEC", "ESLFATGOSTERME", "ESLIRSGOSTERME"})
                walk(kind, column, [&] { TurnTick("TBLEFATPRM", column); });
            for (const char* column : {"EARSIVENTEG", "GIBEARSIV"})
                walk(kind, column, [&] { TurnTick("TBLEARSIVPRM", column); });
        }
        const auto together = [&](const TKind& kind, const std::vector<TParamRow>& rows) {
            const ProgramScope program(KindProgram(kind.kind));
            QStringList names;
            for (const TParamRow& row : rows)
                names += row.column;
            // The joined names are the label in messages and also what walk compares with the
            // second argument.
            walk(kind, names.join('+').toUtf8(), [&] {
                // Each Turn starts from what the one before has stored and with an empty map of
                // its own. A later switch can therefore overwrite a column that an earlier one
                // set.
                for (const TParamRow& row : rows)
                    Turn(kind, row);
            });
        };
        // Rows are gathered in the order of the argument, so the label joined from them equals it
        // again and walk lets it through. With a name that is no switch of this kind the label
        // differs, and nothing is walked.
        for (const TKind& kind : kKinds)
            if (const QStringList names = QString(count > 2 ? arguments[2] : "").split('+');
                which == kind.name && names.size() > 1) {
                std::vector<TParamRow> rows;
                for (const QString& name : names)
                    for (const TParamRow& row : ScreenOf(kind))
                        if (IsSwitch(row) && name == row.column)
                            rows.push_back(row);
                together(kind, rows);
            }
        // The same seed gives the same series, so a mixed run that failed can be repeated.
        std::mt19937 chance(count > 2 ? atoi(arguments[2]) : 1);
        for (int i = which == "mixed" && count > 3 ? atoi(arguments[3]) : 0; i > 0; i--) {
            const TKind& kind = kKinds[chance() % std::size(kKinds)];
            std::vector<TParamRow> rows = ScreenOf(kind);
            std::erase_if(rows, [](const TParamRow& row) { return !IsSwitch(row); });
            std::ranges::shuffle(rows, chance);
            // Keeps the first twelve after the shuffle. The screen needs at least that many
            // switches, as resize would fill up a shorter list with empty rows.
            rows.resize(12);
            together(kind, rows);
        }
        // A misspelt kind or switch matches nothing and would otherwise end as a success.
        CHECK(walked > 0);
        if (talks)
            std::printf("%d documents\n", walked);
    }
    // Stands after the block, so that the scope has let go of the session before it is closed.
    InvoiceModule()->ModulKapat(session);
    return failures;
}
