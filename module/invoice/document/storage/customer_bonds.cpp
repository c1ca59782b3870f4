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

static QString OwnLines(const TUstBilgiler& document)
{
    return Sql("STHAR_FTIRSIP = %1 And FISNO = %2", AltFatKod[document.FtIrSip], document.FatIrs_No)
        + AndBranchOfLines(document);
}

// Orders and offers name the request that they come from in the same columns.
static TBond MadeOfRequest(const char* table, const TUstBilgiler& document)
{
    return {table, OwnLines(document) + " And AMBAR_KABULNO Is Not Null And STRA_IRSKONT > 0",
        Msg(40, 143, "Lines of this document come from a request")};
}

static QString BelongTogether() { return Msg(9750, "Waybills or invoices belong to this document"); }

static std::vector<TBond> BondsOfInvoiceOrWaybill(const TUstBilgiler& document)
{
    const bool invoice = IsInvoice(document.FtIrSip), sale = GoesOut(document.FtIrSip);
    const QString ofCustomer = Sql(" And STHAR_ACIKLAMA = %1", document.Cari.Kod),
                  own = OwnLines(document) + ofCustomer;
    const TBond ordered{"TBLSTHAR", own + " And STHAR_SIPNUM Is Not Null And STRA_SIPKONT > 0",
        Msg(2086, "Lines of this document come from an order")};

    QStringList setAside = SetAsideKinds(sale);  // when a waybill is invoiced
    if (sale)
        setAside += QChar(AltFatKod[afSBirIrs]);
    const TBond invoicedWaybill{"TBLSTHAR",
        Sql("STHAR_FTIRSIP In %1 And %2 = %3", setAside, SqlPiece{invoice ? "IRSALIYE_NO" : "FISNO"},
            document.FatIrs_No)
            + ofCustomer + AndBranchOfLines(document),
        BelongTogether()};

    const TBond givesBack{"TBLSTHAR",
        own
            + " And INCKEYNO In (Select REFINCKEYNO From TBLKALEMDETAY Where TABLOTIPI = 1"
              " And IADEFATURANO Is Not Null)",
        BelongTogether()};
    return {ordered, invoicedWaybill, givesBack};
}

static std::vector<TBond> BondsOfOrder(const TUstBilgiler& order)
{
    const TBond offered{"TBLSIPATRA", OwnLines(order) + " And IRSALIYE_NO Is Not Null And I_YEDEK8 > 0",
        Msg(40, 144, "Lines of this order come from an offer")};
    const TBond delivered{
        "TBLSIPATRA", OwnLines(order) + " And FIRMA_DOVTUT <> 0", Msg(2087, "Goods of this order were delivered")};
    return {MadeOfRequest("TBLSIPATRA", order), offered, delivered};
}

static std::vector<TBond> BondsOfRequestOrOffer(const TUstBilgiler& document)
{
    const TBond ordered{
        "TBLTEKLIFTRA", OwnLines(document) + " And FIRMA_DOVTUT <> 0", Msg(40, 145, "The document became an order")};
    if (!IsRequest(document.FtIrSip))
        return {MadeOfRequest("TBLTEKLIFTRA", document), ordered};
    const TAltFat offer = document.FtIrSip == afSatTalep ? afSatTeklif : afAlTeklif;
    const TBond offered{"TBLTEKLIFTRA",
        Sql("AMBAR_KABULNO = %1 And STHAR_FTIRSIP = %2", document.FatIrs_No, AltFatKod[offer])
            + AndBranchOfLines(document),
        Msg(40, 146, "Offers were made of this request")};
    return {ordered, offered};
}

static std::vector<TBond> BondsOf(const TUstBilgiler& document)
{
    const TAltFat kind = document.FtIrSip;
    if (IsInvoice(kind) || IsWaybill(kind))
        return BondsOfInvoiceOrWaybill(document);
    if (IsOrder(kind))
        return BondsOfOrder(document);
    return IsRequestOrOffer(kind) ? BondsOfRequestOrOffer(document) : std::vector<TBond>();
}

QString WhyCustomerStays(const TUstBilgiler& stored)
{
    TXQuery q;
    for (const TBond& bond : BondsOf(stored))
        if (q.RecSQL("Select 1 From " + QString(bond.table) + " Where " + bond.lines))
            return bond.reason;
    return IsInvoice(stored.FtIrSip) && !ReturnsOf(stored).isEmpty() ? BelongTogether() : QString();
}
