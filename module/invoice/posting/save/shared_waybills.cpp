#include "module/invoice/posting/save/shared_waybills.h"
#include "module/invoice/lines/waybills/invoiced_waybills.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/after_save.h"
#include "module/invoice/document/links/goods_beside.h"
#include "module/invoice/document/links/moved_costs.h"
#include "module/invoice/document/links/billed/beside_lines.h"
#include "module/invoice/document/storage/stored_state.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/lines/waybills/waybill_parking.h"
#include "module/invoice/params/params.h"
#include "module/invoice/posting/save/stock_locks.h"
#include "platform/database/joined_transaction.h"

static bool BringGoodsOf(const QStringList& waybills, const TGnlFat& purchase)
{
    return TXQuery().RecSQL(
        Sql("Select 1 From TBLSTHAR Where SUBE_KODU = %1 And STHAR_FTIRSIP = '4' And STHAR_ACIKLAMA = %2 And FISNO In "
            "%3 And STOK_KODU In %4 And %5 > 0",
            int(purchase.FSube_Kodu), purchase.Ust.Cari.Kod, waybills, StocksOf(purchase.FGnlKalemler),
            SqlPiece{kPiecesOfRow}));
}

// False: nobody has what another one needs.
static bool Share(TGnlFat& saved, const QStringList& numbers)
{
    const QString customer = saved.Ust.Cari.Kod;
    db::JoinedTransaction sharing(Database());
    HoldHeaders("TBLSTHAR",
        {Sql("L.SUBE_KODU = %1 And L.STHAR_FTIRSIP = '2' And L.FISNO In %2 And L.STHAR_ACIKLAMA = %3",
            int(saved.FSube_Kodu), numbers, customer)});
    std::vector<std::unique_ptr<TGnlFat>> others;
    std::vector<TGnlFat*> invoices;
    QStringList waybills;
    for (const QString& number : numbers) {
        TGnlFat* invoice = &saved;
        if (number != saved.Ust.FatIrs_No || !saved.Onaylandimi()) {
            others.push_back(
                std::make_unique<TGnlFat>(saved.FHata, saved.Prm, afAFat, false, nullptr, saved.FSube_Kodu));
            invoice = others.back().get();
            if (!invoice->BulVeGetir(afAFat, number, customer, true, false, false) || !invoice->Onaylandimi())
                continue;  // nobody knows yet what it bills
        }
        invoices.push_back(invoice);
        waybills += WaybillsBeside(*invoice);
    }
    HoldWaybills(saved, waybills);
    const auto lacksGoods = [&](TGnlFat* each) { return LacksGoodsOf(*each, waybills); };
    if (saved.Onaylandimi() ? std::ranges::none_of(invoices, lacksGoods)
                            : waybills.isEmpty() || !BringGoodsOf(waybills, saved))
        return false;
    const QString goods = Sql("sube_kodu=%1 and sthar_aciklama=%2 and (sthar_ftirsip='2' and fisno in %3 or "
                              "sthar_ftirsip in ('4','B','F') and fisno in %4)",
        int(saved.FSube_Kodu), customer, numbers, waybills);
    StockLocks stocks;
    stocks.AddStored(goods);
    stocks.Hold();
    LetCostsFollow(goods);  // from the first day on which any of them may have come
    for (TGnlFat* each : invoices)
        BillBesideLines(*each, WaybillsBeside(*each));
    // Once these are open again, nothing else tells which a user has ticked for it.
    for (TGnlFat* each : invoices) {
        each->Waybills.AnsweredPapers = WaybillsBeside(*each);
        GiveBackNamedWaybills(*each);
    }
    // Those that name few waybills come first: the others can take their goods from further ones.
    for (TGnlFat* each : invoices)
        SetWaybillsAside(*each, WaybillsBeside(*each));
    saved.Waybills.AnsweredPapers.clear();  // they are tied by now
    sharing.commit();
    return true;
}

static void ShareWaybillsOf(TGnlFat& saved)
{
    if (const QStringList numbers = InvoicesThatShareWaybills(saved); numbers.size() > 1)
        Share(saved, numbers);
}

bool LeaveWaybillsTo(TGnlFat& purchase, const QStringList& waybills)
{
    const QStringList numbers = InvoicesHolding(waybills, purchase);
    return !numbers.isEmpty() && Share(purchase, numbers);
}

void ShareWaybillsAnew(TGnlFat& saved)
{
    const BranchScope there(saved.FSube_Kodu);
    if (!saved.EFaturaVar || !saved.Onaylandimi())
        return;
    if (saved.FAltFat == afAFat && !saved.Ust.Gib_Fatirs_No.isEmpty())
        ShareWaybillsOf(saved);
    if (saved.FAltFat != afAIrs)
        return;
    for (const TBillingInvoice& billing : InvoicesThatBill(saved.Ust, TaxNumberOf(saved.Ust))) {
        TGnlFat invoice(saved.FHata, GetFatParam(afAFat), afAFat, false, nullptr, saved.FSube_Kodu);
        if (billing.MayTake(saved.Ust)
            && invoice.BulVeGetir(afAFat, billing.number, billing.customer, true, false, false)
            && invoice.Onaylandimi())
            ShareWaybillsOf(invoice);
    }
}

void ShareWaybillsOnceTied(const TGnlFat& document)
{
    Database().atEnd([errors = document.FHata, kind = document.FAltFat, number = document.Ust.FatIrs_No,
                         customer = document.Ust.Cari.Kod, branch = document.FSube_Kodu](bool committed) {
        if (!committed)
            return;
        TGnlFat tied(errors, GetFatParam(kind), kind, false, nullptr, branch);
        LaterStep(tied, [&] {
            if (tied.BulVeGetir(kind, number, customer, true, false, false))
                ShareWaybillsAnew(tied);
        });
    });
}
