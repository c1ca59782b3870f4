// What was posted is taken back by what was posted, whatever the company's settings say by now. A document that is
// opened and confirmed again leaves the same books, a corrected one those of one that was typed so at once, and a
// cancelled one leaves nothing.
#include "module/core/session/login.h"
#include "module/invoice/document/storage/key_change.h"
#include "module/invoice/posting/tests/typed_documents.h"
#include "platform/database/test_database.h"
#include "platform/ui/questions.h"
#include <random>

// Types documents, turns one setting, then cancels or corrects what was typed and looks at the
// books. TWalk::Run drives a walk: Begin puts the database and the settings back, Type stores the
// document, Turn changes the setting, and a freshly opened document is cancelled or confirmed.
// Check compares the result with the books that AtOnce gets by typing the corrected document
// directly, under the former setting and the present one. AtOnce may start the company over, so
// the books of a step must be read before it is called. Differences are printed and counted in
// failures, which main returns.
enum TEffect {
    Posting,
    Payment,  // a stored payment stays with its invoice
    Lines     // they are stored in another way: a line from before no longer tells what was typed
};
struct TSetting {
    const char* name;
    TEffect effect = Posting;
};
static const TSetting kSettings[] = {{"PARAM.MH_HES_ENT"}, {"PARAM.DEPO_TRANS_ENT"}, {"PARAM.MUHENTEG"},
    {"PARAM.MUHENTEG+PARAM.MUHCEVRIMICI"}, {"PARAM.MUHENTEG+PARAM.MUHCEVRIMICI+PARAM.MUHTERSKAYIT"},
    {"PARAM.SATIS_FATURA_ENT"}, {"PARAM.ALIS_FATURA_ENT"}, {"PARAM.MIK_MUHA_GECSIN"}, {"FATUPRM.IRS_CARI"},
    {"FATUPRM.DEP_TRANS_CARIYE"}, {"FATUPRM.HIZLITAHSILAT", Payment}, {"FATUPRM.HIZLIODEME", Payment},
    {"FATUPRM.MUHTELIFHIZLITAHSILAT", Payment}, {"FATUPRM.KAPALIFATURACARI"}, {"FATUPRM.CARIDE_BOLUNSUN"},
    {"FATUPRM.KDVEKLENSIN", Lines}, {"FATUPRM.BRUT_GECSIN", Lines}, {"FATUPRM.C_YEDEK14"}, {"FATUPRM.KDV_AYRILSIN"},
    {"FATUPRM.OTV_AYRILSIN"}, {"FATUPRM.KDVHARICBRUTNET"}, {"FATUPRM.ISKFARKLIHESAP"}, {"FATUPRM.OZEL_NAKLIYE"},
    {"FATUPRM.SATISTAEK"}, {"FATUPRM.SIRALAMASORULSUN"}, {"FATUPRM.DOVIZ_TAKIP"}, {"FATURA/IRS_IHR_CARI_ISLE"},
    {"FATURA/TUTARSIZCAHAR"}, {"sub-account of orders"}};

// make runs on a document that is being typed as well as on an opened one. With renumbers set, the
// opened document goes through Renumber instead, and make serves just for the books of AtOnce.
struct TCorrection {
    const char* name;
    void (*make)(TGnlFat&);
    bool ofInvoices = false, renumbers = false;
};
static const char kOtherNumber[] = "B00000000000009";
// The entry that changes nothing has to stay first: Run knows it by its address.
static const TCorrection kCorrections[] = {{"confirmed again", [](TGnlFat&) {}},
    {"corrected", [](TGnlFat& fat) { fat.FGnlKalemler.IlkKalem()->STra_GCMIK = 6; }},
    {"dated a month before",
        [](TGnlFat& fat) {
            TUstBilgiler& u = fat.Ust;
            // Type runs Place before the correction, so Siparis_Test, FiiliTarih and STra_testar
            // already hold the old day and would stay behind if Tarih moved alone.
            for (QDateTime* day : {&u.Tarih, &u.Entegre_Trh, &u.Siparis_Test, &u.FiiliTarih, &u.OdemeTarihi})
                *day = CurrentSession()->WorkDate().addMonths(-1);
            for (const TGnlKalemPtr& line : fat.FGnlKalemler.KlmList())
                line->STra_TAR = line->STra_testar = line->Vadetar = u.Tarih;
        }},
    {"paid in another way",
        [](TGnlFat& fat) {
            fat.Ust.Tipi = fat.Ust.Tipi == ftKapali ? ftAcik : ftKapali;
            fat.Ust.Bolor = {};
        },
        true},
    {"renumbered", [](TGnlFat& fat) { fat.Ust.FatIrs_No = fat.Ust.Gib_Fatirs_No = kOtherNumber; }, false, true}};

