/*
 * Reads bank accounts with their ledger accounts in one statement and answers lookups from memory.
 * Question pairs the statement with the function that turns its rows into a TBankaHesaplari, and
 * the public constructor simply runs that pair at once. The single-account functions go through
 * ReadBankAccount, so each call builds a new one-code question, and a missing account reads as a
 * default TBankaHesabi. The rest serves ledger reference checks, remembered template files and
 * rounding.
 */
#include "module/banking/rules/accounts/bank_accounts.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/bound_sql.h"
#include "module/ui/framework/user_values.h"
#include "platform/base/errors.h"

TQuestion<TBankaHesaplari> TBankaHesaplari::Question(const QStringList& Kodlar)
{
    // AGM is tested in the join and not in Where, so an account without a matching ledger row
    // still comes back, with an empty MuhKodu. The session's branch sorts last because later rows
    // overwrite earlier ones: in branch 2, a code held by branches 1 and 2 ends as that of branch
    // 2.
    return {Bind("Select h.*, m.HESAP_KODU, m.HS_BLKZ From TBLBNKHESSABIT h"
                 " Left Join MUPLAN m On m.HESAP_KODU = h.KORMUHKODU And m.AGM = 'M'"
                 " Where h.KORHESKODU In (%1) Order By Case h.SUBE_KODU When %2 Then 1 Else 0 End",
                Kodlar, NeededSession().Branch()),
        [](const CachedRows& rows) { return TBankaHesaplari(rows); }};
}

TBankaHesaplari::TBankaHesaplari(const QStringList& Kodlar, TKorvanBaseDbConnection* Baglanti)
{
    const TQuestion<TBankaHesaplari> question = Question(Kodlar);
    *this = question.Answer(CachedRows((Baglanti ? *Baglanti : Database()).run(question.Statement)));
}

TBankaHesaplari::TBankaHesaplari(const CachedRows& rows)
{
    // Assignment by code lets the last row win, which is what the order of the statement relies
    // on.
    for (int i = 0; i < rows.RowCount(); i++)
        accounts[rows.Text("KORHESKODU", i)] = {.KorHesKodu = rows.Text("KORHESKODU", i),
            .Aciklama = rows.Text("ACIKLAMA", i),
            .Sube = rows.Integer("SUBE_KODU", i),
            .HesapTipi = rows.Integer("HESAPTIPI", i),
            .DovizTipi = rows.Integer("DOVIZTIPI", i),
            .Kilitli = rows.IsOn("KILIT", i),
            .Kapali = rows.Integer("DURUM", i) == 1,
            .FaizTanimsiz = rows.Text("FAIZDEGVAR", i) == "H",
            .TcmbBankaKodu = rows.Text("TCMBBANKAKODU", i),
            .TcmbSubeKodu = rows.Text("TCMBSUBEKODU", i),
            .BankaHesNo = rows.Text("BANKAHESNO", i),
            .IBANNo = rows.Text("IBANNO", i),
            .MuhKodu = rows.Text("HESAP_KODU", i),
            .RefGerekli = NeedsLedgerReference(rows.Text("HS_BLKZ", i))};
}

// The pointer leads into this object's own table, so it must not outlive the object.
const TBankaHesabi* TBankaHesaplari::Find(const QString& Kod) const
{
    const auto found = accounts.constFind(Kod);
    return found == accounts.constEnd() ? nullptr : &*found;
}

// Checks existence and the lock only; a closed account passes, and the caller has to look at
// Kapali.
const TBankaHesabi& TBankaHesaplari::Unlocked(const QString& Kod) const
{
    const TBankaHesabi* account = Find(Kod);
    if (!account)
        RaiseWarning(Kod + ' ' + Msg(-858, "is not the code of a bank account"));
    if (account->Kilitli)
        RaiseWarning(Kod + ' ' + Msg(-1372, "is a locked bank account"));
    return *account;
}

std::optional<TBankaHesabi> ReadBankAccount(const QString& Kod)
{
    const TBankaHesaplari accounts({Kod});
    const TBankaHesabi* account = accounts.Find(Kod);
    // Copied out, because the table that Find points into ends with this function.
    return account ? std::optional(*account) : std::nullopt;
}

QString GetBankaMuhasebeKodu(const QString& Kod) { return ReadBankAccount(Kod).value_or(TBankaHesabi()).MuhKodu; }

QString GetBankaMuhasebeKoduBlokaj(const QString& Kod, bool& RefGerekli)
{
    const TBankaHesabi account = ReadBankAccount(Kod).value_or(TBankaHesabi());
    // Set on every call, so a missing account resets the caller's flag to false.
    RefGerekli = account.RefGerekli;
    return account.MuhKodu;
}

int GetBankaDovizTipi(const QString& Kod) { return ReadBankAccount(Kod).value_or(TBankaHesabi()).DovizTipi; }

bool NeedsLedgerReference(const QString& HsBlkz)
{
    const auto ledger = GetCachedParamQuery(PRM_MUHASEBE);
    // The empty test matters: an unfilled CREF parameter would otherwise equal an empty HS_BLKZ
    // and demand a reference.
    if (HsBlkz.isEmpty() || !ledger->IsOn("REF"))
        return false;
    return std::ranges::any_of(std::array{"CREF1", "CREF2", "CREF3", "CREF4", "CREF5"},
        [&](const char* kind) { return ledger->Text(kind) == HsBlkz; });
}

std::shared_ptr<const CachedRows> BankaGenelParametreleri() { return GetCachedParamQueryBySQL("TBLBNKPARAMGENEL"); }

// Module 37 and program 5 give "37.5". Reading and writing share this key and the name below, so
// changing either loses sight of the choices already stored.
static QString TemplateKey(int module, int program) { return QString("%1.%2").arg(module).arg(program); }

static QString TemplateName(bool several, bool foreign)
{
    // Gives one of four names, from "Sablon" to "TopluSablonDoviz".
    return QString(several ? "TopluSablon" : "Sablon") + (foreign ? "Doviz" : "");
}

QString GetBankaSablon(int ModulNo, int ProgramNo, bool Toplu, bool Dovizli)
{
    return TUserValues::Read(TemplateKey(ModulNo, ProgramNo), TemplateName(Toplu, Dovizli));
}

void SetBankaSablon(int ModulNo, int ProgramNo, const QString& Sablon, bool Toplu, bool Dovizli)
{
    TUserValues::Write(TemplateKey(ModulNo, ProgramNo), TemplateName(Toplu, Dovizli), Sablon);
}

// Rounds first and drops the sign afterwards: -2.347 at 2 decimals gives 2.35.
double MutlakYuvarla(int Ondalik, double Deger) { return std::abs(RoundToDecimals(Deger, Ondalik)); }
