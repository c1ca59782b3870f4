#include "module/core/text/text.h"
#include "module/data/cards/customer.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/header/header_parts.h"
#include "module/invoice/form/header/official_number.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/kind_groups.h"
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
    form.IrsFat->chbBForm->OnExit = Method(this, &Self::chbBFormExit);
    form.Siparisler->CariKodu->OnExit = Method(this, &Self::CariKoduExit);
}

// --- documents that cross the border

void THeaderExits::IthIhr_tipiExit(TComponent*)
{
    if (!form.ControlOrderCheck(form.IthIhr_tipi))
        return;
    if (form.LacksExportType())
        form.RefuseField(form.IthIhr_tipi, 22502);
    else
        form.FollowExportType();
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
    if (form.ControlOrderCheck(form.exportrefnumara) && form.LacksExportReference())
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
    if (!form.ControlOrderCheck(field) || form.CheckOzelKod1(form.Query2, TextOf(field)))
        return;
    field->Clear();
    form.RefuseField(field, 9257);
}

void THeaderExits::PlasKodExit(TComponent*)
{
    if (!form.ControlOrderCheck(form.PlasKod))
        return;
    if (!SameCode(TextOf(form.CariKod), GnlFat->Ust.Cari.Kod)) {
        const QString typed = TextOf(form.PlasKod), offered = GnlFat->Ust.Cari.plasiyer_kodu;
        form.TakeTypedCustomer();  // whoever went back from him, and on by a click, has not got his salesperson yet
        if (form.ActiveControl() == form.CariKod)
            return;
        if (!typed.isEmpty() && typed != offered)
            Put(form.PlasKod, typed);
    }
    if (!form.FindSalesperson(form.Query2, TextOf(form.PlasKod)))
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
