// Fields of the header that belong together: the customer that is shown, the type, the switches that follow from both.
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/cards/customer.h"
#include "module/data/dataset/xquery.h"
#include "module/edoc/dialogs/accounts/account_form.h"
#include "module/invoice/document/stage.h"
#include "module/ui/framework/modal.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/form/document_edit.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/header/official_number.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "platform/ui/chosen_field.h"

// True only when the focus has moved to a control further on in the tab order. With left at
// position 4, focus on 6 gives true, on 2 false, and no focus at all false. The exit handlers ask
// this first, so that a user who goes back is not held by their checks.
bool TGnlFatFrm::ControlOrderCheck(const TWinControl* left) const
{
    return left && ActiveControl() && TabPosition(ActiveControl()) > TabPosition(left);
}

void TGnlFatFrm::OpenPicker(TWinControl* field, bool on)
{
    if (!field)
        return;
    for (TControl* part : field->Parent()->Controls())
        if (auto* picker = dynamic_cast<TRehberBtn*>(part); picker && picker->LUCustomEdit == field)
            picker->SetEnabled(on);
}

void TGnlFatFrm::ClearCustomerFields()
{
    for (TControl* part : CariBilgiGrp->Controls())
        if (auto* field = dynamic_cast<TEdit*>(part))
            field->SetText(QString());
}

// Reads the code on the page, not the one in the header.
bool TGnlFatFrm::IsWalkIn() const { return TextOf(CariKod) == QString(15, '0'); }

void TGnlFatFrm::ShowCustomerFields()
{
    const TUstBilgiler& header = GnlFat->Ust;
    const TCariMas& customer = header.Cari;
    // Cleared first, because slips and transfers fill only some of the fields and the rest would
    // keep the former customer.
    ClearCustomerFields();
    for (TControl* part : CariBilgiGrp->Controls())
        if (auto* field = dynamic_cast<TEdit*>(part)) {
            field->SetReadOnly(!IsWalkIn());
            field->TabStop = IsWalkIn();
        }
    if (SlipKinds.contains(AltFat)) {  // the account that the exit place names
        Put(CariIsim, header.TempUzunKod);
        Put(CariAdres, header.TesCari.Isim);
        return;
    }
    Put(CariKod, customer.Kod);
    Put(CariIsim, customer.Isim);
    if (TransferKinds.contains(AltFat)) {
        Put(CariAdres, header.TesCari.Isim);
        return;
    }
    Put(CariAciklama1, customer.ACIK1);
    Put(CariAciklama2, customer.ACIK2);
    Put(CariAciklama3, customer.ACIK3);
    Put(CariAdres, customer.Adres);
    Put(CariIlce, customer.Ilce);
    Put(CariIl, customer.Il);
    Put(CariVergiDairesi, customer.Vergi_Dairesi);
    Put(CariVergiNo, customer.Vergi_Numarasi);
    Put(CariTcKimlikNo, customer.TCKimlikNo);
}

// The dialog works on the header itself, so after mrOk the page is filled from there; after any
// other result the page and the type stay as they are.
bool TGnlFatFrm::AskForWalkIn()
{
    TakeCustomer();
    TUstBilgiler& header = GnlFat->Ust;
    const auto window = NewDialog<TMuhCariForm>(
        this, header, DateOf(Tarih), GnlFat->FSurum ? TMuhCariForm::StoredWalkIn : TMuhCariForm::WalkIn);
    window->fMuhtelifCariKaydet = GnlPrm->MuhtelifCariKaydet;
    if (window->ShowModal() != mrOk)
        return false;
    // The code goes onto the page before the rest, because ShowCustomerFields calls IsWalkIn,
    // which reads this field to lock or open the others.
    Put(CariKod, header.Cari.Kod);
    ShowCustomerFields();
    if (InvoiceKinds.contains(AltFat) && !IsWalkIn())
        ChooseType(window->FMuhtelifTip ? ftMuhtelIf : ftAcik);
    return true;
}

