/*
 * Fills the personnel and fixed-asset objects from the database. The personnel parameters go
 * partly into the object and partly into the session's state, table by table, where a later table
 * can replace what an earlier one gave. The ledger accounts of the fixed assets come over a
 * connection of the ledger's own login, not that of the session.
 */
#include "module/core/session/sister_modules.h"
#include "module/core/format/dates.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/declared_params.h"

void TPG_VClass::InitNDSVals(int year, bool wholeYear)
{
    NDSVal = {{0, 2, 2, 2, 2, 8, 5, 5, 2}};
    // For 2004 without wholeYear, price and amount get 0 decimals; for 2004 with it, or from 2005
    // on, the table above stands.
    if (year < 2005 && !wholeYear)
        NDSVal[ndstFiyat] = NDSVal[ndstTutar] = 0;
}

static const TSpecialParam wholeMoneyUnit{"PERSONEL", "TAMSAYIPARABR", 44201,
    "Name of the money unit in amounts that are printed in words. It", TSpecialParam::Text},
    moneyFraction{"PERSONEL", "ONDALIKPARABR", 44202, "Name of the fraction of the money unit in amounts that are",
        TSpecialParam::Text};

void TPG_VClass::ParamDoldur(TSessionState& state, TKorvanBaseDbConnection& connection)
{
    // Stays false if a statement below throws, though the fields read until then already have
    // their new values.
    ParamLoaded = false;
    const std::string site = IsYeri.toStdString();
    if (const CachedRows company(connection.run("select * from tblsirket where isyeri = $1", {site}));
        company.Found()) {
        state.SirketAdi = company.Text("UNVAN");
        MerkezMi = company.IsOn("MERKEZ");
        state.SirketYili = company.Integer("SIMDIKIYIL");
    }
    state.WorkDate = Today();
    if (const CachedRows param(connection.run("select * from tblkodprm where isyeri = $1", {site})); param.Found()) {
        state.LogSystemActive = param.Flag("LOGTUT");
        state.EnterSupport = param.IsOn("ENTER_SUPPORT");
        state.FocusColor = uint32_t(param.Integer("AKTIFRENK"));
        state.ProjeUygulamasiVar = param.Flag("PROJEUYGULAMASI");
        state.EPostaSistemiVar = param.Flag("EPOSTAVAR");
        state.SmtpServerName = param.Text("SMTPSNAME");
        state.SmtpUserName = param.Text("SMTPUNAME");
        SmtpPassword = param.Text("SMTPUPWD");
        SesliUyari = param.IsOn("SESLIUYARI");
        Yedek5 = param.IsOn("YEDEK5");
        state.FormBaziGuvenlik = param.IsOn("FORMBAZIGUVENLIK");
        // The place of the letter is the mode: H gives 0, D gives 1, Q gives 2. Another letter
        // leaves the mode as it was.
        if (const qsizetype mode = QString("HDQ").indexOf(param.Flag("HIZLIREHBERKULLAN")); mode >= 0)
            state.LookUpType = uint8_t(mode);
        state.KorvanScriptSystemActive = param.IsOn("SCRIPTSYSTEM");
        state.TamParaBr = param.Text("TAMSAYIPARABR");
        state.OndalikliParaBr = param.Text("ONDALIKPARABR");
        state.LedgerIntegration = param.Integer("MUHENTEG") == 1;
        state.LedgerOnline = param.Integer("MUHCEVRIMICI") == 1;
        state.LedgerReverseRecord = param.Integer("MUHTERSKAYIT") == 1;
        state.IleriGuvenlikSistemi = param.Flag("ILERIGUVENLIKSISTEMI");
    }
    // The name of the whole unit decides for both. The two settings count only as a pair: if one
    // of them is off, both names fall back to TL and Kr, so a unit never gets the fraction of
    // another.
    if (state.TamParaBr.trimmed().isEmpty()) {
        const bool named = wholeMoneyUnit.IsOn() && moneyFraction.IsOn();
        state.TamParaBr = named ? wholeMoneyUnit.Value().trimmed() : "TL";
        state.OndalikliParaBr = named ? moneyFraction.Value().trimmed() : "Kr";
    }
    const CachedRows log(connection.run(
        "select * from tbllogparam where sube_kodu = $1::int", {std::to_string(state.LogicalSegmentValue)}));
    // Replaces what LOGTUT gave above: the log table of the branch has the last word, and only "1"
    // switches a log on.
    state.LogSystemActive = log.Text("LOGTUTULSUN") == "1" ? 'E' : 'H';
    state.DuzeltEskiTut = log.Text("DUZELTESKITUT") == "1" ? 'E' : 'H';
    state.RaporlarLogaYazilsin = log.Text("RAPLOGAYAZILSIN") == "1";
    state.SmsAcik = CachedRows(
        connection.run("select * from tblparam where sube_kodu = $1::int", {std::to_string(state.LogicalSegmentValue)}))
                        .IsOn("SMSACIK");
    ParamLoaded = true;
}

// Accounts come in the order of the column sira. A branch that is not in tblsubeler still gets the
// rows that hold for all units, if they are for all branches or for its own number, because the
// left join keeps them and its missing unit counts as -1.
void TDG_VClass::FillIslemHesKodlari(const db::Login& ledger, int branch)
{
    // Emptied before the connection is made, so after a failure the list is empty and does not
    // hold the accounts of another branch.
    IslemHesKodlari.clear();
    const auto connection = ConnectionFor(ledger);
    const std::string own = std::to_string(branch);
    // A head office reads all of its unit, unit 0 everything.
    const CachedRows rows(connection->run(
        "select h.* from tblheskodesles h left join tblsubeler s on s.sube_kodu = "
        "$1::int where coalesce(s.isletme_kodu, -1) = 0"
        " or (h.isletme_kodu in (-1, coalesce(s.isletme_kodu, -1)) and (s.merkezmi = "
        "'E' or h.sube_kodu in (-1, $1::int))) order by h.sira",
        {own}));
    for (int row = 0; row < rows.RowCount(); row++)
        IslemHesKodlari.push_back(
            {rows.Text("ISLEMTIPI", row), rows.Text("KAYNAKHESKOD", row), rows.Text("HEDEFHESKOD", row)});
}