static bool Renumber(TGnlFat& fat)
{
    TKeyChange change{.number = kOtherNumber, .official = kOtherNumber};
    return ChangeDocumentKey(fat, change);
}

// ---- The walk

struct TWalk {
    const db::TestCase& company;
    const TDocument& document;
    const TSetting& changed;
    bool turned;  // the setting is changed from the beginning, and then back
    std::map<std::pair<const TCorrection*, bool>, TBooks> atOnce = {};

    void Begin(bool with) const
    {
        // The parameters are read again after Undo, or the session would go on with those of the
        // walk before.
        company.Undo();
        CurrentSession()->ParamDoldur();
        ForgetParamQueries();
        for (const QString& setting : document.needs)
            Turn(setting);
        // Turning is a toggle: when the document needs the same setting, as the sale in dollars
        // needs FATUPRM.DOVIZ_TAKIP, this switches it off again.
        if (with)
            Turn(changed.name);
    }
    const TBooks& AtOnce(const TCorrection& correction, bool with)
    {
        TBooks& books = atOnce[{&correction, with}];
        if (books.empty()) {
            Begin(with);
            CHECK(Type(document, correction.make));
            books = ReadBooks();
        }
        return books;
    }
    void Tell(const char* step, const QString& difference) const
    {
        std::printf(
            "%s, %s%s, %s:\n%s", document.name, changed.name, turned ? " back" : "", step, qPrintable(difference));
        failures++;
    }
    void Check(const TCorrection& correction)
    {
        // found has to be read first, since AtOnce may undo the company and type the document
        // anew.
        const TBooks found = ReadBooks(), former = AtOnce(correction, turned);
        const QString ofFormer = Difference(former, found);
        if (ofFormer.isEmpty())
            return;
        // For a Payment setting, books that hold a collection or a payment must match those of the
        // former setting; otherwise the books of either setting will do. The correction that
        // changes the way of paying is let off.
        const bool keeps = changed.effect == Payment && !correction.ofInvoices
            && (former.contains("collected") || former.contains("paid"));
        const QString ofNow = Difference(AtOnce(correction, !turned), found);
        if (keeps || !ofNow.isEmpty())
            Tell(correction.name, keeps || ofFormer.size() < ofNow.size() ? ofFormer : ofNow);
    }
    void Run()
    {
        const ProgramScope program(KindProgram(document.kind));
        Begin(turned);
        const TBooks nothing = ReadBooks();
        // Starts over for each step, so that a cancelled or corrected document leaves nothing for
        // the next. The work gets a document read back from the database, not the one that was
        // typed.
        const auto opened = [&](const auto& work) {
            Begin(turned);
            if (!Type(document))
                return Tell("typed", {});
            Turn(changed.name);
            TSampleDocument d(document.kind);
            if (!Open(d) || !work(d))
                Tell("refused", d.errors.HataMesajiGetir());
        };
        opened([&](TSampleDocument& d) {
            const bool done = d.fat.Iptal(nullptr, false, false, true, fiDefault);
            if (const QString left = Difference(nothing, ReadBooks()); done && !left.isEmpty())
                Tell("cancelled", left);
            return done;
        });
        if (changed.effect == Lines && turned)
            return;
        for (const TCorrection& correction : kCorrections)
            if (!correction.ofInvoices || (IsInvoice(document.kind) && OneOfTypes(document)))
                opened([&](TSampleDocument& d) {
                    if (!correction.renumbers)
                        correction.make(d.fat);
                    // Nonzero parts become 1 and zeros stay: 250, 250, 0 turns into 1, 1, 0, the
                    // way the instalment sale is typed. The document that is merely confirmed
                    // again keeps its parts as they were read.
                    if (&correction != kCorrections)
                        for (double& part : d.fat.Ust.Bolor.items)
                            part = part != 0;  // shared out as before
                    const bool done = correction.renumbers ? Renumber(d.fat) : Confirm(d);
                    if (done)
                        Check(correction);
                    return done;
                });
    }
    // Nothing is stored here. Two lines are put in because an adapt may reach for IlkKalem or
    // GetKalem(1).
    static bool OneOfTypes(const TDocument& document)
    {
        TSampleDocument d(document.kind);
        d.Head(kNumber, "120001");
        d.Line("STK-001", 1, 1);
        d.Line("STK-001", 1, 1);
        if (document.adapt)
            document.adapt(d.fat);
        return d.fat.Ust.Tipi == ftAcik || d.fat.Ust.Tipi == ftKapali;
    }
};

