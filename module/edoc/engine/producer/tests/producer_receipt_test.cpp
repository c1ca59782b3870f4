// The demo's first receipt: 500 kg at 40 and 50 kg at 200, less 600 of income tax, 60 of fee, 600 of Bağkur and 30 for
// the pastures.
#include "module/edoc/engine/exchange/efatura_manager.h"
#include "module/edoc/engine/exchange/tests/trading.h"
#include "module/edoc/engine/producer/print_record.h"
#include "module/edoc/engine/producer/receipt.h"
#include "module/edoc/engine/ubl/tests/ubl_sample.h"
#include "module/edoc/rules/model/tests/judges.h"
#include <QCoreApplication>

// Most of the checks convert the first receipt. The second has no stored e-document when
// AReceiptIsStoredOnce asks for it, and ThePrintRecord reads it straight from the receipt tables.
static const QString kFirst = "DMM000000000001", kSecond = "DMM000000000002";

// These are macros, not constants, so that the compiler can join them with the literals beside
// them: LINE TAX "Percent=" becomes one path, CreditNoteLine/TaxTotal/TaxSubtotal/Percent.
#define LINE "CreditNoteLine/"
#define TAX "TaxTotal/TaxSubtotal/"
#define CODE "TaxCategory/TaxScheme/TaxTypeCode"
#define TOTAL "LegalMonetaryTotal/"

// Statements are cut at a semicolon followed by a space, so no quoted value in a case may contain
// that pair. Empty parts are skipped, which lets a case with an empty change run nothing.
static void RunAll(const QString& statements)
{
    for (const QString& statement : statements.split("; ", Qt::SkipEmptyParts))
        edoc::Run(statement);
}

// Follows one receipt through its life: first stored, then converted again from a second session
// while it is still a draft, then refused once its durum is 2. The later steps rely on the row
// that the first one left.
static void AReceiptIsStoredOnce(const TTwoCompanies& companies, TJudges& judges)
{
    TEfaturaManager manager;
    const QByteArray xml = manager.MustahsilToEfatura(kFirst);
    // Expected values are written as path=value, with | between repeated nodes. The gross is 500 x
    // 40 + 50 x 200 = 30000 and the deductions are 30 + 600 + 60 + 600 = 1290, which leaves 28710.
    // The lines share the 1290 by their amounts, 20000 to 10000, hence 860 and 430.
    CHECK(Shows("stored", xml,
        "ProfileID=EARSIVBELGE; Note=Yeni hasat; LineCountNumeric=2; "
        "AccountingCustomerParty/Party/Person/FamilyName=Çiftçi; "
        "TaxTotal/TaxAmount=1290.00; " TAX CODE "=9040|0003|8001|SGK_PRIM; " TAX "Percent=0.1|2|0.2|2; " TAX
        "TaxAmount=30.00|600.00|60.00|600.00; " TOTAL "TaxInclusiveAmount=30000.00; " TOTAL
        "PayableAmount=28710.00; " LINE "TaxTotal/TaxAmount=860.00|430.00; " LINE
        "CreditedQuantity@unitCode=KGM|KGM; " LINE "Item/Name=Yağlık zeytin|Kuru incir"));
    judges.Submit("producer receipt", xml);
    CHECK_SAME(Cells("select fatirs_no, cari_kodu, tip, durum from tblemustahsil"), kFirst + " 320101 0 1");
    // LastKey leads to the row just written, and key 0 finds no record.
    CHECK(GetEMustahsilRecord(manager.LastKey)->XMLVERI == xml && !GetEMustahsilRecord(0));
    CHECK(EMustahsilExists(kFirst) && !EMustahsilExists(kSecond));

    // The colleague's session has to outlive the scope that makes it current, so it is declared
    // first and destroyed last.
    const auto colleague = companies.LogInTo("DEMO");
    const SessionScope his(colleague.get());
    TEfaturaManager().MustahsilToEfatura(kFirst);  // it was corrected before anybody sent it
    // Still one row: the second conversion took the place of the first draft.
    CHECK_SAME(Cells("select count(*) from tblemustahsil"), "1");
    edoc::Run("update tblemustahsil set durum = 2");
    CHECK_SAME(RefusalOf([] { TEfaturaManager().MustahsilToEfatura(kFirst); }),
        " E-Müstahsil " + kFirst + " için daha önce taslak oluşturulmuş.");
    CHECK_SAME(RefusalOf([] { TEfaturaManager().MustahsilToEfatura("none"); }), "Müstahsil Belgesi Okunamadı!");
    companies.InPartner([] { CHECK(!TEfaturaManager().MustahsilToEfatura("ORM000000000002").isEmpty()); });
}

