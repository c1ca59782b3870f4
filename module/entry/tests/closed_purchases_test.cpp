// Whoever may not open purchases reads their prices and totals in no list of the other programs, either.
#include "module/core/rights/administrator.h"
#include "module/invoice/form/tests/demo_user.h"
#include "module/invoice/form/header/document_type.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/form/grid/line_grid.h"
#include "module/invoice/form/grid/past_summary.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/reports/screens/invoice_summary_form.h"
#include "module/ui/dashboards/engine/dashboard.h"
#include "module/ui/tools/record_log.h"
#include "platform/base/check.h"
#include "suite/cards/movement_forms.h"

// Saves one purchase at 60 and one sale at 100 of the same article, then walks through the same
// screens twice as one user: first with rights to two more programs, then without them. Most
// checks compare what a screen shows with purchasesToo, so the first round proves that a price can
// appear there and the second that it is gone. MayView sets the rights before a round opens its
// screens. Both rounds share the saved documents, the parameters and the session, so what one
// round switches on has to be off again for the next.
static void Save(TAltFat kind, const char* number, const char* partner, double price)
{
    TSampleDocument document(kind);
    document.Head(number, partner);
    document.Line("STK-001", 1, price);
    CHECK(document.Save() || document.Tell());
}

// Replaces the rights instead of adding to them: without the delete, the second round would still
// have the two extra programs of the first. The administrator flag goes off as well, so that the
// rows alone decide. AskAboutUser comes last, when the new rows are in place.
static void MayView(const std::vector<TProgramNo>& programs)
{
    Run("update tblkullanp set adminmi='H' where kullanici_no=1");
    Run("delete from tblkullanprogp where kullanici_no in (1, -1) or kullanici_no < -1");
    for (const TProgramNo program : programs)
        Run(Sql("insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu, kayit) values (1, "
                "0, %1, %2, 'E', 'E')",
            int(program.module), int(program.program)));
    AskAboutUser();
}

// Closes module forms until none is left to close, letting messages run in between, and only then
// opens the wanted one. The cast is to a reference: if another form is active, for instance
// because the program did not open, it throws std::bad_cast instead of handing back a wrong
// screen.
template <class F> static F& Program(const TTypingUser& user, int module, int program)
{
    while (InvoiceModule()->CloseActiveModulForm(user.session))
        ProcessMessages();
    InvoiceModule()->OpenModulProgram(user.session, module, program);
    ProcessMessages();
    return dynamic_cast<F&>(*Screen().ActiveForm());
}

static bool MayReadVisual(const QString& code)  // beside an invoice
{
    const int visual = Value(Sql("select inckeyno from dwgorsel where kod=%1", code)).toInt();
    return TDWEngine(TFilterDic{{visual, {}}}).GetGorsel(visual)->VERISETI.YetkiVar;
}

static QString PricesOfMovements(const TTypingUser& user)
{
    auto& list = Program<TStokHareketFrm>(user, 4, 18);
    list.STOK_KODU->SetText("STK-001");
    list.Event([&] { list.Read(); });
    QStringList prices;
    for (int row = 0; row < list.Liste->View().RowCount(); row++)
        prices += list.Liste->View().Text(row, *list.Liste->View().FindCol("STHAR_BF"));
    return prices.join(' ');
}

static void MayReadPrices(TTypingUser& user)
{
    Save(afAFat, "000000000000001", "320001", 60);
    Save(afSFat, "000000000000002", "120001", 100);
    Parameter("alis_fiati='E'");
    // 55 differs from both saved prices, so the field Fiyat tells its source below: 60,0000 comes
    // from the saved purchase, 55,0000 from this row.
    Run("delete from tblstokfiat where stokkodu='STK-001' and a_s='A'; insert into tblstokfiat (stokkodu, a_s, bastar,"
        " sube_kodu, fiyat1, fiyatdoviztipi, olcubr) values ('STK-001', 'A', '2020-01-01', -1, 55, 0, 1)");
    const std::vector<TProgramNo> sales{{1, 1}, {1, 25}, {4, 18}, {27, 99}};
    for (const bool purchasesToo : {true, false}) {
        std::vector<TProgramNo> programs = sales;
        if (purchasesToo)
            programs.insert(programs.end(), {{1, 2}, {5, 9}});
        MayView(programs);

        const QString prices = PricesOfMovements(user);
        // The sale's price must be there in both rounds; otherwise an empty list would pass as one
        // that hides purchases. The comparison binds tighter than the "and", so purchasesToo
        // concerns the 60 alone.
        CHECK(prices.contains("100,0000") && prices.contains("60,0000") == purchasesToo);
        for (const char* visual : {"CARISTOK", "CARIHAR"})
            CHECK(MayReadVisual(visual) == purchasesToo);

        const TStrings& histories = Program<TKayitGecmisiFrm>(user, 27, 99).cbProgram->Items;
        CHECK(histories.IndexOf("Satış Faturası") >= 0 && (histories.IndexOf("Alış Faturası") >= 0) == purchasesToo);

        auto& report = Program<TFatura_irsaliye_icmali>(user, 1, 25);
        for (const int kind : {0, 1}) {  // sales, purchases
            // Told texts pile up, so each step starts with none. Of the four cases only purchases
            // in the second round may bring the refusal.
            user.told.clear();
            report.xBelgeTipi->UserSelect(kind);
            report.Guard([&] { report.KolayKisitlar(); });
            CHECK(user.told.join(' ').contains("yetkiniz yok") == (kind == 1 && !purchasesToo));
        }

        user.told.clear();
        user.Open(1)->Guard([] { FaturaDetayGoster("2", "000000000000001", "320001", false, -1, -1, nullptr); });
        CHECK(user.told.join(' ').contains("yetkiniz yok") == !purchasesToo);
        if (!user.Form()->IsLineGridActive())
            CHECK(user.Form()->Menus->Run("GridGrnmDeitir1"));
        ProcessMessages();
        CHECK(user.Open(1)->Grid->Summary->btnAlis->Visible() == purchasesToo);

        if (user.Form()->IsLineGridActive())
            CHECK(user.Form()->Menus->Run("GridGrnmDeitir1"));
        user.Open(1);
        user.Header(purchasesToo ? "77" : "78", "320001");
        user.Form()->DocumentType->Set(ftIade);  // what goes back costs what was paid for it
        user.Enter("Kod", "STK-001\n");
        CHECK(user.Form()->Fiyat->Text() == (purchasesToo ? "60,0000" : "0,0000"));

        Parameter("c_yedek16='E', satirbazikosul='E'");
        user.Open(1);
        user.Header(purchasesToo ? "79" : "80", "320001");
        user.Form()->DocumentType->Set(ftIade);
        user.Enter("Kosul_Kodu", "BAYI\n");
        user.Enter("Kod", "STK-001\n");
        CHECK(user.Form()->Fiyat->Text() == (purchasesToo ? "55,0000" : "0,0000"));
        FocusAndSelect(user.Form()->Stra_Kosul, true);
        user.Enter("Stra_Kosul", "PESIN\n");  // of the line alone
        CHECK(user.Form()->Fiyat->Text() == (purchasesToo ? "55,0000" : "0,0000"));
        // Off again, because the next round first expects the 60 of the saved purchase and not the
        // 55 of a condition.
        Parameter("c_yedek16='H', satirbazikosul='H'");
    }
}

int main() { return WorkInDemo({MayReadPrices}); }