// --- type of the document

static bool IsAbroad(TFatTip type) { return type == ftIhracat || type == ftYurtDisi; }

bool TGnlFatFrm::TipiFieldEditable()
{
    if (const TFieldRight* right = NFDList.Find("TIPI"); right && !right->Enabled)
        return false;
    // Once the field right allows it, orders and these two offers are closed by FDisTicBelgesi
    // alone. An invoice is closed while its header has the type ftMuhtelIf, and open as long as
    // there is no document.
    if (OrderKinds.contains(AltFat) || AltFat == afAlTeklif || AltFat == afSatTeklif)
        return !FDisTicBelgesi;
    return !InvoiceKinds.contains(AltFat) || !GnlFat || GnlFat->Ust.Tipi != ftMuhtelIf;
}

void TGnlFatFrm::TipiChange(TComponent*)
{
    ApplyControlRight(TevkifatIade, IsReturn(ChosenType()), &NFDList);
    // The tick goes with the right, or TakeHeaderControls would carry it into a document that is
    // no return.
    if (!IsReturn(ChosenType()))
        Tick(TevkifatIade, false);
}

// A stored document keeps what its lines depend on: the former type comes back, with the reason.
bool TGnlFatFrm::RefuseType(int message)
{
    ShowMessageDialog(FormText(message), mkNotice);
    ChooseType(GnlFat->Ust.Tipi);
    return false;
}

// Stocks of the kinds F and R are bought, and come back from customers, but are not sold or sent back.
static bool HasFRKindLines(TGnlFatFrm& form)
{
    form.Edit->LoadLines();
    QStringList stocks;
    for (const TGnlKalemPtr& line : form.GnlFat->FGnlKalemler.KlmList())
        stocks += line->STra_KOD;
    // All stocks are asked for in one query. Without any it is skipped, since SQL allows no empty
    // In list.
    return !stocks.isEmpty()
        && form.Query2->RecSQL(Sql("Select TUR From STSABITEK Where TUR In ('F','R') And STOK_KODU In %1", stocks));
}

static bool HasOrderedLines(TGnlFatFrm& form)
{
    form.Edit->LoadLines();
    return std::ranges::any_of(
        form.GnlFat->FGnlKalemler.KlmList(), [](const TGnlKalemPtr& line) { return !line->STra_SIPNUM.isEmpty(); });
}

// Checks the chosen type against BaglantiTipi, then lets a new document without lines pass, then
// looks at the lines and the side of the border. A check that fails has already put the former
// type back through RefuseType, so the caller only has to stop.
bool TGnlFatFrm::TypeMayChange()
{
    const TUstBilgiler& header = GnlFat->Ust;
    const TFatTip stored = header.Tipi, chosen = ChosenType();
    const bool hasLines = GnlFat->FGnlKalemler.KalemAdedi() > 0;
    // An empty BaglantiTipi sets no limit. If it holds only ftIade and ftAcik is chosen, message
    // 2017 appears; without ftIade in it, 2016.
    if (header.BaglantiNo > 0 && AltFat < afDepo && header.BaglantiTipi != TFatTipler()
        && !header.BaglantiTipi.contains(chosen))
        return RefuseType(header.BaglantiTipi.contains(ftIade) ? 2017 : 2016);
    if (!IsStored(*GnlFat) && !hasLines)
        return true;
    const bool sales = AltFat == afSFat || AltFat == afSIrs, purchase = AltFat == afAFat || AltFat == afAIrs;
    // A sale that stops being a return, or a purchase that becomes one, makes the goods leave:
    // afSFat from ftIade to ftAcik counts, from ftAcik to ftIade does not.
    const bool turnsOutwards = (sales && stored == ftIade && chosen != ftIade)
        || (purchase && stored != ftIade && chosen == ftIade);
    if (turnsOutwards && WasOpened(*GnlFat) && HasFRKindLines(*this))
        return RefuseType(1980);
    if (AltFat < afDepo && GnlPrm->IADETESMIK == 'E' && IsReturn(stored) != IsReturn(chosen) && HasOrderedLines(*this))
        return RefuseType(4929);
    const bool closedOrder = AltFat >= afDepo && stored == ftKapali;  // its type no longer tells the side
    // A closed order may go to either side; for the rest, a move between domestic and abroad is
    // refused here.
    return closedOrder || IsAbroad(stored) == IsAbroad(chosen) || RefuseType(1874);
}

