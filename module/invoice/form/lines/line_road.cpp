// Where Enter stops in a line: the stock, its quantity, its price, and what the line cannot do without. Tab visits
// every field. What else a company fills in each line it ticks among the parameters.
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/invoice/form/lines/line_editor.h"
#include "platform/ui/chosen_field.h"

static bool IsFilled(const TWinControl* field)
{
    static const QRegularExpression value("[^0 _.,/-]");  // neither a zero nor the mask of a date
    const auto* edit = dynamic_cast<const TCustomEdit*>(field);
    return field && (!edit || edit->Text().contains(value));
}

static const TSpecialParam enterWarehouse{"FATURA", "ENTERDEPO", 1, 10}, enterUnit{"FATURA", "ENTERBIRIM", 1, 10},
    enterExtra{"FATURA", "ENTEREKALAN", 1, 10}, enterFreeGoods{"FATURA", "ENTERMALFAZLASI", 1, 10},
    enterDiscount{"FATURA", "ENTERISKONTO", 1, 10}, enterCurrency{"FATURA", "ENTERDOVIZ", 1, 10},
    enterVat{"FATURA", "ENTERKDV", 1, 10}, enterDates{"FATURA", "ENTERTARIH", 1, 10};

static bool IsChosen(const QString& name)  // by the company
{
    static const QHash<QString, const TSpecialParam*> settings{{"DepoKod", &enterWarehouse}, {"GDKod", &enterWarehouse},
        {"FarkliBirim", &enterUnit}, {"FiyatBirimi", &enterUnit}, {"EkAlan1", &enterExtra}, {"EkAlan2", &enterExtra},
        {"Miktar2", &enterExtra}, {"Malfazlasi", &enterFreeGoods}, {"KoliMalFazlasi", &enterFreeGoods},
        {"Tutarmi", &enterDiscount}, {"Iskonto1", &enterDiscount}, {"Iskonto2", &enterDiscount},
        {"iskonto3", &enterDiscount}, {"Iskonto4", &enterDiscount}, {"iskonto5", &enterDiscount},
        {"iskonto6", &enterDiscount}, {"DovTip", &enterCurrency}, {"DovKur", &enterCurrency}, {"SatKDV", &enterVat},
        {"Odegun", &enterDates}, {"vadetar", &enterDates}, {"SipTesTar", &enterDates}, {"YuklemeTar", &enterDates},
        {"FiiliTar", &enterDates}};
    const TSpecialParam* setting = settings.value(name);
    return setting && setting->IsOn();
}

static bool WorkOrdersAreOpen()
{
    TXQuery q;
    return q.RecSQL("Select ISEMRINO From ISEMRI Where Coalesce(KAPALI, 'H') <> 'E' Limit 1");
}

bool AsksCostCentre(const TGnlFatFrm& f)
{
    return f.AltFat == afAmbarC && f.GnlFat->Ust.CikisYeri == 'M' && f.GnlPrm->AMBARCIKISTAKODDEGIS == 'E';
}

static const TSpecialParam enterPassesPrice{"FATURA", "ENTERFIYATGEC", 1, 10}, enterAll{"FATURA", "ENTERHEPSI", 1, 10};

