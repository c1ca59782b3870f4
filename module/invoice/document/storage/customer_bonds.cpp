#include "module/invoice/document/storage/customer_bonds.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/conversion/request_to_order.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/returns/returned_goods.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/lines/waybills/waybill_parking.h"

namespace {
struct TBond {
    const char* table;
    QString lines;  // one of them is enough
    QString reason;
};
}

static QString OwnLines(const TUstBilgiler& u)
{
    return Sql("STHAR_FTIRSIP = %1 And FISNO = %2", AltFatKod[u.FtIrSip], u.FatIrs_No) + AndBranchOfLines(u);
}

static std::vector<TBond> BondsOfDelivery(const TUstBilgiler& u)  // an invoice or a waybill
{
    const QString customers = Sql(" And STHAR_ACIKLAMA = %1", u.Cari.Kod), own = OwnLines(u) + customers,
                  belongs = Msg(9750, "Waybills or invoices belong to this document");
    const QStringList aside =
        GoesOut(u.FtIrSip) ? SetAsideKinds(true) + QStringList{QChar(AltFatKod[afSBirIrs])} : SetAsideKinds(false);
    const SqlPiece namesIt{IsInvoice(u.FtIrSip) ? "IRSALIYE_NO" : "FISNO"};
    const TBond ordered{"TBLSTHAR", own + " And STHAR_SIPNUM Is Not Null And STRA_SIPKONT > 0",
        Msg(2086, "Lines of this document come from an order")},
        invoicedWaybill{"TBLSTHAR",
            Sql("STHAR_FTIRSIP In %1 And %2 = %3", aside, namesIt, u.FatIrs_No) + customers + AndBranchOfLines(u),
            belongs},
        givesBack{"TBLSTHAR",
            own
                + " And INCKEYNO In (Select REFINCKEYNO From TBLKALEMDETAY Where TABLOTIPI = 1"
                  " And IADEFATURANO Is Not Null)",
            belongs};
    return {ordered, invoicedWaybill, givesBack};
}

static std::vector<TBond> BondsOfOrder(const TUstBilgiler& u)
{
    const TBond requested{"TBLSIPATRA", OwnLines(u) + " And AMBAR_KABULNO Is Not Null And STRA_IRSKONT > 0",
        Msg(40, 143, "Lines of this document come from a request")},
        offered{"TBLSIPATRA", OwnLines(u) + " And IRSALIYE_NO Is Not Null And I_YEDEK8 > 0",
            Msg(40, 144, "Lines of this order come from an offer")},
        delivered{"TBLSIPATRA", OwnLines(u) + " And FIRMA_DOVTUT <> 0", Msg(2087, "Goods of this order")};
    return {requested, offered, delivered};
}

static std::vector<TBond> BondsOfRequestOrOffer(const TUstBilgiler& u)
{
    const TBond ordered{
        "TBLTEKLIFTRA", OwnLines(u) + " And FIRMA_DOVTUT <> 0", Msg(40, 145, "The document became an order")};
    if (!IsRequest(u.FtIrSip)) {
        const TBond requested{"TBLTEKLIFTRA", OwnLines(u) + " And AMBAR_KABULNO Is Not Null And STRA_IRSKONT > 0",
            Msg(40, 143, "Lines of this document come from a request")};
        return {requested, ordered};
    }
    const TAltFat offer = u.FtIrSip == afSatTalep ? afSatTeklif : afAlTeklif;
    const TBond offered{"TBLTEKLIFTRA",
        Sql("AMBAR_KABULNO = %1 And STHAR_FTIRSIP = %2", u.FatIrs_No, AltFatKod[offer]) + AndBranchOfLines(u),
        Msg(40, 146, "Offers were made of this request")};
    return {ordered, offered};
}

static std::vector<TBond> BondsOf(const TUstBilgiler& u)
{
    return IsInvoice(u.FtIrSip) || IsWaybill(u.FtIrSip) ? BondsOfDelivery(u)
        : IsOrder(u.FtIrSip)                            ? BondsOfOrder(u)
        : IsRequestOrOffer(u.FtIrSip)
        ? BondsOfRequestOrOffer(u)
        : std::vector<TBond>();
}

QString WhyCustomerStays(const TUstBilgiler& stored)
{
    TXQuery q;
    for (const TBond& bond : BondsOf(stored))
        if (q.RecSQL("Select 1 From " + QString(bond.table) + " Where " + bond.lines))
            return bond.reason;
    return IsInvoice(stored.FtIrSip) && !ReturnsOf(stored).isEmpty()
        ? Msg(9750, "Waybills or invoices belong to this document")
        : QString();
}
