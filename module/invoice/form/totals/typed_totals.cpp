// Totals that the user types: the difference to the computed one goes into the rounding.
#include "module/core/format/numbers.h"
#include "module/core/settings/special_params.h"
#include "module/core/text/text.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/field_rules.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/invoice/params/param_record.h"

bool TToplamTab::RoundTo(const TWinControl* typed)
{
    TUstBilgiler& header = GnlFat->Ust;
    if (!Yuvarlama || !Yuvarlama->Enabled() || !IsFloatText(TextOf(typed)))
        return false;
    const double wanted = TextToFloat(TextOf(typed));
    if (RoundToDecimals(wanted - header.GenelToplam, GnlFat->NDSVal[ndstTutar]) == 0)
        return false;
    header.Yuvarlama = RoundToDecimals(
        (long double)wanted - header.GenelToplam + header.Yuvarlama, GnlFat->NDSVal[ndstTutar]);
    Put(Yuvarlama, header.Yuvarlama);
    return true;
}

void TToplamTab::YuvarlamaExit(TComponent*)
{
    if (!IsAmount(Yuvarlama->Text()))
        return form.RefuseField(Yuvarlama, 9153);
    const double typed = GnlFat->TutarYuvarla(TextToFloat(Yuvarlama->Text()));
    if (typed != GnlFat->Ust.Yuvarlama) {
        GnlFat->Ust.Yuvarlama = typed;
        TotalsChanged();
    }
    if (!toplamkdv->Enabled())  // else entering that field rounds
        AutoRoundGrandTotal();
}

void TToplamTab::geneltoplamExit(TComponent*)
{
    if (RoundTo(geneltoplam))
        TotalsChanged();
}

void TToplamTab::KarsiToplamExit(TComponent*)
{
    const bool allowed = ReadSettingBool("FATURA", GnlFat->IsSatisTarafi() ? "SATFATKARSITOPLAM" : "ALFATKARSITOPLAM");
    if (allowed && KarsiToplam->AsFloat() != 0 && RoundTo(KarsiToplam))
        TotalsChanged();
}

// The company may round its totals to tens, hundreds and so on. Once: a rounding that stands is left alone.
void TToplamTab::AutoRoundGrandTotal()
{
    TUstBilgiler& header = GnlFat->Ust;
    if (!Yuvarlama || !Yuvarlama->Enabled() || header.Yuvarlama != 0)
        return;
    const int steps = GnlPrm->Yuvarlama;
    const long double unit = steps >= 2 && steps <= 6 ? std::pow(10.0L, steps - 1) : 1;
    header.Yuvarlama = RoundToDecimals(
        RoundToDecimals(header.GenelToplam / unit, 0) * unit - header.GenelToplam, GnlFat->NDSVal[ndstTutar]);
    ToplamlariYaz(false);
}
void TToplamTab::toplamkdvEnter(TComponent*) { AutoRoundGrandTotal(); }

void TToplamTab::KasKodChange(TComponent*) { Put(KasaAdi, FKasaIsim.value(KasKod->ItemIndex())); }

void TToplamTab::ResmiBelgeNumarasiExit(TComponent*)
{
    if (GnlFat->EFaturaVar && form.TakesEInvoices() && !TextOf(ResmiBelgeNumarasi).isEmpty())
        Put(ResmiBelgeNumarasi, PadLeftChar(TextOf(ResmiBelgeNumarasi), 16, '0'));
}
