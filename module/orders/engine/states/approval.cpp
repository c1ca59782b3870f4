#include "module/orders/engine/states/approval.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/after_save.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "module/ui/mail/operation_kinds.h"
#include "module/ui/mail/send.h"
#include "platform/base/errors.h"

QString ApprovalRefusal(const std::optional<TOrderHeader>& order, const TOrderLineStates& lines, bool approve)
{
    if (!order)
        return Msg(1783, "There is no such order.");
    if (order->state == osClosed)
        return Msg(946, "The order is closed");
    if (approve && (order->state == osOpen || order->state == osOpenExport))
        return Msg(1959, "The order is approved already.");
    if (!approve && order->state == osWaiting)
        return Msg(947, "The order is not approved yet");
    if (!approve && order->hasClosedLine)
        return Msg(1962, "A closed line cannot be changed.");
    const auto isUnderWay = [](const auto& line) { return line->Teslim + line->TeslimMalFazlasi + line->Sevkte > 0; };
    if (!approve && std::ranges::any_of(lines, isUnderWay))
        return Msg(3321, "Goods of the order were delivered");
    return lines.empty() ? Msg(1788, "Nothing is left to deliver.") : QString();
}

// The order itself is part of the figure. ALISLAR_BASILSIN of the sales parameters says that orders are approved.
static bool IsTooRiskyForOrders(const QString& customer)
{
    const PARAM prm = GetFatParam(afSSip);
    if (prm.ALISLAR_BASILSIN != 'E' || !IsCariRisk(prm.MUSTERI_RISK_UYARISI, customer, false))
        return false;
    return TXQuery().RecSQL(Sql("Select 1 From CARISK Where CARIKOD = %1 And Coalesce(SIPRISKDAVRAN, 0) Not In (1, 4)"
                                " And CARISKBUL('E', 'TOP', CARIKOD, %2, 'H', NULL) > 0",
        customer, Today()));
}

void SetOrderApproved(TAltFat kind, const QString& number, bool approve)
{
    const QChar code(AltFatKod[kind]);
    db::Transaction transaction(Database());
    const std::optional<TOrderHeader> order = ReadOrderHeader(kind, number, true);
    TXQuery q;  // whoever delivers or dispatches holds the lines
    q.RecSQL(Sql("Select INCKEYNO From SIPATRA Where STHAR_FTIRSIP = %1 And FISNO = %2 Order By INCKEYNO"
                 " For No Key Update",
        code, number));
    if (const QString why = ApprovalRefusal(order, ReadOrderLineStates(kind, OfOrder(number)), approve); !why.isEmpty())
        RaiseWarning(why);
    if (approve && kind == afSSip && IsTooRiskyForOrders(order->customer))
        RaiseWarning("Cari Riskli");
    const TOrderTipi state = !approve ? osWaiting : order->forExport ? osOpenExport : osOpen;
    q.Execute(Sql("Update SIPAMAS Set TIPI = %1, SURUM = Coalesce(SURUM, 0) + 1 Where FTIRSIP = %2 And FATIRS_NO = %3"
                  " And CARI_KODU = %4",
        int(state), code, number, order->customer));
    transaction.commit();
}

void TellOfApproval(TAltFat kind, const QString& number, bool approved)
{
    const std::optional<TOrderHeader> order = IsMailOn() ? ReadOrderHeader(kind, number) : std::nullopt;
    if (!order)
        return;
    THataForm errors;
    TGnlFat document(&errors, GetFatParam(kind), kind, true, nullptr);
    if (!document.BulVeGetir(kind, number, order->customer, true, false, false) || !document.KalemleriGetir(false))
        RaiseWarning(errors.HataMesajiGetir());
    document.FGnlKalemler.KalemBackUp();
    const TIcIslemTipi deed = kind == afSSip
        ? (approved ? icitMusSipOnay : icitMusSipOnayIptal)
        : (approved ? icitSatSipOnay : icitSatSipOnayIptal);
    if (approved)
        AfterSaveActions(document, true, TGnlFat::IslemYok, false);
    AfterSaveActions(document, true, deed, true);
}
