// An invoice keeps the rates that it was saved with, whatever parameters and codes say by then; a copy takes those of
// its day.
#include "module/core/session/login.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/document/storage/document_copy.h"
#include "module/invoice/document/totals/withholding.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/database/test_database.h"

// Sells goods, changes a VAT or withholding rate in the tables, and then saves again, copies or
// converts the document to see which rate its totals follow. Changes go through Run, which also
// forgets the remembered parameter queries, so that the next document reads the new value. Totals
// are mostly read as one string over a whole table in order of number, so rows left from elsewhere
// would show. Main gives each test its own database case and login.
static void Run(const QString& sql)
{
    NeededSession().Connection().run(sql.toStdString());
    ForgetParamQueries();
}

// Ten lamps for 1,000 and 200 of VAT, and 500 for freight.
static void Sell(TSampleDocument& invoice)
{
    // The invoice is only filled, so a caller can still set its type or parameters before
    // reckoning or saving.
    invoice.Head("A00000000000001");
    invoice.Line("STK-001", 10, 100);
    invoice.fat.Ust.Fat_AltM[1] = 500;
}

static void Copy(const char* from, const char* to)
{
    // Both steps report into the errors of source, so one Tell() covers loading and copying.
    TSampleDocument source;
    TDocumentCopy copy{.number = to, .date = QDate::currentDate().startOfDay().addDays(-3)};
    CHECK((source.Load(from) && CopyDocument(source.fat, copy)) || source.Tell());
}

static void Freight()
{
    const char* const totals = "select string_agg(trim_scale(kdv)||' '||trim_scale(geneltoplam),',' order by fatirs_no)"
                               " from fatuirs";
    Run("update tblsfatuprm set fat_altm1_varmi='E', nakliye_kdv_orani=10");
    TSampleDocument sale;
    Sell(sale);
    CHECK(sale.Save() || sale.Tell());
    // VAT is 200 for the lamps and 10 percent of 500 for freight; 1000 + 500 + 250 = 1750.
    Expect("sold", totals, "250 1750");
    Run("update tblsfatuprm set nakliye_kdv_orani=20");
    TSampleDocument again;
    CHECK((again.Load("A00000000000001") && again.Save()) || again.Tell());
    // The lamps keep their 200, and the freight its 10 percent although the parameter now says 20.
    CHECK(again.fat.Ust.KDVDetay[1].Tutar == 200 && again.fat.Ust.KDVDetay[2].Oran == 10);
    Copy("A00000000000001", "A00000000000002");
    // The copy takes the new rate: 200 + 100 of VAT, and 1800 in all.
    Expect("saved again, and copied", totals, "250 1750,300 1800");

    // A sale abroad bears no VAT for its freight. It turns out to be none.
    TSampleDocument abroad;
    abroad.fat.Prm.EFATIHRACAT = true;
    Sell(abroad);
    // The same unsaved document changes its type. Abroad only the 200 of the lamps remain; as
    // ftAcik the freight must get its 20 percent back, 100 more.
    for (const auto& [type, vat] : {std::pair(ftIhracat, 200), {ftAcik, 300}}) {
        abroad.fat.Ust.Tipi = type;
        abroad.fat.ToplamOlustur();
        CHECK(abroad.fat.Ust.KDV == vat);
    }
}

static void WithholdFiveTenths()  // of lamps
{
    // The old rows of code D are deleted first, since the second pass of WithheldVat begins with a
    // share already raised to 7.
    Run("update tblsfatuprm set fat_altm2_varmi='E', fat_altm2_tanim='TEVKİFAT';"
        "update tblstsabit set kod_1='D' where stok_kodu='STK-001'; delete from tbltevkifatkod where ozelkod='D';"
        "insert into tbltevkifatkod (ozelkod, sube_kodu, isletme_kodu, satis_hesap_kodu, pay, payda) values"
        " ('D', -1, -1, '136-01-001', 5, 10)");
}

// Of 200 five tenths are withheld, from the next day on seven: by the code of the lamps, or by that of the invoice.
static void WithheldVat()
{
    for (const bool byLine : {true, false}) {
        WithholdFiveTenths();
        // The queries below read whole tables, and the second pass uses the same numbers again.
        Run("delete from tblfatuirs; delete from tblsthar; delete from tblkalemdetay");
        if (byLine)
            WriteSetting("FATURA", "SATIRBAZITEVKIFAT", "KOD_1");
        else
            RemoveSetting("FATURA", "SATIRBAZITEVKIFAT");
        TSampleDocument sale;
        sale.Head("A00000000000001");
        sale.Line("STK-001", 10, 100);
        if (!byLine)
            sale.fat.Ust.Kod2 = 'D';
        // The withheld part is a share of the VAT, so the totals have to be reckoned before it.
        sale.fat.ToplamOlustur();
        sale.fat.Withholding.TevkifatOlustur(false);
        CHECK(sale.Save() || sale.Tell());
        Run("update tbltevkifatkod set pay=7 where ozelkod='D'");
        Copy("A00000000000001", "A00000000000002");
        // 200 x 5 / 10 and 200 x 7 / 10, negative because they lower what is owed.
        Expect(byLine ? "by line" : "by document",
            "select string_agg(trim_scale(fat_altm2)::text,' ' order by fatirs_no) from fatuirs", "-100 -140");
        Expect("shares",
            "select string_agg(trim_scale(f_yedek1)::text,' ' order by refinckeyno) from kalemdetay where tablotipi=1",
            "5 7");
    }
}

// So does what is made of an order.
static void WithheldOfOrder()
{
    WithholdFiveTenths();
    WriteSetting("FATURA", "SATIRBAZITEVKIFAT", "KOD_1");
    {
        const ProgramScope orders(KindProgram(afSSip));
        TSampleDocument order(afSSip);
        order.Head("S00000000000001");
        order.Line("STK-001", 10, 100);
        order.fat.ToplamOlustur();
        order.fat.Withholding.TevkifatOlustur(false);
        CHECK(order.Save() || order.Tell());
        Expect("ordered", "select trim_scale(fat_altm2)::text from sipamas", "-100");
        Run("update tbltevkifatkod set pay=7 where ozelkod='D'");
        TSampleDocument source(afSSip);
        TFaturaDocNumber next(&source.errors);
        TXQuery q;
        CHECK((source.Load("S00000000000001")
                  && source.fat.Sip_IrsFat(
                      afSFat, "A00000000000001", &next, QDate::currentDate().startOfDay(), {}, q, true))
            || source.Tell());
    }
    // Reckoned again on the invoice, the share is that of the code now, 7 of 10, and not the 5
    // stored with the order.
    TSampleDocument invoice;  // its user confirms the totals
    CHECK(invoice.Load("A00000000000001"));
    invoice.fat.ToplamOlustur();
    invoice.fat.Withholding.TevkifatOlustur(false);
    CHECK(invoice.fat.Ust.Fat_AltM[2] == -140);
}

int main()
{
    const db::TestDatabase database;
    for (const auto test : {Freight, WithheldVat, WithheldOfOrder}) {
        // All three tests create A00000000000001, so none may find the rows of the one before.
        // Declared first, this object also outlives the session.
        const db::TestCase nothingStays(database);
        const auto session = LogIn({"demo", "demo"}, database.login());
        const SessionScope inForce(session.get());
        const ProgramScope invoices(1, 1);
        test();
    }
    return failures;
}
