/*
 * Builds the ledger lines of a slip and returns them to the caller. The constructor finds the
 * accounts and fills a common line, and Make then takes one of three ways: by parts, by paper or
 * in one total. Amounts are positive on the portfolio account and negative on the customers'
 * accounts, which AddCounter sees to. At the end the accounts used are looked up in the chart, so
 * a missing one stops the posting before the caller gets a line.
 */
#include "module/banking/engine/cheques/ledger_lines.h"
#include "module/banking/rules/cheques/ledger_document.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/core/accounting/account_codes.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/modules/module_table.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/declared_params.h"
#include "module/invoice/document/text_helpers.h"
#include "module/invoice/posting/accounts/customer_movement.h"
#include "platform/base/errors.h"

static const TEnt& PortfolioOf(int mdl)
{
    const TG_VClass& company = NeededSession().Company();
    return mdl == mdMusteriSenet ? company.Ent_Ms : company.Ent_Mc;
}

bool BordroMuhasebelesirMi(int mdl) { return NeededSession().Company().MhHesEnt == 'E' && PortfolioOf(mdl).Integrated; }

namespace {
constexpr uint8_t txtSlipLine = 112;  // under which a company's own library words the lines

// Good for one call of Make, which moves the lines out. It refers to the TBordroIsi, which must
// outlive it.
class TBordroYevmiyesi {
public:
    explicit TBordroYevmiyesi(const TBordroIsi& work);
    std::vector<Enteg_rec> Make();
private:
    void ReadAccounts();
    Enteg_rec CommonLine() const;
    void Document(Enteg_rec& line, const TCekSenetSatiri& row) const;
    QString Giver() const;
    QString Words(size_t row, const QString& document) const;
    QString PaperWords(size_t row) const;
    QString SlipWords(size_t row) const { return Words(row, "A.N:" + BelgeNoDuzenle(slip.BordroNo)); }
    QString PortfolioAccount(int currency) const;
    void SetForeign(Enteg_rec& line, int currency, double amount) const;
    void Add(const Enteg_rec& line) { lines.push_back(line); }
    void AddCounter(Enteg_rec line, const QString& customer);
    std::map<QString, double> TotalsByProject() const;

    void Parts();
    void EachPaper();
    void Total();

