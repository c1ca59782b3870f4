/*
 * Sets new prices in the delivery notes or orders that lie within the ranges given. The kind of
 * document decides the captions of the price kinds and the table for picking numbers, and the
 * price kind decides whether a rate date is needed, so a change of the first passes down to the
 * others. The button gathers everything into one request, waits for the engine and reports how
 * many documents were changed and what went wrong.
 */
#include "module/orders/screens/states/repricing_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/invoice/document/kind_rules.h"
#include "module/orders/engine/states/repricing.h"
#include "module/ui/controls/number_typing.h"
#include "module/ui/framework/programs.h"
#include "module/ui/framework/small_windows.h"
#include "platform/ui/questions.h"

const TPickerDef Tsipirsfiyatduzenleme::Documents{"FATREHBER",
    {{"FATIRS_NO", "#1802"}, {"CARI_KODU", "#943"}, {"CARI_ISIM", "#1122"}, {"TARIH", "#503"}, {"ACIKLAMA", "#731"}},
    "#1047"};

// Asks before the form is even built. Unless the answer is yes, the caller gets a null pointer and
// no form.
TForm* OpenRepricing(TComponent& owner)
{
    if (ShowMessageDialog(Msg(1252, "This program changes the prices"), mkYesNo) != mrYes)
        return nullptr;
    return OpenProgram<Tsipirsfiyatduzenleme>(owner);
}

Tsipirsfiyatduzenleme::Tsipirsfiyatduzenleme(TComponent* owner)
    : TFormChild(owner, "sipirsfiyatduzenleme", {.tag = 32069, .catalogue = 1})
{}

void Tsipirsfiyatduzenleme::FormCreate(TComponent* sender)
{
    TFormChild::FormCreate(sender);
    belgetipi->SetStyle(csDropDownList);
    FiyatTipi->SetStyle(csDropDownList);
    // These four captions must stay in the same order as the kinds in AltFat, which goes by the
    // index alone.
    for (const int caption : {1748, 1749, 1750, 1751})
        belgetipi->Items.Add(InvoiceText(caption));
    belgetipi->SetItemIndex(0);
    Tarih.SetYearOf(NeededSession().WorkDate());
    Dovbaztar->SetEditMask(GetDateEditMask());
    Dovbaztar->SetDate(NeededSession().WorkDate());
    CariKod.LinkLabel(5, 2, "CARI_KOD");
    GrupKod.LinkLabel(5, 3, "GRUP_KOD");
    StGrupkod.LinkLabel(4, 22, "GRUP_KOD");
    kod1.LinkLabel(4, 24, "GRUP_KOD");
    kod2.LinkLabel(4, 26, "GRUP_KOD");
    // Called by hand once to fill the price kinds and prepare the number fields for the first
    // kind.
    belgetipiChange(sender);
}

TAltFat Tsipirsfiyatduzenleme::AltFat() const
{
    // With no entry selected the index is -1, which becomes a huge size_t, and at() throws instead
    // of reading past the array.
    return std::array{afSIrs, afAIrs, afSSip, afASip}.at(size_t(belgetipi->ItemIndex()));
}

void Tsipirsfiyatduzenleme::belgetipiChange(TComponent* sender)
{
    // The position in each array is the price kind that is later passed to Reprice, so both need
    // the same order. The loop below may not run past the ten captions.
    constexpr int ofSales[] = {873, 874, 875, 876, 1003, 882, 3355, 3356, 3357, 3358};
    constexpr int ofPurchases[] = {1358, 1359, 1360, 1361, 1003, 881, 3359, 3360, 3361, 3362};
    const TAltFat kind = AltFat();
    // Without the price list system the kinds end before pkList1; with it four lists are added.
    const bool lists = NeededSession().Company().FiatSistemi == 'E';
    FiyatTipi->Items.Clear();
    for (int price = 0; price < (lists ? pkList1 + 4 : pkList1); price++)
        FiyatTipi->Items.Add(InvoiceText(kind == afSIrs || kind == afSSip ? ofSales[price] : ofPurchases[price]));
    FiyatTipi->SetItemIndex(0);
    // The list was refilled and stands at its first entry again, so the rate date has to be
    // enabled or disabled anew.
    FiyatTipiChange(sender);
    // Orders and delivery notes are picked from different tables, so both ends of the range must
    // change together with the kind.
    BelgeNo.From->Picker->LUTableName = BelgeNo.To->Picker->LUTableName = IsOrder(kind) ? "SIPREHBER" : "FATREHBER";
    BelgeNo.Restrict({"FTIRSIP = $1", {QChar(AltFatKod[kind])}});
    BelgeNo.LinkLabel(1, KindProgram(kind).program, "NUMARA");
}

// A price list may be in a currency too.
void Tsipirsfiyatduzenleme::FiyatTipiChange(TComponent*)
{
    // The kinds from pkLineCurrency upwards can need a rate, and with it a date.
    Dovbaztar->SetEnabled(FiyatTipi->ItemIndex() >= pkLineCurrency);
}

void Tsipirsfiyatduzenleme::tamambtnClick(TComponent*)
{
    // A date is demanded only where it is used. Without a valid one nothing is changed and the
    // focus goes to the field.
    if (Dovbaztar->Enabled() && !Dovbaztar->Date().isValid())
        return FocusLater(Dovbaztar);
    TRepriced result;
    {
        // The braces end the waiting window before the result is shown, so the two are never open
        // together.
        const TWaitDialog waiting(Caption());
        result = Reprice({.kind = AltFat(),
            .dates = Tarih.Dates(),
            .number = BelgeNo.Codes(),
            .customer = CariKod.Codes(),
            .customerGroup = GrupKod.Codes(),
            .stockGroup = StGrupkod.Codes(),
            .stockCode1 = kod1.Codes(),
            .stockCode2 = kod2.Codes(),
            .priceKind = FiyatTipi->ItemIndex(),
            .rateDate = Dovbaztar->Date(),
            .onlyWithoutPrice = chkFiyatSifirGec->Checked()});
    }
    // Keeps the message readable: of 23 problems the first 20 are listed, followed by a line for
    // the 3 others.
    constexpr int kMostShown = 20;
    QStringList told{Msg(32070, "Documents with new prices: %1").arg(result.documents)};
    // The line about completion appears only without problems; the number of changed documents is
    // told in either case.
    if (result.problems.isEmpty())
        told.prepend(Msg(1253, "The operation is complete."));
    told += result.problems.mid(0, kMostShown);
    if (result.problems.size() > kMostShown)
        told += Msg(32028, "and %1 more").arg(result.problems.size() - kMostShown);
    ShowMessageDialog(told.join('\n'), mkNotice);
}
