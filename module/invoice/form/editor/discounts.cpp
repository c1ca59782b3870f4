/*
 * Keeps the discounts of a line, their kinds and its payment term in step between the form, the
 * row and the line record. The first discount differs from the other five: Isk_Flag says whether
 * it is a rate or an amount, and an amount in a currency is kept in KalemDetay.Iskonto1DovTut,
 * while STHAR_SATISK holds it multiplied by the rate. IsForeign and First decide which figure
 * counts, ShowFirst brings it to the field, and TakeFirst takes it back from there. A change of
 * term goes through FollowTerm, which may set one of the six from a condition.
 */
#include "module/invoice/form/editor/discounts.h"
#include "module/conditions/conditions.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/field_rules.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/params/param_record.h"

TDiscountFields::TDiscountFields(TGnlFatFrm& entry) : TEditorFields(entry)
{
    // One handler serves all six fields and finds out by NumberOf which one was left. The slash
    // that turns an amount into a rate works from the second on, since the first can be an amount
    // itself.
    for (int n = 1; n <= 6; n++) {
        Field(n)->OnExit = Method(this, &TDiscountFields::RateExit);
        KindField(n)->OnExit = Method(this, &TDiscountFields::KindExit);
        if (n > 1)
            Field(n)->OnKeyPress = Method(this, &TDiscountFields::RateKeyPress);
    }
    form.IskDovTip->OnExit = Method(this, &TDiscountFields::IskDovTipExit);
    form.Tutarmi->OnExit = Method(this, &TDiscountFields::TutarmiExit);
    form.Tutarmi->OnClick = Method(this, &TDiscountFields::TutarmiClick);
    form.Odegun->OnExit = Method(this, &TDiscountFields::OdegunExit);
    form.vadetar->OnExit = Method(this, &TDiscountFields::vadetarExit);
}

TTextControl* TDiscountFields::Field(int n) const
{
    TTextControl* const fields[] = {
        form.Iskonto1, form.Iskonto2, form.iskonto3, form.Iskonto4, form.iskonto5, form.iskonto6};
    return fields[n - 1];
}

TTextControl* TDiscountFields::KindField(int n) const
{
    TTextControl* const fields[] = {
        form.Iskonto1tip, form.Iskonto2tip, form.Iskonto3tip, form.Iskonto4Tip, form.Iskonto5Tip, form.Iskonto6tip};
    return fields[n - 1];
}

// Accepts only one of the twelve discount and kind fields: the search has no other end.
int TDiscountFields::NumberOf(const TComponent* field) const
{
    int n = 1;
    while (Field(n) != field && KindField(n) != field)
        n++;
    return n;
}

// ---- An amount typed as a discount

// The rate that takes this amount off the price that the discounts before it have left.
double TDiscountFields::RateFromAmount(int n)
{
    // Follows the price down to what this discount applies to. Where prices include VAT and it is
    // taken out first, 120 at 20 % starts as 100.
    const TAmountRules rules = AmountRules(*GnlFat);
    long double base = row.Number("STHAR_BF");
    if (GnlFat->Ust.KDV_Dahilmi && rules.vatFirst)
        base /= 1 + row.Number("STHAR_KDV") / 100;
    const double quantity = row.Number("STHAR_GCMIK"), free = row.Number("STHAR_MALFISK"),
                 all = quantity + free + row.Number("EXPORTMIK");
    // Free goods lower the price of each piece: with 10 paid and 2 free, 120 becomes 100.
    if (free != 0 && all != 0)
        base *= quantity / all;
    for (int i = 1; i < n; i++) {
        const double rate = row.Number(DiscountColumn(i));
        // A first discount that is an amount is subtracted, while every other one is a rate. 10 %
        // on 100 leaves 90 if discounts are taken from the price, else 100 / 1.1 = 90.91.
        if (i == 1 && form.FGnlKalem.Isk_Flag == itTutar)
            base -= rate;
        else
            base = rules.discountsFromPrice ? base * (1 - rate / 100) : base / (1 + rate / 100);
    }
    // An amount of 9 on a base of 90 gives 10 %. A base of 0 gives 0 instead of a division by
    // zero.
    return base != 0 ? double(ParseAmount(Field(n)->Text()) / base * 100) : 0;
}

void TDiscountFields::RateKeyPress(TComponent* field, char16_t& key)
{
    if (key != '/')
        return;
    // The slash is only a command, and clearing the key keeps it out of the text. The amount has
    // to be read from the field before the row receives the rate.
    key = 0;
    const int n = NumberOf(field);
    row.Type(DiscountColumn(n), RateFromAmount(n));
    form.SelectNext();
}

// ---- Limits and kinds

static bool KindExists(TXQuery& q, int kind)
{
    return q.RecSQL(
        TXQuery::SQLWithNoLock("Select ISKONTOTIP From ISKONTIP Where ISKONTOTIP = " + QString::number(kind)));
}

