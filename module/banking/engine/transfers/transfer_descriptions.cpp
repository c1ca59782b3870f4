/*
 * Picks the word for a transfer from its kind and the bank codes of both sides, and builds three
 * default texts around that word.
 */
#include "module/banking/engine/transfers/transfer_descriptions.h"
#include "module/banking/rules/accounts/bank_log.h"
#include "module/banking/rules/accounts/iban.h"
#include "module/core/messages/catalogue.h"

QString TransferWordOf(int IslemTipi, const TBankaHesabi& Hesap, const QString& KarsiBanka, const QString& IBANBanka)
{
    if (IslemTipi == dtVirman)
        return Msg(37, 2083, "VIRMAN");
    const QString bank = KarsiBanka.isEmpty() && IBANBanka != IBAN_TCMB_NOT_FOUND ? IBANBanka : KarsiBanka;
    // Either code naming the own bank is enough to rule out EFT, and so is having no code at all.
    const bool isEFT = !bank.isEmpty() && bank != Hesap.TcmbBankaKodu && IBANBanka != Hesap.TcmbBankaKodu;
    return isEFT ? Msg(37, 2362, "EFT") : Msg(37, 2084, "TRANSFER");
}

THavaleAciklamalari DefaultDescriptions(
    int IslemTipi, const QString& Word, const TBankaHesabi& Hesap, const QString& DekontNo, const QString& KarsiIsim)
{
    const QString receipt = DekontNo.isEmpty() ? Word : Word + ' ' + DekontNo + ' ' + Msg(37, 2085, "RECEIPT");
    // Trimming removes the blank that an empty name would leave.
    return {QString(Word + ' ' + KarsiIsim.left(28)).trimmed(), QString(Word + ' ' + Hesap.Aciklama.left(28)).trimmed(),
        IslemTipi == dtVirman ? receipt : QString(receipt + ' ' + KarsiIsim).left(50).trimmed()};
}
