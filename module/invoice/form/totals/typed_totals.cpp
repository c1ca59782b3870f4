// Totals that the user types: the difference to the computed one goes into the rounding.
#include "module/core/format/numbers.h"
#include "module/core/text/text.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/field_rules.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/invoice/params/param_record.h"

// The unit to which the company rounds its totals: a lira, tens, hundreds and so on.
static long double RoundingUnit(const PARAM& parameters)
{
    const int steps = parameters.Yuvarlama;
    return steps >= 2 && steps <= 6 ? std::pow(10.0L, steps - 1) : 1;
}

bool TToplamTab::ConfirmsRounding(TKorEdit* field, double rounding, double stands)
{
    return std::fabs(rounding) <= RoundingUnit(*GnlPrm)
        || Confirms(field, stands,
            Msg(22349, "The rounding becomes %1.").arg(FormatNDSValue(rounding, GnlFat->NDSVal[ndstTutar])));
}

void TToplamTab::RoundTo(TKorEdit* typed)
{
    TUstBilgiler& header = GnlFat->Ust;
    const double wanted = IsFloatText(TextOf(typed)) ? TextToFloat(TextOf(typed)) : header.GenelToplam;
    const double difference = GnlFat->TutarYuvarla((long double)wanted - header.GenelToplam);
    if (difference != 0 && Yuvarlama->Enabled()) {
        const double rounding = GnlFat->TutarYuvarla((long double)header.Yuvarlama + difference);
        if (!ConfirmsRounding(typed, rounding, typed == geneltoplam ? header.GenelToplam : 0))
            return;
        header.Yuvarlama = rounding;
        return TotalsChanged();
    }
    Put(geneltoplam, header.GenelToplam);  // the page shows what will be saved
    if (difference != 0 && typed == geneltoplam)
        form.RefuseField(geneltoplam, 22705);
}

void TToplamTab::YuvarlamaExit(TComponent*)
{
    if (!IsAmount(Yuvarlama->Text()))
        return form.RefuseField(Yuvarlama, 9153);
    const double typed = GnlFat->TutarYuvarla(TextToFloat(Yuvarlama->Text()));
    if (typed != GnlFat->Ust.Yuvarlama) {
        if (!ConfirmsRounding(Yuvarlama, typed, GnlFat->Ust.Yuvarlama))
            return;
        GnlFat->Ust.Yuvarlama = typed;
        TotalsChanged();
    }
    if (!toplamkdv->Enabled())  // else entering that field rounds
        AutoRoundGrandTotal();
}

void TToplamTab::geneltoplamExit(TComponent*) { RoundTo(geneltoplam); }

void TToplamTab::KarsiToplamExit(TComponent*)
{
    if (MatchesOtherTotal(*GnlFat) && KarsiToplam->AsFloat() != 0)
        RoundTo(KarsiToplam);
}

// The company may round its totals to tens, hundreds and so on. Once: a rounding that stands is left alone.
void TToplamTab::AutoRoundGrandTotal()
{
    TUstBilgiler& header = GnlFat->Ust;
    if (!Yuvarlama->Enabled() || header.Yuvarlama != 0)
        return;
    const long double unit = RoundingUnit(*GnlPrm);
    header.Yuvarlama = RoundToDecimals(
        RoundToDecimals(header.GenelToplam / unit, 0) * unit - header.GenelToplam, GnlFat->NDSVal[ndstTutar]);
    if (header.Yuvarlama != 0)  // else a VAT that was typed stands
        TotalsChanged();
}
void TToplamTab::toplamkdvEnter(TComponent*) { AutoRoundGrandTotal(); }

void TToplamTab::KasKodChange(TComponent*) { Put(KasaAdi, FKasaIsim.value(KasKod->ItemIndex())); }

void TToplamTab::ResmiBelgeNumarasiExit(TComponent*)
{
    if (GnlFat->EFaturaVar && form.TakesEInvoices() && !TextOf(ResmiBelgeNumarasi).isEmpty())
        Put(ResmiBelgeNumarasi, PadLeftChar(TextOf(ResmiBelgeNumarasi), 16, '0'));
}
