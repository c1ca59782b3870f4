// The lines of a document whose header was loaded.
#include "module/banking/rules/cards/card_object.h"
#include "module/conditions/conditions.h"
#include "module/conditions/general_discounts.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/storage/header_rows.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/import_costs.h"
#include "module/invoice/document/returns/returned_goods.h"
#include "module/invoice/document/totals/given.h"
#include "module/invoice/lines/deliveries.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/lines/line_rows.h"
#include "module/invoice/lines/priced_when_opened.h"

// Keys of the lines on the receiving slip of a transfer, by line number.
static QHash<int, int> ReceivingKeys(TGnlFat& fat)
{
    QHash<int, int> keys;
    const TUstBilgiler slip = fat.KarsiUst();
    for (fat.LineRows.GetAllInckeyNo(fat.FQuery2, afAmbarG, fat.Ust.FatIrs_No, slip.Cari.Kod, fat.Ust.Yedek, true);
         !fat.FQuery2.Eof(); fat.FQuery2.Next())
        keys.insert(fat.FQuery2.Fields(1).AsInteger(), fat.FQuery2.Fields(0).AsInteger());
    return keys;
}

// The table of the company's own fields is the last one that lines are read with, and its key is its first column.
static QStringList OwnFieldColumns(TXQuery& lines)
{
    QStringList columns;
    for (int i = lines.FieldCount() - 1; i >= 0 && !columns.value(0).startsWith("REFINCKEYNO"); i--)
        columns.prepend(lines.Fields(i).FieldName().toUpper());
    return columns;
}

namespace {
// The lines of a header that was loaded.
class TLinesLoad {
public:
    TLinesLoad(TGnlFat& document, bool inAnyBranch) : fat(document), anyBranch(inAnyBranch) {}
    bool Run();
private:
    bool Ask();
    bool ReadRow();
    void Fill(TGnlKalem& line) const;
    void TakeDelivered(TGnlKalem& line) const;
    void ForgetProduce() const;
    void TakeGeneralRates() const;

