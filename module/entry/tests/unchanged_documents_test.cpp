// Documents of each kind, walked through with Enter and confirmed: neither what is stored nor what is shown changes.
#include "module/core/session/login.h"
#include "module/entry/main_data_module.h"
#include "module/entry/tests/reader.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/open_info.h"
#include "module/invoice/form/tests/agreeing_user.h"
#include "platform/database/test_database.h"

// The answers made in main write into this list, and Walk empties it after printing.
static QStringList told;  // what boxes have said

static constexpr TAltFat kKinds[] = {afSFat, afAFat, afSIrs, afAIrs, afLokalDepo, afAmbarG, afAmbarC, afSSip, afASip,
    afAlTalep, afAlTeklif, afSatTalep, afSatTeklif};
static QString CustomerOf(TAltFat kind) { return GoesOut(kind) || kind == afAlTalep ? "120001" : "320001"; }

// Goods at prices in dollars with discounts of their own, below them discounts and costs of the document.
static void Store(TAltFat kind, const QString& number, bool withVat)
{
    // Saves a document directly, without the form, so that Walk has something to open. The head
    // has to be filled before the values that are copied from it, such as the date.
    TSampleDocument document(kind);
    document.Head(number.toUtf8(), CustomerOf(kind).toUtf8());
    document.Line("STK-001", 3, 1234.56, 7.5);
    document.Line("STK-002", 7, 333.33);
    TGnlFat& fat = document.fat;
    fat.Ust.KDV_Dahilmi = withVat;
    fat.Ust.Siparis_Test = fat.Ust.FiyatTarihi = fat.Ust.FiiliTarih = fat.Ust.Tarih;
    fat.Ust.BForm = 'H';
    if (IsWaybill(kind))
        fat.Ust.Faturalasmayacak = 'H';
    if (IsSlip(kind))
        fat.Ust.CikisYeri = 'M';
    if (kind == afAlTalep)
        fat.Ust.KullaniciNo = -1;  // everybody may read it
    if (IsSlip(kind) || IsTransfer(kind)) {
        // "NUMUNE" is the code that main adds to tblmasraf. A transfer gets it on its lines only:
        // the code in the head is replaced after the loop, so that order matters.
        for (const TGnlKalemPtr& line : fat.FGnlKalemler.KlmList()) {
            fat.Ust.Cari.Kod = line->Ekalan = "NUMUNE";
            if (IsTransfer(kind))
                line->Gir_Depo_Kodu = 2;
        }
        if (IsTransfer(kind))
            fat.Ust.Cari.Kod = "000000000000000";
    } else {
        for (const TGnlKalemPtr& line : fat.FGnlKalemler.KlmList()) {
            line->STra_DOVTIP = 1;
            // The first line's 1234.56 divided by 42.9114 gives 28.77 after rounding to four
            // decimals.
            line->STra_DOVFIAT = RoundToDecimals(line->STra_BF / 42.9114, 4);
        }
        fat.Ust.Gen_Isk[1].Oran = 10;
        fat.Ust.Gen_Isk[2].Oran = 3.5;
        fat.Ust.Fat_AltM[1] = 45.67;
    }
    // Tell is reached only when Save returns false.
    CHECK(document.Save() || document.Tell());
}

static void Walk(TAltFat kind, const QString& number, const QString& where, int lines = 2, bool unchanged = true)
{
    // Taken before the form opens, so anything that opening writes to these tables would count as
    // a change, too.
    const TStoredRows before({"tblfatuirs", "tblsthar", "tblsipamas", "tblsipatra", "tblteklifmas", "tbltekliftra",
        "tblkalemdetay", "tblfatuirsdovinfo", "tblcahar", "tblkasa", "tblmuhagec", "tblstokph"});
    // Slips and transfers are asked for by number alone, the other kinds by number and customer.
    const TFormAcInfo request{number, IsSlip(kind) || IsTransfer(kind) ? QString() : CustomerOf(kind), {}};
    TGnlFatFrm* const form = TGnlFatFrm::FormOlustur(nullptr, kind, &request);
    // The plain pointer serves while the form is surely there; this reference tells after the
    // confirmation whether it still exists.
    const TRef<TForm> open(form);
    const TReader reader{*form};
    const auto through = [&](const char* last) {
        if (!reader.Through(last))
            std::printf("%s: no way to %s from %s\n", qPrintable(where), last, qPrintable(reader.At())), failures++;
    };
    while (ProcessMessages()) {
    }
    through("Kod");
    for (int line = 0; line < lines; line++) {
        // Ctrl+Home returns to the first line, and Page Down then goes on once for each line to
        // skip: not at all for STK-001, once for STK-002.
        reader.Press(VK_HOME, ssCtrl);
        for (int i = 0; i < line; i++)
            reader.Press(VK_NEXT);
        CHECK(form->Kod->Text() == (line ? "STK-002" : "STK-001"));
        // One step away from Kod first; otherwise the walk would be at its goal before it had
        // passed through the line.
        reader.Next();
        through("Kod");
    }
    reader.Press(VK_F5);
    // Read before the walk over the totals, so a field that recalculates when it is left shows up
    // in the comparison.
    const auto totals = reader.Shown();
    through("ToplamOKBtn");
    if (unchanged)
        reader.ExpectShown(where, totals);
    reader.Press(VK_RETURN);
    // A confirmed document closes its form and empties the reference. One that is still open is
    // counted as a failure and freed, so that it does not stand in the way of the next walk.
    if (open) {
        std::printf("%s was not confirmed\n", qPrintable(where)), failures++;
        open->Free();
    }
    if (unchanged)
        before.Expect(where);
    // The list is emptied as it is printed, so the next walk reports only its own messages. They
    // are for reading and do not count as failures.
    for (const QString& text : std::exchange(told, {}))
        std::printf("%s told: %s\n", qPrintable(where), qPrintable(text));
}

