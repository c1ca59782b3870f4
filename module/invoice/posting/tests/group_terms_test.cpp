// What lines earn together by the condition of their customer, for documents that nobody types: six lamps and four
// chairs, 1,400 lira, give 3 % and a free piece. Whatever way they come to him they have it, and lose it with him.
#include "module/bulk/engine/invoicing/tests/sample_waybills.h"
#include "module/core/session/login.h"
#include "module/invoice/document/storage/document_copy.h"
#include "platform/database/test_database.h"

// Brings goods to a customer in different ways and compares the invoice rows that come out. In
// each case Save stores a document as A00000000000001; Give, Copy, Bill or a run over all waybills
// or orders then makes of it what the query in main reads. 120002 has the condition OFISGRP,
// 120001 has none, and 320001 gets it in BuyTogether. Each case has its own TestCase and session,
// so none depends on the one before.
static constexpr const char *kHis = "120002", *kOther = "120001", *kSupplier = "320001";

// The condition comes from the customer himself, so for 120001 it is empty. A discount is put into
// each line before the document is saved, as one that was agreed on beforehand.
static void Save(TAltFat kind, const char* customer, double discount = 0)
{
    SaveOrder(
        "A00000000000001", customer, {{"STK-001", 6, 100}, {"STK-002", 4, 200}},
        [&](TGnlFat& document) {
            document.Ust.Tipi = ftAcik;
            for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
                line->STra_SatIsk = discount;
            document.Ust.KosulKodu = document.Ust.Cari.KosulKodu;
            document.Ust.KosulTarihi = document.Ust.FiyatTarihi = document.Ust.Tarih;
        },
        kind);
}

// Only the customer changes: the number that is passed as the new one is the one the document has
// already.
static void Give(const char* customer, const char* number = "A00000000000001")
{
    TSampleDocument d;
    TGnlFatNo same = number;
    TCariKodu other = customer;
    CHECK((d.Load(number) && d.fat.KodNumaraDegistir(nullptr, 1, same, other, {}, false, false, false, true))
        || d.Tell());
}

// The copy gets the number B00000000000001 and is saved once more after loading. Without the
// Cancel at the end the query in main would show the rows of both documents.
static void Copy(const char* customer)  // in the place of the first
{
    {
        TSampleDocument d;
        TDocumentCopy copy{.number = "B00000000000001", .customer = customer, .date = Today()};
        CHECK((d.Load("A00000000000001") && CopyDocument(d.fat, copy)) || d.Tell());
    }
    TSampleDocument made;  // its user confirms it
    CHECK((made.Load("B00000000000001") && made.Save()) || made.Tell());
    Cancel("A00000000000001");
}

// The invoice gets the number B00000000000001. The waybill stays where it is, since its rows are
// not among those that main reads.
static void Bill()
{
    TSampleDocument waybill(afSIrs);
    TGnlFatNo number = "B00000000000001";
    TFaturaDocNumber next(&waybill.errors);
    CHECK((waybill.Load("A00000000000001") && waybill.fat.Irs_Fat(number, afSFat, &next, Today(), Today(), false, 0))
        || waybill.Tell());
}

// Gives purchases the settings that main gives to sales, and the supplier the condition. main has
// refreshed the settings before this runs, so they have to be refreshed once more.
static void BuyTogether()
{
    Database().run("update tblafatuprm set c_yedek16 = 'E', mal_fazlasi_iskonto = 'E', kosgrupuygulamayeri = '3', "
                   "grpkosmalfbag = 'E'");
    Database().run("update tblcasabit set kosulkodu = 'OFISGRP' where cari_kod = '320001'");
    RefreshFatParams();
}

// With two goods to choose from and nobody there to do it, no free piece is added. The cases that
// call this expect the 3 % alone.
static void LetHimChoose()  // among two free pieces
{
    Database().run(
        "update tblkosdetay set malfiskgrupmu = 'E', malfiskiliski = 'STOK_KODU IN (''STK-002'',''STK-003'')'"
        " where kosul_kod = 'OFISGRP'");
}

