// Freight of 100 is spread by amount over 4 lamps for 240 and 4 chairs for 80, which are put right later.
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/settings/param_rows.h"
#include "module/costing/rules/distribution/cost_lists.h"
#include "module/costing/rules/distribution/cost_spreading.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/database/test_database.h"

static const char* const kGoods = "0000000000000I1";

// The lines go in as given, and CorrectChairs relies on the chairs being the second.
static void Buy(const char* number, std::initializer_list<std::tuple<const char*, double, double>> lines)
{
    TSampleDocument invoice(afAFat);
    invoice.Head(number, "320001");
    for (const auto& [stock, quantity, price] : lines)
        invoice.Line(stock, quantity, price);
    CHECK(invoice.Save() || invoice.Tell());
}

static void CorrectChairs(double quantity, double price)
{
    TSampleDocument invoice(afAFat);
    CHECK(invoice.fat.BulVeGetir(afAFat, kGoods, "320001", true, false, false) && invoice.fat.KalemleriGetir(false));
    TGnlKalem& line = *invoice.fat.FGnlKalemler.GetKalem(1);
    line.STra_GCMIK = quantity;
    line.STra_BF = line.Yed_Bf = price;
    CHECK(invoice.Save() || invoice.Tell());
}

// The table holds the share of one piece, so it is multiplied by the quantity, as in 18.75 * 4 =
// 75. The lamps come first, because STK-001 sorts before STK-002.
static void Shares(const char* step, const char* expected)
{
    Expect(step,
        "select string_agg(trim_scale(round(s.tutar*sthar_gcmik,2))::text, ' ' order by stok_kodu) from "
        "tblhizmetmaliyetstharfistra s join tblsthar on tblsthar.inckeyno=s.stharinckeyno",
        expected);
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope purchases(1, 4);
    // Makes a service of the sample stock: a copy of its row in both tables, in which only the
    // code is replaced.
    for (const char* table : {"tblstsabit", "tblstsabitek"})
        Database().run(QString("insert into %1 select (jsonb_populate_record(r, "
                               "jsonb_build_object('stok_kodu','HIZ-NAK'))).* from %1 r where stok_kodu='STK-001'")
                           .arg(table)
                           .toStdString());
    Buy(kGoods, {{"STK-001", 4, 60}, {"STK-002", 4, 20}});
    Buy("0000000000000N1", {{"HIZ-NAK", 1, 100}});
    TMaliyetFisMas voucher;
    voucher.FisNo = "M1";
    voucher.Tarih = Today();
    voucher.Masraflar = DagitilabilirMasraflar(mdatOther);
    CHECK(voucher.Masraflar.size() == 1);
    TMaliyetFisTra& freight = voucher.Masraflar.front();
    freight.DagitimTipi = dtTutar;
    freight.Hareketler = DagitimHareketleri({Sql("FATUIRS_FATIRS_NO = %1", kGoods)});
    Dagit(freight, dtTutar);
    voucher.AccountIntegration = true;
    voucher.Save();
    // Save completes the number, so the final one is kept to show later that the corrections made
    // no second voucher.
    const QString number = voucher.FisNo;
    Shares("spread", "75 25");
    // 4 * 60 = 240 is as much as the lamps cost, so each side gets half.
    CorrectChairs(4, 60);
    Shares("the same price", "50 50");
    // 240 against 12 * 60 = 720 is 1 to 3.
    CorrectChairs(12, 60);
    Shares("three times as many", "25 75");
    Expect("one voucher", "select string_agg(fisno, ' ') from tblhizmetmaliyetfismas", number);
    // 10 * 4 = 40 and 5 * 12 = 60 still make 100, but they no longer follow the amounts 240 and
    // 720.
    Database().run("update tblhizmetmaliyetstharfistra s set tutar=case sthar_gcmik when 4 then 10 else 5 end from "
                   "tblsthar t where t.inckeyno=s.stharinckeyno");
    // By amount, 240 against 12 * 10 = 120 would give 66.67 and 33.33. Shares that were typed have
    // to stay as they are.
    CorrectChairs(12, 10);
    Shares("somebody has typed them", "40 60");
    return failures;
}
