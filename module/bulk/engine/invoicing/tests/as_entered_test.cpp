// A waybill that is invoiced in a run leaves the same books as one that is invoiced in the entry form, whatever it
// holds. Cancelling the invoice gives the waybill back.
#include "module/bulk/engine/invoicing/tests/sample_waybills.h"
#include "module/core/containers/record_tree.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/document/conversion/conversion.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/totals/due_dates.h"
#include "module/invoice/lines/document_parcels.h"
#include "module/invoice/lines/line_serials.h"

namespace {
// One waybill, invoiced once in each way. Without a kind of its own it is a sale; afAIrs makes it
// a purchase, and Invoiced then writes the parameters to the purchase table instead of the sales
// table.
struct TCase {
    const char* name;
    const char* parameters = nullptr;  // of the invoices of its side
    std::function<void(TGnlFat&)> adapt{};
    TAltFat kind = afSIrs;
};

// The stock is looked up first, since KoliStok decides the rest: a parcel has its quantity in
// STra_GCMIK2 and goes in through Parcels, anything else has it in STra_GCMIK and goes straight
// into the list. What comes back is the last line of the document, so that a caller can hang more
// on it.
TGnlKalem& AddLine(TGnlFat& waybill, const char* stock, double quantity, double price)
{
    TGnlKalem line;
    CHECK(waybill.KalemBulVeGetir(stock, 1, true, line, nullptr));
    (line.KoliStok ? line.STra_GCMIK2 : line.STra_GCMIK) = quantity;
    line.STra_BF = line.Yed_Bf = price;
    line.DEPO_KODU = 1;
    if (line.KoliStok)
        waybill.Parcels.KarmaKoliIsle(line, true, afSSip);
    else
        waybill.FGnlKalemler.KalemEkleDuzelt(line, nullptr, true);
    return *waybill.FGnlKalemler.SonKalem();
}

void Discounts(TGnlFat& w)
{
    w.FGnlKalemler.IlkKalem()->STra_SatIsk = 10;
    w.Ust.Gen_Isk[1].Oran = 5;
    w.Ust.Gen_Isk[2].Oran = 3;
    w.Ust.Fat_AltM[1] = 40;
    SetSecondFooterAmount(w, 25);
}
void TypedFreight(TGnlFat& w)  // in the place of the one that the company works out
{
    // The waybill says H while the case's parameters say E for the invoice. Both ways have to
    // agree on whether the invoice bears the typed 40 or an amount worked out anew.
    w.Prm.FAT_ALTM1_HESAPLANSI = 'H';
    w.Ust.Fat_AltM[1] = 40;
}
void WithVat(TGnlFat& w) { Discounts(w), w.Ust.KDV_Dahilmi = true; }
// By the recipe inserted in main a parcel holds 2 of STK-001 and 3 of STK-002, so these 2 + 1
// parcels stand for 6 and 9 pieces.
void Parcels(TGnlFat& w) { AddLine(w, "KOLI", 2, 100), AddLine(w, "KOLI", 1, 100); }
void Serials(TGnlFat& w)
{
    AddLine(w, "TKP-001", 2, 100).Seriler = std::make_shared<TSeriListesi>(
        TSeriListesi{{.SeriNo = "S1", .Miktar = 1}, {.SeriNo = "S2", .Miktar = 1}});
}
void Instalments(TGnlFat& w)
{
    // The totals must be known first, because the second instalment is whatever GenelToplam leaves
    // after 400: 800 for a waybill of 1,200. So the two add up to the document.
    w.ToplamOlustur();
    const double total = w.Ust.GenelToplam;
    w.DueDates.VadeTop.Add(
        w.DueDates.VadeProjeKey(1, {}), {.VadeGunu = 10, .ProjeKodu = {}, .Tutar = 400, .RaporKodu = {}});
    w.DueDates.VadeTop.Add(
        w.DueDates.VadeProjeKey(2, {}), {.VadeGunu = 40, .ProjeKodu = {}, .Tutar = total - 400, .RaporKodu = {}});
    VadeleriUsteYaz(w);
}
// The plan that main inserts: 30 per cent after 10 days, 70 per cent after 30.
void Plan(TGnlFat& w) { w.Ust.OdeKod = QString("IKI"); }
// A negative second footer amount is what was withheld. Invoiced chooses tctCalcWithOrderValue, so
// the typed 105 counts and not the 5/10 of the parameters.
void Withheld(TGnlFat& w) { SetSecondFooterAmount(w, -105); }
void InLedger(TGnlFat& w)
{
    w.Flagler += fgAlisIrsMuh;
    w.Ust.AlisIrsKarsiKod = "159-01-001";
}
void ForExport(TGnlFat& w)
{
    w.Ust.Tipi = ftIhracat;
    w.Ust.Exporttype = ftIhrKayit;
    // The quantity moves to the export field and leaves 0 behind, so the goods are not counted
    // twice.
    for (const TGnlKalemPtr& line : w.FGnlKalemler.KlmList())
        line->Stra_Exportmik = std::exchange(line->STra_GCMIK, 0), line->STra_MALFISK = 0;
}
void InDollars(TGnlFat& w)
{
    // At 40 to the dollar a price of 100 becomes 2.5.
    for (const TGnlKalemPtr& line : w.FGnlKalemler.KlmList())
        line->STra_DOVTIP = 1, line->STra_DOVFIAT = line->STra_BF / 40;
}
void ForCash(TGnlFat& w) { w.Ust.Tipi = ftKapali, w.Ust.KasaKodu = QString("00"); }
void ReturnByOtherRules(TGnlFat& w)  // VAT went off first when the goods were sold
{
    w.Ust.Tipi = ftIade;
    w.Ust.KDV_Dahilmi = true;
    w.Ust.HesapKurali = "EHHHH0";
    // With this flag the discount of 10 is an amount, not a rate as in Discounts.
    w.FGnlKalemler.IlkKalem()->Isk_Flag = itTutar;
    w.FGnlKalemler.IlkKalem()->STra_SatIsk = 10;
}
void Noted(TGnlFat& w) { w.FGnlKalemler.IlkKalem()->KalemSatirAc.Aciklamalar[1] = "kırılır"; }

const TCase kCases[] = {{"discounts", nullptr, Discounts}, {"prices with VAT", nullptr, WithVat},
    {"freight by weight", "fat_altm1_varmi='E', fat_altm1_hesaplansi='E'", TypedFreight}, {"parcels", nullptr, Parcels},
    {"serials", nullptr, Serials, afAIrs}, {"owed already", "irs_cari='E'"},
    {"instalments", "caride_bolunsun='E', vade_gun='H'", Instalments}, {"plan", "caride_bolunsun='E'", Plan},
    {"withheld", "fat_altm2_varmi='E', fat_altm2_tanim='TEVKİFAT', tevkifatoranipay=5, tevkifatoranipayda=10",
        Withheld},
    {"in the ledger", nullptr, InLedger, afAIrs},
    {"export", "ihrexportmik='H', tecterkdvkodu='391-01-001', borclukdvkodu='191-01-020'", ForExport},
    {"dollars", "doviz_takip='E'", InDollars}, {"cash", nullptr, ForCash}, {"notes", "c_yedek3='E'", Noted},
    {"return", nullptr, [](TGnlFat& w) { w.Ust.Tipi = ftIade; }},
    {"return by other rules", nullptr, ReturnByOtherRules}};

// One text line for each table, so that a difference can be traced to the book it is in.
QString Books()
{
    // Where a row points to another line by its inckeyno, the text shows the kind of document and
    // the place of that line instead. The bare key could differ between two runs whose books are
    // the same.
    const auto line = [](const char* column) {
        return QString("(select sthar_ftirsip||sira from tblsthar l where l.inckeyno=%1)").arg(column);
    };
    return QStringList{Rows("ftirsip,yedek,bruttutar,kdv,geneltoplam,doviztut,gen_isk1t,gen_isk2t,fat_altm1,fat_altm2,"
                            "odemetarihi",
                           "tblfatuirs"),
        Rows("sthar_ftirsip,sthar_htur,sira,sthar_gcmik,sthar_gcmik2,exportmik,sthar_malfisk,sthar_nf,irsaliye_no,"
             "f_yedek3,"
                + line("t.l_yedek9"),
            "tblsthar t"),
        Rows("stok_kodu,depo_kodu,top_giris_mik,top_cikis_mik", "tblstokph"),
        Rows("belge_no,borc,alacak,vade_tarihi", "tblcahar"), Rows("fkod,odemegunu,tutar", "tblfatuvade"),
        Rows("heskod,tutar", "tblmuhagec where kayittipi not in (3,5)"),
        Rows("tutar", "tblkasa where gecerli is distinct from 'H'"),
        Rows("seri_no,belgeno," + line("stra_inc"), "tblseritra"), Rows("bgtip,aciklama1", "tblssatirac")}
        .join('\n');
}

// The books after the invoice, and after its cancellation.
QString Invoiced(const TCase& test, bool kept, bool inBulk)
{
    const TAltFat kind = test.kind == afSIrs ? afSFat : afAFat;
    if (test.parameters)
        Database().run(
            std::string(kind == afSFat ? "update tblsfatuprm set " : "update tblafatuprm set ") + test.parameters);
    // The table was changed directly, so parameters read earlier must be dropped before the
    // waybill is saved.
    ForgetParamQueries();
    SaveWaybill("1", {{"STK-001", 10, 100, 2}, {"STK-003", 3, 33.33}}, "120001", test.adapt, test.kind);
    TSampleInvoicing sample(kind);
    // Has to let through each type that the cases use: open, cash, export and return. A waybill
    // that is filtered out would make the run return 0 instead of 1.
    sample.filter.Types = {ftKapali, ftIhracat};
    sample.options.IrsBir = false;
    sample.options.KasaKodu = "00";
    sample.options.Tevkifat = tctCalcWithOrderValue;
    TSampleDocument waybill(test.kind);
    // The run and the entry form have parameters of their own; set in only one, the two ways would
    // differ for that reason alone.
    sample.prm.IrsSaklansin = waybill.fat.Prm.IrsSaklansin = kept ? 'E' : 'H';
    TFaturaDocNumber numbers(&waybill.errors);
    TGnlFatNo number = sample.options.FatNo;
    if (inBulk)
        CHECK(sample.All() == 1);
    else
        CHECK(
            (waybill.Load("000000000000001") && waybill.fat.Irs_Fat(number, kind, &numbers, Today(), Today(), false, 0))
            || waybill.Tell());
    const QString books = Books();
    // Both ways start from the same FatNo and must have used it, as the cancellation names the
    // invoice by that number.
    Cancel("F00000000000001", kind);
    return books + "\ncancelled\n" + Books();
}

// Two waybills on one invoice: one of 1200, of which 400 are due in 10 days, and one of that many pieces.
QString BilledTogether(double pieces)
{
    Database().run("update tblsfatuprm set caride_bolunsun='E', vade_gun='H'");
    ForgetParamQueries();
    SaveWaybill("1", {{"STK-001", 10, 100}}, "120001", Instalments);
    SaveWaybill("2", {{"STK-001", pieces, 100}}, "120001", Instalments);
    TSampleInvoicing sample;
    sample.options.IrsBir = true;
    CHECK(sample.All() == 1);
    return Rows("odemegunu,tutar", "tblfatuvade where fkod='1'");
}
}