// Serves the line and the header: n from 1 up is a discount of the line, while 0 and below stand
// for entry -n of Gen_Isk. Kind 0 means none and is not looked up; a positive one must exist in
// ISKONTIP.
void TDiscountFields::LeaveKind(TTextControl* field, int n)
{
    const int kind = StrToIntNoSeparators(field->Text());
    if (!IsIntegerText(field->Text()) || (kind > 0 && !KindExists(*form.Query, kind)))
        return form.RefuseField(field, 9154);
    if (n > 0)
        row.Set(DiscountKindColumn(n), kind);
    else
        GnlFat->Ust.Gen_Isk[-n].Tip = kind;
}

void TDiscountFields::KindExit(TComponent* field)
{
    const int n = NumberOf(field);
    LeaveKind(KindField(n), n);
}

void TDiscountFields::RateExit(TComponent* field)
{
    const int n = NumberOf(field);
    // The first may be an amount, for which the limit of 100 does not hold, so TakeFirst decides.
    // The others are rates, and exactly 100 is still accepted.
    if (n == 1)
        TakeFirst();
    else if (form.KalemQ->Active() && form.ControlOrderCheck(Field(n)) && row.Number(DiscountColumn(n)) > 100)
        form.RefuseField(Field(n), 9155);
}

void TDiscountFields::IskDovTipExit(TComponent*)
{
    const int currency = StrToIntNoSeparators(form.IskDovTip->Text());
    // 0 is accepted for every line; any other currency must be that of the line, whose rate is
    // used to convert the amount.
    if (currency != 0 && currency != row.Integer("STHAR_DOVTIP")) {
        HataForm->Ekle(
            true, 0, 0, THataTip::htIkaz, "İskonto döviz tipi fatura kalemindeki döviz tipiyle uyumlu değildir.");
        return FocusAndSelect(form.IskDovTip, true);
    }
    if (std::exchange(form.FGnlKalem.KalemDetay.IskontoDovTip, currency) != currency)
        TakeFirst();  // what stands there is meant in it
}

// ---- Discounts out of rules

void TDiscountFields::FollowTerm()
{
    // The condition names the discount that depends on the term. Outside 1 to 6 there is none; and
    // if KOSVADEGUN has no row for exactly this number of days, the discount stays as it was.
    const int slot = form.Kosuldetay.VADEHANGIISK;
    if (slot < 1 || slot > 6 || !Field(slot))
        return;
    if (form.Query->RecSQL(TXQuery::SQLWithNoLock(
            "Select ISKONTO From KOSVADEGUN Where VADEKODU = " + QuotedSQLStr(form.Kosuldetay.vadekodu)
            + " And VADEGUNU = " + QString::number(row.Integer("STHAR_ODEGUN"))))) {
        row.Set(DiscountColumn(slot), form.Query->Fields(0).AsFloat());
        row.Set(DiscountKindColumn(slot), int(form.Kosuldetay.VADEISKONTOTIPI));
        ShowFirst();
    }
}

static const TSpecialParam termsWithoutPharmacy{"FATURA", "ECZACIISKHESAPLAMA", 43636,
    "Codes, with ; between them, of conditions that give pharmacists", TSpecialParam::Text};

// Pharmacists buy at the price that the law gives them: the difference is the first discount.
void TDiscountFields::FollowLegalPrice()
{
    const QChar lists = NeededSession().Company().FiatSistemi;
    const int currency = row.Integer("STHAR_DOVTIP");
    // The result is a percentage, so the flag must say so. It is set before the checks below, and
    // therefore also for a line that leaves here without a new discount.
    form.FGnlKalem.Isk_Flag = itOran;
    if (row.Number("STHAR_BF") <= 0
        || (lists != 'E' && !(lists == 'H' && (currency == 0 || GnlPrm->satisfiat_dovfiat == 'E'))))
        return;
    // The comparison is made in the currency of the line and without VAT: 110 including 10 %
    // counts as 100, and a legal price of 80 then gives a discount of 20 %. If the legal price is
    // 0 or not lower, the discount that stands there is kept.
    double price = currency > 0 ? row.Number("STHAR_DOVFIAT") : row.Number("STHAR_BF");
    if (GnlFat->Ust.KDV_Dahilmi)
        price = RoundToDecimals((long double)price / (row.Number("STHAR_KDV") / 100 + 1), GnlFat->NDSVal[ndstTutar]);
    if (termsWithoutPharmacy.Value().split(';', Qt::SkipEmptyParts).contains(row.Text("KOSULKODU")))
        row.Set("STHAR_SATISK", 0);
    else if (const double legal = GetEczaciFiyat(form.FGnlKalem, GnlFat->Ust, GnlFat->Ust.Tarih);
             legal > 0 && legal < price)
        row.Set("STHAR_SATISK", (price - legal) / price * 100);
    ShowFirst();
}