// Each case alters the first receipt or its surroundings and checks only the values that should
// move. With the rates of the stocks, 2 per cent of 20000 and 4 of 10000 give the 800 of income
// tax; line one bears 400 of it and two thirds of the other 690, which makes 860, and line two 400
// + 230 = 630. Where the rates have changed since, the stored 600 still decides, and the
// percentage stays at 2.
static void OtherReceipts()
{
    // clang-format off
    const struct {
        // The change runs before the conversion. With a gross of 28500 stored for goods of 30000,
        // prices shrink by 0.95: 40 becomes 38 and 200 becomes 190.
        const char *name, *change, *shows;
    } cases[] = {
        {"a fund", "update tblmustprm set fon = 10; update tblmustahsi set fon = 60", "TaxTotal/TaxAmount=1350.00; " LINE "TaxTotal/TaxAmount=900.00|450.00"},
        {"a rate of income tax that changed since", "update tblmustprm set stopaj = 4",
            TAX "Percent=0.1|2|0.2|2; " TAX "TaxAmount=30.00|600.00|60.00|600.00; " LINE "TaxTotal/TaxAmount=860.00|430.00; " LINE TAX "Percent=0.1|2|0.2|2|0.1|2|0.2|2"},
        {"only an advance", "update tblmustahsi set stopaj = 0, borsa = 0, bagkurno = 0, mera = 0, avans = 500; update tblmustprm set stopaj = 0",
            "TaxTotal/TaxAmount=0.00; " TAX CODE "=0003; " TAX "Percent=0; " TOTAL "PayableAmount=29500.00; " LINE "TaxTotal/TaxAmount="},
        {"rates of the stocks", "update tblmustprm set mbaz_soran = 'E'; update tblmustahsi set stopaj = 800",
            TAX "Percent=0.1|2|4|0.2|2; " TAX "TaxableAmount=30000.00|20000.00|10000.00|30000.00|30000.00; " LINE "TaxTotal/TaxAmount=860.00|630.00"},
        {"rates of the stocks that changed since", "update tblmustprm set mbaz_soran = 'E'; update tblstsabit set nakliyet_tut = 4 where stok_kodu like 'URN%'",
            TAX "Percent=0.1|2|0.2|2; " TAX "TaxAmount=30.00|600.00|60.00|600.00; " LINE TAX "Percent=0.1|2|0.2|2|0.1|2|0.2|2"},
        {"rates of the stocks, until today", "update tblmustahsi set stopaj = 800", TAX "Percent=0.1|2|4|0.2|2; " LINE "TaxTotal/TaxAmount=860.00|630.00"},
        {"its own rate of Bağkur", "update tblmustahsi set i_yedek8 = 5, f_yedek3 = 1", LINE "TaxTotal/TaxAmount=660.00|330.00"},
        {"odd lines", "update tblsthar set sthar_gcmik = 0, sthar_bf = 12.5, ekalan_neden = '1', ekalan = 'Kasa' where sira = 2; update tblmustahsi set gib_fatirs_no = null, tcno = null, cari_vergi_no = '1111111111'",
            "ID=; AccountingCustomerParty/Party/PartyIdentification/ID@schemeID=VKN; " LINE "CreditedQuantity=500|1; " LINE "LineExtensionAmount=20000.00|12.50; " LINE "Item/Name=Yağlık zeytin|Kasa"},
        {"prices that include the deductions", "update tblmustahsi set kesinti_dahil = 1, bruttutar = 28500", LINE "Price/PriceAmount=38.00|190.00"},
        {"the farmer's own design", "update tblcasabitek set emust_dznadi = 'OZEL'; insert into tbldizaynsabit (dizayntipi, dznadi, metin) values (21, 'OZEL', "
            "'value 2048 \"Stopaj\"\nvalue 1002 \"14:35:00\"\nvalue 1100 \"{OdenecekTutar} {CARI_SOYAD}\"\nvalue 2004 each=Kalemler \"{STOK_KODU} {Birim}\"')",
            "IssueTime=14:35:00; Note=28.710,00 Çiftçi; " LINE "Note=URN-001 KG|URN-002 KG; " TAX "TaxCategory/TaxScheme/Name=Mera Fonu|Stopaj|Borsa Tescil Ücreti|SGK Prim Kesintisi"},
    };
    // clang-format on
    WriteSetting("EMUSTAHSIL", "KESDAHBFDUZELT", "E");
    for (const auto& each : cases) {
        // It is never committed, so the changes of a case are gone before the next one starts from
        // the original receipt.
        const db::Transaction undone(Database());
        // The earlier test left the record at durum 2, and with it in place the conversion would
        // be refused.
        RunAll(QString("delete from tblemustahsil; ") + each.change);
        TEfaturaManager manager;
        // The last case needs this to pick up the design named in tblcasabitek.
        manager.CariDizayn = true;
        CHECK(Shows(each.name, manager.MustahsilToEfatura(kFirst), each.shows));
    }
}