    TGnlFat& fat;
    const bool anyBranch;
    TUstBilgiler& u = fat.Ust;
    TXQuery& row = fat.FQuery;
    TGnlKalemler& lines = fat.FGnlKalemler;
    const TAltFat kind = u.FtIrSip;
    const bool hasNotes = fat.Prm.LinesHaveNotes() && !fat.IsDepoBelgesi()
        && !OneOf(kind, {afSSIrs, afSAIrs, afSPSIrs, afSPAIrs});
    const bool hasOwnFields = !fat.Flagler.contains(fgDorbex) && fat.HeaderRows.KulTanimSahaBelgeler(kind)
        && KalemSahaEkTablosu(kind);
    const bool hasParcels = CurrentSession()->Company().KarmaKoli == 'E';
    QStringList ownColumns;
    QHash<int, int> receiving;
};

bool TLinesLoad::Run()
{
    if (!Ask())
        return false;
    for (; !row.Eof(); row.Next())
        if (!ReadRow()) {
            lines.KalemleriSil();
            return false;
        }
    ForgetProduce();
    TakeGeneralRates();
    if (IsSlip(kind) && lines.KalemAdedi())
        u.TempUzunKod = lines.IlkKalem()->STra_ACIK.trimmed();
    return true;
}

bool TLinesLoad::Ask()
{
    row.Close();
    row.TableName.clear();
    row.MasterFields.Clear();
    lines.KalemleriSil();
    const TKalemSorgusu wanted{.AltFat = kind,
        .No = u.FatIrs_No,
        .CariKod = u.Cari.Kod,
        .Yedek = u.Yedek,
        .Sube = anyBranch ? QString() : QString::number(fat.FSube_Kodu),
        .Tam = true,
        .KalemDetay = true,
        .SahaEk = hasOwnFields,
        .FizikiTablo = true,
        .SubeFiltresiz = u.SipIrsFatFlag == 'P'};
    if (!row.RecSQL(BoundLines(wanted, {}, QString("Order By ") + KalemTablosu(kind) + ".SIRA")))
        return false;
    if (hasOwnFields)
        ownColumns = OwnFieldColumns(row);
    if (IsTransfer(kind))
        receiving = ReceivingKeys(fat);
    return true;
}

// False: a transfer lacks its other side.
bool TLinesLoad::ReadRow()
{
    TGnlKalem line;
    const QString stock = row.FieldByName("STOK_KODU").AsString();
    // A line whose card is gone stays on the document: without it the next save would store a smaller total.
    if (!fat.KalemBulVeGetir(stock, 0, false, line, &row) && fat.FHata)
        fat.FHata->Ekle(false, 0, 0, THataTip::htIkaz,
            stock + " kodlu stok kartı bulunamadı. Kalemi düzeltmeden belgeyi kaydetmeyin.");
    if (IsTransfer(kind)) {
        line.IncKeyNo2 = receiving.value(row.FieldByName("SIRA").AsInteger(), -1);
        const bool isWritten = u.Update_Kodu != 'Y';  // the other side is, when the document is complete
        if (line.IncKeyNo2 <= 0 && isWritten) {
            if (fat.FHata)
                fat.FHata->Ekle(false, 0, 0, THataTip::htAcik,
                    Msg(1728, "Stock:") + stock + "\r\n" + Msg(1474, "The receipt slip lacks this line."));
            return false;
        }
    }
    line.KalemFlag += kfOkunuyor;
    Fill(line);
    const bool counted = CountAsBilled(fat, line);
    lines.KalemEkleDuzelt(line, &row, true);
    TGnlKalem* const added = lines.SonKalem();
    if (!added)
        return true;
    if (!counted && (lines.OnKalemEkleDuzelt || !line.OTVKod.isEmpty()))
        lines.KalemDoldur(row, *added, false);  // as stored, whatever a handler or today's tax proposed
    added->KalemFlag -= kfOkunuyor;
    TakeDelivered(*added);
    return true;
}

void TLinesLoad::Fill(TGnlKalem& line) const
{
    lines.KalemDoldur(row, line, false);
    if (hasNotes)
        lines.AciklamaDoldur(row, line.KalemSatirAc, true);
    lines.KalemDetayDoldur(row, line.KalemDetay, true, kind == afSFat || kind == afSProforma);
    lines.KulTanimSahaJsonDoldur(row, line, ownColumns);
    if (line.Olcubr >= 2 && line.Olcubr <= 5 && line.CEVRIM > 0)
        line.BrCevrim[line.Olcubr - 1] = line.CEVRIM;
    line.KoliStok &= hasParcels;
    line.GekapStok |= line.KalemDetay.GEKAPTutar != 0;  // whatever the cards say now
}

void TLinesLoad::TakeDelivered(TGnlKalem& line) const
{
    if (!IsOrder(kind) && !IsRequestOrOffer(kind))
        return;
    const TDelivered delivered = DeliveredOf(DeliveriesSeenBy(kind, kind, fat.Prm), row);
    line.TesMik = delivered.goods - delivered.free;
    line.TesMFMik = delivered.free;
}

// Tags of produce stand on invoices of its exchange alone, and its owner on those of a seller.
void TLinesLoad::ForgetProduce() const
{
    for (const TGnlKalemPtr& line : lines.KlmList()) {
        if (u.HalFaturasi != THalFatTip::ftSatici) {
            line->KalemDetay.MalSahibi.clear();
            line->KalemDetay.MalSahibiTCKNO.clear();
        }
        if (u.HalFaturasi == THalFatTip::ftHalBos)
            line->KalemDetay.KunyeNo.clear();
    }
}

// Rates of the general discounts: the lines of an unfinished document have theirs until its totals take them. Where
// lines have rates of their own, that of the header is their average.
void TLinesLoad::TakeGeneralRates() const
{
    const bool unfinished = !fat.Onaylandimi();
    if (unfinished)
        for (const TGnlKalemPtr& line : lines.KlmList())
            line->KalemGenIskOran = std::exchange(line->KalemDetay.GenIskOran, {});
    const Numbered<double, 3> rates = RatesWithoutSource(fat);
    for (int n = 1; n <= 3; n++) {
        TGenIsk& ofHeader = u.Gen_Isk[n];
        if (unfinished && rates[n] != ofHeader.Oran)
            for (const TGnlKalemPtr& line : lines.KlmList())
                if (double& own = line->KalemGenIskOran[n]; own == 0)
                    own = ofHeader.Oran;  // by which it has been calculated
        ofHeader.OrtalamaOran = ofHeader.Oran;
        ofHeader.GirilenOran = rates[n];
    }
}
}

bool TGnlFat::KalemleriGetir(bool SubeKontrol)
{
    if (!TLinesLoad(*this, SubeKontrol || SubeFiltresiz()).Run())
        return false;
    RenewTermsOfInvoices(*this);
    TellWithheldShare(*this);
    IthalatGetir(*this);
    RepriceTransfer(*this);
    return true;
}
