/*
 * Reads from the stock movements in TBLSTHAR which orders, waybills and invoices belong together.
 * ReadLinkDetails turns away kinds without links and picks one of three searches by the kind of
 * document. Each search builds only a condition; Movements puts it into the common select and
 * shapes the rows. Invoices and waybills may need a second select, whose rows are merged with the
 * first. Given a line, the conditions narrow to it and quantities are read; without one, equal
 * rows collapse.
 */
#include "module/orders/engine/tracking/document_links.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/lines/line_record.h"

// ReadLinkDetails asks the same test, so a kind added here also needs a search there: whatever is
// neither order nor invoice goes to OfWaybill.
bool HasLinkDetails(TAltFat kind)
{
    return IsInvoice(kind) || IsWaybill(kind) || IsOrder(kind) || OneOf(kind, {afSSIrs, afSAIrs, afSPSIrs, afSPAIrs});
}

namespace {
using TLinkRows = std::vector<std::unique_ptr<TBaglantiDetay>>;

class TLinkReader {
public:
    TLinkReader(const TUstBilgiler& document, const TGnlKalem* line)
        : document(document), line(line), number(document.FatIrs_No), sale(GoesOut(document.FtIrSip)),
          invoice(sale ? '1' : '2'), waybills(sale ? QStringList{"3", "E"} : QStringList{"4", "F"})
    {}
    TLinkRows OfOrder() const;
    TLinkRows OfWaybill() const;
    TLinkRows OfInvoice() const;
private:
    TLinkRows Movements(const QString& condition) const;
    SqlPiece OwnRows() const;
    // Borrowed like the line, so both must outlive the reader.
    const TUstBilgiler& document;
    const TGnlKalem* const line;
    const QString number;
    // Must stay declared before invoice and waybills, whose initialisers read it; members are
    // initialised in order of declaration.
    const bool sale;
    const QChar invoice;
    const QStringList waybills;
};

// Suppliers may use the same numbers, so the customer is always named.
TLinkRows TLinkReader::Movements(const QString& condition) const
{
    TLinkRows rows;
    TXQuery q;
    // The columns are used by position, in Fields and in Order By, so a new one belongs at the
    // end. The constant 0 for the quantity lets Distinct work: differing quantities would keep
    // rows of one document apart.
    q.RecSQL(Sql("Select %1 STHAR_FTIRSIP, FISNO, STHAR_TARIH, IRSALIYE_NO, STHAR_SIPNUM, %2 From TBLSTHAR Where "
                 "SUBE_KODU = %3 And STHAR_ACIKLAMA = %4 And %5 Order By 1, 3, 2, 4, 5",
        SqlPiece{line ? "" : "Distinct"}, SqlPiece{line ? "STHAR_GCMIK" : "0"},
        document.Sube < 0 ? NeededSession().Branch() : int(document.Sube), QString(document.Cari.Kod),
        SqlPiece{condition}));
    for (; !q.Eof(); q.Next()) {
        // An invoice movement carries its own number in FISNO and the waybill's in IRSALIYE_NO; on
        // a waybill movement FISNO is the waybill. So invoice A1 over W7 gives FaturaNo A1 and
        // IrsaliyeNo W7, while W7 itself gives an empty FaturaNo.
        const bool invoiced = q.Fields(0).AsString() == invoice;
        rows.push_back(std::make_unique<TBaglantiDetay>(TBaglantiDetay{.SiparisNo = q.Fields(4).AsString(),
            .IrsaliyeNo = q.Fields(invoiced ? 3 : 1).AsString(),
            .FaturaNo = invoiced ? q.Fields(1).AsString() : QString(),
            .Tarih = q.Fields(2).AsDateTime(),
            .Miktar = q.Fields(5).AsFloat()}));
    }
    return rows;
}

SqlPiece TLinkReader::OwnRows() const
{
    return {Sql("FISNO = %1 And STHAR_FTIRSIP = %2", number, AltFatKod[document.FtIrSip])
        + (line ? Sql(" And INCKEYNO = %1", line->IncKeyNo) : QString())};
}

TLinkRows TLinkReader::OfOrder() const
{
    return Movements(Sql("STHAR_SIPNUM = %1 And STHAR_FTIRSIP In %2", number, waybills + QStringList{invoice})
        + (line ? Sql(" And STRA_SIPKONT = %1", line->STra_SIPKONT) : QString()));
}

TLinkRows TLinkReader::OfWaybill() const
{
    // The line is sought by stock code, since the key in OwnRows belongs to the waybill's movement
    // and not to the invoice's.
    TLinkRows rows = Movements(Sql("IRSALIYE_NO = %1 And STHAR_FTIRSIP = %2", number, invoice)
        + (line ? Sql(" And STOK_KODU = %1", QString(line->STra_KOD)) : QString()));
    // Not invoiced yet: a waybill then shows its own movements, the other kinds nothing.
    if (rows.empty())
        return IsWaybill(document.FtIrSip) ? Movements(OwnRows().text) : TLinkRows();
    if (OneOf(document.FtIrSip, {afSPSIrs, afSPAIrs}))  // the invoice of a part does not repeat the order
        if (const TLinkRows own = Movements(OwnRows().text); !own.empty())
            for (const auto& row : rows)
                if (row->SiparisNo.isEmpty())
                    row->SiparisNo = own.front()->SiparisNo;
    return rows;
}

// Under each waybill stand its orders.
TLinkRows TLinkReader::OfInvoice() const
{
    // Movements sets the condition behind an And without brackets, so the Or must bring its own.
    TLinkRows own = Movements(Sql("%1 And (IRSALIYE_NO Is Not Null Or STHAR_SIPNUM Is Not Null)", OwnRows()));
    if (line)
        return own;
    QStringList numbers;
    for (const auto& row : own)
        numbers += row->IrsaliyeNo;
    TLinkRows orders = Movements(
        Sql("FISNO In %1 And STHAR_FTIRSIP In %2 And STHAR_SIPNUM Is Not Null", numbers, waybills));
    TLinkRows rows;
    for (auto& row : own) {
        // Moving the row leaves null in own, so the waybill number is taken from its new place. A
        // moved order leaves null too, hence the test below: with two rows of W1, the orders of W1
        // all stand under the first.
        const QString waybill = rows.emplace_back(std::move(row))->IrsaliyeNo;
        for (auto& order : orders)
            if (order && order->IrsaliyeNo == waybill)
                rows.emplace_back(std::move(order))->FaturaNo = number;
    }
    return rows;
}
}

std::vector<std::unique_ptr<TBaglantiDetay>> ReadLinkDetails(const TUstBilgiler& document, const TGnlKalem* line)
{
    if (!HasLinkDetails(document.FtIrSip))
        return {};
    const TLinkReader reader(document, line);
    if (IsOrder(document.FtIrSip))
        return reader.OfOrder();
    return IsInvoice(document.FtIrSip) ? reader.OfInvoice() : reader.OfWaybill();
}
