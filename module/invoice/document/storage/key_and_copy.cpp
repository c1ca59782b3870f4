/*
 * Works out the official number and the VAT exemption code that a document needs under a new key
 * or customer.
 */
#include "module/invoice/document/storage/key_and_copy.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/numbers/edocument_numbers.h"

QString OfficialNumber(const TGnlFat& fat, const TUstBilgiler& header)
{
    // Starts as the plain number, so a kind that no branch below handles, but whose header has an
    // official number, gets FatIrs_No back and not the old official one.
    QString official = header.FatIrs_No;
    if (fat.IsFatura() || IsIhracatKayitli(fat))
        GetGibFatIrsNo(header.FtIrSip, fat.Prm, header.Cari, official, false, header.Exporttype, header.Tipi,
            header.FatIrs_No, header.Tarih);
    else if (header.FtIrSip == afSProforma)
        GetGibFatIrsNo(
            header.FtIrSip, fat.Prm, header.Cari, official, false, ftBosTip, ftIhracat, header.FatIrs_No, header.Tarih);
    else if (OneOf(header.FtIrSip, {afSIrs, afDepo, afLokalDepo, afAmbarC}) && header.EBelgeKont == 1)
        GibNoYilSonuKontrol(header.FatIrs_No, official, header.Tarih);
    else if (header.Gib_Fatirs_No.isEmpty())  // a plain waybill or order needs none
        return {};
    if (official.isEmpty())  // suppliers number their invoices themselves
        return header.FtIrSip == afAFat ? QString(header.Gib_Fatirs_No) : QString(header.FatIrs_No);
    return official;
}

void RenewExemption(TGnlFat& made, bool hadExemptGoods)
{
    // hadExemptGoods has to be found out before the new customer's terms are applied. If it is
    // false, a needless code stays. A result of 0 from MissingExemptionCode changes nothing.
    if (hadExemptGoods && HasNeedlessExemptionCode(made))
        SetExemptionCode(made, 0);
    else if (const int code = MissingExemptionCode(made))
        SetExemptionCode(made, code);
}