int main()
{
    std::setbuf(stdout, nullptr);
    const db::TestDatabase database;
    // KOLI is a copy of the card of STK-001, made by way of temporary tables. These exist only on
    // their own connection, so the statements have to run on one.
    LogIn({"demo", "demo"}, database.login())
        ->Connection()
        .runMany(std::vector<std::string>{
            "update tblparam set satism_hes_kod_1='760-01-010', satism_hes_kod_2='760-01-010', karma_koli='E'",
            "insert into tblmuplan (hesap_kodu,agm) values ('159-01-001','M')",
            "create temp table card as select * from tblstsabit where stok_kodu='STK-001'",
            "create temp table more as select * from tblstsabitek where stok_kodu='STK-001'",
            "update card set stok_kodu='KOLI', b_yedek7=1", "update more set stok_kodu='KOLI'",
            "insert into tblstsabit select * from card", "insert into tblstsabitek select * from more",
            "insert into tblstokkoli (kolistok_kodu,bilesenstok_kodu,miktar,oran,bilesenozelfiyat) values"
            " ('KOLI','STK-001',2,25,'E'),('KOLI','STK-002',3,75,'E')",
            "insert into tblcaodetra (odekod,sirano,vadetipi,gun,oran) values ('IKI',1,1,10,30),('IKI',2,1,30,70)"});
    // A new login after the setup, so that the session starts with the changed tblparam.
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    WriteSetting("FATURA", "IRS_IHR_CARI_ISLE", "1");  // else the entry form keeps no waybill of an export
    for (const TCase& test : kCases)
        for (const bool kept : {true, false}) {
            QStringList books[2];
            for (const bool inBulk : {false, true}) {
                // Inside the inner loop, so that each way starts from the same books. Around both,
                // the second way would meet the rows that the first left behind.
                const db::TestCase nothingStays(database);
                books[inBulk] = Invoiced(test, kept, inBulk).split('\n');
            }
            // A case counts once, however many tables differ. The loop below prints the lines that
            // the other way lacks, each with the way it came from.
            failures += books[0] != books[1];
            for (const bool inBulk : {false, true})
                for (const QString& rows : books[inBulk])
                    if (!books[!inBulk].contains(rows))
                        std::printf("%s, %s, %s: %s\n", test.name, kept ? "kept" : "not kept",
                            inBulk ? "in bulk" : "entered", qPrintable(rows));
        }
    // With 10 pieces both waybills are of 1,200 and their instalments add up: 400 + 400 in 10
    // days, 800 + 800 in 40. With 20 pieces the second is of 2,400, split 400 and 2,000. A sixth
    // is then due first instead of a third, and the invoice is expected to have no instalments.
    for (const auto& [pieces, expected] : {std::pair(10.0, "10 800, 40 1600"), {20.0, ""}}) {
        const db::TestCase nothingStays(database);
        if (const QString found = BilledTogether(pieces); found != expected)
            std::printf("%g pieces: %s\n", pieces, qPrintable(found)), failures++;
    }
    return failures;
}