void TGnlFatFrm::TipiExit(TComponent*)
{
    // After a refusal the former type is back on the page, so nothing below may follow the
    // rejected one.
    if (!ControlOrderCheck(Tipi) || !TypeMayChange())
        return;
    const bool abroad = IsAbroad(ChosenType());
    for (TCheckBox* box : {Faturalasmayacak.get(), chbYatirimTesvik.get()}) {
        ApplyControlRight(box, !abroad, &NFDList);
        if (abroad)
            Tick(box, false);
    }
    SetupExportTypeList(true);
    if (abroad && !FDisTicBelgesi && ActiveControl() != Tarih)
        FocusAndSelect(ChosenOr(IthIhr_tipi), true);
    FollowExportType();
}

// What crosses the border is numbered for its e-invoice, everything else for its e-waybill.
void TGnlFatFrm::FollowExportType()
{
    // The second condition catches the way back: a number with an export series in its first three
    // characters is replaced when the type has become domestic again.
    if (!WasOpened(*GnlFat) && (IsExportWaybill() || IsEfatIhracatSeri(offered.left(3)))) {
        RefreshHeaderState();
        OfferFittingNumber();
    }
    if (IsExportWaybill())
        Put(Gib_Numara, OfficialNumber(*this));
}

// --- single fields

void TGnlFatFrm::UstTSEnter(TComponent*)
{
    if (AltFat == afAIrs && GnlPrm->TRANSIT_IRS == 'E')
        for (TWinControl* field : {static_cast<TWinControl*>(TeslimatGrp), static_cast<TWinControl*>(fiyat_artirimi)})
            if (field)
                field->SetVisible(IsTicked(Transit_irs));
}

// Goods of a purchase that go straight on to a customer, or an invoice that stands for a day of the cash register.
void TGnlFatFrm::Transit_irsClick(TComponent* sender)
{
    TUstBilgiler& header = GnlFat->Ust;
    const bool on = Transit_irs->Checked();
    const auto mark = [&](TFlag flag) { on ? GnlFat->Flagler += flag : GnlFat->Flagler -= flag; };
    if (AltFat == afAIrs) {
        UstTSEnter(sender);
        mark(fgTransIrs);
        // The delivery block is filled only when an account is named and CariBilgiGetir returns
        // true for it.
        if (on && !header.Cari_Kod2.isEmpty() && CariBilgiGetir(header.Cari_Kod2, header.TesCari, *Query2))
            FillDeliveryBlock(true);
    } else if (AltFat == afSFat) {
        mark(fgZRaporu);
        header.SipIrsFatFlag = on ? QChar('Z') : QChar();
        // Unticking takes back the mark and the 'Z', but not the type.
        if (!on || ZReportsStayOpen.IsOn())
            return;
        header.Tipi = ftKapali;
        if (!GnlFat->Onaylandimi())
            Choose(Tipi, 0);
    }
}

void TGnlFatFrm::AciklamaExit(TComponent*)
{
    if (ControlOrderCheck(Aciklama) && TextOf(Aciklama).isEmpty() && GnlPrm->ACIK_ZORLANSIN == 'E')
        Refuse(Aciklama, 9230);
}

// The actual date of an order is its delivery date, until somebody says otherwise.
void TGnlFatFrm::fiilitarihiEnter(TComponent*)
{
    if ((OrderKinds.contains(AltFat) || OfferKinds.contains(AltFat)) && !WasOpened(*GnlFat) && !fiilitarihi->Modified
        && DateOf(fiilitarihi) != DateOf(Tarih))
        Put(fiilitarihi, DateOf(TeslimTarihi));
}
void TGnlFatFrm::fiilitarihiExit(TComponent*) {}  // the field itself refuses what is no date