// Designs see what the receipt says, whatever the parameters do by now: 8000, less 344 and an advance of 1000. Only the
// exchange fee and the social insurance follow the rates of today, 1 and 3 per cent, until a setting keeps them.
static void ThePrintRecord()
{
    // Reads the receipt anew at each call, so every check sees the rows and settings of that
    // moment.
    const auto header = [] { return ReadMustahsilPrintRecord(kSecond).Header; };
    const struct {
        // The statements to run first, and the name of the MUSTAHSIL setting to switch on, empty
        // for none.
        const char *change, *kept;
        double fee, insurance, paid;
    } cases[] = {
        {"update tblmustahsi set kesinti_dahil = 1", "", 16, 160, 6656},
        {"update tblmustahsi set kesinti_dahil = 0", "", 16, 160, 6656},
        {"update tblmustprm set stopaj = 4, bagkur_orani = 3, borsa = 1", "", 80, 240, 6512},
        {"", "BORSA", 16, 240, 6576},
        {"", "BAGKUR", 80, 160, 6592},
        {"update tblmustprm set mbaz_soran = 'E'", "BAGKUR", 80, 160, 6592},
        {"update tblmustprm set stopaj = 2, bagkur_orani = 2, borsa = 0.2", "", 16, 160, 6656},
    };
    // Nothing is undone between these cases. The fourth and fifth change no rates and still work
    // with the 3 and 1 per cent of the third, and the last puts the old rates back. In the third
    // the fee is 80 and the insurance 240, so 8000 - 160 - 80 - 240 - 8 - 1000 = 6512 is paid.
    for (const auto& each : cases) {
        RunAll(each.change);
        if (*each.kept)
            WriteSetting("MUSTAHSIL", each.kept, "E");
        const MustFis_Yapi h = header();
        CHECK(h.BRUTTUTAR == 8000 && h.stopaj == 160 && h.borsa == each.fee && h.BAGKURno == each.insurance
            && h.OdenecekTutar == each.paid);
        // The setting must go before the next case, which expects the rates of today again.
        if (*each.kept)
            RemoveSetting("MUSTAHSIL", each.kept);
    }

    // Adds two special deductions, a project that names only the second, and a payment plan of
    // three parts. The stored total of 60 is shared in the proportion of today's 80 and 40, giving
    // 40 and 20, and 6656 - 60 = 6596 remains to be paid.
    RunAll("insert into tblmustozelkesinti (inckeyno, sube_kodu, kesinti_adi, oran, orantipi, kesinti_tavan) values "
           "(1, 0, 'Oda', 1, 1, 999), (2, 0, 'Birlik', 5, 2, 999); "
           "insert into tblmustozelkesproje values (0, 'P', 2); "
           "update tblmustahsi set proje_kodu = 'P', odekod = 'UC', ozelkestop = 60; "
           "update tblmustprm set caride_bolunsun = 'E'; "
           "insert into tblcaodetra (odekod, sirano, vadetipi, gun, oran) values ('UC', 1, 1, 10, 33.333), ('UC', 2, "
           "1, 20, 33.333), ('UC', 3, 1, 30, 33.333)");
    // They come to 80 and 40 today, and came to 60.
    CHECK(header().OZELKESTOP == 60 && header().OzelKesintiler.at(0).Tutar == 40
        && header().OzelKesintiler.at(1).Tutar == 20 && header().OdenecekTutar == 6596);
    // A part is 33.333 per cent of 6596, rounded to 2198.64, and the last takes what is left,
    // 2198.72, so that the plan adds up. The days add up too: 10 + 20 + 30 = 60.
    const std::vector<VadeBolum_Yapi> plan = header().VadeAgaci;
    CHECK(plan.size() == 3 && plan[0].Tutar == 2198.64 && plan[2].Tutar == 2198.72
        && plan[2].Vade == Today().addDays(60));
    // Now only the project's deduction counts, and it bears the whole 60.
    WriteSetting("MUSTAHSIL", "PROJEOZELKESINTI", "E");
    CHECK(header().OzelKesintiler.at(0).Kesinti_Adi == "Birlik" && header().OzelKesintiler.at(0).Tutar == 60);
    // The setting names a column of tblcasabitek, and an 'E' there exempts the farmer.
    WriteSetting("MUSTAHSIL", "BAGKURHESAPLAMA", "kull1s");
    CHECK(IsBagkurApplicable("320101"));
    RunAll("update tblcasabitek set kull1s = 'E'");
    CHECK(!IsBagkurApplicable("320101"));
    // A value that cannot be a column name is refused, with a message that starts with the
    // setting's name.
    WriteSetting("MUSTAHSIL", "BAGKURHESAPLAMA", "'E' --");
    CHECK(RefusalOf(header).startsWith("BAGKURHESAPLAMA"));

    // Reading the parameters without a row gives the defaults and leaves exactly one row behind,
    // however often they are read.
    RunAll("delete from tblmustprm");
    CHECK(ReadMustPrm().BAGKUR_OND == 1 && ReadMustPrm().EMustBirimKod == "DMM"
        && Cells("select count(*) from tblmustprm") == "1");
    // An unknown number gives an empty record here, whereas the conversion refuses it.
    CHECK(ReadMustahsilPrintRecord("none").Lines.empty());
}

// ThePrintRecord comes last because it leaves its changes in the database. The verdict is asked
// for after the receipt was submitted and before the exit code is worked out, so that a bad one
// counts.
int main(int argc, char** argv)
{
    const QCoreApplication application(argc, argv);
    const TTwoCompanies companies;
    TJudges judges;
    AReceiptIsStoredOnce(companies, judges);
    OtherReceipts();
    ThePrintRecord();
    CHECK(judges.Verdict());
    return failures != 0;
}
