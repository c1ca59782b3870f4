// Fields of the header that belong together: the customer that is shown, the type, the switches that follow from both.
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/data/cards/customer.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"

bool TGnlFatFrm::ControlOrderCheck(const TWinControl* left) const
{
    if (left && SayfaKontrol->ActivePage() == KalemTS && IsLineGridActive())
        return true;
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

bool TGnlFatFrm::IsWalkIn() const { return TextOf(CariKod) == QString(15, '0'); }

void TGnlFatFrm::ShowCustomerFields()
{
    const TUstBilgiler& header = GnlFat->Ust;
    const TCariMas& customer = header.Cari;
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

// --- type of the document

static bool IsAbroad(TFatTip type) { return type == ftIhracat || type == ftYurtDisi; }

bool TGnlFatFrm::TipiFieldEditable()
{
    return !InvoiceKinds.contains(AltFat) || !GnlFat || GnlFat->Ust.Tipi != ftMuhtelIf;
}

void TGnlFatFrm::TipiChange(TComponent*)
{
    if (TevkifatIade)
        TevkifatIade->SetEnabled(IsReturn(ChosenType()));
}

// A stored document keeps what its lines depend on: the former type comes back, with the reason.
bool TGnlFatFrm::RefuseType(int message)
{
    ShowMessageDialog(FormText(message), mkNotice);
    ChooseType(GnlFat->Ust.Tipi);
    return false;
}

bool TGnlFatFrm::TypeMayChange()
{
    const TUstBilgiler& header = GnlFat->Ust;
    const TFatTip stored = header.Tipi, chosen = ChosenType();
    const bool hasLines = GnlFat->FGnlKalemler.KalemAdedi() > 0;
    if (header.BaglantiNo > 0 && AltFat < afDepo && header.BaglantiTipi != TFatTipler()
        && !header.BaglantiTipi.contains(chosen))
        return RefuseType(header.BaglantiTipi.contains(ftIade) ? 2017 : 2016);
    if (GnlFat->IsYeni() && !hasLines)
        return true;
    if (AltFat < afDepo && GnlPrm->IADETESMIK == 'E' && IsReturn(stored) != IsReturn(chosen))
        for (int i = 0; i < GnlFat->FGnlKalemler.KalemAdedi(); i++)
            if (!GnlFat->FGnlKalemler.GetKalem(i)->STra_SIPNUM.isEmpty())
                return RefuseType(4929);
    return IsAbroad(stored) == IsAbroad(chosen) || RefuseType(1874);
}

void TGnlFatFrm::TipiExit(TComponent*)
{
    if (!ControlOrderCheck(Tipi) || !TypeMayChange())
        return;
    const bool abroad = IsAbroad(ChosenType());
    for (TCheckBox* box : {Faturalasmayacak.get(), chbYatirimTesvik.get()})
        if (box) {
            box->SetEnabled(!abroad);
            if (abroad)
                box->SetChecked(false);
        }
    SetupExportTypeList(true);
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
        if (on && !header.Cari_Kod2.isEmpty() && CariBilgiGetir(header.Cari_Kod2, header.TesCari, *Query2))
            FillDeliveryBlock(true);
    } else if (AltFat == afSFat) {
        mark(fgZRaporu);
        header.SipIrsFatFlag = on ? QChar('Z') : QChar();
        if (!on || ReadSettingBool("FATURA", "ZRAPORACIK"))
            return;
        header.Tipi = ftKapali;
        if (GnlFat->IsYeni())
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
    if ((OrderKinds.contains(AltFat) || OfferKinds.contains(AltFat)) && GnlFat->IsYeni()
        && DateOf(fiilitarihi) != DateOf(Tarih))
        Put(fiilitarihi, DateOf(TeslimTarihi));
}
void TGnlFatFrm::fiilitarihiExit(TComponent*) {}  // the field itself refuses what is no date

// --- switches that follow from customer, number and date

void TGnlFatFrm::RefreshHeaderState()
{
    if (!Ebelge)
        return;
    const TUstBilgiler& header = GnlFat->Ust;
    const bool sent = IsEIrsaliyeRecord(header.FatIrs_No, header.Cari.Kod, AltFat,
        AltFat == afAmbarC ? QString(header.CikisYeri) : QString(), header.TesCari.Kod);
    Ebelge->SetEnabled(GnlPrm->EIRSALIYE && (AltFat == afSIrs || !sent));
    const bool named = !header.TesCari.Kod.isEmpty() || !header.Cari_Kod2.isEmpty();
    if (!Ebelge->Enabled() && !sent)
        Ebelge->SetChecked(false);
    else if (Ebelge->Enabled() && GnlFat->IsYeni())
        Ebelge->SetChecked(AltFat == afSIrs || named);
}

// A receipt or issue slip with this number and account is there already.
bool TGnlFatFrm::TransferNumberFree(TXQuery*)
{
    return !session->Connection()
                .run("select 1 from tblfatuirs where fatirs_no=$1 and ftirsip in ('8','9') and yedek='X' and "
                     "cari_kodu=$2",
                    {TextOf(Numara).toStdString(), TextOf(DCariKodu).toStdString()})
                ->rows();
}
