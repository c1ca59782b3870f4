#include "module/invoice/form/lines/stock_balance.h"
#include "module/invoice/document/checks/goods_checks.h"
#include "module/conditions/conditions.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/modules/version.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/field_rules.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/params/param_record.h"
#include "module/stock/reservations.h"
#include "module/ui/framework/status_notice.h"
#include "platform/base/errors.h"

bool TStockBalance::IsReserved(const QString& orderType) const
{
    return (AltFat == afSFat || AltFat == afSIrs) && GnlPrm->STOK_AYIR == 'E' && orderType.startsWith('S');
}

void TStockBalance::Warn(const QString& stock, const QString& text)
{
    const QString warning = Msg(1728, "Stock:") + ' ' + stock + "\r\n" + text;
    Warnings[stock] = warning;
    if (!form.Feed->IsFeeding())  // which tells what stands there as the reason of a refusal
        TellInStatusLine(form, QString(warning).replace("\r\n", "   "));
}

void TStockBalance::Tell()
{
    if (Warnings.isEmpty())
        return;
    for (const QString& warning : std::exchange(Warnings, {}))
        HataForm->Ekle(false, 0, 0, THataTip::htAcik, warning);
    HataForm->Kontrol();
}

static const TSpecialParam sharedTransferBalance{
    "FATURA", "DATORTAKBAKIYE", 43817, "Transfers between two warehouses with a common balance are"};

// Both warehouses of a transfer draw on one balance.
bool TStockBalance::SharesBalance()
{
    if (!sharedTransferBalance.IsOn() || !TransferKinds.contains(AltFat) || !form.DepoKod || !form.GDKod)
        return false;
    QString from, to;
    GetDepoSYedek2(*form.Query2, form.KalemQ->FieldByName("DEPO_KODU").AsInteger(), from);
    GetDepoSYedek2(*form.Query2, form.KalemQ->FieldByName("I_YEDEK8").AsInteger(), to);
    return !from.isEmpty() && SameCode(from, to);
}

// False: the line was cut to what is there, and the quantity keeps the focus.
bool TStockBalance::CheckLine()
{
    const QString stock = row.Text("STOK_KODU");
    const int depot = row.Integer("DEPO_KODU");
    const double quantity = row.Number("STHAR_GCMIK");
    const bool reserved = GnlPrm->STOK_AYIR == 'E' && row.Text("STHAR_SIP_TURU").startsWith('S');
    // its goods have left already
    const bool fromWaybill = GnlPrm->IrsaliyeParcalama == 'E' && !row.Text("IRSALIYE_NO").isEmpty();
    const bool warns = quantity != 0 && GnlPrm->EKSI_BAKIYE_GOSTERIM == 'E' && GoesOut(AltFat);
    const bool limits = GnlPrm->SIPTE_STOK_KONT == 'E' && (AltFat == afSFat || AltFat == afSIrs || AltFat == afDepo)
        && !row.Text("STHAR_SIPNUM").isEmpty() && !reserved;
    const bool watched = !fromWaybill && (warns || limits)
        && GetDepoEksiBakiye(depot, *form.Query2, row.Integer("SUBE_KODU"));
    const auto before = [&](const QString& variant) {
        return watched ? TakenBefore(form, row.IsNew(), stock, variant, depot) : 0;
    };
    const double old = before(row.Text("YAPKOD"));
    double left = 0;
    Warnings.remove(stock);
    if (watched && warns && !SharesBalance()) {
        const int decimals = GnlFat->NDSVal[ndstMiktar];
        QStringList lacking;
        const auto take = [&](const QString& variant, double taken, const QString& name) {
            left = GnlFat->KalemBakiye(false, *form.Query2, stock, row.Integer("SUBE_KODU"), depot, variant,
                       IsReserved(row.Text("STHAR_SIP_TURU")), false)
                - taken + before(variant);
            if (RoundToDecimals(left, decimals) < 0
                && taken > before(variant))  // who gives some back makes it no worse
                lacking +=
                    (name + ' ' + (form.SBakiye ? FormatAmount(left, {.decimals = decimals}) : QString())).trimmed();
        };
        if (form.dbyapkod && form.dbyapkod->KombKalemler.size() > 1)  // each size leaves out of its own stock
            for (const TKombinasyonKalemRec& size : form.dbyapkod->KombKalemler)
                take(size.YapKod, size.Miktar, size.YapKod);
        else
            take(row.Text("YAPKOD"), quantity + row.Number("STHAR_MALFISK"), {});
        if (!lacking.isEmpty())
            Warn(stock, lacking.join(", ") + ' ' + Msg(1729, "is left in stock: the balance becomes"));
    }
    if (watched && limits) {
        left =
            GnlFat->KalemBakiye(false, *form.Query2, stock, GnlFat->FSube_Kodu, depot, row.Text("YAPKOD"), false, false)
            + old;
        if (quantity > left) {
            if (left >= 0)
                row.Set("STHAR_GCMIK", left);
            FocusAndSelect(form.Miktar, true);
            HataForm->Ekle(true, 0, 0, THataTip::htAcik,
                Msg(1734, "Quantity in the warehouse:") + ' ' + FormatAmount(left) + "\r\n"
                    + Msg(1735, "The quantity entered is larger."));
            return false;
        }
    }
    if (left >= 0 && GnlPrm->AsgariAzami == 'E' && !GnlFat->IsTalepTeklif())
        CheckLimits(form.Query2);
    return true;
}

