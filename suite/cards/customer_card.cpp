// The card of a customer or supplier (cari).
#include "module/core/accounting/defaults.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/core/text/tax_number.h"
#include "module/core/text/text.h"
#include "module/data/cards/exchange_rates.h"
#include "suite/cards/card_form.h"
#include "suite/cards/card_lookups.h"

// Buyers without a number get this one.
static bool StandsForNobody(const QString& number) { return number == QString(11, '1'); }

// A spreadsheet drops the zero at the beginning of a number: the count of digits shows that.
static void CheckTaxNumber(TCardForm& card, const char* column, bool ofCompanies)
{
    // Goes from the cheap tests to the costly one: the count of digits, the number that stands for
    // nobody, the check digits, and last a query for another card with the same number.
    // ofCompanies is true for VERGI_NUMARASI, where 10 digits pass as well as 11, and false for
    // TCKIMLIKNO, where 11 are needed.
    const QString number = card.Field(column).AsString();
    // A number nobody touched is left alone, so an old one that fails these tests does not stand
    // in the way of editing other fields. An empty number passes: nothing here makes the field
    // mandatory.
    if (number.isEmpty() || !card.Changed(column))
        return;
    // With ofCompanies, 1234567890 passes here and 123456789 is refused; without it, the ten
    // digits are refused as well.
    if (!HasTaxDigits(number, 11) && !(ofCompanies && HasTaxDigits(number, 10)))
        card.RefuseValue(
            column, ofCompanies ? Msg(30100, "Must have 10 or 11 digits.") : Msg(30101, "Must have 11 digits."));
    // Has to stand before the search for a second owner: many buyers can share the eleven ones,
    // and each of their cards would raise the doubt.
    if (StandsForNobody(number))
        return;
    if (!TaxNumberIsValid(number))
        card.RefuseValue(column, Msg(30900, "Its check digits do not fit: a digit is wrong."));
    TXQuery other;
    // Searches both columns whichever one is being checked, since the same number may stand as
    // VERGI_NUMARASI on one card and as TCKIMLIKNO on another. %2 leaves out the card itself,
    // which would otherwise find its own stored row. If several cards match, the one with the
    // lowest code is named. This is a doubt and not a refusal, as two cards may rightly share a
    // number.
    if (other.RecSQL(Sql("SELECT CARI_KOD, CARI_ISIM FROM CASABIT WHERE CARI_KOD <> %2 AND CARI_KOD IN"
                         " (SELECT CARI_KOD FROM CASABIT WHERE VERGI_NUMARASI = %1"
                         " UNION SELECT CARI_KOD FROM CASABITEK WHERE TCKIMLIKNO = %1) ORDER BY 1 LIMIT 1",
            number, card.Field("CARI_KOD").AsString())))
        card.Doubt(column,
            Msg(30901, "%1 has the same number.")
                .arg((other.Fields(0).AsString() + ' ' + other.Fields(1).AsString()).trimmed()));
}

// Without an account of his own a customer cannot be invoiced, unless the company keeps one for all of his kind.
static void ProposeAccount(TCardForm& card)
{
    const TG_VClass& company = NeededSession().Company();
    // Both are copied before M_KOD is set below, so account still names the former account when
    // the doubt about earlier documents is worded.
    const QString kind = card.Field("CARI_TIP").AsString(), account = card.Field("M_KOD").AsString();
    // S and M count as suppliers here, every other kind, an empty one included, as customers. This
    // decides which usual account is taken for a leftover and which of the two company settings
    // can make the account mandatory.
    const bool supplier = kind == "S" || kind == "M";
    // What was proposed for a customer goes when he turns out to be a supplier.
    const bool ofOtherKind = card.Changed("CARI_TIP") && !card.Changed("M_KOD")
        && account == UsualAccountOf(supplier ? 'A' : 'S');
    // Goes on just when MhHesEnt is E and the account is empty or left over from the other kind.
    // An account typed in this edit is kept even if it equals the usual one of the other kind,
    // because ofOtherKind demands an unchanged M_KOD.
    if (company.MhHesEnt != 'E' || (!account.isEmpty() && !ofOtherKind))
        return;
    // kind[0] must not be read from an empty string, hence the null QChar. The else branch is for
    // kinds without a usual account. A changed M_KOD can only be an emptied one there, since a
    // changed and filled one has already returned above.
    if (const QString usual = UsualAccountOf(kind.isEmpty() ? QChar() : kind[0]); !usual.isEmpty()) {
        // Example: a card of kind A holding the usual account of A is switched to S and M_KOD is
        // not touched. It now gets the usual account of S.
        card.Field("M_KOD").Set(usual);
        // Matters just when an account was replaced, so the query is skipped otherwise. One
        // movement in TBLCAHAR is enough to raise the doubt.
        if (ofOtherKind
            && TXQuery().RecSQL(
                Sql("SELECT 1 FROM TBLCAHAR WHERE CARI_KOD = %1 LIMIT 1", card.Field("CARI_KOD").AsString())))
            card.Doubt("M_KOD", Msg(30023, "Earlier documents stay on %1 until they are").arg(account));
    } else if (card.Changed("M_KOD") && (supplier ? company.Ent_C.SupplierAccDetail : company.Ent_C.CustomerAccDetail))
        card.RefuseValue("M_KOD", Msg(22, 167, "Must not be empty"));
}

