// Waybills and the invoices that bill them: held before the lines are written, corrected with them, tied afterwards.
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/approved.h"
#include "module/core/sql/key_list.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/links/billed/brought_goods.h"
#include "module/invoice/document/links/billed/goods_days.h"
#include "module/invoice/document/links/billed/renamed_goods.h"
#include "module/invoice/document/links/goods_beside.h"
#include "module/invoice/document/links/named_waybills.h"
#include "module/invoice/document/links/waybill_links.h"
#include "module/invoice/lines/packaging/gekap_engine.h"
#include "module/invoice/lines/waybills/invoiced_waybills.h"
#include "module/invoice/lines/waybills/pieces.h"
#include "module/invoice/lines/waybills/waybill_parking.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/save/save_steps.h"

// Before their lines change: whoever bills or deletes them at the same time waits.
void DocumentSave::HoldItsWaybills()
{
    billed.beside = WaybillsBeside(fat);
    if (!posted && fat.fFatnoLinkedEfatnoId <= 0)  // goods of an e-invoice that were named since it came
        TakeWarehousesOfWaybills();
    QSet<QString> numbers{billed.beside.begin(), billed.beside.end()};
    for (const QString& linked : fat.Waybills.EskiIrsListe + fat.Waybills.YeniIrsListe)
        numbers += linked.left(15);
    if (corrects)
        for (const TGnlKalemPtr& line : fat.FGnlKalemler.KlmList())
            numbers += line->Irsaliyeno;
    numbers.remove(QString());
    billed.any = !numbers.isEmpty();
    const bool linesGo = corrects && !fat.FGnlKalemler.SilinenSatirlar.isEmpty();
    if (billed.any || linesGo)
        HoldWaybills(fat, numbers.values());
    if (billed.any && fat.FAltFat == afAFat && !posted)
        NeedApprovedWaybills(numbers.values());
}

// Goods are where the waybill beside the invoice has brought them.
void DocumentSave::TakeWarehousesOfWaybills()
{
    const QHash<QString, int> warehouses = WarehousesOfWaybills(fat, billed.beside);
    for (const TKalemListesi* lines : {&fat.FGnlKalemler.KlmList(), &given})
        for (const TGnlKalemPtr& line : *lines)
            if (line->Irsaliyeno.isEmpty())
                line->DEPO_KODU = int16_t(warehouses.value(line->STra_KOD, line->DEPO_KODU));
}

// He has said that these brought the goods. Meanwhile somebody else may have billed or deleted one.
void DocumentSave::NeedAnsweredWaybills() const
{
    const QStringList& answered = fat.Waybills.AnsweredPapers;
    if (fat.FAltFat != afAFat || answered.isEmpty())
        return;
    const CachedRows there(Database().run(
        Sql("select distinct fisno from tblsthar where sube_kodu=%1 and sthar_aciklama=%2 and fisno in %3 and "
            "(sthar_ftirsip='4' or sthar_ftirsip in %4 and irsaliye_no=%5)",
            branch, u.Cari.Kod, answered, SetAsideKinds(false), u.FatIrs_No)
            .toStdString()));
    QStringList gone = answered;
    for (int row = 0; row < there.RowCount(); row++)
        gone.removeOne(there.Text("fisno", row));
    if (!gone.isEmpty())
        Refuse(Msg(21984, "Meanwhile somebody else has billed or deleted waybill %1").arg(gone[0]));
}

// Whoever types the invoice, or gets it from his supplier, says which waybills it bills. No list had offered them.
void DocumentSave::NeedApprovedWaybills(const QStringList& waybills) const
{
    if (!NeededSession().State().DeskhubVarmi || SaveLeavesUnfinished(fat))
        return;
    TXQuery q;
    if (q.RecSQL(Sql("Select FATIRS_NO From TBLFATUIRS Where SUBE_KODU = %1 And FTIRSIP = '4' And CARI_KODU = %2 And "
                     "FATIRS_NO In %3 And Not (%4) Order By FATIRS_NO",
            branch, u.Cari.Kod, waybills, Approved())))
        Refuse(Msg(21926, "%1 is not approved yet").arg(q.Fields(0).AsString()));
}

