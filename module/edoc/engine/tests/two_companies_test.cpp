/*
 * Sells once in each demo company, with that company's own series and session, then checks that
 * the first company's session is in force again.
 */
#include "module/edoc/engine/tests/two_companies.h"
#include "module/invoice/posting/tests/sample_document.h"

// Each company saves into its own tables, by its own parameters.
static void Sell(const char* series, const char* number)
{
    CHECK(GetFatParam(afSFat).EARSIVBIRIMKOD == series);
    TSampleDocument invoice;
    invoice.Head(number, "120101");
    invoice.fat.Ust.Gib_Fatirs_No = series + QString::number(QDate::currentDate().year()) + "000000001";
    invoice.Line("STK-001", 10, 100);
    CHECK(invoice.Save() || invoice.Tell());
    // string_agg joins the numbers of all invoices in the table, so one that the other company had
    // saved here would fail the check too.
    Expect("invoices", "select string_agg(fatirs_no, ' ') from tblfatuirs", number);
}

int main()
{
    const TTwoCompanies companies;
    Sell("DMA", "DMA000000000001");
    companies.InPartner([] { Sell("ORA", "ORA000000000001"); });
    Expect("back in the first", "select vno from tblsubeler where sube_kodu = 0", "1234567890");
    return failures;
}