// An account in another currency leaves out what is open in the one before, whose documents can't be corrected any
// more.
static void CheckCurrency(TCardForm& card)
{
    // Without DOVIZLIMI the account is kept in currency 0, so a currency left over from before is
    // cleared. The query below then compares with 0.
    if (card.Field("DOVIZLIMI").AsString() != "E" && card.Field("DOVIZ_TIPI").AsInteger())
        card.Field("DOVIZ_TIPI").Set(0);
    if (!card.Changed("DOVIZ_TIPI"))
        return;
    TXQuery open;
    // Adds up the movements per currency and picks the lowest currency, other than the new one,
    // whose sum is not 0. Currency 0 sums debit less credit; the others sum DOVIZ_TUTAR, which
    // takes its sign from debit less credit. Example: a debit with DOVIZ_TUTAR 5 and a credit with
    // 3 leave 2 open. The outer SELECT is needed because WHERE cannot test a sum of its own level.
    if (open.RecSQL(Sql("SELECT CURRENCY FROM"
                        " (SELECT COALESCE(DOVIZ_TURU, 0) CURRENCY, SUM(CASE WHEN COALESCE(DOVIZ_TURU, 0) = 0 THEN"
                        " COALESCE(BORC, 0) - COALESCE(ALACAK, 0) ELSE SIGN(COALESCE(BORC, 0) - COALESCE(ALACAK, 0))"
                        " * DOVIZ_TUTAR END) OWED FROM TBLCAHAR WHERE CARI_KOD = %1 GROUP BY 1) M"
                        " WHERE CURRENCY <> %2 AND OWED <> 0 ORDER BY CURRENCY LIMIT 1",
            card.Field("CARI_KOD").AsString(), card.Field("DOVIZ_TIPI").AsInteger())))
        card.Doubt("DOVIZ_TIPI",
            Msg(30021, "The account has a balance in %1, which the new currency leaves out")
                .arg(CurrencyNameOf(open.Fields(0).AsInteger())));
}

// Serves as the .check of CustomerCard(). Besides refusing and doubting, it writes to the card:
// CheckCurrency may reset DOVIZ_TIPI and ProposeAccount may fill M_KOD, so the values afterwards
// can differ from those typed.
static void CheckCustomerCard(TCardForm& card)
{
    if (card.Field("CARI_KOD").AsString() == QString(15, '0'))  // stands for customers without a card
        card.RefuseValue("CARI_KOD", Msg(-9502, "This value is not valid: %1").arg(QString(15, '0')));
    // Counterpart of the reset in CheckCurrency: with DOVIZLIMI a currency other than 0 is
    // demanded, without it 0 is put in.
    if (card.Field("DOVIZLIMI").AsString() == "E" && !card.Field("DOVIZ_TIPI").AsInteger())
        card.RefuseValue("DOVIZ_TIPI", Msg(22, 167, "Must not be empty"));
    CheckCurrency(card);
    // Tested just when it was changed and is not empty, so an old address that would fail does not
    // hinder other edits.
    if (const QString mail = card.Field("EMAIL").AsString();
        card.Changed("EMAIL") && !mail.isEmpty() && !IsValidEmail(mail))
        card.RefuseValue("EMAIL", Msg(-9502, "This value is not valid: %1").arg(mail));
    ProposeAccount(card);
    const QString country = card.Field("ULKE_KODU").AsString();
    // An empty country counts as TR. For other countries VERGI_NUMARASI goes unchecked, since
    // numbers from abroad follow other rules of length and check digits.
    if (country.isEmpty() || country == "TR")
        CheckTaxNumber(card, "VERGI_NUMARASI", true);
    // Checked whatever the country is, and with 11 digits as the sole length allowed.
    CheckTaxNumber(card, "TCKIMLIKNO", false);
}

