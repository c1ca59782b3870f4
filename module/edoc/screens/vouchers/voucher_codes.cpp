/*
 * Looks up whether the codes typed into a voucher line exist, and what their accounts are called.
 * LineAccountName picks the table by the kind of line and returns the name, or nothing if the
 * account cannot be used; for ledger accounts it may also rewrite the code in the line.
 * IsVoucherCode only answers yes or no for the other codes.
 */
#include "module/edoc/screens/vouchers/voucher_codes.h"
#include "module/core/accounting/account_codes.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/edoc/engine/records/rows.h"
#include "platform/ui/questions.h"

static std::optional<QString> NameOf(const CachedRows& card)
{
    return card.Found() ? std::optional(card.Text("ad")) : std::nullopt;
}

// The formatted code is written into the line before the query, so it stays there even if the
// account is not found. An account marked E or B exists but gives no name; its message is shown
// first, and the caller then treats it like an unknown one.
static std::optional<QString> LedgerAccountName(TDekotraItem& line)
{
    if (QString formatted = line.KOD; !formatted.isEmpty() && FormatAccountCode(formatted))
        line.KOD = formatted;
    const CachedRows account = edoc::Read(
        "select hs_adi ad, calis_bag from muplan where agm = 'M' and hesap_kodu = $1", {line.KOD});
    const QString use = account.Text("calis_bag");
    if (use == "E")
        ShowMessageDialog(Msg(11, 216, "This account is marked as a working account"), mkNotice);
    if (use == "B")
        ShowMessageDialog(Msg(11, 1770, "This is a budget account"), mkNotice);
    return use == "E" || use == "B" ? std::nullopt : NameOf(account);
}

std::optional<QString> LineAccountName(TDekotraItem& line)
{
    switch (KindOf(line)) {
    case TVoucherLineKind::Ledger: return LedgerAccountName(line);
    case TVoucherLineKind::Customer:
        return NameOf(edoc::Read("select cari_isim ad from casabit where cari_kod = $1", {line.KOD}));
    case TVoucherLineKind::Bank:
        return NameOf(edoc::Read(
            "select aciklama ad from bnkhessabitotr where hesaptipi in (0, 7) and korheskodu = $1", {line.KOD}));
    case TVoucherLineKind::Stock: break;
    }
    // Stock lines leave the switch and end here.
    return NameOf(edoc::Read("select stok_adi ad from stsabit where stok_kodu = $1", {line.KOD}));
}

bool IsVoucherCode(TVoucherCode kind, const QString& code)
{
    switch (kind) {
    case TVoucherCode::Project:
        return edoc::Read("select 1 from proje where tur = 'M' and proje_kodu = $1", {code}).Found();
    case TVoucherCode::Salesperson:
        return edoc::Read("select 1 from cariplasiyer where plasiyer_kodu = $1", {code}).Found();
    case TVoucherCode::Customer: return edoc::Read("select 1 from casabit where cari_kod = $1", {code}).Found();
    case TVoucherCode::Reference:
        // A reference may belong to the session's branch or to -1; those of other branches do not
        // count.
        return edoc::Read(
            "select 1 from muharef where grup_kod = $1 and sube_kodu in (-1, $2)", {code, NeededSession().Branch()})
            .Found();
    case TVoucherCode::Currency: break;
    }
    // toInt gives 0 for text that is no number, so "abc" and "0" are turned down without a query.
    return code.toInt() > 0 && edoc::Read("select 1 from kur where sira = $1", {code.toInt()}).Found();
}
