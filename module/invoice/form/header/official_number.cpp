#include "module/invoice/form/header/official_number.h"
#include "module/core/text/text.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/header/document_type.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/kind_groups.h"

TIhrIthTip ChosenExportType(const TGnlFatFrm& form) { return TIhrIthTip(ChoiceOf(form.IthIhr_tipi) + 1); }

QString OfficialNumber(const TGnlFatFrm& form, bool onPaper)
{
    QString number;
    if (TextOf(form.Numara).remove('0').isEmpty())
        return number;
    GetGibFatIrsNo(form.AltFat, *form.GnlPrm, form.GnlFat->Ust.Cari, number, onPaper, ChosenExportType(form),
        form.DocumentType->Chosen(), TextOf(form.Numara), DateOf(form.Tarih));
    return number;
}

void TakeOfficialNumber(TTextControl* field, const QString& number)
{
    if (!field)
        return;
    field->SetText(number);
    field->Modified = !number.isEmpty();
}

bool HoldsTypedNumber(const TTextControl* field) { return field && field->Modified && !TextOf(field).isEmpty(); }

void GuardOfficialNumber(TGnlFatFrm& form)
{
    if (form.Gib_Numara)
        form.Gib_Numara->SetReadOnly(EfatNumaraKontrol(form.AltFat, *form.GnlPrm, form.GnlFat->Ust.Cari,
            ChosenExportType(form), form.DocumentType->Chosen(), TextOf(form.Numara), DateOf(form.Tarih)));
}

static void RenewOfficialNumber(TGnlFatFrm& form, const QDateTime& before)
{
    const TGnlFat& document = *form.GnlFat;
    const QDateTime day = DateOf(form.Tarih);
    const TGnlFatNo own = PadLeftChar(TextOf(form.Numara), 15, '0');
    const bool invoice = InvoiceKinds.contains(form.AltFat) && !IsBeingMadeOf(document, Origin::Orders),
               onPaper = IsTicked(form.BForm), newYear = day.date().year() != before.date().year();
    QString ofWaybill;  // that of our e-waybill is its own number with the year
    GibNoYilSonuKontrol(own, ofWaybill, before);
    const bool waybill = !invoice && form.AltFat != afAIrs && newYear && TextOf(form.Gib_Numara) == ofWaybill;
    const bool renewed = !WasOpened(document)
        ? (invoice && !(form.AltFat == afAFat && HoldsTypedNumber(form.Gib_Numara))) || waybill
        : newYear && ((form.AltFat == afSFat && invoice && !onPaper) || form.DocumentType->IsExportWaybill() || waybill)
            && ShowMessageDialog(Msg(4062, "The date moved into another year. Give a"), mkYesNo) == mrYes;
    QString number = renewed ? OfficialNumber(form, onPaper) : QString();
    if (renewed && waybill)
        GibNoYilSonuKontrol(own, number, day);
    if (!number.isEmpty())  // else the supplier gave it, and what was typed stays
        Put(form.Gib_Numara, number);
}

// Official numbers carry the year: a stored document that moves into another one may take a new number, and has its own
// again when it comes back.
void FollowDateWithOfficialNumber(TGnlFatFrm& form, const QDateTime& before)
{
    if (!form.Gib_Numara)
        return;
    const TUstBilgiler& stored = form.GnlFat->EskiUst;
    const int year = DateOf(form.Tarih).date().year();
    if (!WasOpened(*form.GnlFat) || year == before.date().year() || year != stored.Tarih.date().year())
        RenewOfficialNumber(form, before);
    else if (!HoldsTypedNumber(form.Gib_Numara))
        Put(form.Gib_Numara, stored.Gib_Fatirs_No);
    GuardOfficialNumber(form);
}