static bool StopsIn(TGnlFatFrm& f, const TWinControl* from, const TWinControl* field)
{
    const PARAM& prm = *f.GnlPrm;
    const auto is = [field](auto... some) { return (... || (field == some)); };
    if (!f._KalemGrp->Contains(field)
        || is(f.KalemEkleDuzeltEdit.get(), f.Kod.get(), f.Miktar.get(), f.Tutar.get(),
            f.GDKod.get()))  // the depot of the line before is proposed: Enter leads the same way in each of them
        return true;
    // a barcode may have named the size: what is typed next is a quantity
    if (f.dbyapkod && f.dbyapkod->Contains(field))
        return !(from == f.Kod && f.FlagBarkod && IsFilled(f.dbyapkod->dbeYapKod));
    const bool afterCurrency = f.DovTip && from == f.DovTip;
    const int currency = afterCurrency
        ? f.DovTip->Text().toInt()  // the line has it once that is left
        : line_editor::IntegerIn(*f.KalemQ, "STHAR_DOVTIP");
    const bool foreign = f.DovFiyat && f.DovFiyat->CanFocus() && currency;
    if (is(f.Fiyat.get(), f.DovFiyat.get())) {  // the one follows from the other
        const bool passed = !afterCurrency && enterPassesPrice.IsOn() && IsFilled(field);
        return !passed && ((field == f.DovFiyat) == foreign || IsChosen("DovTip"));
    }
    if (is(f.SiparisNo.get(), f.TalepNo.get()) && IsFilled(field))  // proposed: leaving it takes the source line over
        return true;
    if ((is(f.SipKont.get()) && IsFilled(f.SiparisNo)) || (is(f.IrsKont.get()) && IsFilled(f.IrsaliyeNo))
        || (is(f.TalepKont.get()) && IsFilled(f.TalepNo)))  // which of its lines
        return true;
    if ((is(f.SubeKodu.get()) && f.IsDifferentBranchOrder()) || (is(f.AmbarEkAcik.get()) && AsksCostCentre(f))
        || (is(f.DepoKod.get()) && IsTransfer(f.AltFat) && prm.C_Yedek7 == 'E'))  // asked for in each line
        return true;
    if (is(f.Miktar2.get()) && (!f.Miktar->Enabled() || prm.OlcuBirimiTablodan == 'D'))  // parcels; measured goods
        return true;
    if (f.IsemriNo && f.IsemriNo->Contains(field))  // a work order names what its line takes
        return !IsFilled(field) && WorkOrdersAreOpen();
    if (is(f.EkAlan1.get()) && (prm.EBAT_GIRILECEK == 'E' || prm.MiktarNetlestirilsin == 'E'))  // gives the quantity
        return true;
    if (is(f.Odegun.get(), f.vadetar.get()))  // the company wants them asked for in each line
        return true;
    if (is(f.IadeFatNo.get()) && f.LineCodeChanged(f.FGnlKalem.STra_KOD))  // it is proposed as the goods before had it
        return true;
    const bool needed = is(f.DepoKod.get(), f.Proje.get(), f.MuhRefKod.get(), f.AmbarEkAcik.get(), f.MuhasebeKodu.get(),
        f.stra_PlasKod.get(), f.IadeFatNo.get(), f.IadeMlyt.get(), f.KunyeNo.get(), f.MalSahibi.get(),
        f.MalSahibiTCKN.get(), f.SarjSeri.get(), f.KalemIstisnaKod.get(), f.OTVFiyat.get(), f.dovOTVFiyat.get());
    if (IsChosen(field->Name()) || (needed && !IsFilled(field)))
        return true;
    const bool passesFilled = from == f.Kod && field->TabOrder() < f.Miktar->TabOrder();
    return enterAll.IsOn() && !(passesFilled && IsFilled(field));
}

TWinControl* NextStop(TGnlFatFrm& f, const TWinControl* from)
{
    TWinControl* next = f.FindNext(from, true);
    for (int i = 0; i < 100 && next && !StopsIn(f, from, next); i++)
        next = f.FindNext(next, true);
    return next;
}

void FocusAfterStock(TGnlFatFrm& f)
{
    if (IsHizmetKodu(f.FGnlKalem.STra_KOD) && f.Isim && f.Isim->CanFocus())
        return FocusAndSelect(ChosenOr(f.Isim), false);
    FocusAndSelect(ChosenOr(NextStop(f, f.Kod)), true);
}

bool PassesDate(const TGnlFatFrm& f)
{
    for (const TKorMaskEdit* date : {f.FatEntTar.get(), f.fiilitarihi.get(), f.DovBTar.get()})
        if (date && date == f.ActiveControl())
            return date->Text() == f.Tarih->Text() && !enterDates.IsOn();
    return false;
}
