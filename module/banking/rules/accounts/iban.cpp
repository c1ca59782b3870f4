/*
 * Cuts an IBAN into its parts, checks it, and finds the bank it belongs to. IBANIsValid chains the
 * three checks and stops at the first that fails, so the user gets one message at most. The bank
 * functions work on what IBANBankPart cuts out and search the cached rows of TCMBANASABIT.
 */
#include "module/banking/rules/accounts/iban.h"
#include "module/core/format/iban.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/param_rows.h"
#include "platform/ui/questions.h"

QString IBANBankPart(const QString& IBAN) { return IBAN.mid(4, 5); }
// Position 9, the spare digit, is passed over. Positions are fixed, so blanks must be removed
// before cutting.
QString IBANAccountPart(const QString& IBAN) { return IBAN.mid(10, 16); }
QString RemoveIBANSpaces(const QString& Text) { return QString(Text).remove(' ').trimmed(); }

// Compares with A to Z because QChar's own test for capitals would also take letters such as İ.
static bool IsIBANLetter(QChar c) { return c >= 'A' && c <= 'Z'; }

bool IBANCountryIsAlpha(const QString& IBAN)
{
    // Small letters pass here, but IBANCheckChars then refuses them with a message; this check
    // itself tells the user nothing.
    const auto alpha = [](QChar c) { return IsIBANLetter(c) || (c >= 'a' && c <= 'z'); };
    return IBAN.size() >= 2 && alpha(IBAN[0]) && alpha(IBAN[1]);
}

bool IBANCheckChars(const QString& IBAN)
{
    const auto other = std::ranges::find_if(IBAN, [](QChar c) { return !IsIBANLetter(c) && (c < '0' || c > '9'); });
    if (other != IBAN.end())
        ShowMessageDialog(Msg(37, 772, "The IBAN holds a character") + '"' + *other + '"', mkError);
    return other == IBAN.end();
}

bool IBANCheckMod97(const QString& IBAN)
{
    const bool fits = IBANCheckDigitsFit(IBAN);
    if (!fits)
        ShowMessageDialog(Msg(37, 2263, "The IBAN is not valid"), mkError);
    return fits;
}

bool IBANIsValid(const QString& Text)
{
    // Trims the ends only: a blank inside the text fails in IBANCheckChars.
    const QString iban = Text.trimmed();
    return iban.isEmpty() || (IBANCountryIsAlpha(iban) && IBANCheckChars(iban) && IBANCheckMod97(iban));
}

bool IBANIsAcceptable(const QString& Text) { return !Text.startsWith("TR") || IBANIsValid(Text); }

QString TBankaAdiEngine::FindIt(const QString& BankaKodu)
{
    const auto banks = GetCachedParamQueryBySQL("TCMBANASABIT");
    for (int row = 0; row < banks->RowCount(); row++)
        if (banks->Text("BANKAKODU", row) == BankaKodu)
            return banks->Text("BANKAADI", row);
    return NotFound;
}

QString NormalizeIBANBankCode(const QString& BankPart) { return BankPart.size() == 5 ? BankPart.mid(1) : BankPart; }

QString IBANBankName(const QString& BankPart)
{
    for (const QString& code : {NormalizeIBANBankCode(BankPart), BankPart})
        if (const QString name = TBankaAdiEngine::FindIt(code); name != TBankaAdiEngine::NotFound)
            return name;
    return {};
}

QString IBANBankCodeMatch(const QString& BankPart, const QString& BankaKodu)
{
    if (IBANBankName(BankPart).isEmpty())
        return IBAN_TCMB_NOT_FOUND;
    // With "00062" from the IBAN, a record with "0062" gets "0062" back; a record with "0010" gets
    // the five digits "00062".
    return NormalizeIBANBankCode(BankPart) == BankaKodu ? BankaKodu : BankPart;
}