const TCardDef& CustomerCard()
{
    using namespace lookups;
    // These numbers open the groups below, and groups with the same number stand next to each
    // other. The name comes first, under 0.
    constexpr int general = 30102, terms = 30103, risk = 30104, more = 30345;
    // clang-format off
    static const TCardDef card{.program = {5, 2}, .name = "CariKartFrm", .title = 30105,
        .table = "CASABIT", .extension = "CASABITEK",
        .shared = true,
        .keys = {{.column = "CARI_KOD", .label = 30106, .lookup = &Customers}},
        .groups = {
            {0, 0, {{.column = "CARI_ISIM", .label = 30107, .chars = 60, .required = true}}},
            {general, 30108, {
                {.column = "CARI_ADRES", .label = 30108, .chars = 40},
                {.column = "CARI_ILCE", .label = 30109},
                {.column = "CARI_IL", .label = 30110},
                {.column = "VERGI_DAIRESI", .label = 30126},
                {.column = "VERGI_NUMARASI", .label = 30127},
                {.column = "CARI_TIP", .label = 30119, .choices = {{"A", 30120}, {"S", 30121},
                    {"T", 30122}, {"K", 30123}, {"M", 30124}, {"D", 30125}}, .initial = "A"},
                {.column = "POSTAKODU", .label = 30111},
                {.column = "ULKE_KODU", .label = 30112, .initial = "TR"},
                {.column = "CARI_TEL", .label = 30113},
                {.column = "FAX", .label = 30114},
                {.column = "EMAIL", .label = 30902, .chars = 40},
                {.column = "ACIK1", .label = 30115, .chars = 40},
                {.column = "ACIK2", .label = 30116, .chars = 40},
                {.column = "ACIK3", .label = 30117, .chars = 40}}},
            {general, 30118, {
                {.column = "TCKIMLIKNO", .label = 30128, .extension = true},
                {.column = "M_KOD", .label = 30129, .lookup = &Accounts},
                {.column = "DETAY_KODU", .label = 30130, .initial = "0"},
                {.column = "DOVIZLIMI", .label = 30131, .tick = true},
                {.column = "DOVIZ_TIPI", .label = 30132, .lookup = &Currencies, .initial = "0"},
                {.column = "KURFARKIBORC", .label = 30133, .extension = true, .lookup = &Accounts},
                {.column = "KURFARKIALAC", .label = 30134, .extension = true, .lookup = &Accounts}}},
            {terms, 30135, {
                {.column = "VADE_GUNU", .label = 30136, .most = 9999, .initial = "0"},
                {.column = "ISKONTO_ORANI", .label = 30137, .nds = ndstOran, .most = 100, .initial = "0"},
                {.column = "LISTE_FIATI", .label = 30138, .most = 6, .initial = "1"},
                {.column = "FIYATGRUBU", .label = 30139, .lookup = &PriceGroups},
                {.column = "KOSULKODU", .label = 30140, .lookup = &Conditions},
                {.column = "ODEKOD", .label = 30141, .extension = true, .lookup = &PaymentPlans},
                {.column = "HESAPTUTMASEKLI", .label = 30358, .choices = {{"B", 30359}, {"K", 30360}}, .initial = "B"},
                {.column = "DOVIZ_CEVRIM", .label = 30361, .extension = true, .choices = {{"1", 30362}, {"2", 42351}, {"3", 42352},
                    {"4", 42353}, {"5", 42354}}, .initial = "1"},
                {.column = "PLASIYER_KODU", .label = 30142, .lookup = &Salespeople},
                {.column = "LOKALDEPO", .label = 30143, .lookup = &Depots},
                {.column = "NAKLIYE_KATSAYISI", .label = 30144, .nds = ndstOran},
                {.column = "BAGLICARIKOD", .label = 30145, .extension = true, .lookup = &Customers},
                {.column = "GEKAPHESAPLANMASIN", .label = 30146, .tick = true, .extension = true}}},
            {terms, 30147, {
                {.column = "GRUP_KODU", .label = 30148, .lookup = &CustomerCodes[0]},
                {.column = "RAPOR_KODU1", .label = 30149, .lookup = &CustomerCodes[1]},
                {.column = "RAPOR_KODU2", .label = 30150, .lookup = &CustomerCodes[2]},
                {.column = "RAPOR_KODU3", .label = 30151, .lookup = &CustomerCodes[3]},
                {.column = "RAPOR_KODU4", .label = 30152, .lookup = &CustomerCodes[4]},
                {.column = "RAPOR_KODU5", .label = 30153, .lookup = &CustomerCodes[5]}}},
            {risk, 30154, {
                {.column = "CARIRISK", .label = 30155, .tick = true, .extension = true},
                {.column = "RISK_SINIRI", .label = 30156, .nds = ndstTutar},
                {.column = "TEMINATI", .label = 30157, .nds = ndstTutar},
                {.column = "C_YEDEK1", .label = 30158, .chars = 26, .choices = {{"A", 30159},
                    {"B", 30160}, {"C", 30161},
                    {"D", 30162}}, .initial = "A"}}},
            {risk, 30163, {
                {.column = "CM_BORCT", .label = 30164, .nds = ndstTutar, .readOnly = true, .initial = "0"},
                {.column = "CM_ALACT", .label = 30165, .nds = ndstTutar, .readOnly = true, .initial = "0"},
                {.column = "ACIKSIPARIS", .label = 30429, .nds = ndstTutar, .readOnly = true, .extension = true}}},
            {more, 30346, {
                {.column = "EBELUNVAN", .label = 30347, .chars = 40, .extension = true},
                {.column = "CARIALIAS", .label = 30348, .chars = 40, .extension = true},
                {.column = "CARIEIRSALIAS", .label = 30349, .chars = 40, .extension = true},
                {.column = "MUHASEBAT", .label = 30350, .tick = true, .extension = true},
                {.column = "EHODBSCARI", .label = 30351, .tick = true, .extension = true},
                {.column = "EIRSSABLONKOD", .label = 30352, .extension = true},
                {.column = "EFAT_DZNADI", .label = 30353, .extension = true},
                {.column = "EARS_DZNADI", .label = 30354, .extension = true},
                {.column = "EARS_INT_DZNADI", .label = 30355, .extension = true},
                {.column = "EIRS_DZNADI", .label = 30356, .extension = true},
                {.column = "EMUST_DZNADI", .label = 30357, .extension = true}}},
            {more, 30135, {
                {.column = "I_YEDEK1", .label = 30363, .extension = true, .lookup = &Currencies, .initial = "0"},
                {.column = "MUSTERIBAZIKDV", .label = 30364, .tick = true, .extension = true},
                {.column = "AGIRLIK_ISK", .label = 30365, .nds = ndstOran, .extension = true, .most = 100},
                {.column = "C_YEDEK2", .label = 30366, .tick = true, .extension = true}}},
            {more, 30766, FieldsOfOnesOwn()}},
        .usedIn = {{"TBLCAHAR", "CARI_KOD"}, {"TBLFATUIRS", "CARI_KODU"}, {"TBLSIPAMAS", "CARI_KODU"},
            {"TBLTEKLIFMAS", "CARI_KODU"}, {"TBLFATUIRS", "CARI_KOD2"}, {"TBLCASABITEK", "BAGLICARIKOD"},
            {"TBLSTSABIT", "SATICI_KODU"}},
        .owns = {{"TBLCARISK", "CARIKOD"}, {"TBLCARIALTKOD", "CARI_KOD"}, {"TBLCARIALTKOD", "CALTKOD"}},
        .movements = CustomerMovements,
        .check = CheckCustomerCard};
    // clang-format on
    return card;
}