int main()
{
    // 3 % off 100 and 200 leaves 97 and 194. The free piece is a row of its own with the price 0.
    const char *const
        earned = "STK-001 6 at 97, STK-002 4 at 194, STK-003 1 at 0",
        *const plain = "STK-001 6 at 100, STK-002 4 at 200", *const discounted = "STK-001 6 at 97, STK-002 4 at 194";
    // The commas run the steps of a way from left to right. Where the waybill has 7 % already, the
    // 3 % neither replaces it nor comes on top: the prices are 93 and 186, and only the free piece
    // is added.
    const struct {
        const char* way;
        std::function<void()> go;
        const char* expected;
    } cases[] = {{"given to him", [] { Save(afSFat, kOther), Give(kHis); }, earned},
        {"and taken from him", [] { Save(afSFat, kOther), Give(kHis), Give(kOther); }, plain},
        {"a copy for him", [] { Save(afSFat, kOther), Copy(kHis); }, earned},
        {"a copy of his for another one", [] { Save(afSFat, kOther), Give(kHis), Copy(kOther); }, plain},
        {"a copy of his, taken from him",
            [] { Save(afSFat, kOther), Give(kHis), Copy(kHis), Give(kOther, "B00000000000001"); }, plain},
        {"of a waybill", [] { Save(afSIrs, kHis), Bill(); }, earned},
        {"of all waybills", [] { Save(afSIrs, kHis), TSampleInvoicing().All(); }, earned},
        {"of all orders", [] { Save(afSSip, kHis), TSampleRun().All(); }, earned},
        {"of all waybills, which agreed on more", [] { Save(afSIrs, kHis, 7), TSampleInvoicing().All(); },
            "STK-001 6 at 93, STK-002 4 at 186, STK-003 1 at 0"},
        {"of all waybills of a supplier, whose free piece didn't come",
            [] { BuyTogether(), Save(afAIrs, kSupplier), TSampleInvoicing(afAFat).All(); }, discounted},
        {"of a waybill, and he chooses", [] { LetHimChoose(), Save(afSIrs, kHis), Bill(); }, discounted},
        {"of all waybills, and he chooses", [] { LetHimChoose(), Save(afSIrs, kHis), TSampleInvoicing().All(); },
            discounted}};
    const db::TestDatabase database;
    for (const auto& each : cases) {
        // Declared before the session and the scopes, so it ends after them and takes back what
        // the case has stored.
        const db::TestCase nothingStays(database);
        const auto session = LogIn({"demo", "demo"}, database.login());
        const SessionScope inForce(session.get());
        const ProgramScope invoices(1, 1);
        // The first puts lamps and chairs into the group OFIS. In the second the case has no else,
        // so 120001 gets null and with it no condition.
        for (const char* setting : {"update tblstsabit set kod_5 = 'OFIS' where stok_kodu in ('STK-001', 'STK-002')",
                 "update tblcasabit set dovizlimi = 'H', doviz_tipi = 0, iskonto_orani = 0, kosulkodu = case cari_kod "
                 "when"
                 " '120002' then 'OFISGRP' end where cari_kod in ('120001', '120002')",
                 "update tblkosdetay set islemtipi = 'G', hangiisk = 1 where kosul_kod = 'OFISGRP'",
                 "update tblsfatuprm set c_yedek16 = 'E', mal_fazlasi_iskonto = 'E', kosgrupuygulamayeri = '3'"})
            Database().run(setting);
        RefreshFatParams();
        each.go();
        // Only sthar_ftirsip 1 and 2 count, the sales and purchase invoices. The waybill or order
        // behind an invoice has the same goods and would double them.
        Expect(each.way,
            "select string_agg(concat_ws(' ', stok_kodu, trim_scale(sthar_gcmik), 'at',"
            " trim_scale(round(sthar_nf, 2))), ', ' order by stok_kodu) from tblsthar where sthar_ftirsip in ('1', "
            "'2')",
            each.expected);
    }
    return failures;
}
