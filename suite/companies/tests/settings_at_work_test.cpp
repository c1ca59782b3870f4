// A day's work in a company of one's own, again with each of its settings turned as its owner may turn it: every
// document is saved, every voucher balances, and the totals are those worked out by hand. A setting that is read in one
// place has to be followed in the next.
#include "module/core/settings/special_params.h"
#include "suite/cards/tests/card_user.h"
#include "suite/companies/new_company.h"
#include "suite/companies/tests/own_company.h"

// Enter through the number that is offered and the customer, one line, and F5 as the guide says.
static void Typed(TTypingUser& user, TProgramNo program, const char* quantity, const char* price)
{
    while (InvoiceModule()->CloseActiveModulForm(user.session))
        ProcessMessages();
    InvoiceModule()->OpenModulProgram(user.session, program.module, program.program);
    ProcessMessages();
    TGnlFatFrm& form = *user.Form();
    if (form.AltFat == afAFat)
        form.Type("ALIS\n");
    else
        form.Type("\n");
    if (form.AltFat == afAmbarG)
        user.Enter("CikisYeri", "F\n");
    user.Enter("CariKod", form.AltFat == afAFat ? "S1\n" : "M1\n");
    user.Line("MAL", quantity, price);
    user.Totals();
    user.Totals();
}

// The documents of the day by their kinds, with their totals and VAT; then they are gone.
static QString Written()
{
    const QString written = Value(
        "select string_agg(concat_ws(' ', ftirsip, series, geneltoplam::float, kdv::float), ', ' order by ftirsip) from"
        " (select ftirsip, substring(fatirs_no from '^AC.') series, geneltoplam, kdv from fatuirs where update_kodu is"
        " distinct from 'Y' union all"
        "  select ftirsip, null, geneltoplam, kdv from teklifmas where update_kodu is distinct from 'Y') d");
    Expect("vouchers out of balance",
        "select count(*) from (select from muhfis group by entegrefkey having sum(case ba when '1' then tutar else "
        "-tutar"
        " end) <> 0) v",
        "0");
    Run("delete from sthar; delete from fatuirs; delete from teklifmas; delete from tekliftra; delete from cahar;"
        " delete from muhfis; delete from muhagec");
    return written;
}

static void EachSetting(TTypingUser& user)
{
    static const struct {
        const char *what, *parameters, *special, *written;  // sale, purchase, waybill, slip, offer
    } days[] = {
        // its first numbers
        {"other numbers are allowed, too", "", "EFATURA/FATNOSERIDEGISKEN=A",
            "1 ACA 235.2 39.2, 2 600 100, 3 ACI 120 20, 9 100 0, H 120 20"},
        {"as it begins", "", "", "1 ACA 235.2 39.2, 2 600 100, 3 ACI 120 20, 9 100 0, H 120 20"},
        {"totals in tens", "c_yedek12 = '2'", "", "1 ACA 240 39.2, 2 600 100, 3 ACI 120 20, 9 100 0, H 120 20"},
        {"prices with VAT", "kdv_dh = 'H'", "", "1 ACA 196 32.67, 2 600 100, 3 ACI 100 16.67, 9 100 0, H 100 16.67"},
        {"due dates required where documents are divided", "caride_bolunsun = 'H'", "FATURA/VADEBOSGECME=H",
            "1 ACA 235.2 39.2, 2 600 100, 3 ACI 120 20, 9 100 0, H 120 20"},
        // the sale and the waybill wait on their page of due dates
        {"due dates required", "caride_bolunsun = 'E'", "FATURA/VADEBOSGECME=H", "2 600 100, 9 100 0, H 120 20"},
    };
    const QString begins = Value(
        "select distinct format('c_yedek12 = %L, kdv_dh = %L, caride_bolunsun = %L', c_yedek12,"
        " kdv_dh, caride_bolunsun) from tblsfatuprm");
    for (const auto& day : days) {
        const QString name = QString(day.special).section('=', 0, 0);
        const auto parameters = [](const QString& values) {  // the screen writes what they share for offers, too
            if (values.contains("kdv_dh"))
                Run("update tblteklifprm set kdv_dh = " + values.section("kdv_dh = ", 1).left(3));
            Parameter(qPrintable(values));
        };
        if (*day.parameters)
            parameters(day.parameters);
        if (!name.isEmpty())
            WriteSetting(name.section('/', 0, 0), name.section('/', 1), QString(day.special).section('=', 1));
        Typed(user, {1, 2}, "10", "50");
        Typed(user, {1, 1}, "2", "98");
        Typed(user, {1, 3}, "1", "100");
        Typed(user, {1, 12}, "1", "100");
        Typed(user, {40, 4}, "1", "100");
        if (const QString written = Written(); written != day.written)
            std::printf("%s: %s\n%s\n", day.what, qPrintable(written), qPrintable(user.told.join('\n'))), failures++;
        user.told.clear();
        if (!name.isEmpty())
            RemoveSetting(name.section('/', 0, 0), name.section('/', 1));
        parameters(begins);
    }
}

// A night for 1,000: 2 % accommodation tax stand beside the VAT, not in its base.
static void ANightInAHotel(TTypingUser&)
{
    Parameter("konaklama = 1, konveroran = 2");
    const ProgramScope program(1, 1);
    TSampleDocument stay;
    stay.Head("ACA900000000001", "M1");
    stay.fat.Ust.Konaklama = 1;
    stay.Line("MAL", 1, 1000);
    stay.fat.FGnlKalemler.SonKalem()->Stra_OTVFiyat = 1000;
    CHECK(stay.Save() || stay.Tell());
    Expect("a night in a hotel", "select geneltoplam::float || ' ' || kdv::float from fatuirs", "1220 200");
    Parameter("konaklama = 0");
}

int main()
{
    const db::TestDatabase database(db::Companies::Demo);
    TNewCompany company = OwnCompanyOfTests();
    company.EDocumentSeries = "AC";
    CreateCompany(company, database.login());
    return failures
        + Work(database.login(), {.user = "demo", .password = "demodemo", .company = "ACME"},
            {[](TTypingUser& user) {
                 Card(user, lookups::Customers, "M1",
                     {{"CARI_ISIM", "M1"}, {"CARI_TIP", "Alıcı"}, {"M_KOD", "120-01-001"}});
                 Card(user, lookups::Customers, "S1",
                     {{"CARI_ISIM", "S1"}, {"CARI_TIP", "Satıcı"}, {"M_KOD", "320-01-001"}});
                 Card(user, lookups::Stocks, "MAL", {{"STOK_ADI", "Mal"}});
             },
                EachSetting, ANightInAHotel});
}
