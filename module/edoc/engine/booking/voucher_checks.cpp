/*
 * Checks the lines of a voucher and then completes them. CompleteVoucherLines looks for missing
 * account codes in all lines first, then goes through them in order, has CheckCodes test project,
 * salesperson and reference, and carries the last customer forward. Whether a reference is needed
 * depends on settings and on the block of the line's ledger account.
 */
#include "module/edoc/engine/booking/voucher_checks.h"
#include "module/banking/rules/accounts/bank_accounts.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/edoc/engine/records/rows.h"
#include "module/invoice/posting/accounts/customer_lists.h"
#include "platform/base/errors.h"

// Its ledger account; a stock has several.
static QString LedgerAccountOf(const TDekotraItem& line)
{
    // A stock gets an empty account here; TurIcinReferansZorunlu has already answered for stocks
    // before it asks.
    switch (KindOf(line)) {
    case TVoucherLineKind::Ledger: return line.KOD;
    case TVoucherLineKind::Customer: return CariHesapKodlari({line.KOD}).value(line.KOD);
    case TVoucherLineKind::Bank: return GetBankaMuhasebeKodu(line.KOD);
    case TVoucherLineKind::Stock: break;
    }
    return {};
}

bool TurIcinReferansZorunlu(const TDekotraItem& line)
{
    const auto ledger = GetCachedParamQuery(PRM_MUHASEBE);
    const TVoucherLineKind kind = KindOf(line);
    // REF switches the whole rule. Lines other than ledger lines also need REFSATIRKONTROL,
    // otherwise they pass without a reference.
    if (!ledger->IsOn("REF") || (kind != TVoucherLineKind::Ledger && !ledger->IsOn("REFSATIRKONTROL")))
        return false;
    if (kind == TVoucherLineKind::Stock)
        return true;
    // CREF1 and CREF2 count for all accounts that get this far, CREF3 to CREF5 for ledger lines
    // alone.
    QString blocks = ledger->Text("CREF1") + ledger->Text("CREF2");
    if (kind == TVoucherLineKind::Ledger)
        blocks += ledger->Text("CREF3") + ledger->Text("CREF4") + ledger->Text("CREF5");
    const CachedRows account = edoc::Read("select hs_blkz from muplan where hesap_kodu = $1", {LedgerAccountOf(line)});
    // The test for an empty block is needed because contains() is true for an empty text, which
    // would make a reference compulsory for accounts without a block.
    return !account.Text("hs_blkz").isEmpty() && blocks.contains(account.Text("hs_blkz"));
}

static void CheckCodes(const TFaturaDekoTraItem& line)
{
    const TBasisClass& session = NeededSession();
    if (session.State().ProjeUygulamasiVar == 'E' && line.PROJE_KODU.isEmpty())
        RaiseWarning(Msg(4599, "Every line needs a project code"));
    if (session.Company().PlasiyerVar == 'E' && line.PLASIYER.isEmpty())
        RaiseWarning(Msg(4601, "Every line needs a salesperson"));
    // The database is asked last, and just for lines that have no reference yet.
    if (session.Company().MuhRef && line.REFERANS.isEmpty() && TurIcinReferansZorunlu(line))
        RaiseWarning(Msg(4863, "The account needs a reference code") + ' ' + line.KOD);
}

void CompleteVoucherLines(std::vector<TFaturaDekoTraItem>& lines)
{
    if (std::ranges::any_of(lines, &QString::isEmpty, &TFaturaDekoTraItem::KOD))
        RaiseWarning(Msg(4602, "Every line needs an account code"));
    QString customer;  // of the last customer line so far
    for (TFaturaDekoTraItem& line : lines) {
        CheckCodes(line);
        // The order of lines matters. After a customer line with code X, a reported line without a
        // customer gets X, and so does that customer line itself if it is reported. A reported
        // line above the first customer line stays empty.
        if (line.C_M == "C")
            customer = line.KOD;
        const bool reported = line.YEDEK1 == "E" || line.YEDEK1 == "K" || line.INDKDV == "E";
        if (!reported)
            line.BFORMCARI_KODU.clear();
        else if (line.BFORMCARI_KODU.isEmpty())
            line.BFORMCARI_KODU = customer;
    }
}
