#include "module/invoice/lines/waybills/pieces.h"
#include "module/invoice/lines/line_rows.h"
#include "module/invoice/lines/source_documents.h"
#include "module/invoice/lines/waybills/invoiced_waybills.h"
#include "module/invoice/lines/waybills/statements.h"
#include "module/invoice/lines/waybills/waybill_parking.h"
#include "module/core/containers/record_tree.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/array_values.h"
#include "module/core/sql/bound_sql.h"
#include "module/core/sql/key_list.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/conversion/merging.h"
#include "module/invoice/document/conversion/waybill_rest.h"
#include "module/invoice/document/header_json.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/billed_differences.h"
#include "module/invoice/document/returns/returned_goods.h"
#include "module/invoice/document/text_helpers.h"
#include "module/invoice/lines/line_cells.h"
#include "module/invoice/lines/line_costs.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/line_serials.h"
#include "module/stock/serials/serial_writer.h"
#include "platform/base/errors.h"
#include "platform/database/schema.h"
#include <QJsonArray>

bool TGnlFat::FarkliFaturaVarmi(TXQuery& q, TUstBilgiler& Ust, TGnlFatNo& IrsNo)
{
    return q.RecSQL(
        "Select 1 From TBLSTHAR Where STHAR_FTIRSIP = " + QuotedKindCode(Ust.FtIrSip == afSFat ? afSPSIrs : afSPAIrs)
        + " And FISNO = " + QuotedSQLStr(IrsNo) + " And IRSALIYE_NO <> " + QuotedSQLStr(Ust.FatIrs_No)
        + " And STHAR_ACIKLAMA = " + QuotedSQLStr(Ust.Cari.Kod) + " And SUBE_KODU = " + QString::number(FSube_Kodu));
}

void TGnlFat::IrsaliyeKalemBirlestir(const TGnlFatNo& IrsNo, TAltFat, TXQuery&)
{
    WaybillParking(*this, WaybillParking::Parts).Merge({IrsNo});
}

static void GiveBackPiece(TGnlFat& invoice, TGnlKalem& line)
{
    if (line.Irs_Inckeyno > 0)  // a part, or of a waybill that was taken whole
        for (const auto extent : {WaybillParking::Whole, WaybillParking::Parts})
            WaybillParking(invoice, extent).GiveBackOfGone({QString::number(line.Irs_Inckeyno)});
    line.Irs_Inckeyno = 0;
}

// False: the waybill has no such line that is open.
static bool TakePiece(TGnlFat& invoice, TGnlKalem& line, TAltFat waybillKind, double quantity, double free, TXQuery& q)
{
    const QString branch = QString::number(invoice.FSube_Kodu);
    if (!q.RecSQL("Select INCKEYNO,STRA_IRSKONT From TBLSTHAR Where FISNO = " + QuotedSQLStr(line.Irsaliyeno)
            + " And STHAR_FTIRSIP = " + QuotedKindCode(waybillKind) + " And STHAR_ACIKLAMA = "
            + QuotedSQLStr(invoice.Ust.Cari.Kod) + " And STOK_KODU = " + QuotedSQLStr(line.STra_KOD)
            + " And STRA_IRSKONT = " + QString::number(line.Stra_IrsKont) + " And SUBE_KODU = " + branch))
        return false;
    const int row = q.Fields(0).AsInteger();
    const std::vector<TWaybillPart> part{{row, quantity, free}};
    WaybillParking parking(invoice, WaybillParking::Parts);
    parking.Lock(part, true);
    parking.Park(part, true);
    line.Irs_Inckeyno = row;
    // Only a part has a row of its own; the others that name this one hold what other lines took.
    if (parking.Divides(row)
        && q.RecSQL("Select INCKEYNO From TBLSTHAR Where IRS_INCKEYNO = " + QString::number(row)
            + " And STHAR_FTIRSIP = " + parking.parked + " And IRSALIYE_NO = " + QuotedSQLStr(invoice.Ust.FatIrs_No)
            + " And SUBE_KODU = " + branch + " Order By INCKEYNO Desc"))
        line.Irs_Inckeyno = q.Fields(0).AsInteger();
    return true;
}

bool TInvoicedWaybills::IrsaliyeKalemSaklaGeriAl(TFaturaDocNumber*, TGnlKalem& Kalem, bool InTransaction, bool Sakla,
    TAltFat IrsAltFat, TXQuery& q, bool Duzelt, TXQuery& kalemQ)
{
    if (!InTransaction && !BeginDocTransaction(q))
        return false;
    bool done = true;
    try {
        HoldWaybills(document, {Kalem.Irsaliyeno});
        if (!Sakla)
            GiveBackPiece(document, Kalem);
        else if (Duzelt)  // as the row says it
            done = TakePiece(document, Kalem, IrsAltFat, kalemQ.FieldByName("STHAR_GCMIK").AsFloat(),
                kalemQ.FieldByName("STHAR_MALFISK").AsFloat(), q);
        else
            done = TakePiece(document, Kalem, IrsAltFat, Kalem.STra_GCMIK + Kalem.STra_MALFISK, Kalem.STra_MALFISK, q);
        if (!InTransaction)
            CommitTransaction(&q.DataBase());
    } catch (...) {
        if (!InTransaction)
            RollbackTransaction(&q.DataBase());
        throw;
    }
    return done;
}

static const TSpecialParam partsNotBeyondWaybill{
    "FATURA", "PARCALIIRSTESKONTROL", 43536, "Invoices of parts of a waybill never take more than it has left."};