// The first may be an amount by the piece, also in the currency of the line.
bool TDiscountFields::IsForeign() const
{
    return form.FGnlKalem.Isk_Flag == itTutar && form.FGnlKalem.KalemDetay.IskontoDovTip != 0;
}

double TDiscountFields::First() const
{
    return IsForeign() ? form.FGnlKalem.KalemDetay.Iskonto1DovTut : row.Number("STHAR_SATISK");
}

void TDiscountFields::ShowFirst()
{
    if (form.Iskonto1 && form.Iskonto1->AsFloat() != First())
        form.Iskonto1->SetFloat(First());
}

// A new rate changes only the converted figure: 2 by the piece at a rate of 30 puts 60 into
// STHAR_SATISK, and Iskonto1DovTut stays 2. An amount in another currency than the line's is left
// alone, as this rate is not its own.
void TDiscountFields::FollowRate(double rate)
{
    const TGnlKalemDetay& agreed = form.FGnlKalem.KalemDetay;
    if (IsForeign() && agreed.IskontoDovTip == row.Integer("STHAR_DOVTIP"))
        row.Restate("STHAR_SATISK", agreed.Iskonto1DovTut * rate);
}

void TDiscountFields::TakeFirst()
{
    if (!form.KalemQ->Active())
        return;
    const double typed = ParseAmount(form.Iskonto1->Text());
    // Without the box Tutarmi the user cannot say which he means, so a changed figure is a rate.
    // An unchanged one keeps its flag, and an amount from a condition survives a mere pass through
    // the field. The limit below relies on the flag set here.
    if (!form.Tutarmi && typed != First())  // a condition may have named an amount
        form.FGnlKalem.Isk_Flag = itOran;
    if (form.FGnlKalem.Isk_Flag == itOran && typed > 100)
        return form.RefuseField(form.Iskonto1, 9155);
    double discount = typed;
    if (IsForeign()) {
        form.FGnlKalem.KalemDetay.Iskonto1DovTut = typed;
        discount = typed * ParseAmount(form.DovKur ? form.DovKur->Text() : QString());
    }
    // Only a figure that the user has typed is entered as typed; one that changed by its currency
    // or rate is restated. Modified is cleared at once, so that leaving the field again does not
    // count as typing.
    if (std::exchange(form.Iskonto1->Modified, false))
        row.Type("STHAR_SATISK", discount);
    else if (discount != row.Number("STHAR_SATISK"))
        row.Restate("STHAR_SATISK", discount);
}

void TDiscountFields::TutarmiClick(TComponent*)
{
    // A currency makes sense only for an amount, and only where the line's own currency field is
    // open.
    ApplyControlRight(form.IskDovTip, form.Tutarmi->Checked() && form.DovTip && form.DovTip->Enabled(), &form.NFDList);
}

void TDiscountFields::TutarmiExit(TComponent*)
{
    // Has to be read before the flag changes, since IsForeign depends on it.
    const bool wasForeign = IsForeign();
    form.FGnlKalem.Isk_Flag = form.Tutarmi->Checked() ? itTutar : itOran;  // whichever way he goes on
    if (!wasForeign || IsForeign())
        return;
    // Only an amount in a currency that becomes a rate gets this far. TakeFirst then reads the
    // same figure as a rate: 2 that stood as 60 in STHAR_SATISK becomes 2 %, and more than 100 is
    // refused.
    form.FGnlKalem.KalemDetay.IskontoDovTip = 0;  // a rate has none
    Put(form.IskDovTip, 0.0);
    TakeFirst();
}

// ---- Payment term

static const TSpecialParam termDiscountAgain{
    "FATURA", "ISKONTOVADEUYGULA", 43409, "Another term of a stored line renews the discount that depends"};

void TDiscountFields::OdegunExit(TComponent*)
{
    if (!form.KalemQ->Active())
        return;
    // The days and the due date express the same term, counted from the date of the document; each
    // handler writes the other's column. The discount of a stored line is left alone unless the
    // parameter asks for its renewal.
    row.Set("VADE_TARIHI", GnlFat->Ust.Tarih.addDays(row.Integer("STHAR_ODEGUN")));
    if (form.ConditionsApply() && (row.IsNew() || termDiscountAgain.IsOn()))
        FollowTerm();
}

void TDiscountFields::vadetarExit(TComponent*)
{
    if (!form.KalemQ->Active())
        return;
    const QDateTime due = row.Date("VADE_TARIHI");
    if (IsZeroDate(due))
        return form.ControlOrderCheck(form.vadetar) ? form.RefuseField(form.vadetar, 9156) : void();
    // The days must be in the row before FollowTerm, which looks up the discount by them. They are
    // negative if the due date lies before that of the document.
    row.Set("STHAR_ODEGUN", int(GnlFat->Ust.Tarih.daysTo(due)));
    if (form.ConditionsApply() && (row.IsNew() || termDiscountAgain.IsOn()))
        FollowTerm();
}
