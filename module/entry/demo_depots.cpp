// Work for the warehouse: goods that are away for repair and will come back, chairs that went to the shop, and a
// transfer from the second branch that waits for its approval here.
#include "module/core/format/dates.h"
#include "module/entry/demo_document.h"
#include "module/entry/demo_documents.h"
#include "module/invoice/lines/line_list.h"
#include "module/stock/serials/serial_records.h"

namespace {
constexpr int ankara = 5, shopDepot = 2;
constexpr const char *repairer = "320001", *laptop = "TKP-001";

// A line with the serial numbers of its pieces; the quantity should equal the count of numbers, as
// each is entered with an amount of 1.
struct TDemoSerials {
    TDemoLine line;
    std::vector<const char*> numbers;
};

void EnterLaptops(const TDemoKey& key, int daysAgo, const std::vector<TDemoSerials>& goods)
{
    TDemoDocument document(key.kind);
    document.Begin(key, Today().addDays(-daysAgo));
    // Only slips need these header fields; for the invoice they stay as Begin left them.
    if (IsSlip(key.kind)) {
        document.fat.Ust.CikisYeri = 'F';  // made out to an account
        document.fat.Ust.AmbHarTur = 'C';
    }
    for (const TDemoSerials& tracked : goods) {
        document.AddLine(tracked.line);
        // The serials hang on the stored line, which is the last one right after AddLine, so this
        // has to happen before the next line is added.
        TGnlKalem& line = *document.fat.FGnlKalemler.SonKalem();
        TSeriListesi serials;
        for (const char* number : tracked.numbers)
            serials.push_back({.SeriNo = number, .Miktar = 1});
        line.Seriler = std::make_shared<TSeriListesi>(std::move(serials));
        line.Ekalan = key.customer;
    }
    document.Save();
}

void MoveBetweenDepots(TAltFat kind, const char* number, int daysAgo, int toBranch, int toDepot, TDemoLines lines)
{
    TDemoDocument document(kind);
    document.Begin({kind, number, "120900"}, Today().addDays(-daysAgo));
    TUstBilgiler& header = document.fat.Ust;
    header.AmbHarTur = 'B';
    // Begin insists on an existing customer, so one is passed for either kind. A transfer between
    // branches keeps it and repeats its code in Cari_Kod2; a local one clears it again.
    if (kind == afDepo) {
        header.GirisCikisKod = {.Cikis = int16_t(NeededSession().Branch()), .Giris = int16_t(toBranch)};
        header.Cari_Kod2 = header.Cari.Kod;
        header.Exporttype = TIhrIthTip(1);  // waits for its approval
    } else
        header.Cari = {};
    for (const TDemoLine& line : lines)
        document.AddLine(line);
    // Runs after AddLine, which sets depot 1 on these lines, and before Save, which books them.
    // Goods for another branch leave from depot 50.
    for (const TGnlKalemPtr& line : document.fat.FGnlKalemler.KlmList()) {
        line->DEPO_KODU = kind == afDepo ? 50 : 1;
        line->Gir_Depo_Kodu = int16_t(toDepot);
        line->STra_KDV = 0;
    }
    document.Save();
}
}

void AddDemoDepots()
{
    // Without the second branch nothing is entered, not even the documents that do not involve it.
    if (!Database().run("select 1 from tblsubeler where sube_kodu=$1", {std::to_string(ankara)})->rows())
        return;
    // The three serials are entered first and on an earlier day, five days ago against three,
    // because the slip below names the same ones.
    EnterLaptops({afAFat, "P00000000000001", repairer}, 5,
        {{{.stock = laptop, .quantity = 3, .price = 18000}, {"DB-7001", "DB-7002", "DB-7003"}}});
    EnterLaptops({afAmbarC, "S00000000000001", repairer}, 3,
        {{{.stock = laptop, .quantity = 2, .price = 18000}, {"DB-7001", "DB-7002"}},
            {{.stock = laptop, .quantity = 1, .price = 18000}, {"DB-7003"}}});
    MoveBetweenDepots(
        afLokalDepo, "L00000000000001", 2, 0, shopDepot, {{.stock = "STK-002", .quantity = 5, .price = 165}});
    // Has to be opened before the call, as MoveBetweenDepots takes the sending branch from the
    // session; the goods go to branch 0.
    const BranchScope there(ankara);
    MoveBetweenDepots(afDepo, "A00000000000001", 1, 0, 1, {{.stock = "STK-001", .quantity = 3, .price = 62}});
}
