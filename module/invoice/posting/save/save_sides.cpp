// The way of every document into the tables: header, lines, customer, due dates, cash and journal. Where it has a
// counterpart, that goes the same way after it.
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/checks/approved_transfers.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/links/document_approval.h"
#include "module/invoice/document/links/document_links.h"
#include "module/invoice/document/returns/returned_goods.h"
#include "module/invoice/document/links/workflow_step.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/numbers/number.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/document/storage/header_rows.h"
#include "module/invoice/document/terms.h"
#include "module/invoice/document/totals/cost_vat.h"
#include "module/invoice/lines/line_marks.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/lines/waybills/waybill_parking.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/accounts/document_accounts.h"
#include "module/invoice/posting/save/save_steps.h"
#include "module/invoice/posting/save/vat_by_rate.h"
#include "platform/base/errors.h"
#include "platform/database/schema.h"

void DocumentSave::Note(const QString& text) const
{
    if (fat.FHata)
        fat.FHata->Ekle(false, 0, 0, THataTip::htBilgi, text);
}

void DocumentSave::Refuse(const QString& text) const
{
    if (fat.FHata)
        fat.FHata->Ekle(false, 0, 0, THataTip::htIkaz, text);
    Abort();
}

void DocumentSave::Require(bool ok, int done, int failed) const
{
    if (!ok)
        Refuse(InvoiceText(failed));
    Note(InvoiceText(done));
}

static const TSpecialParam writesRowByRow{
    "FATURA", "BATCHINSUPDKAPAT", 44509, "Lines are written one by one, which is slower. Only to look"};

DocumentSave::DocumentSave(TGnlFat& document, TFaturaDocNumber* number, const TSaveHow& how)
    : fat(document), controller(number), entered(how), stored(IsStored(document)),
      posted(StageOf(document) == Stage::Finished)
{
    given = std::move(fat.FGnlKalemler.YedKlmList());
    fat.batchInsUpd = &batch;
    fat.fEnableBatchInsUpd = !writesRowByRow.IsOn();
}

DocumentSave::~DocumentSave()
{
    fat.FGnlKalemler.YedKlmList() = std::move(given);
    fat.fEnableBatchInsUpd = false;
    fat.batchInsUpd = nullptr;
    fat.FQuery.Close();
    fat.FQuery.TableName.clear();
    fat.FQuery.MasterFields.Clear();
    fat.FQuery.DefaultDBValues.Clear();
    fat.FQuery.AfterInsertOpr = aiInsert;
    fat.FQuery.AfterUpdateOpr = auNext;
    fat.FQuery.PacketSize = 250;
}

// ---- The way of the document

void DocumentSave::Run()
{
    MarkPurchaseWaybill();
    if (entered.road == Road::NewCosts)  // whoever agreed to the document has agreed to them
        KeepDecisions(fat);
    else if (!SaveLeavesUnfinished(fat))  // whoever approves it decides on what was confirmed
        fat.Approval.WFIslem(&fat.Ust, !posted, 0);
    CheckCards();
    SortLines();
    if (const QList<int> gone = fat.FGnlKalemler.SilinenSatirlar.values(); stored && !gone.isEmpty())
        HoldOrdersServed(fat, gone);
    const std::optional<Side> counterpart = CounterpartOf();
    WriteSide(Side::Document);
    if (counterpart)
        WriteSide(*counterpart);
}

std::optional<DocumentSave::Side> DocumentSave::CounterpartOf() const
{
    if (OneOf(fat.FAltFat, {afDepo, afLokalDepo}))
        return Side::Receipt;
    if (fat.FAltFat == afAIrs && Has(fgTransIrs) && !saleBilled && !SaveLeavesUnfinished(fat))
        return Side::TransitSale;
    return std::nullopt;
}

