#include "module/invoice/form/header/document_type.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/invoice/dialogs/export/export_type_dialog.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/document_edit.h"
#include "module/invoice/form/header/document_choice.h"
#include "module/invoice/form/header/official_number.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "platform/ui/chosen_field.h"

TDocumentType::TDocumentType(TGnlFatFrm& entry) : TFormPart(entry)
{
    form.Tipi->OnEnter = Method(this, &TDocumentType::TipiEnter);
    form.Tipi->OnExit = Method(this, &TDocumentType::TipiExit);
    form.Tipi->OnChange = Method(this, &TDocumentType::TipiChange);
}

void TDocumentType::OfferTypes()
{
    if (!form.Tipi)
        return;
    QStringList types;
    const bool byPayment = AltFat < afDepo;
    for (int message = byPayment ? 538 : 544; message <= (byPayment ? 543 : 545); message++)
        if (message != 543 || AltFat != afAFat)  // export invoices are sold
            types.append(FormText(message));
    const int chosen = form.Tipi->ItemIndex();
    FillList(form.Tipi, types);
    form.Tipi->SetItemIndex(chosen);
}

// The types of a document are counted from 1 in its list; orders, requests and offers are domestic or foreign.
TFatTip TDocumentType::Chosen() const
{
    const int item = ChoiceOf(form.Tipi);
    return item < 0 ? ftBos : TFatTip(item + (AltFat < afDepo ? int(ftKapali) : int(ftYurtici)));
}

void TGnlFatFrm::ChooseType(TFatTip type) { DocumentType->Set(type); }

void TDocumentType::Set(TFatTip type)
{
    const bool before = IsReturn(Chosen());
    Choose(form.Tipi, type == ftBos ? -1 : type - (AltFat < afDepo ? int(ftKapali) : int(ftYurtici)));
    form.OrtakIslemTipi = BelgeIslemTipi(AltFat, type);
    FollowSide(before);
}

// A return has the prices of the other side. They hold VAT or don't, as they usually do there, unless its user has
// already said otherwise.
void TDocumentType::FollowSide(bool returned)
{
    const bool returns = IsReturn(Chosen());
    if (!form.KDVDahil || returns == returned)
        return;
    const auto usual = [this](bool ofReturn) {
        return !GetCachedParamQuery(GoesOut(AltFat) != ofReturn ? PRM_SFATURA : PRM_AFATURA)->IsOn("KDV_DH");
    };
    if (form.KDVDahil->Checked() == usual(returned))
        Tick(form.KDVDahil, usual(returns));
}

// Delivery terms and the export file are asked for export documents only.
void TDocumentType::ShowExportFields(bool open)
{
    form.OrtakIslemTipi = BelgeIslemTipi(AltFat, Chosen());
    const bool abroad = Chosen() == ftIhracat || Chosen() == ftYurtDisi;
    form.Toplamlar->SetTotalsFieldRights(open && Chosen() == ftIhracat);
    if (!open && form.IthIhr_tipi) {
        FillList(form.IthIhr_tipi, TradeKinds.contains(AltFat) ? ExportTypeTexts() : QStringList());
        Choose(form.IthIhr_tipi, -1);
    }
    for (TWinControl* field :
        {static_cast<TWinControl*>(form.IthIhr_tipi), static_cast<TWinControl*>(form.exportrefnumara)}) {
        ApplyControlRight(field, open && abroad, &form.NFDList);
        for (TControl* part : {static_cast<TControl*>(field), static_cast<TControl*>(LabelOf(field))})
            if (part)
                part->SetVisible(field->Enabled());
    }
}

static bool IsAbroad(TFatTip type) { return type == ftIhracat || type == ftYurtDisi; }

bool TDocumentType::IsOpen()
{
    if (const TFieldRight* right = form.NFDList.Find("TIPI"); right && !right->Enabled)
        return false;
    if (OrderKinds.contains(AltFat) || AltFat == afAlTeklif || AltFat == afSatTeklif)
        return !form.FDisTicBelgesi;
    return !InvoiceKinds.contains(AltFat) || !GnlFat || GnlFat->Ust.Tipi != ftMuhtelIf;
}

void TDocumentType::TipiChange(TComponent*)
{
    ApplyControlRight(form.TevkifatIade, IsReturn(Chosen()), &form.NFDList);
    if (!IsReturn(Chosen()))
        Tick(form.TevkifatIade, false);
}

// A stored document keeps what its lines depend on: the former type comes back, with the reason.
bool TDocumentType::Refuse(int message)
{
    ShowMessageDialog(FormText(message), mkNotice);
    Set(GnlFat->Ust.Tipi);
    return false;
}