// ---- Waybills

// The invoice takes its waybill off the account, and gives it back as it was, whatever was turned in between.
static void InvoicedAndBack(const db::TestCase& company)
{
    static const TDocument waybill{"waybill", afSIrs,
        [](TGnlFat& fat) {
            Difficult(fat);
            fat.Ust.Tipi = ftAcik;
        },
        {"FATUPRM.IRS_CARI", "FATUPRM.IRSSAKLANSIN"}};
    const ProgramScope program(KindProgram(afSIrs));
    const TPreparedAnswers keepWaybills({.Question = [](const QString&, int) { return int(mrNo); }});
    for (const char* setting :
        {"nothing", "FATUPRM.IRS_CARI", "PARAM.MH_HES_ENT", "FATUPRM.ISKFARKLIHESAP", "FATUPRM.KDVHARICBRUTNET"}) {
        // Brace initialization keeps the temporary TSetting alive as long as walk, whose member
        // changed is a reference to it.
        TWalk walk{company, waybill, {setting}, false};
        walk.Begin(false);
        CHECK(Type(waybill));
        TBooks open = ReadBooks();
        Turn(setting);
        TSampleDocument source(afSIrs), invoice;
        TFaturaDocNumber next(&source.errors);
        TGnlFatNo number = "F00000000000001";
        const QDateTime today = source.fat.Ust.Tarih;
        CHECK((Open(source) && source.fat.Irs_Fat(number, afSFat, &next, today, today, false, 0)) || source.Tell());
        // If the waybill still stood on the account, sum(borc) would hold its amount beside that
        // of the invoice and exceed geneltoplam.
        Expect(setting, "select (select sum(borc) from cahar)=geneltoplam from fatuirs where ftirsip='1'",
            Value("select true"));
        CHECK((invoice.Load("F00000000000001") && invoice.fat.Iptal(nullptr, false, false, true, fiDefault))
            || invoice.Tell());
        // The waybill needs this setting, so Turn has just switched it off, and the expected books
        // lose their accounts.
        if (QString(setting) == "FATUPRM.IRS_CARI")  // waybills are owed no longer
            open.erase("accounts");
        if (const QString difference = Difference(open, ReadBooks()); !difference.isEmpty())
            walk.Tell("invoiced and back", difference);
    }
}

int main(int count, char** words)  // another seed, and how many walks
{
    std::mt19937 chance(count > 1 ? unsigned(std::atoi(words[1])) : 1);
    const int walks = count > 2 ? std::atoi(words[2]) : 25;
    std::setbuf(stdout, nullptr);
    const db::TestDatabase database;
    {
        // Prepare's rows are written before company is made, so they belong to the state that
        // Begin goes back to.
        const auto session = LogIn({"demo", "demo"}, database.login());
        const SessionScope inForce(session.get());
        Prepare();
    }
    const db::TestCase company(database);
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    InvoicedAndBack(company);
    static constexpr TSetting nothing{"nothing"};
    static const TDocument returned{"waybill of less than was returned", afSIrs,
        [](TGnlFat& fat) {
            fat.Ust.Tipi = ftAcik;
            fat.FGnlKalemler.GetKalem(1)->STra_GCMIK = -30;
        },
        {"FATUPRM.IRS_CARI"}};
    TWalk{company, returned, {"FATUPRM.OZEL_NAKLIYE"}, false}.Run();
    // walks is now the number of parts and the third word picks one, counted from 0: with 25 and
    // 3, the walks numbered 3, 28, 53 and so on are run.
    if (count > 3) {  // all of one part
        int n = 0;
        for (const TDocument& document : kDocuments)
            for (const TSetting& setting : kSettings)
                for (const bool turned : {false, true})
                    if (n++ % walks == std::atoi(words[3]))
                        TWalk{company, document, setting, turned}.Run();
        return failures;
    }
    // First without a change of settings: TurnOne does nothing for this name, so what is tested is
    // opening and confirming alone.
    for (const TDocument& document : kDocuments)
        TWalk{company, document, nothing, false}.Run();
    for (int i = 0; i < walks; i++) {
        const TDocument& document = kDocuments[chance() % std::size(kDocuments)];
        const TSetting& setting = kSettings[chance() % std::size(kSettings)];
        TWalk{company, document, setting, bool(chance() % 2)}.Run();
    }
    return failures;
}