// Whatever others may wait for is taken in the same order by all.
void DocumentSave::WriteSide(Side which)
{
    BeginSide(which);
    const BranchScope there(branch);  // the rows, parameters and accounts of that side
    fat.FQuery4.Close();              // details that were read for the other one
    if (side == Side::Receipt)
        FollowReceivingCustomer();
    if (side == Side::TransitSale)
        ValueTransitSale();
    if (side == Side::Document)
        HoldInvoicesOfWaybill();
    WriteHeader();
    if (IsInvoice()) {
        HoldItsWaybills();
        NeedAnsweredWaybills();
    }
    if (side == Side::Document)
        HoldReturnedInvoices(fat, given);

    WriteLines();
    if (side == Side::Document)
        DecideOnCorrection();

    fat.fEnableBatchInsUpd = true;  // due dates go in one block
    HoldCustomer();
    RemoveOldMovements();
    PostCurrentAccount();
    WriteDueDates(fat);
    batch.Execute(500);
    PostCash();
    NeedCashTakenBack(fat, former.cash);
    CloseDocument();
    FollowItsWaybills();
    if (side == Side::Document) {
        AddBilledParts();
        KeepWithinLimit();
        KeepStocksAboveZero();
    }
    PostLedger();  // last: others wait for a voucher that many documents share
}

// ---- What a side begins with

void DocumentSave::BeginSide(Side which)
{
    side = which;
    switch (side) {
    case Side::Document: BeginDocument(); break;
    case Side::Receipt: BeginReceipt(); break;
    case Side::TransitSale: BeginTransitSale(); break;
    }
    if (fat.IsDepoBelgesi())
        u.Tipi = ftBos;
    if (const TGnlKalem* first = fat.FGnlKalemler.IlkKalem(); first && !fat.Accounts.DovizTutarSifirla)
        u.DovizTip = first->STra_DOVTIP;
}

void DocumentSave::BeginDocument()
{
    const TAltFat kind = fat.FAltFat;
    CompleteHeader();
    u = fat.Ust;
    u.Yedek = fat.YedekGetir(nullptr);
    branch = u.Sube == -1 ? fat.FSube_Kodu : u.Sube;  // the lines of an order for several know theirs
    direction = QChar(AltFatGC[kind]);
    corrects = stored && !Has(fgTopluFat);
    inPlace = Has(fgTopluFat) && Has(fgDuzeltme);
    if (SaveLeavesUnfinished(fat))
        u.Update_Kodu = 'Y';
    else if (u.Update_Kodu == 'Y')
        u.Update_Kodu = QChar();
    writtenCode = u.Update_Kodu;
    if (fat.Prm.ISKONTO5_HESAPLANSI == 'E' && OneOf(kind, {afSFat, afSIrs, afAIrs, afLokalDepo, afAmbarG, afAmbarC}))
        u.Gen_Isk[3].Oran = u.Bolge_Farki_Isk;
    if (PutsVatIntoPrices(fat) && IsInvoice()) {  // VAT is part of the cost
        u.BrutTutar += u.KDV;
        u.KDV = 0;
    }
}

// The special freight of a sales waybill is the carrier's. Its lines bear it in their prices (FoldFreightIntoPrices),
// so that the header has none from now on: goods of 1,000 with a freight of 50 become goods of 1,050. Before, every
// calculation needs what was typed.
static void HandFreightToCarrier(TGnlFat& fat)
{
    TUstBilgiler& u = fat.Ust;
    const double freight = u.Fat_AltM[1];
    if (freight == 0 || SaveLeavesUnfinished(fat) || !IsSalesWaybillOption(fat.Prm, fat.FAltFat))
        return;
    u.OzelNakTutar = RoundToDecimals((long double)u.OzelNakTutar + freight, fat.NDSVal[ndstTutar]);
    u.BrutTutar = RoundToDecimals((long double)u.BrutTutar + freight, fat.NDSVal[ndstTutar]);
    u.Fat_AltM[1] = 0;
}