// Stocks of the kinds F and R are bought, and come back from customers, but are not sold or sent back.
static bool HasFRKindLines(TGnlFatFrm& form)
{
    form.Edit->LoadLines();
    QStringList stocks;
    for (const TGnlKalemPtr& line : form.GnlFat->FGnlKalemler.KlmList())
        stocks += line->STra_KOD;
    return !stocks.isEmpty()
        && form.Query2->RecSQL(Sql("Select TUR From STSABITEK Where TUR In ('F','R') And STOK_KODU In %1", stocks));
}

static bool HasOrderedLines(TGnlFatFrm& form)
{
    form.Edit->LoadLines();
    return std::ranges::any_of(
        form.GnlFat->FGnlKalemler.KlmList(), [](const TGnlKalemPtr& line) { return !line->STra_SIPNUM.isEmpty(); });
}

bool TDocumentType::MayChange()
{
    const TUstBilgiler& header = GnlFat->Ust;
    const TFatTip stored = header.Tipi, chosen = Chosen();
    const bool hasLines = GnlFat->FGnlKalemler.KalemAdedi() > 0;
    if (header.BaglantiNo > 0 && AltFat < afDepo && header.BaglantiTipi != TFatTipler()
        && !header.BaglantiTipi.contains(chosen))
        return Refuse(header.BaglantiTipi.contains(ftIade) ? 2017 : 2016);
    if (!IsStored(*GnlFat) && !hasLines)
        return true;
    const bool sales = AltFat == afSFat || AltFat == afSIrs, purchase = AltFat == afAFat || AltFat == afAIrs;
    const bool turnsOutwards = (sales && stored == ftIade && chosen != ftIade)
        || (purchase && stored != ftIade && chosen == ftIade);
    if (turnsOutwards && WasOpened(*GnlFat) && HasFRKindLines(form))
        return Refuse(1980);
    if (AltFat < afDepo && GnlPrm->IADETESMIK == 'E' && IsReturn(stored) != IsReturn(chosen) && HasOrderedLines(form))
        return Refuse(4929);
    const bool closedOrder = AltFat >= afDepo && stored == ftKapali;  // its type no longer tells the side
    return closedOrder || IsAbroad(stored) == IsAbroad(chosen) || Refuse(1874);
}

void TDocumentType::TipiExit(TComponent*)
{
    FollowSide(std::exchange(wasReturn, IsReturn(Chosen())));
    if (!form.ActiveControl() || !MayChange())  // the form closes
        return;
    const bool abroad = IsAbroad(Chosen());
    for (TCheckBox* box : {form.Faturalasmayacak.get(), form.chbYatirimTesvik.get()}) {
        ApplyControlRight(box, !abroad, &form.NFDList);
        if (abroad)
            Tick(box, false);
    }
    ShowExportFields(true);
    if (abroad && !form.FDisTicBelgesi && form.ControlOrderCheck(form.Tipi))
        FocusAndSelect(ChosenOr(form.IthIhr_tipi), true);
    FollowExport();
}

// What crosses the border is numbered for its e-invoice, everything else for its e-waybill.
void TDocumentType::FollowExport()
{
    if (!WasOpened(*GnlFat) && (IsExportWaybill() || IsEfatIhracatSeri(form.Choice->Proposed().left(3)))) {
        form.RefreshHeaderState();
        form.Choice->ProposeFittingNumber();
    }
    if (IsExportWaybill())
        Put(form.Gib_Numara, OfficialNumber(form));
}

// Imports have their delivery terms from the foreign-trade module, unless the company asks for them here.
bool TDocumentType::LacksTerms() const
{
    const bool needed = AltFat == afAIrs ? GnlPrm->IHREXPORTREF == 'E' && !form.FDisTicBelgesi : AltFat != afAFat;
    return needed && form.IthIhr_tipi && form.IthIhr_tipi->Enabled() && form.IthIhr_tipi->ItemIndex() < 0;
}

bool TDocumentType::LacksReference() const
{
    return GnlPrm->IHREXPORTREF == 'E' && WaybillKinds.contains(AltFat) && !form.FDisTicBelgesi && form.exportrefnumara
        && form.exportrefnumara->Enabled() && TextOf(form.exportrefnumara).isEmpty();
}

bool TDocumentType::IsExportWaybill() const
{
    const TIhrIthTip terms = ChosenExportType(form);
    return GnlPrm->EFATIHRACAT && AltFat == afSIrs && Chosen() == ftIhracat && terms != ftIhrKayit
        && terms != ftIhrKurFarki;
}
