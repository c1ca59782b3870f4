#include "module/core/format/numbers.h"
#include "module/core/text/text.h"
#include "module/data/cards/customer.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/header/customer_fields.h"
#include "module/invoice/form/header/document_type.h"
#include "module/invoice/form/header/header_parts.h"
#include "module/invoice/form/header/official_number.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/form/known_codes.h"
#include "module/invoice/form/sources/order_tab.h"
#include "module/invoice/form/sources/waybill_invoice_tab.h"
#include "module/invoice/params/param_record.h"

THeaderExits::THeaderExits(TGnlFatFrm& entry) : TFormPart(entry)
{
    using Self = THeaderExits;
    form.IthIhr_tipi->OnExit = Method(this, &Self::IthIhr_tipiExit);
    form.exportrefnumara->OnExit = Method(this, &Self::exportrefnumaraExit);
    form.BForm->OnExit = Method(this, &Self::BFormExit);
    form.Gib_Numara->OnEnter = Method(this, &Self::Gib_NumaraEnter);
    form.Gib_Numara->OnExit = Method(this, &Self::Gib_NumaraExit);
    form.ozelkod1_tablodan->OnExit = Method(this, &Self::ozelkod1_tablodanExit);
    form.PlasKod->OnExit = Method(this, &Self::PlasKodExit);
    form.Farklisube->OnClick = Method(this, &Self::FarklisubeClick);
    form.GidDepo->OnSelect = Method(this, &Self::GidDepoSelect);
    form.UstTS->OnEnter = Method(this, &THeaderExits::UstTSEnter);
    form.Tarih->OnExit = Method(this, &THeaderExits::TarihExit);
    form.TeslimTarihi->OnExit = Method(this, &THeaderExits::TeslimTarihiExit);
    form.fiilitarihi->OnEnter = Method(this, &THeaderExits::fiilitarihiEnter);
    form.OzelKod2->OnExit = Method(this, &THeaderExits::OzelKod2Exit);
    form.Aciklama->OnExit = Method(this, &THeaderExits::AciklamaExit);
    form.Transit_irs->OnClick = Method(this, &THeaderExits::Transit_irsClick);
    form.Bolgf_isk->OnEnter = Method(this, &THeaderExits::Bolgf_iskEnter);
    form.Bolgf_isk->OnExit = Method(this, &THeaderExits::Bolgf_iskExit);
    form.fiyat_artirimi->OnExit = Method(this, &THeaderExits::fiyat_artirimiExit);
    form.IrsFat->chbBForm->OnExit = Method(this, &Self::chbBFormExit);
    form.Siparisler->CariKodu->OnExit = Method(this, &Self::CariKoduExit);
}

// --- documents that cross the border

void THeaderExits::IthIhr_tipiExit(TComponent*)
{
    if (!form.ControlOrderCheck(form.IthIhr_tipi))
        return;
    if (form.DocumentType->LacksTerms())
        form.RefuseField(form.IthIhr_tipi, 22502);
    else
        form.DocumentType->FollowExport();
    if (!form.chbIlac)
        return;
    // Medicine is traced at home only.
    const bool traced = !GnlPrm->EFATIHRACAT || AltFat != afSIrs || ChosenExportType(form) == ftIhrKayit;
    ApplyControlRight(form.chbIlac, traced, &form.NFDList);
    if (!traced)
        Tick(form.chbIlac, false);
}

void THeaderExits::exportrefnumaraExit(TComponent*)
{
    if (ExportRefNoVar(*GnlFat, TextOf(form.exportrefnumara)))
        form.Report(Msg(3275, "Another document uses this export"));
    if (form.ControlOrderCheck(form.exportrefnumara) && form.DocumentType->LacksReference())
        form.RefuseField(form.exportrefnumara, 9236);
}

// --- official numbers

// On a paper invoice ("B formu") the supplier's own number is the official one, unless somebody typed another.
void THeaderExits::BFormExit(TComponent*)
{
    if (AltFat != afAFat || WasOpened(*GnlFat) || HoldsTypedNumber(form.Gib_Numara)
        || IsBeingMadeOf(*GnlFat, Origin::Orders))
        return;
    if (const QString number = OfficialNumber(form, form.BForm->Checked()); !number.isEmpty())
        Put(form.Gib_Numara, number);
}

void THeaderExits::chbBFormExit(TComponent*)
{
    if (AltFat != afAIrs || IsBeingMadeOf(*GnlFat, Origin::Orders))
        return;
    const TIrsFatTab& page = *form.IrsFat;
    if (HoldsTypedNumber(page.GibIrsFat))
        return;
    QString number;
    GetGibFatIrsNo(afAFat, *GnlPrm, GnlFat->Ust.Cari, number, page.chbBForm->Checked(), ftBosTip, ftBos,
        TextOf(page.YenFatNo), DateOf(page.FatTar));
    if (!number.isEmpty())
        Put(page.GibIrsFat, number);
}

void THeaderExits::Gib_NumaraEnter(TComponent*)
{
    if (AltFat == afSIrs)
        GuardOfficialNumber(form);
}

// The number of a received e-document has sixteen places.
void THeaderExits::Gib_NumaraExit(TComponent*)
{
    const bool invoice = AltFat == afAFat && GnlPrm->EFATUYGULANSIN == 'E',
               waybill = (AltFat == afAIrs || AltFat == afAmbarG) && GnlPrm->EIRSALIYE;
    const QString number = TextOf(form.Gib_Numara);
    if (number.isEmpty() || (!invoice && !waybill))
        return;
    const bool registered = GetEfatCariTarih(GnlFat->Ust.Cari, DateOf(form.Tarih));
    if (invoice ? registered : !registered)
        TakeOfficialNumber(form.Gib_Numara, PadLeftChar(number, 16, '0'));
}

