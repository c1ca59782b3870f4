// Questions that many handlers ask: what the document allows, whether a code exists, which view shows the lines.
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/checks/goods_checks.h"
#include "module/invoice/document/checks/sent_document.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/ledger/ledger_period.h"
#include "platform/base/errors.h"
#include "platform/database/schema.h"

// --- the form and its document

bool TGnlFatFrm::IsBulkDocument() const { return FTopluGnlFat; }
bool TGnlFatFrm::IsLineGridActive() const { return Grid; }
bool TGnlFatFrm::ParamFlagSet() const { return session->Company().KarmaKoli == 'E'; }

bool TGnlFatFrm::ConditionsApply() const { return GnlFat && Kosul && IsUnderCondition(GnlFat->Ust); }

bool TGnlFatFrm::EarnsFreeGoods() const
{
    return ConditionsApply() && Malfazlasi && GnlPrm->MAL_FAZLASI_ISKONTOSU == 'E';
}

bool TGnlFatFrm::ConditionLockedForLine(const QString& lineCondition) const
{
    return GnlPrm->kosuldegismesin == 'E' && !GnlFat->Ust.KosulKodu.isEmpty()
        && (GnlPrm->satirbazikosul != 'E' || !lineCondition.isEmpty()) && TradeKinds.contains(GnlFat->Ust.FtIrSip)
        && !OfferKinds.contains(GnlFat->Ust.FtIrSip);
}

bool TGnlFatFrm::QuickPaymentEnabled(TAltFat kind) const
{
    return (kind == afSFat && GnlPrm->HIZLITAHSILAT == 'E') || (kind == afAFat && GnlPrm->HIZLIODEME == 'E')
        || (InvoiceKinds.contains(kind) && GnlPrm->MuhtelifHizliTahsilat == 'E');
}

// Orders and offers may name lines of other branches.
bool TGnlFatFrm::IsDifferentBranchOrder() const
{
    return (OrderKinds.contains(AltFat) || AltFat == afAlTeklif || AltFat == afSatTeklif) && IsTicked(Farklisube);
}

// Prices and terms that an order or waybill brought stay as they are.
bool TGnlFatFrm::FirstLineFlag() const
{
    const TGnlKalem* first = GnlFat->FGnlKalemler.IlkKalem();
    return GnlPrm->SIP_IRS_MUDAHALE_ETM == 'E' && GnlFat->Ust.FtIrSip < afDepo && first
        && !first->STra_SIPNUM.isEmpty();
}

bool TGnlFatFrm::IsViewOnlyUser() const
{
    const TBasisClass& session = NeededSession();
    return CheckDateLock({session.Module(), session.Program()}) == prView;
}

QStringList TGnlFatFrm::GetLogKeyData() const
{
    const bool named = GnlFat && IsStored(*GnlFat)
        && (GnlFat->Ust.FtIrSip <= afAmbarC || OfferKinds.contains(GnlFat->Ust.FtIrSip));
    return named ? QStringList{GnlFat->Ust.FatIrs_No, GnlFat->Ust.Cari.Kod} : QStringList();
}

// --- what forbids a change

// A stored invoice does not move into a month whose ledger was handed in.
bool TGnlFatFrm::CheckLedgerPeriodOnDateChange()
{
    const TUstBilgiler& header = GnlFat->Ust;
    for (const auto& [field, stored] : {std::pair{Tarih.get(), header.Tarih}, {FatEntTar.get(), header.Entegre_Trh}}) {
        const QDateTime date = field ? DateOf(field) : stored;
        if (!InvoiceKinds.contains(AltFat) || !GnlFat->Onaylandimi() || date == stored || IsLedgerPeriodOpen(date))
            continue;
        FocusAndSelect(field, false);
        ShowMessageDialog(FormText(6312, 255).replace("%s", QString::number(MonthOfDate(date))), mkNotice);
        return false;
    }
    return true;
}

bool TGnlFatFrm::ParcelLineModeMatches()
{
    return !ParamFlagSet() || FKalemEditeGirme == (FAktifKalem && FAktifKalem->KoliStok);
}

void TGnlFatFrm::CheckMrpBeforeLineDelete(int index)
{
    if (!GnlFat->GoodsChecks.MRPRezerveSaticiSipKontrol(mrpsktKalemDelete, 0, index))
        Abort();
}

// --- what may be typed into a line

bool TGnlFatFrm::PriceEntryAllowed() const { return PricesMayChange(*GnlPrm, AltFat); }

bool TGnlFatFrm::UnitPriceFromAmount() const { return GnlPrm->BENZIN == 'E' || GnlPrm->TUTARDAN_BIRIM_FIATA == 'E'; }

void TGnlFatFrm::SetPriceFieldsEnabled(bool on)
{
    for (TWinControl* field : std::initializer_list<TWinControl*>{Fiyat, DovFiyat, DovKur, Odegun, vadetar})
        ApplyControlRight(field, on, &NFDList);
    OpenPicker(DovTip, on);
}

// Closed while the conditions of a group of lines are worked out.
void TGnlFatFrm::SetLineEntryEnabled(bool on)
{
    Kod->SetReadOnly(!on);
    OpenPicker(Kod, on);
    KayitTS->SetTabVisible(GnlFat->FGnlKalemler.KalemAdedi() > 0);
    if (GroupTermsWhole.IsOn())
        for (TDBNumber* quantity : {Miktar.get(), Miktar2.get()})
            if (quantity)
                quantity->SetReadOnly(!on);
}

// --- messages

bool TGnlFatFrm::HataMesajiGetir(QString& text)
{
    text.clear();
    for (const THataKayit& entry : HataForm->Mesajlar())
        if (entry.HataTip == THataTip::htIkaz) {
            text = entry.Aciklama + ' ';
            break;
        }
    if (!text.isEmpty())
        HataForm->HataMesajiGetir();  // empties the list
    return !text.isEmpty();
}

// From here on nothing can undo the save: what goes wrong is told as a warning, and the next step follows.
void TGnlFatFrm::FollowUp(const char* what, const std::function<void()>& step)
{
    try {
        step();
    } catch (const EAbort&) {
    } catch (const std::exception& error) {
        HataForm->Ekle(false, 0, 0, THataTip::htAcik,
            Msg(9164, "The document is saved, but a later step") + ' ' + QString::fromUtf8(what) + ": "
                + QString::fromUtf8(error.what()));
    }
}