// The limits agreed with the customer go first, then those of the warehouse, then those of the stock card.
void TStockBalance::CheckLimits(TXQuery* query)
{
    const QString stock = row.Text("STOK_KODU"), branch = QString::number(NeededSession().Branch()),
                  depot = QString::number(row.Integer("DEPO_KODU"));
    const bool out = GoesOut(AltFat);
    const double moved = row.Number("STHAR_GCMIK") + row.Number("STHAR_MALFISK");
    const double balance = GnlFat->KalemBakiye(false, *query, stock, NeededSession().Branch(), row.Integer("DEPO_KODU"),
                               row.Text("YAPKOD"), IsReserved(row.Text("STHAR_SIP_TURU")), false)
        + (out ? -moved : moved);
    const QString column = out ? "ASGARI_STOK" : "AZAMI_STOK";
    const auto limit = [&](const QString& table, const QString& more) {
        return query->RecSQL(TXQuery::SQLWithNoLock(
                   "Select " + column + " From " + table + " Where STOK_KODU = " + QuotedSQLStr(stock) + more))
            ? query->Fields(0).AsFloat()
            : 0;
    };
    double agreed = limit("CARISTOK", " And SUBE_KODU = " + branch);
    if (agreed <= 0)
        agreed = limit("STOK_MADABC", " And SUBE_KODU = " + branch + " And DEPO_KODU = " + depot);
    if (agreed <= 0 && !form.DepoKod)
        agreed = limit("STSABIT", {});
    const double beyond = out ? agreed - balance : balance - agreed;
    if (agreed > 0 && beyond > 0)
        Warn(stock,
            FormatAmount(beyond, {.decimals = GnlFat->NDSVal[ndstMiktar]}) + ' '
                + GetModuleMessageText(out ? 3270 : 3271, 1));
}

// Production sets leave the warehouse only as far as no other set needs them.
void TStockBalance::CheckSets()
{
    const bool out = AltFat == afDepo || AltFat == afLokalDepo || AltFat == afAmbarC;
    if (!out || GnlPrm->URET_RECETE != 'E' || !DocumentsCountSets())
        return;
    const double before = form.FAktifKalem ? form.FAktifKalem->STra_GCMIK : 0,
                 added = ParseAmount(form.Miktar->Text()) - (row.IsNew() ? 0 : before);
    if (!GnlFat->GoodsChecks.UretimSerbestMiktarKontrol(form.Kod->Text(),
            form.dbyapkod ? form.dbyapkod->GetYapKod() : QString(),
            form.DepoKod ? StrToIntNoSeparators(form.DepoKod->Text()) : 0, before, added)) {
        FocusAndSelect(form.Miktar, true);
        Abort();
    }
}
