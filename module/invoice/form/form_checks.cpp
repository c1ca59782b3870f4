// Questions that many handlers ask: what the document allows, whether a code exists, which view shows the lines.
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/checks/sent_document.h"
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

QStringList TGnlFatFrm::GetLogKeyData() const
{
    const bool named = GnlFat && IsStored(*GnlFat)
        && (GnlFat->Ust.FtIrSip <= afAmbarC || OfferKinds.contains(GnlFat->Ust.FtIrSip));
    return named ? QStringList{GnlFat->Ust.FatIrs_No, GnlFat->Ust.Cari.Kod} : QStringList();
}

// --- what forbids a change

// Part of an export file: its reference names one, as "FILE@...". For the foreign-trade program any reference does.
bool TGnlFatFrm::CheckExportFile(bool skip)
{
    const TUstBilgiler& header = GnlFat->Ust;
    const bool waybill = OneOf(header.FtIrSip, {afSIrs, afAIrs, afSBirIrs}) && GnlFat->Onaylandimi();
    const qsizetype end = header.Exportrefno.indexOf('@');
    if (skip || !waybill || (header.Tipi != ftIhracat && header.Tipi != ftYurtDisi) || header.Exportrefno.isEmpty())
        return false;
    if (FDisTicBelgesi)
        return true;
    if (end <= 0 || !db::CatalogueOf("TBLIHRDOSYAMAS"))  // foreign trade is a part of its own
        return false;
    return session->Connection()
        .run("select 1 from tblihrdosyamas where dosyano=$1", {header.Exportrefno.left(end).toStdString()})
        ->rows();
}

bool TGnlFatFrm::FreeTransferDone() { return GnlFat->SerbestVirmanYapilmis(*Query); }
bool TGnlFatFrm::DocumentFlag() { return GnlFat->DepoOnay(); }  // a transfer that waits for its approval

bool TGnlFatFrm::HasLockedStockLines() const
{
    return std::ranges::any_of(GnlFat->FGnlKalemler.KlmList(),
        [this](const TGnlKalemPtr& line) { return StokKilitli(GnlFat->Ust.FtIrSip, *line); });
}

bool TGnlFatFrm::DocumentLocked()
{
    return FisEfatura && GnlFat->Onaylandimi() && GnlFat->Ust.EBelgeKont == 0 && !EfatDurumKontrol(*GnlFat, poChange);
}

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

static const TSpecialParam deliveryNotBefore{
    "FATURA", "TESLIMTARKUCUKOLMASIN", 43110, "The day of delivery cannot be before the date of the document."};

void TGnlFatFrm::TeslimTarihiExit(TComponent*)
{
    if (deliveryNotBefore.IsOn() && DateOf(TeslimTarihi) < DateOf(Tarih))
        Refuse(TeslimTarihi, 3699);
}

static const TSpecialParam sharedTransferBalance{
    "FATURA", "DATORTAKBAKIYE", 43817, "Transfers between two warehouses with a common balance are"};

// Both warehouses of a transfer draw on one balance.
bool TGnlFatFrm::CheckWarehouseBalance()
{
    if (!sharedTransferBalance.IsOn() || !TransferKinds.contains(AltFat) || !DepoKod || !GDKod)
        return false;
    QString from, to;
    GetDepoSYedek2(*Query2, KalemQ->FieldByName("DEPO_KODU").AsInteger(), from);
    GetDepoSYedek2(*Query2, KalemQ->FieldByName("I_YEDEK8").AsInteger(), to);
    return !from.isEmpty() && SameCode(from, to);
}

bool TGnlFatFrm::ParcelLineModeMatches()
{
    return !ParamFlagSet() || FKalemEditeGirme == (FAktifKalem && FAktifKalem->KoliStok);
}

void TGnlFatFrm::CheckMrpBeforeLineDelete(int index)
{
    if (!GnlFat->MRPRezerveSaticiSipKontrol(mrpsktKalemDelete, 0, index))
        Abort();
}

// --- codes

static bool Exists(
    TXQuery* query, const QString& table, const char* column, const QString& code, const QString& more = {})
{
    return query->RecSQL("Select * From " + table + " Where " + column + " = " + QuotedSQLStr(code) + more);
}

bool TGnlFatFrm::CheckAccountingRefCode(TXQuery* query, const QString& code)
{
    return Exists(query, "MUHAREF", "GRUP_KOD", code, QString(" And SUBE_KODU In (-1,%1)").arg(session->Branch()));
}
bool TGnlFatFrm::CheckProjectCode(TXQuery* query, const QString& code)
{
    return Exists(query, "PROJE", "PROJE_KODU", code, " And TUR = 'M'");
}
bool TGnlFatFrm::CheckConditionCode(TXQuery* query, const QString& code)
{
    return Exists(query, "KOSULMAS", "KOSUL_KOD", code);
}
bool TGnlFatFrm::CheckOzelKod1(TXQuery* query, const QString& code)
{
    return Exists(query, "OZELKOD1", "OZELKOD", code);
}
bool TGnlFatFrm::CustomerCodeExists(TXQuery* query, const QString& code)
{
    const bool prospects = session->Module() == 40 || session->Module() == 42;  // offers, customer relations
    return prospects ? Exists(query, "CASABITTEK", "CARI_KOD", code) : CariKodVarMi(code, *query);
}

bool TGnlFatFrm::ReadOzelKod2(TXQuery* query, const QString& code, bool& givesPoints)
{
    if (code.trimmed().isEmpty() || !Exists(query, "OZELKOD2", "OZELKOD", code))
        return false;
    if (TradeKinds.contains(AltFat) && !OfferKinds.contains(AltFat))
        givesPoints = query->FieldByName("ACIKLAMA").AsString().toUpper() == "PUAN";
    return true;
}

int TGnlFatFrm::FirstDepotOfBranch(TXQuery* query, int branch)
{
    // Another branch takes goods in the warehouses marked for it.
    const QString receiving =
        branch == session->Branch() ? QString() : QString(" And I_YEDEK1 = 1 And DEPO_KODU <> %1").arg(FDep1);
    return query->RecSQL(QString("Select DEPO_KODU From TBLSTOKDP Where SUBE_KODU = %1%2 Order By DEPO_KODU")
                             .arg(branch)
                             .arg(receiving))
        ? query->Fields(0).AsInteger()
        : 0;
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

void TGnlFatFrm::EnableUserSelectionFields(bool user, bool group)
{
    for (const auto& [field, on] : {std::pair<TEdit*, bool>{KullaniciNo, user}, {KulGrupKod, group}}) {
        ApplyControlRight(field, on, &NFDList);
        OpenPicker(field, on);
        Allow(LabelOf(field), on);
    }
}