    const TBordroIsi& work;
    const TBordroParametreleri& params;
    TKilitliBordro& slip;
    const bool foreignKept = params.sade_TL != 'E' && NeededSession().Company().DovizTakibi == 'E';
    // Currencies can be kept apart only on lines of single papers, so a slip that is not in plain
    // lira gets them even if muhd does not ask for it.
    const bool each = params.ParcalamaOK || params.muhd == 'E' || params.sade_TL != 'E';
    const int decimals = GetNDSVal()[ndstTutar], foreignDecimals = GetNDSVal()[ndstDovTutar];
    QHash<QString, QString> accounts;  // of the customers
    Enteg_rec common;
    std::vector<Enteg_rec> lines;
};

TBordroYevmiyesi::TBordroYevmiyesi(const TBordroIsi& work) : work(work), params(work.Params), slip(work.Bordro)
{
    if (PortfolioOf(slip.mdl).AccCode.trimmed().isEmpty())
        RaiseWarning(Msg(35000, "The portfolio has no ledger account"));
    ReadAccounts();
    common = CommonLine();
}

// Their own, or the one that customers or suppliers share. A contract of the giver may have another.
void TBordroYevmiyesi::ReadAccounts()
{
    // A copy, so that the account of a contract can replace the giver's here without changing the
    // shared data of the slip.
    accounts = work.Hesaplar;
    if (params.BagNo > 0)
        GetCariHesapKodlari(slip.VerenKod(), params.BagNo, accounts[slip.VerenKod()]);
    for (const TBordroKalemi& item : work.Kalemler)
        if (accounts.value(item.CariKod).trimmed().isEmpty())
            RaiseWarning(item.CariKod + ' ' + Msg(100, 461, "has no ledger account"));
}

Enteg_rec TBordroYevmiyesi::CommonLine() const
{
    const QChar type = work.Cariler[slip.VerenKod()].Tip;
    Enteg_rec line;
    InitPostingRecord(line, work.Kasa);
    line.MGecDK = type == 'M' || type == 'S' ? "SA" : "CA";
    line.Tarih = params.EntegreTarihi;
    line.EvrakTarihi = slip.Ilk().SC_GIRTRH;
    SetPostingRecordEntered(line);
    line.EntegrefKey = work.Anahtar();
    line.modulchoice = GetProgramName({slip.mdl, 3});
    line.OnayTipi = work.OnayTipi;
    line.OnayNum = work.OnayNum;
    return line;
}

void TBordroYevmiyesi::Document(Enteg_rec& line, const TCekSenetSatiri& row) const
{
    const bool ownDocuments = params.ParcalamaOK
        || params.muhd == 'E';  // lines that only a currency keeps apart have none
    const TEDefterBelgeKayit document = EDefterBelgeBilgisi(
        work.Anahtar(), ownDocuments, slip.Satirlar.size() == 1, row);
    line.Belge_Tipi = document.BelgeAciklama;
    line.Belge_No = document.BelgeNo;
    line.Belge_Tarih = document.BelgeTarihi;
    line.Odeme_Turu = document.OdemeTuru;
    line.KaynakDovKurBilgisi = document.KurTipi;
    line.MuhRefKod = row.REFKOD;
}

// ---- Words

QString TBordroYevmiyesi::Giver() const
{
    const QString& code = slip.VerenKod();
    const QString name = work.Cariler[code].Isim;
    // The name is cut to 11 characters to leave room for the document: "Demo Customer" on a slip
    // of cheques begins with "Demo Custom ÇEK A.N:". A customer without a name is shown by code.
    return name.isEmpty() ? code.trimmed() + " NOLU CARİ " : name.left(11);
}

QString TBordroYevmiyesi::Words(size_t row, const QString& document) const
{
    return slip.KendiMetni(txtSlipLine, row, Giver() + (SenetMi(slip.mdl) ? " SEN." : " ÇEK ") + document);
}

QString TBordroYevmiyesi::PaperWords(size_t row) const
{
    const TCekSenetSatiri& paper = slip.Satirlar[row];
    const bool serial = slip.mdl == mdMusteriCek && params.FCekSeriYaz;
    return Words(row, "NO:" + (serial ? paper.CEKSERI : BelgeNoDuzenle(paper.SC_NO)));
}

// ---- Accounts and amounts

static const TSpecialParam portfolioFollowsCustomer{
    "CEKSENET", "PORTFOY_CARI_HESABINDAN", 43701, "The account of a customer's cheque is his own with a 3"};

// By setting, customers' cheques stand on accounts like the customers' own: "120-01-001" is "123-01-001". A company may
// also keep a sub-account for each currency, whose number ends its code.
QString TBordroYevmiyesi::PortfolioAccount(int currency) const
{
    QString account = PortfolioOf(slip.mdl).AccCode;
    // The codes are compared, not the kinds, so notes that share the cheques' portfolio account
    // follow the customer too. This account is returned without a currency number. A code of two
    // characters or fewer has no third one to replace and keeps the portfolio account.
    if (account == PortfolioOf(mdMusteriCek).AccCode && portfolioFollowsCustomer.IsOn())
        if (const QString own = work.Cariler[slip.VerenKod()].M_KOD; own.size() > 2)
            return QString(own).replace(2, 1, '3');
    if (params.sade_TL != 'E' && currency >= 1 && currency <= 99 && GetCachedParamQuery(PRM_GENEL)->IsOn("YEDEK13")) {
        const QString number = QString::number(currency);
        // The number overwrites as many characters as it has: "101-01-00" becomes "101-01-02" for
        // currency 2 and "101-01-12" for currency 12.
        account = account.chopped(number.size()) + number;
    }
    return account;
}

// Tutar must be set before the call, because the second case divides it by the slip's rate: 3000
// at 30 gives 100. The first case takes the paper's own amount as it is. The foreign amount stays
// positive on both sides, since fabs drops the sign here and AddCounter turns only Tutar.
void TBordroYevmiyesi::SetForeign(Enteg_rec& line, int currency, double amount) const
{
    line.Doviz_Tipi = 0;
    line.DovTut = 0;
    if (foreignKept && currency > 0) {
        line.Doviz_Tipi = uint8_t(currency);
        line.DovTut = amount;
    } else if (params.DovizVar()) {
        line.Doviz_Tipi = uint8_t(params.dovtip);
        line.DovTut = RoundToDecimals(std::fabs((long double)line.Tutar) / params.DovKur, foreignDecimals);
    }
}

// Works on a copy, so the caller's line keeps its account and its sign and can be used again.
void TBordroYevmiyesi::AddCounter(Enteg_rec line, const QString& customer)
{
    line.Kod = accounts[customer];
    line.Tutar = -line.Tutar;
    Add(line);
}

// The giver's account knows its projects: what is posted for several papers stands apart for each.
std::map<QString, double> TBordroYevmiyesi::TotalsByProject() const
{
    std::map<QString, double> totals;
    for (const TBordroKalemi& item : work.Kalemler) {
        double& total = totals[item.ProjeKodu];
        // Rounded after each addition, so that binary remainders do not pile up: 0.1 and 0.2 make
        // 0.3. Without projects the codes are empty and there is one total.
        total = RoundToDecimals((long double)total + item.Tutar, decimals);
    }
    return totals;
}

// ---- The three ways

void TBordroYevmiyesi::Parts()
{
    // The customers' lines come first while both sums grow; a single portfolio line then takes the
    // whole. Parts have no rows of their own, so documents and default texts come from the first
    // row.
    long double local = 0, foreign = 0;
    for (const TBordroKalemi& item : work.Kalemler) {
        Enteg_rec line = common;
        Document(line, slip.Ilk());
        line.Aciklama = item.Parca->Aciklama.isEmpty() ? SlipWords(0) : item.Parca->Aciklama;
        line.proje_kodu = item.ProjeKodu;
        line.Tutar = item.Tutar;
        SetForeign(line, item.DovTip, item.DovTut);
        AddCounter(line, item.CariKod);
        local += item.Tutar;
        foreign += item.DovTut;
    }
    // The paper's currency decides the portfolio account and the foreign sum, whatever the parts
    // are in.
    const int currency = slip.Ilk().DOVTIP;  // a part may be in lira
    Enteg_rec portfolio = common;
    Document(portfolio, slip.Ilk());
    portfolio.Kod = PortfolioAccount(currency);
    portfolio.Aciklama = SlipWords(0);
    if (NeededSession().State().ProjeUygulamasiVar == 'E')
        portfolio.proje_kodu = slip.Ilk().PROJE_KODU;
    portfolio.Tutar = RoundToDecimals(local, decimals);
    SetForeign(portfolio, currency, RoundToDecimals(foreign, foreignDecimals));
    Add(portfolio);
}

static const TSpecialParam customerLineOfSlip{
    "CEKSENET", "CARIMUHTOPLAMAT", 43702, "A slip of cheques or notes is one line on the customer's ledger"};

void TBordroYevmiyesi::EachPaper()
{
    // Outside plain lira a customer line is needed beside each paper, as the currencies differ by
    // line. In plain lira it is made only if accounts are kept by paper and the setting does not
    // ask for one line.
    const bool eachCounter = params.sade_TL != 'E' || (params.carid == 'E' && !customerLineOfSlip.IsOn());
    for (const TBordroKalemi& item : work.Kalemler) {
        Enteg_rec line = common;
        Document(line, slip.Satirlar[item.Satir]);
        line.Kod = PortfolioAccount(item.DovTip);
        line.Aciklama = PaperWords(item.Satir);
        line.proje_kodu = item.ProjeKodu;
        line.Tutar = item.Tutar;
        SetForeign(line, item.DovTip, item.DovTut);
        Add(line);
        if (eachCounter)
            AddCounter(line, item.CariKod);
    }
    if (eachCounter)
        return;
    // Starts from the last portfolio line and so keeps that paper's other document fields;
    // AddCounter replaces the account. Papers of 1000 and 500 for project A and 200 for B are
    // followed by customer lines of -1500 and -200.
    Enteg_rec counter = lines.back();
    counter.Aciklama = SlipWords(slip.Satirlar.size() - 1);
    counter.Belge_No = slip.BordroNo;
    for (const auto& [project, total] : TotalsByProject()) {
        counter.proje_kodu = project;
        counter.Tutar = total;
        // Tutar has just changed, so the foreign amount is worked out anew. Currency 0 leaves only
        // the slip's own rate to apply.
        SetForeign(counter, 0, 0);
        AddCounter(counter, slip.VerenKod());
    }
}

void TBordroYevmiyesi::Total()
{
    const size_t last = work.Kalemler.back().Satir;
    Enteg_rec line = common;
    Document(line, slip.Satirlar[last]);
    line.Kod = PortfolioAccount(0);
    line.Aciklama = SlipWords(last);
    // Two lines for each project, portfolio and giver, which cancel each other out.
    for (const auto& [project, total] : TotalsByProject()) {
        line.proje_kodu = project;
        line.Tutar = total;
        SetForeign(line, 0, 0);
        Add(line);
        AddCounter(line, slip.VerenKod());
    }
}

std::vector<Enteg_rec> TBordroYevmiyesi::Make()
{
    // Parts come first: a slip that is shared out also sets each, but its customers are those of
    // the parts and not of the rows.
    if (params.ParcalamaOK)
        Parts();
    else if (each)
        EachPaper();
    else
        Total();
    QStringList used;
    for (const Enteg_rec& line : lines)
        used += line.Kod;
    // An account used on many lines is asked for once, and one warning names all that are missing.
    used.removeDuplicates();
    if (const QStringList missing = MissingAccounts(used); !missing.isEmpty())
        RaiseWarning(missing.join(", ") + ' ' + Msg(1498, "is missing in the chart of accounts or"));
    return std::move(lines);
}
}

std::vector<Enteg_rec> BordroMuhasebeSatirlari(const TBordroIsi& Is) { return TBordroYevmiyesi(Is).Make(); }
