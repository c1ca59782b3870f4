#include "module/conditions/order_references.h"
#include "module/core/session/session.h"
#include "module/core/sql/dialect.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/controls/table_picker.h"

static int OrderKindOf(QChar direction, bool swapped = false)
{
    return (direction == 'A' || direction == 'G') != swapped ? 6 : 7;
}

std::optional<TFoundOrder> OrderExistsAnyKind(const TOrderReference& order)
{
    const int own = OrderKindOf(order.Direction);
    std::optional<TFoundOrder> found;
    TXQuery q;
    q.RecSQL(
        Sql("SELECT FTIRSIP FROM SIPAMAS WHERE SUBE_KODU IN (%1, -1) AND FTIRSIP IN ('6','7') AND FATIRS_NO = %2 AND "
            "CARI_KODU = %3",
            NeededSession().Branch(), order.Number, order.Customer));
    for (; !q.Eof() && (!found || found->OtherKind); q.Next()) {  // of two with one number, the direction's
        const int kind = q.Fields(0).AsString().toInt();
        found = {kind, kind != own};
    }
    return found;
}

bool OrderExistsForDirection(const TOrderReference& order)
{
    const auto found = OrderExistsAnyKind(order);
    return found && !found->OtherKind;
}

double OrderLineVatRate(const TOrderReference& order, bool isReturn)
{
    TXQuery q;
    return q.RecSQL(Sql("SELECT STHAR_KDV FROM SIPATRA WHERE SUBE_KODU = %1 AND STHAR_FTIRSIP = %2 AND FISNO = %3 AND "
                        "STHAR_ACIKLAMA = %4 ORDER BY SIRA",
               NeededSession().Branch(), QString::number(OrderKindOf(order.Direction, isReturn)), order.Number,
               order.Customer))
        ? q.Fields(0).AsFloat()
        : 0;
}

double OrderLineVatAmount(const TOrderReference& order, double amount, bool isReturn)
{
    return double((long double)amount * OrderLineVatRate(order, isReturn) / 100);
}

double CoveredAmount(double balance, double amount, bool isReturn)
{
    return isReturn ? std::min(std::max(balance, 0.), amount) : std::max(std::min(balance, 0.) + amount, 0.);
}

double UkrCoveredNetAmount(const TOrderReference& order, const TOrderCover& cover)
{
    TXQuery q;
    q.RecSQL(Sql("SELECT %1KSF_UKR_CARIBAKIYE(%2,%3,%4,%5)%6", SqlPiece{SQLOwnerPrefix()}, order.Customer, order.Number,
        cover.EntegreRefKey, cover.Date, SqlPiece{SessionDatabase() == dtOracle ? " FROM DUAL" : ""}));
    const double balance = cover.OrderKind == 6 ? -q.Fields(0).AsFloat() : q.Fields(0).AsFloat();
    return CoveredAmount(balance, cover.Amount, cover.IsReturn) / (1 + OrderLineVatRate(order, cover.IsReturn) / 100);
}

QString AmountAccountCode(const TVoucherSide& side)
{
    const TFatura_entegre& accounts = NeededSession().Company().Ent_F;
    const bool sales = side.Direction == (side.IsReturn ? 'G' : 'C');
    return (sales ? accounts.SalesDiscountAccCode : accounts.PurchaseAccCode)[side.SecondAccount ? 5 : 4];
}

QString ReversedAmountAccountCode(TVoucherSide side)
{
    side.Direction = side.Direction == 'G' ? 'C' : 'G';
    return AmountAccountCode(side);
}

QString VatAccountCode(const TVoucherSide& side)
{
    const TFatura_entegre& accounts = NeededSession().Company().Ent_F;
    const int place = side.SecondAccount ? 2 : 1;
    if (side.Direction == 'C')
        return (side.IsReturn ? accounts.ReturnDiscountedVATAccCode : accounts.DiscountedVATAccCode)[place];
    return (side.IsReturn ? accounts.ReturnPayableVATAccCode : accounts.PromiseVATAccCode)[place];
}

QString SelectOrderNumber(const TTableCondition& restriction)
{
    const auto row = ShowTablePicker({"SIPREHBER",
        {{"FATIRS_NO", "#1802"}, {"CARI_KODU", "#943"}, {"CARI_ISIM", "#1122"}, {"TARIH", "#503"},
            {"ACIKLAMA", "#731"}},
        restriction, {}, "#1047"});
    return row ? row->Key() : QString();
}