// --- switches that follow from customer, number and date

static void RefreshEWaybillSwitch(TGnlFatFrm& form)
{
    const TUstBilgiler& header = form.GnlFat->Ust;
    const bool isNew = !WasOpened(*form.GnlFat), slip = form.AltFat == afAmbarC;
    const bool sent = IsEIrsaliyeRecord(header.FatIrs_No, header.Cari.Kod, form.AltFat,
        slip ? QString(header.CikisYeri) : QString(), header.TesCari.Kod);
    constexpr int draft = 1;  // of its envelope
    // A record already there locks the switch, except on a sales waybill whose envelope is still a
    // draft: afSIrs with state 1 stays open, with another state it closes.
    const bool open = form.FEnable
        && (!sent || (form.AltFat == afSIrs && GetEfatZarfDurum(header.FatIrs_No, afSIrs) != draft));
    ApplyControlRight(form.Ebelge, open, &form.NFDList);
    // This runs at each refresh, so on a new document an open switch is set again every time. A
    // sales waybill gets the tick unless it is an export, other kinds only when a second account
    // is named.
    if (open && isNew)  // an export goes out as its e-invoice
        form.Ebelge->SetChecked(form.AltFat == afSIrs ? !form.IsExportWaybill()
                                                      : !header.TesCari.Kod.isEmpty() || !header.Cari_Kod2.isEmpty());
    if (slip && isNew && !IsBeingMadeOf(*form.GnlFat, Origin::Orders)) {  // a slip to a customer needs no second one
        // Field and picker are switched together, or the account could still be chosen by the
        // button.
        ApplyControlRight(form.DCariKodu, header.CikisYeri != 'F', &form.NFDList);
        form.OpenPicker(form.DCariKodu, header.CikisYeri != 'F');
    }
}

static bool HasInvoiceSeries(const TGnlFatFrm& form, bool archive)
{
    // The number is read from the page, so a series typed just now counts before the header has
    // it.
    return IsEfatSeri(*form.GnlPrm, TextOf(form.Numara), nullptr, archive, false, false, false);
}

// An invoice of the wholesale market is sold as an e-invoice or an e-archive invoice only.
static bool MayBeMarketInvoice(const TGnlFatFrm& form)
{
    // A purchase invoice needs no series, and kinds other than the two invoices never qualify.
    if (form.AltFat != afSFat)
        return form.AltFat == afAFat;
    return form.GnlFat->Ust.Cari.EFaturaCari
        ? form.GnlPrm->EFATUYGULANSIN == 'E' && HasInvoiceSeries(form, false)
        : form.GnlPrm->EARSIVUYGULANSIN == 'E' && HasInvoiceSeries(form, true);
}

void TGnlFatFrm::RefreshHeaderState()
{
    if (Ebelge)
        RefreshEWaybillSwitch(*this);
    if (cmbHalFat)
        ApplyControlRight(cmbHalFat, FEnable && MayBeMarketInvoice(*this), &NFDList);
    if (chbIdis)  // the tracing of building steel
        ApplyControlRight(
            chbIdis, FEnable && (AltFat != afSFat || (TakesEInvoices() && HasInvoiceSeries(*this, false))), &NFDList);
}

// A receipt or issue slip with this number and account is there already.
bool TGnlFatFrm::TransferNumberFree(TXQuery*)
{
    // Both values come from the page and are bound as $1 and $2, so a quote in them needs no
    // escaping. No row found means the number is free for this account.
    return !session->Connection()
                .run("select 1 from tblfatuirs where fatirs_no=$1 and ftirsip in ('8','9') and yedek='X' and "
                     "cari_kodu=$2",
                    {TextOf(Numara).toStdString(), TextOf(DCariKodu).toStdString()})
                ->rows();
}