void GiveBackPieceOfWaybill(TGnlFat& invoice, TGnlKalem& line)
{
    if (line.Irs_Inckeyno <= 0)
        return;
    HoldWaybills(invoice, {line.Irsaliyeno});
    TXQuery q;
    // The same line of the waybill has other goods by now: it had the wrong name. Its version (SURUM) rises as the
    // piece is given back.
    q.Execute(Sql("Update TBLSTHAR Set STOK_KODU = %1, YAPKOD = %2, STHAR_BF = %3, STHAR_NF = %3, STHAR_SIPNUM = "
                  "Null, STRA_SIPKONT = 0 Where INCKEYNO = %4 And FISNO = %5 And STRA_IRSKONT = %6 And STOK_KODU "
                  "<> %1",
        line.STra_KOD, line.Yapkod, line.STra_BF, line.Irs_Inckeyno, line.Irsaliyeno, line.Stra_IrsKont));
    invoice.LineRows.IDISBilgiSil(QString::number(line.IncKeyNo));
    invoice.Waybills.IrsaliyeKalemSaklaGeriAl(
        nullptr, line, true, false, invoice.IsSatisTarafi() ? afSIrs : afAIrs, q, false, q);
}

TJoinedGoods JoinedGoods(const TGnlFat& invoice)
{
    TJoinedGoods joined = JoinedBefore(invoice.Ust);
    TXQuery q;
    for (q.RecSQL(
             Sql("Select M.FISNO, M.STRA_IRSKONT, W.FISNO, W.STRA_IRSKONT From TBLSTHAR W Join TBLSTHAR M On "
                 "M.INCKEYNO = W.YEDEK13 Where W.SUBE_KODU = %4 And W.STHAR_FTIRSIP In %1 And W.IRSALIYE_NO = %2 And "
                 "W.STHAR_ACIKLAMA = %3 And W.YEDEK13 > 0 Order By W.INCKEYNO",
                 SetAsideKinds(invoice.IsSatisTarafi()), invoice.Ust.FatIrs_No, invoice.Ust.Cari.Kod,
                 int(invoice.FSube_Kodu)));
         !q.Eof(); q.Next()) {
        std::vector<TOrderPlace>& others = joined[{q.Fields(0).AsString(), q.Fields(1).AsInteger()}];
        const TOrderPlace other{q.Fields(2).AsString(), q.Fields(3).AsInteger()};
        if (std::ranges::find(others, other) == others.end())
            others.push_back(other);
    }
    return joined;
}

static constexpr char kJoined[] = "Joined";  // under its number: a copy has none

TJoinedGoods JoinedBefore(const TUstBilgiler& invoice)
{
    TJoinedGoods joined;
    for (const QJsonValue& each : HeaderJson(invoice)[kJoined][invoice.FatIrs_No].toArray())
        joined[{each[0].toString(), each[1].toInt()}].emplace_back(each[2].toString(), each[3].toInt());
    return joined;
}

void KeepJoinedGoods(TGnlFat& invoice)
{
    QJsonArray kept;
    for (const auto& [first, others] : JoinedGoods(invoice))
        for (const auto& [number, place] : others)
            kept.append(QJsonArray{first.first, first.second, number, place});
    KeepInHeader(
        invoice.Ust, kJoined, kept.isEmpty() ? QJsonValue() : QJsonObject{{QString(invoice.Ust.FatIrs_No), kept}});
}

void TakePieceOfWaybill(TGnlFat& invoice, TGnlKalem& line, const TJoinedGoods& joined)
{
    if (line.Irsaliyeno.isEmpty())
        return;
    const TAltFat kind = invoice.IsSatisTarafi() ? afSIrs : afAIrs;
    std::vector<TOrderPlace> places{{line.Irsaliyeno, line.Stra_IrsKont}};
    if (const auto others = joined.find(places[0]); others != joined.end())
        places.insert(places.end(), others->second.begin(), others->second.end());
    QStringList waybills;
    for (const auto& [number, place] : places)
        waybills += number;
    HoldWaybills(invoice, waybills);
    double left = line.STra_GCMIK + line.STra_MALFISK;
    bool found = false;
    std::vector<TWaybillPart> parts;  // after the first, which the line names
    for (const auto& each : places)
        for (const TSipKalanKalem& open :
            invoice.Sources.SipTesKalMikGetir({.Transaction = true,
            .GnlSipNo = each.first,
            .StokKod = line.STra_KOD,
            .SipKontNo = each.second,
            .SipAltFat = kind,
            .HTurControl = false,
            .CariKod = invoice.Ust.Cari.Kod})) {
            const double taken = std::min(left, open.Miktar + open.MalFazlasi);
            left = RoundToDecimals(left - taken, 8);
            found = true;
            if (taken > 0 && each != places[0])
                parts.push_back({open.IncKeyNo, taken, std::max(0.0, taken - open.Miktar)});
        }
    if (found && left > 0 && partsNotBeyondWaybill.IsOn())
        RaiseWarning(GetModuleMessageText(3256, 1));
    TXQuery q;
    if (!invoice.Waybills.IrsaliyeKalemSaklaGeriAl(nullptr, line, true, true, kind, q, false, q))
        RaiseWarning(Msg(20111, "Waybill %s has no open line").replace("%s", line.Irsaliyeno));
    if (parts.empty())
        return;
    for (TWaybillPart& part : parts)
        part.joined = line.Irs_Inckeyno;
    WaybillParking parking(invoice, WaybillParking::Parts);
    parking.Lock(parts);
    parking.Park(parts, true);
}