// --- codes

void THeaderExits::ozelkod1_tablodanExit(TComponent*)
{
    TEdit* const field = form.ozelkod1_tablodan;
    if (!form.ControlOrderCheck(field) || SpecialCode1Exists(*form.Query2, TextOf(field)))
        return;
    field->Clear();
    form.RefuseField(field, 9257);
}

void THeaderExits::PlasKodExit(TComponent*)
{
    if (!form.ControlOrderCheck(form.PlasKod))
        return;
    if (!SalespersonExists(*form.Query2, TextOf(form.PlasKod)))
        form.RefuseField(form.PlasKod, 9258);
}

void THeaderExits::FarklisubeClick(TComponent*)
{
    if (GnlFat && form.ActiveControl() == form.Farklisube)
        GnlFat->Ust.SipIrsFatFlag = form.Farklisube->Checked() ? QChar('P') : QChar();
}

void THeaderExits::GidDepoSelect(TComponent*)  // the name of a branch may be longer than the field
{
    form.GidDepo->SetHint(TextOf(form.GidDepo).section('-', 1));
}

void THeaderExits::CariKoduExit(TComponent*)  // of the order page
{
    TEdit* const field = form.Siparisler->CariKodu;
    if (!TextOf(field).isEmpty() && !CariKodVarMi(TextOf(field), *form.Query2))
        form.RefuseField(field, 9231);
}

// --- transport and region

void THeaderExits::fiyat_artirimiExit(TComponent*)
{
    GnlFat->Ust.TesCari.NAKLIYE_KATSAYISI = ParseAmount(form.fiyat_artirimi->Text());
}

void THeaderExits::Bolgf_iskEnter(TComponent*)
{
    if (WasOpened(*GnlFat) && GnlFat->Ust.Gen_Isk[3].Oran > 0)
        form.Bolgf_isk->SetFloat(GnlFat->Ust.Gen_Isk[3].Oran);
}

// The region's difference of a saved document also goes into its lines, when the user wants that.
void THeaderExits::Bolgf_iskExit(TComponent*)
{
    TUstBilgiler& ust = GnlFat->Ust;
    const double typed = ParseAmount(form.Bolgf_isk->Text());
    if (typed == ust.Bolge_Farki_Isk)
        return;
    ust.Bolge_Farki_Isk = typed;
    if (!WasOpened(*GnlFat) || ShowMessageDialog(Msg(2546, "Carry the regional discount into the"), 1) != 6)
        return;
    form.Edit->Change([&] {
        for (const TGnlKalemPtr& line : GnlFat->FGnlKalemler.KlmList())
            line->BolgFarr = line->STra_GCMIK2 = typed;
        return true;
    });
    ShowMessageDialog(Msg(2547, "The lines were updated."), 2);
}

// --- other fields

void THeaderExits::UstTSEnter(TComponent*)
{
    if (AltFat == afAIrs && GnlPrm->TRANSIT_IRS == 'E')
        for (TWinControl* field :
            {static_cast<TWinControl*>(form.TeslimatGrp), static_cast<TWinControl*>(form.fiyat_artirimi)})
            if (field)
                field->SetVisible(IsTicked(form.Transit_irs));
}

// Goods of a purchase that go straight on to a customer, or an invoice that stands for a day of the cash register.
void THeaderExits::Transit_irsClick(TComponent* sender)
{
    TUstBilgiler& header = GnlFat->Ust;
    const bool on = form.Transit_irs->Checked();
    const auto mark = [&](TFlag flag) { on ? GnlFat->Flagler += flag : GnlFat->Flagler -= flag; };
    if (AltFat == afAIrs) {
        UstTSEnter(sender);
        mark(fgTransIrs);
        if (on && !header.Cari_Kod2.isEmpty() && CariBilgiGetir(header.Cari_Kod2, header.TesCari, *form.Query2))
            form.FillDeliveryBlock(true);
    } else if (AltFat == afSFat) {
        mark(fgZRaporu);
        header.SipIrsFatFlag = on ? QChar('Z') : QChar();
        if (!on || ZReportsStayOpen.IsOn())
            return;
        header.Tipi = ftKapali;
        if (!GnlFat->Onaylandimi())
            Choose(form.Tipi, 0);
    }
}

void THeaderExits::AciklamaExit(TComponent*)
{
    if (form.ControlOrderCheck(form.Aciklama) && TextOf(form.Aciklama).isEmpty() && GnlPrm->ACIK_ZORLANSIN == 'E')
        form.Refuse(form.Aciklama, 9230);
}

// The actual date of an order is its delivery date, until somebody says otherwise.
void THeaderExits::fiilitarihiEnter(TComponent*)
{
    if ((OrderKinds.contains(AltFat) || OfferKinds.contains(AltFat)) && !WasOpened(*GnlFat)
        && !form.fiilitarihi->Modified && DateOf(form.fiilitarihi) != DateOf(form.Tarih))
        Put(form.fiilitarihi, DateOf(form.TeslimTarihi));
}

static const TSpecialParam deliveryNotBefore{
    "FATURA", "TESLIMTARKUCUKOLMASIN", 43110, "The day of delivery cannot be before the date of the document."};

void THeaderExits::TeslimTarihiExit(TComponent*)
{
    if (deliveryNotBefore.IsOn() && DateOf(form.TeslimTarihi) < DateOf(form.Tarih))
        form.Refuse(form.TeslimTarihi, 3699);
}
