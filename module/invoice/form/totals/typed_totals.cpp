// Totals that the user types: the difference to the computed one goes into the rounding.
#include "module/core/format/numbers.h"
#include "module/core/text/text.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/totals/given.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/field_rules.h"
#include "module/invoice/form/header/customer_fields.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/invoice/params/param_record.h"

bool TToplamTab::ConfirmsRounding(TKorEdit* field, double rounding, double stands)
{
    return std::fabs(rounding) <= RoundingUnit(*GnlFat)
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

// The company may round its totals to tens, hundreds and so on. What the user rounded stands; what the program did
// follows the total, also in a document that was saved so.
void TToplamTab::AutoRoundGrandTotal()
{
    TUstBilgiler& header = GnlFat->Ust;
    const TUstBilgiler& saved = GnlFat->EskiUst;
    const auto roundingOf = [&](const TUstBilgiler& of) {
        return RoundingOf(*GnlFat, (long double)of.GenelToplam - of.Yuvarlama);
    };
    const double stands = header.Yuvarlama;
    const bool own = stands == 0 || stands == form.OwnRounding
        || (stands == saved.Yuvarlama && stands == roundingOf(saved));
    if (!Yuvarlama->Enabled() || !own || roundingOf(header) == stands)  // else a VAT that was typed stands
        return;
    header.Yuvarlama = form.OwnRounding = roundingOf(header);
    TotalsChanged();
}

// The supplier is owed what his e-invoice asks for, to the kurus, in however many lines its goods stand since they were
// named. Rounding may have cost them a hundredth each: what differs by more is the user's to look at.
void TToplamTab::RoundToEInvoice()
{
    TUstBilgiler& header = GnlFat->Ust;
    const TUstBilgiler& saved = GnlFat->EskiUst;
    if (AltFat != afAFat || ShowsWhatIsStored() || !GnlFat->EFaturaVar || header.Gib_Fatirs_No.isEmpty())
        return;
    const std::optional<TAskedTotal> total = AskedByEInvoice(*GnlFat);
    if (!total)
        return;
    if (total->currency)
        return RoundToForeignEInvoice(*total);
    const double asked = total->asked;
    const auto round = [this](long double amount) { return GnlFat->TutarYuvarla(amount); };
    const auto isOfLines = [this](double amount) {
        return std::fabs(amount) <= RoundingOfLine(*GnlFat) * form.KalemSayisi() + 0.001;
    };
    const double stands = header.Yuvarlama;
    double& given = form.ToEInvoice;  // for the lines as they were
    if (GnlFat->Onaylandimi() && stands == saved.Yuvarlama && round(asked - saved.GenelToplam) == 0
        && isOfLines(stands))
        given = stands;
    const double others = round((long double)stands - given),
                 left = round((long double)asked - header.GenelToplam + given),
                 rounding = isOfLines(left) ? round((long double)others + left) : others;
    if (rounding == stands || !CanPostRounding(rounding))
        return;
    given = round((long double)rounding - others);
    header.Yuvarlama = rounding;
    TotalsChanged();
}

// The rounding is in lira: cents of another currency have no place but the VAT.
void TToplamTab::RoundToForeignEInvoice(const TAskedTotal& total)
{
    const TUstBilgiler& header = GnlFat->Ust;
    const double cents = RoundToDecimals((long double)total.asked - total.owed, 2);
    if (cents == 0 || header.KDV <= 0 || header.DovizBrutToplam <= 0)
        return;
    const long double inLira = cents * header.BrutTutar / header.DovizBrutToplam;
    if (IsMoreThanRounding(*GnlFat, inLira))
        return;
    TakeVatOfPaper(*GnlFat, GnlFat->TutarYuvarla(double(header.KDV + inLira)));
    TotalsChanged();
}

void TToplamTab::toplamkdvEnter(TComponent*) { AutoRoundGrandTotal(); }

void TToplamTab::KasKodChange(TComponent*) { Put(KasaAdi, FKasaIsim.value(KasKod->ItemIndex())); }

void TToplamTab::ResmiBelgeNumarasiExit(TComponent*)
{
    if (GnlFat->EFaturaVar && form.Customer->TakesEInvoices() && !TextOf(ResmiBelgeNumarasi).isEmpty())
        Put(ResmiBelgeNumarasi, PadLeftChar(TextOf(ResmiBelgeNumarasi), 16, '0'));
}
