// What leaves the warehouse without being sold: goods for the company's own use, and transfers to the second branch.
#include "module/core/format/dates.h"
#include "module/entry/demo_document.h"
#include "module/entry/demo_documents.h"
#include "module/invoice/lines/line_list.h"

namespace {
// Both must exist in the company; AddDemoWarehouse asks for the branch before it enters a
// transfer.
constexpr int receivingBranch = 5, receivingDepot = 50;

// What goods are used for: the code goes into the header and each line of a slip, the account into
// its lines.
struct TDemoUse {
    const char *code, *account;
};
constexpr TDemoUse ofOffice{"OFIS", "770-01-010"}, ofAdvertising{"TANITIM", "760-01-010"};

void EnterSlip(TAltFat kind, const char* number, int daysAgo, const TDemoUse& use, TDemoLines lines)
{
    TDemoDocument document(kind);
    document.Begin({kind, number, "120001"}, Today().addDays(-daysAgo));
    TUstBilgiler& header = document.fat.Ust;
    // Begin is given a customer, but a slip has none. He is emptied afterwards, and the code of
    // the use takes his place.
    header.Cari = {};
    header.Cari.Kod = header.TempUzunKod = QString(use.code);
    header.CikisYeri = 'M';
    header.AmbHarTur = 'C';
    for (const TDemoLine& line : lines)
        document.AddLine(line);
    // These fields are set on the finished lines, so the loop has to follow AddLine and precede
    // Save.
    for (const TGnlKalemPtr& line : document.fat.FGnlKalemler.KlmList()) {
        line->Ekalan = use.code;
        line->MuhasebeKodu = use.account;
    }
    document.Save();
}

void EnterTransfer(const char* number, int daysAgo, bool approved, TDemoLines lines)
{
    TDemoDocument document(afDepo);
    document.Begin({afDepo, number, "120001"}, Today().addDays(-daysAgo));
    // The parameter runs the other way round: E lets a transfer wait for approval, so an approved
    // one is entered with H. It is set on this document, before it is saved.
    document.fat.Prm.DEP_TRANS_ONAYLI = approved ? 'H' : 'E';
    TUstBilgiler& header = document.fat.Ust;
    header.Cari = {};
    header.AmbHarTur = 'B';
    header.GirisCikisKod = {0, receivingBranch};
    if (!approved)
        header.Exporttype = TIhrIthTip(1);  // by which the receiver finds it
    for (const TDemoLine& line : lines)
        document.AddLine(line);
    // The header names only the receiving branch; the depot is written into each line.
    for (const TGnlKalemPtr& line : document.fat.FGnlKalemler.KlmList())
        line->Gir_Depo_Kodu = receivingDepot;
    document.Save();
}
}

void AddDemoWarehouse()
{
    EnterSlip(afAmbarC, "C00000000000001", 12, ofOffice,
        {{.stock = "STK-001", .quantity = 2, .price = 62, .cost = 62},
            {.stock = "STK-002", .quantity = 1, .price = 165, .cost = 165}});
    EnterSlip(
        afAmbarC, "C00000000000002", 6, ofAdvertising, {{.stock = "STK-003", .quantity = 12, .price = 54, .cost = 54}});
    EnterSlip(afAmbarG, "H00000000000001", 5, ofAdvertising, {{.stock = "STK-003", .quantity = 2, .price = 54}});
    // Without the second branch there is nowhere to send goods, so the transfers are left out
    // while the slips above stay.
    if (!Database().run("select 1 from tblsubeler where sube_kodu=$1", {std::to_string(receivingBranch)})->rows())
        return;
    EnterTransfer("D00000000000001", 8, true, {{.stock = "STK-001", .quantity = 10, .price = 62}});
    EnterTransfer("D00000000000002", 2, false, {{.stock = "STK-001", .quantity = 4, .price = 62}});  // waits there
}