// Lines that were changed in memory take their pieces of waybills now. After a rollback they hold the old ones again.
// Those that are gone give theirs back before: the same goods may have been typed again.
void DocumentSave::RenewWaybillPieces()
{
    const auto isChanged = [](const TGnlKalemPtr& line) { return line->Iliskiler.IrsaliyeDegisti; };
    billed.renewed = std::ranges::any_of(fat.FGnlKalemler.KlmList(), isChanged);
    if (!billed.renewed)
        return;
    HoldStocksOfPieces();
    QStringList gone;
    TXQuery q;
    for (q.RecSQL("Select IRS_INCKEYNO From TBLSTHAR Where IRS_INCKEYNO > 0 And INCKEYNO In "
             + KeyList(fat.FGnlKalemler.SilinenSatirlar));
         !q.Eof(); q.Next())
        gone += q.Fields(0).AsString();
    const TJoinedGoods joined = JoinedGoods(fat);
    GiveBackOfGone(gone);
    for (const TGnlKalemPtr& line : fat.FGnlKalemler.KlmList()) {
        if (!line->Iliskiler.IrsaliyeDegisti)
            continue;
        fat.FQuery2.DataBase().atEnd(
            [changed = line.get(), piece = line->Irs_Inckeyno, alive = TRef<TXQuery>(&fat.FQuery2)](bool committed) {
                if (!committed && alive)
                    changed->Irs_Inckeyno = piece;
            });
        if (line->IncKeyNo <= 0)  // it names what it is to take
            line->Irs_Inckeyno = 0;
        GiveBackPieceOfWaybill(fat, *line);
    }
    for (const TGnlKalemPtr& line : fat.FGnlKalemler.KlmList()) {
        if (!line->Iliskiler.IrsaliyeDegisti)
            continue;
        TakePieceOfWaybill(fat, *line, joined);
        for (const TGnlKalemPtr& copy : given)
            if (copy->GercekKalem == line.get())
                copy->Irs_Inckeyno = line->Irs_Inckeyno;
    }
}

void DocumentSave::GiveBackOfGone(const QStringList& waybillLines) const
{
    for (const auto extent : {WaybillParking::Whole, WaybillParking::Parts})
        if (!waybillLines.isEmpty())
            WaybillParking(fat, extent).GiveBackOfGone(waybillLines);
}

// The invoices that bill a purchase waybill follow it into its warehouse.
void DocumentSave::HoldInvoicesOfWaybill()
{
    if (fat.FAltFat != afAIrs || SaveLeavesUnfinished(fat))
        return;
    if (const QStringList invoices = HoldInvoicesThatBill(u, fat.Waybills.AnsweredPapers); !invoices.isEmpty())
        stock.locks.AddStored(Sql(
            "sube_kodu=%1 and sthar_ftirsip='2' and sthar_aciklama=%2 and fisno in %3", branch, u.Cari.Kod, invoices));
}

// What an invoice changes in its waybills, and takes over from them.
void DocumentSave::FollowItsWaybills()
{
    const bool newCosts = entered.road == Road::NewCosts;
    if (IsInvoice())
        LinkWaybills(fat, stored ? fat.Waybills.EskiIrsListe : QStringList(), fat.Waybills.YeniIrsListe);
    if (fat.FAltFat == afAFat && corrects && billed.any && !newCosts)
        RenameGoodsAside(fat);
    if (IsInvoice() && posted && corrects && !newCosts)  // the waybills that it is tied to stay
        DateByWaybills(fat);
    if (billed.any && corrects)
        WaybillParking(fat, WaybillParking::Parts).OweRest();
    if (IsInvoice() && stored && fat.Prm.GEKAPUYGULAMASI)
        FollowStoredInvoice(u.FatIrs_No, u.Cari.Kod);
}