// What the document's own header gets from its lines and terms with each save.
void DocumentSave::CompleteHeader()
{
    AverageInstalments(fat);
    fat.Ust.OdemeTarihi = DueDateOf(fat);
    if (IsInvoice()) {
        fat.Ust.KdvOranlari = VatByRate(fat, given);
        fat.Ust.HesapKurali = SavedRules(AmountRules(fat));
    } else if (!IsReturn(fat.Ust.Tipi)) {  // the settings of the day on which it is billed
        fat.Ust.HesapKurali.clear();
    }
    KeepCostVatRates(fat);
    HandFreightToCarrier(fat);
    if (IsTransfer(fat.FAltFat) && !posted)
        fat.Ust.Exporttype = ApprovalOfNew(fat.FAltFat, fat.Prm);
}

// Cells and parcels keep their lines as they stand.
void DocumentSave::SortLines()
{
    const QChar order = fat.Prm.SIRALAMA_TURU;
    if (order == 'G' || fat.FAltFat == afSProforma || NeededSession().Company().KarmaKoli != 'H'
        || fat.Links.BelgeyeBagliDepoKaydiVar())
        return;
    const bool newOrder = !posted && OneOf(fat.FAltFat, {afASip, afSSip, afSSIrs, afSAIrs, afAlTalep, afAlTeklif});
    fat.FGnlKalemler.KalemleriSirala(stParametre, given, order, newOrder, true);
}

// ---- The header

// The counterpart has the number of its document, whatever else has it.
struct TCounterpartNumber : TFaturaDocNumber {
    using TFaturaDocNumber::TFaturaDocNumber;
    db::Bound UsedQuestion(const QString&) override { return {"select 1 from tblfatuirs where 1=0"}; }
};

bool DocumentSave::HasHeader() const
{
    if (side == Side::Document)
        return corrects;
    return NeededSession()
               .Connection()
               .run(std::string("select 1 from ") + AltFatUstTablo[u.FtIrSip]
                       + " where sube_kodu=$1 and ftirsip=$2 and fatirs_no=$3 and coalesce(cari_kodu,'')=$4",
                   {std::to_string(u.Sube), std::string(1, AltFatKod[u.FtIrSip]), u.FatIrs_No.toStdString(),
                       u.Cari.Kod.toStdString()})
               ->rows()
        > 0;
}

// The same trip draws the keys of the lines, where all of them are new.
void DocumentSave::WriteHeader()
{
    TCounterpartNumber counterpart(fat.FHata);
    TFaturaDocNumber own(fat.FHata);
    TFaturaDocNumber& number = IsCounterpart() ? counterpart : controller ? *controller : own;
    const bool exists = HasHeader(),
               drawsKeys = !exists && !corrects && !inPlace && fat.fEnableBatchInsUpd
        && fat.FQuery.DataBaseType() == dtPostgreSQL;
    const std::string& sequence = db::CatalogueOf(KalemTablosu(u.FtIrSip))->sequence;
    number.Also.clear();
    if (drawsKeys)
        number.Also.push_back(batch.DrawingOf(sequence, given.size()));
    Require(fat.HeaderRows.InternalUstBilgileriIsle(false, &u, exists, &number), 1547, 1548);
    if (drawsKeys)
        batch.GiveKeys(sequence, *number.Answers.front());
    if (side == Side::Document)
        fat.Ust.FatIrs_No = u.FatIrs_No;  // a new document may have got another one
}

// ---- After the lines

void DocumentSave::DecideOnCorrection()
{
    if (posted && corrects && (otherGoods || inserted) && entered.road != Road::NewCosts && !SaveLeavesUnfinished(fat))
        DecideOnChangedLines(fat);
}

// Invoices bill a part of the waybill: its account and its ledger are those of the whole.
void DocumentSave::AddBilledParts()
{
    if (!divided)
        return;
    whole = WaybillParking(fat, WaybillParking::Parts, branch).KeepWhole();
    WriteDueDates(*whole);
    batch.Execute(500);
}