// Five boards of 120 x 80 cm, sold by the square metre.
static void WalkBoards()
{
    Database().run("update tblstsabit set olcu_br1 = 'M2', pay2 = 120, payda2 = 80 where stok_kodu = 'STK-001';"
                   "update tblsfatuprm set ek_alan = 'E', ebat_girilecek = 'E', ebatlar_kaca_bolunsu = '3',"
                   " miktarnetlestirilsin = 'H'");
    // The parameters are cached, so an update by SQL takes effect only after this; the same holds
    // for the one in the loop.
    RefreshFatParams();
    for (const bool units : {false, true}) {
        Database().run(std::string("update tblsfatuprm set farkli_birimden_giri = '") + (units ? "E'" : "H'"));
        RefreshFatParams();
        // Gives 790 and 791, clear of the numbers from 701 on that main hands out.
        const QString number = QString::number(790 + units).rightJustified(15, '0');
        TSampleDocument document;
        document.Head(number.toUtf8());
        // One board is 1.2 x 0.8 = 0.96 square metres, so five make the 4.8 stored here. Quantity,
        // size and count have to agree, or the form would have a reason to recalculate.
        document.Line("STK-001", 4.8, 100);
        document.fat.Ust.FiyatTarihi = document.fat.Ust.FiiliTarih = document.fat.Ust.Tarih;
        document.fat.Ust.BForm = 'H';
        document.fat.FGnlKalemler.IlkKalem()->Ekalan = "120X80";
        document.fat.FGnlKalemler.IlkKalem()->STra_GCMIK2 = 5;
        CHECK(document.Save() || document.Tell());
        Walk(afSFat, number, units ? "boards in units" : "boards", 1);
    }
}

int main()
{
    std::setbuf(stdout, nullptr);
    const db::TestDatabase database;
    const db::TestCase nothingStays(database);
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    // Messages go to told as well; only the answer to dialogs is replaced, by cancel.
    TAnswers agreeing = Agreeing(told);
    agreeing.Dialog = [](TCommonDialog&) { return int(mrCancel); };
    const TPreparedAnswers answers(agreeing);
    TFaturaMainForm::Of(*session);
    const ProgramScope invoices(1, 1);
    Database().run("insert into tblmasraf (mkod, muhkod, aciklama) values ('NUMUNE', '760-01-010', 'Numune')");
    for (const char* side : {"tblsfatuprm", "tblafatuprm"})
        Database().run(std::string("update ") + side
            + " set doviz_takip = 'E', doviz_takip_hangisi = 1, kademeli = 6, fat_altm1_varmi = 'E'");
    // Changed in the session's object in memory, not in a table, and before the parameters are
    // refreshed and the first document is stored.
    auto& company = const_cast<TG_VClass&>(session->Company());
    company.DovizTakibi = 'E';  // discounts can be typed in dollars, too
    auto& accounts = company.Ent_F;
    accounts.SalesCostCode.items.fill("600-01-001");
    accounts.PurchaseCostCode.items.fill("760-03-001");
    RefreshFatParams();
    int number = 700;
    for (const TAltFat kind : kKinds)
        for (const bool withVat : {false, true}) {
            // Prices with VAT included are tried on the two invoices only, so the 13 kinds make 15
            // documents, numbered 701 to 715.
            if (withVat && kind != afSFat && kind != afAFat)
                continue;
            const QString no = QString::number(++number).rightJustified(15, '0');
            Store(kind, no, withVat);
            // The first walk lets the form fill in what Store did not and is not compared. The
            // second one has to leave everything as it is.
            if (IsSlip(kind) || IsTransfer(kind))  // their prices and accounts come from the form
                Walk(kind, no, "first", 2, false);
            Walk(kind, no, QString("kind %1%2").arg(kind).arg(withVat ? " with VAT" : ""));
        }
    WalkBoards();
    return failures;
}
