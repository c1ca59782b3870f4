/*
 * Ships open order lines of other branches from the warehouses of the session's branch, as
 * transfer documents. ReadLinesToShip gives the list, the caller ticks lines in it, and ShipLines
 * sorts the ticked ones into groups and runs one TTransfer for each group. A transfer asks the
 * caller for number and date, fills header and lines, and saves; with the save the order lines are
 * locked, compared with the list again and marked with the transfer. List and comparison share one
 * From and Where, so a line counts as waiting by the same rules in both.
 */
#include "module/orders/engine/supply/other_branch.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/approved.h"
#include "module/core/sql/document_lines.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/conversion/conversion.h"
#include "module/invoice/document/conversion/order_lines.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/document/numbers/number.h"
#include "module/invoice/document/storage/stored_state.h"
#include "module/invoice/document/terms.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/lines/who_said.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/errors.h"
#include <span>

namespace other_branch {

// What the order line still lacks: of 10 ordered with 4 got it is 6. The list shows it, the filter
// wants it above 0, and LockOrderLines compares it with the listed quantity, so all three must use
// this one expression.
static constexpr char kOpen[] =
    "(SIP.STHAR_GCMIK - k_got_of_order(SIP.FIRMA_DOVTUT, SIP.FIRMA_DOVMAL, SIP.STHAR_MALFISK))";

// Customer and stock card are joined from the left, so a line without them is listed still.
// SEVKBELGENO is what MarkOrderLines fills: once it has a value, the line is gone from the list
// and from the check under the lock. Callers put their own Select before this text and may add
// conditions after it.
static QString LinesToShip()
{
    return Sql(" From TBLSIPATRA SIP"
               " Join TBLKALEMDETAY DET On DET.REFINCKEYNO = SIP.INCKEYNO And DET.TABLOTIPI = 2"
               " Join TBLSTOKDP DEP On DEP.DEPO_KODU = DET.SEVKSUBEDEPO And DEP.SUBE_KODU = %1"
               " Join TBLSIPAMAS MAS On %3"
               " Left Join TBLSTSABIT ST On ST.STOK_KODU = SIP.STOK_KODU"
               " Left Join TBLCASABIT CA On CA.CARI_KOD = SIP.STHAR_ACIKLAMA"
               " Where SIP.STHAR_FTIRSIP = '6' And SIP.STHAR_HTUR = 'H' And SIP.SUBE_KODU <> %1 And MAS.TIPI = 2"
               " And Coalesce(MAS.UPDATE_KODU,' ') <> 'Y' And DET.SEVKSUBEDEPO <> 0 And DET.SEVKBELGENO Is Null"
               " And %2 > 0 And %4",
        NeededSession().Branch(), SqlPiece{kOpen}, LinesOfHeader("SIP", "MAS"), Approved("MAS"));
}

TOrderList ReadLinesToShip()
{
    TOrderList lines;
    TXQuery q;
    const auto field = [&](const char* name) -> TField& { return q.FieldByName(name); };
    q.RecSQL(QString("Select ") + kOpen
        + " MIKTAR,SIP.SUBE_KODU,SIP.FISNO,SIP.SIRA,SIP.STOK_KODU,ST.STOK_ADI,SIP.OLCUBR,"
          "DET.SEVKSUBEDEPO,DEP.DEPO_ISMI,SIP.DEPO_KODU,SIP.STHAR_ACIKLAMA,CA.CARI_ISIM,SIP.STHAR_TESTAR,"
          "DET.MUSTERIYESEVK,SIP.PROJE_KODU,SIP.YAPKOD,SIP.INCKEYNO"
        + LinesToShip() + " Order By SIP.SUBE_KODU,SIP.FISNO,SIP.SIRA");
    for (; !q.Eof(); q.Next()) {
        const bool toCustomer = field("MUSTERIYESEVK").AsString() == "E";
        lines.push_back(std::make_unique<TOrder>(TOrder{.OrderBranch = field("SUBE_KODU").AsInteger(),
            .OrderNo = field("FISNO").AsString(),
            .OrderItemNo = field("SIRA").AsInteger(),
            .ItemCode = field("STOK_KODU").AsString(),
            .ItemName = field("STOK_ADI").AsString(),
            .UnitCode = field("OLCUBR").AsString(),
            .Quantity = field("MIKTAR").AsFloat(),
            .WarehouseCode = field("SEVKSUBEDEPO").AsInteger(),
            .WarehouseDesc = field("DEPO_ISMI").AsString(),
            .DeliveryDate = field("STHAR_TESTAR").AsDateTime(),
            .DispatchToCustomer = toCustomer,
            .DispatchToCustomerDisplay = toCustomer ? Msg(1085, "Yes") : Msg(1086, "No"),
            .CustomerCode = field("STHAR_ACIKLAMA").AsString(),
            .CustomerName = field("CARI_ISIM").AsString(),
            .ProjectCode = field("PROJE_KODU").AsString(),
            .ConfCode = field("YAPKOD").AsString(),
            .SourceWareHouseCode = field("DEPO_KODU").AsInteger(),
            .InckeyNo = field("INCKEYNO").AsInteger()}));
    }
    return lines;
}

namespace {
// One transfer document. It points into the caller's lines, by the span and by shipped, so these
// must stay in place until Ship returns. The error list is declared before the document, which
// takes its address while it is being built.
class TTransfer {
public:
    TTransfer(std::span<const TOrder> lines, const TTransferQuestions& ask)
        : lines(lines), ask(ask), fat(&errors, GetFatParam(afSFat), afDepo, false, nullptr)
    {}
    void Ship(std::vector<TDATResult>& results);
private:
    QString Prepare();  // why there is no transfer; empty: go on
    QString BeginHeader();
    bool AddLine(const TOrder& order, TGnlKalem line);
    void LockOrderLines();
    void MarkOrderLines();
    const std::span<const TOrder> lines;
    const TTransferQuestions& ask;
    THataForm errors;
    TGnlFat fat;
    TTransferHeader given;
    std::vector<const TOrder*> shipped;  // beside the lines of the document
};
}

QString TTransfer::BeginHeader()
{
    TUstBilgiler& u = fat.Ust;
    const TOrder& order = lines[0];
    TXQuery& q = fat.FQuery2;
    if (!q.RecSQL(Sql("Select CARI_KOD From TBLSIPSEVKCARIESLE Where HEDEFSUBE_KODU = %1", order.OrderBranch)))
        return QString::number(order.OrderBranch) + " Şubesi için Cari Eşleşmesi Yapılmamıştır!";
    // Cari_Kod2 keeps the code that is paired with the ordering branch. Cari has the same one,
    // unless the goods go straight to the customer of the order line.
    u.Cari_Kod2 = q.Fields(0).AsString();
    u.Cari.Kod = order.DispatchToCustomer ? order.CustomerCode : QString(u.Cari_Kod2);
    fat.Flagler = {fgDorbex};  // complete without the entry form
    u.FatIrs_No = given.number.rightJustified(15, '0');
    SetDay(u, given.date);
    u.AmbHarTur = 'B';
    u.GirisCikisKod = {.Cikis = int16_t(NeededSession().Branch()), .Giris = int16_t(order.OrderBranch)};
    u.Proje_Kodu = given.project;
    u.EBelgeKont = given.eWaybill;
    if (given.eWaybill) {
        QString official;
        // Worked out from the padded number and the date, so both are put into the header before.
        GibNoYilSonuKontrol(u.FatIrs_No, official, u.Tarih);
        u.Gib_Fatirs_No = official;
    }
    return {};
}

QString TTransfer::Prepare()
{
    const auto answer = ask.header(lines[0], fat);
    if (!answer)
        return Msg(-7528, "The user gave the document up.");
    given = *answer;
    const auto lacksCarrier = [&] {
        return fat.Prm.EIRSALIYE && fat.Prm.EKBILGIZORUNLU && given.eWaybill && fat.EIrsEkBilgiler.CARRIERVKN.isEmpty();
    };
    // The header question may have named the carrier already. If not, this one is asked, and the
    // test runs again afterwards because the answer is written into the document and not returned.
    if (lacksCarrier() && ask.carrier)
        ask.carrier(fat);
    return lacksCarrier() ? Msg(5812, "The carrier of the e-waybill was not entered.") : BeginHeader();
}

bool TTransfer::AddLine(const TOrder& order, TGnlKalem line)
{
    line.STra_GCMIK = order.Quantity;
    line.DEPO_KODU = int16_t(order.WarehouseCode);
    line.Gir_Depo_Kodu = int16_t(order.SourceWareHouseCode);
    line.ProjeKodu = given.project;
    line.ReferansKodu = given.reference;
    if (line.Yapilandir == 'E')
        line.Yapkod = order.ConfCode;
    // The cost is asked for with the line itself, so its warehouses and variant are set above.
    // Where the way of costing is blank or 'U', the transfer carries the price 0.
    const QChar way = CostingOn(fat.Prm, fat.Ust.Tarih);
    const bool atCost = way > ' ' && way != 'U';
    line.STra_BF = line.Yed_Bf = line.STra_IAF = atCost ? GetStokPhBakiye({fat, line, order.Quantity}) : 0;
    line.Sira = fat.FGnlKalemler.KalemAdedi() + 1;
    NoteAllTerms(line, SaidBy::Offer);
    shipped.push_back(&order);
    return fat.FGnlKalemler.KalemEkleDuzelt(line, nullptr, true);
}

// They must wait for a transfer still, and with the quantities of the list.
void TTransfer::LockOrderLines()
{
    QStringList keys, asListed;
    for (const TOrder* order : shipped) {
        keys += QString::number(order->InckeyNo);
        asListed += Sql("(%1,%2)", order->InckeyNo, order->Quantity);
    }
    RaiseVersions("TBLSIPATRA", {Sql("L.INCKEYNO In (%1)", SqlPiece{keys.join(',')})});
    // The first statement locks the rows, in the order of their keys so that two runs with common
    // lines do not block each other. The second counts those that still fit the list. If 3 lines
    // are shipped and one of them has lost 2 pieces meanwhile, only 2 rows come back, and the
    // warning stops the save.
    const auto answers = Database().runMany(std::vector{
        Sql("select 1 from tblsipatra where inckeyno in (%1) order by inckeyno for no key update",
            SqlPiece{keys.join(',')})
            .toStdString(),
        ("Select 1" + LinesToShip() + " And (SIP.INCKEYNO," + kOpen + ") In (" + asListed.join(',') + ')')
            .toStdString()});
    if (answers[1]->rows() != shipped.size())
        RaiseWarning(Msg(32252, "Order %1 was changed by another user").arg(lines[0].OrderNo));
}

// KALEMISTISNA holds the key of the transfer's line: when that is deleted, the order line waits again.
void TTransfer::MarkOrderLines()
{
    std::vector<std::string> marks;
    // Line i of the document is paired with shipped[i], so both have to grow in the same order.
    // Number and line keys are read from the document as it is saved, which is why this is not
    // done together with the lock.
    for (size_t i = 0; i < shipped.size(); i++)
        marks.push_back(
            Sql("Update TBLKALEMDETAY Set SEVKBELGENO = %1, KALEMISTISNA = %2 Where REFINCKEYNO = %3 And TABLOTIPI = 2",
                fat.Ust.FatIrs_No, fat.FGnlKalemler.GetKalem(int(i))->IncKeyNo, shipped[i]->InckeyNo)
                .toStdString());
    Database().runMany(marks);
}

void TTransfer::Ship(std::vector<TDATResult>& results)
{
    const auto fail = [&](const TOrder& order, const QString& why) {
        results.push_back({order.OrderBranch, order.OrderNo, order.OrderItemNo, {}, why.trimmed()});
    };
    if (const QString why = Prepare(); !why.isEmpty())
        return fail(lines[0], why);
    QStringList stocks;
    for (const TOrder& order : lines)
        stocks += order.ItemCode;
    const TEmptyLines cards = EmptyLinesOf(fat, stocks, 0, false).value_or(TEmptyLines());
    // A line without a stock card is reported and stays behind, while the others go on. Only when
    // none is left is there no document.
    for (const TOrder& order : lines)
        if (!cards.contains(order.ItemCode) || !AddLine(order, cards[order.ItemCode]))
            fail(order, Msg(32255, "There is no stock card %1.").arg(order.ItemCode));
    if (shipped.empty())
        return;
    fat.ToplamOlustur();
    TFaturaDocNumber number(&errors);
    const TOrder& first = *shipped[0];
    if (!SaveConverted({.source = fat,
            .made = fat,
            .number = &number,
            .before = [&] { LockOrderLines(); },
            .beside = [&] { MarkOrderLines(); }}))
        return fail(first, errors.HataMesajiGetir());
    // One result stands for the whole transfer and names its first shipped line. Sending comes
    // after it, so what happens there does not change the result.
    results.push_back({first.OrderBranch, first.OrderNo, first.OrderItemNo, fat.Ust.FatIrs_No, {}, true});
    if (given.sendAtOnce && ask.send)
        ask.send(fat);
}

std::vector<TDATResult> ShipLines(const TOrderList& lines, const TTransferQuestions& ask)
{
    const auto transferOf = [](const TOrder& o) { return std::tie(o.OrderBranch, o.OrderNo, o.DispatchToCustomer); };
    std::vector<TOrder> ticked;
    for (const auto& line : lines)
        if (line->Selected)
            ticked.push_back(*line);
    std::ranges::stable_sort(ticked, {}, transferOf);
    std::vector<TDATResult> results;
    for (auto first = ticked.begin(); first != ticked.end();) {
        const auto end = std::find_if(
            first, ticked.end(), [&](const TOrder& o) { return transferOf(o) != transferOf(*first); });
        TTransfer({first, end}, ask).Ship(results);
        first = end;
    }
    return results;
}
}
