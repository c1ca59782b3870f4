#include "module/logistics/engine/warehouse/transfer_posting.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/key_list.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/links/moved_costs.h"
#include "module/invoice/posting/ledger/posted.h"
#include "platform/base/errors.h"

static constexpr TProgramNo transferPosting{1, 54};

// The head office can post all branches in one voucher. Whoever took his own lines out of it would leave the others
// without their balance.
static void NeedOwnVoucher(const QStringList& keys, int branch)
{
    if (TXQuery().RecSQL(
            Sql("Select 1 From TBLMUHAGEC W Where ENTEGREFKEY In %1 And YEDEK5 = 'E' And YEDEK9 = %2 And %3"
                " Union All Select 1 From TBLMUHFIS F Where ENTEGREFKEY In %1 And SUBE_KODU = %2 And %4 And"
                " Exists (Select 1 From TBLMUHFIS O Where O.GUID = F.GUID And O.SUBE_KODU <> F.SUBE_KODU)",
                keys, branch, StandsAmongWaiting("W"), StandsInLedger("F"))))
        RaiseWarning(Msg(37203, "The head office has posted this month for all branches."));
}

// A company with a single branch names no head office.
static int OfficeOf(const TBasisClass& session, const std::vector<int>& branches)
{
    const int office = session.Company().MerkezSubeKodu;
    return std::ranges::find(branches, office) == branches.end() ? session.Branch() : office;
}

void TKorXDepTransMuh::Calistir()
{
    written.clear();
    whyNot.clear();
    posted = false;
    const TPostingPeriod period = TPostingPeriod::Of(FYilKodu, FAyKodu);
    if (FOrtam == otExternal)  // a form has asked before
        NeedUnlockedPeriod(transferPosting, period.Son);
    whyNot = FollowCosts({}, OpenSince(transferPosting, period)).kept.join('\n');
    const TBasisClass& session = NeededSession();
    if (FEntBilMerkezdeOlus && !session.Company().MerkezMi)  // it would replace the lines of all others by its own
        RaiseWarning(Msg(37207, "Only the head office posts a month for all branches."));
    const std::vector<int> branches = PeriodBranches(session.Company().MerkezMi);
    Post(branches, period);
    const std::vector<TPostingPeriod> changed = ChangedMonths(transferPosting, period, TransfersOf(FTurKisitlamasi),
        branches, [&](const TPostingPeriod& month) { return Vouchers(branches, month); });
    const bool again = FOrtam == otInternal && ArePostedAgain(changed);
    for (const TPostingPeriod& month : changed)
        if (again)
            Post(branches, month);
        else if (FOrtam == otExternal)
            whyNot = (whyNot + '\n' + PostAgain(month)).trimmed();
}

void TKorXDepTransMuh::Post(const std::vector<int>& branches, const TPostingPeriod& period)
{
    const TBasisClass& session = NeededSession();
    const auto keysOf = [&](TTurKisitlamasi kind) { return period.Keys(TransfersOf(kind)); };
    const QStringList keys = keysOf(FTurKisitlamasi);
    CheckPostingsBeside(
        FTurKisitlamasi == tkHepsi ? keysOf(tkHamAmbTicMal) + keysOf(tkMamYarMamYarUr) : keysOf(tkHepsi), branches,
        FOrtam == otInternal);
    TPeriodPosting posting(keys, branches);
    bool moved = false, some = false;
    std::vector<TEntFisRec> made = posting.Replace([&] {
        if (!session.Company().MerkezMi)
            NeedOwnVoucher(keys, session.Branch());
        std::vector<TPeriodPosting::TVoucher> vouchers = Vouchers(branches, period);
        moved = !vouchers.empty();
        some = std::ranges::any_of(vouchers, [](const auto& voucher) { return !voucher.Satirlar.empty(); });
        return vouchers;
    });
    posted = posted || some;
    for (const QString& reason :
        {some ? QString() : posting.WhyNothing(moved), WaitingForApproval(Moved::Transfers, branches, period)})
        whyNot = (whyNot + '\n' + reason).trimmed();
    for (TEntFisRec& voucher : made) {
        voucher.Aciklama = Msg(2269, "Posting of depot transfers");
        written.push_back(std::move(voucher));
    }
}

static const TSpecialParam productionSlipsToo{
    "FATURA", "DEPTRANSAMBFISDAHIL", 43754, "The postings of transfers include issues of the warehouse."};

// Stocks without a ledger detail in their branch come without an account: these are refused, never left out.
QString TKorXDepTransMuh::Statement(
    const std::vector<int>& branches, const TPostingPeriod& period, const SqlPiece& which) const
{
    const bool projects = NeededSession().State().ProjeUygulamasiVar == 'E';
    const SqlPiece more{QString(FMuhTipi == mtDetayli ? ", H.FISNO" : "") + (projects ? ", H.PROJE_KODU" : "")},
        groups{"H.SUBE_KODU, H.STHAR_GCKOD, D.MUH_DETAYKOD, H.S_YEDEK1" + more.text};
    const SqlPiece types{FMuhtelifTipHarDahEt ? "'B', 'D'" : "'B'"},
        without{productionSlipsToo.IsOn() ? "'D'" : "'D', 'X'"};  // transfers of one branch, slips
    const SqlPiece from = AccountColumn(FCikisHesapTipi), to = AccountColumn(FGirisHesapTipi);
    return Sql("Select %1, Case H.STHAR_GCKOD When 'C' Then D.%2 Else D.%3 End HESAP, Sum(H.STHAR_GCMIK * H.STHAR_NF) "
               "TUTAR, Sum(H.STHAR_GCMIK * H.FIRMA_DOVTUT) DOVIZ, Sum(Case H.STHAR_GCKOD When 'C' Then H.STHAR_GCMIK + "
               "Coalesce(H.STHAR_MALFISK, 0) Else 0 End) MIKTAR, Min(H.STOK_KODU) STOK_KODU From TBLSTHARTAMAM H Join "
               "TBLSTSABIT S On S.STOK_KODU = H.STOK_KODU Join TBLSTSABITEK E On E.STOK_KODU = H.STOK_KODU Left Join "
               "TBLSTMUHDETAY D On D.SUBE_KODU = H.SUBE_KODU And D.MUH_DETAYKOD = S.MUH_DETAYKODU",
               groups, from, to)
        + Sql(" Where H.SUBE_KODU In %1 And H.STHAR_FTIRSIP In ('8', '9') And Coalesce(H.C_YEDEK6, ' ') Not In (%2) "
              "And %3 And H.STHAR_HTUR In (%4) And H.STHAR_GCKOD In ('C', 'G') And %5%6",
            SqlPiece{KeyList(branches)}, without, period.Condition(), types, which, StockKindCondition(FTurKisitlamasi))
        + Sql(" Group By %1, D.%2, D.%3 Order By H.SUBE_KODU, H.STHAR_GCKOD Desc, D.MUH_DETAYKOD, H.S_YEDEK1%4", groups,
            from, to, more);
}

std::vector<TPeriodPosting::TVoucher> TKorXDepTransMuh::Vouchers(
    const std::vector<int>& branches, const TPostingPeriod& period) const
{
    const TBasisClass& session = NeededSession();
    const int decimals = GetNDSVal()[ndstTutar], office = OfficeOf(session, branches);
    const bool foreign = session.State().DovizliMuhasebeVar && session.State().KorvanUrunNumarasi <= 1;
    const Enteg_rec start = NewPeriodLine(period.Son);
    std::vector<TPeriodPosting::TVoucher> vouchers;
    long double balance = 0, foreignBalance = 0;
    const auto close = [&] {
        Enteg_rec line = start;
        line.Kod = FFarkTransferMuhKodu.trimmed();
        line.Tutar = RoundToDecimals(-balance, decimals);
        line.Aciklama = "DEP.TRANS FARKI";
        line.CustomErrorDesc = Msg(2597, "Difference account");
        if (foreign) {
            line.Doviz_Tipi = session.Company().FirmaDovTipi;
            line.DovTut = double(std::fabs(foreignBalance));
        }
        if (line.Tutar != 0)
            vouchers.back().Satirlar.push_back(std::move(line));
        balance = foreignBalance = 0;
    };

    TXQuery row;
    int current = -1;
    const bool found = row.RecSQL(Statement(branches, period, AllGoWithPeriod()))
        || row.RecSQL(WithPostedDocuments(period) + Statement(branches, period, GoWithPeriod()));
    for (; found && !row.Eof(); row.Next()) {
        const int branch = row.FieldByName("SUBE_KODU").AsInteger();
        const bool entry = row.FieldByName("STHAR_GCKOD").AsString() == "G";
        if (vouchers.empty() || (branch != current && !FEntBilMerkezdeOlus)) {
            if (!vouchers.empty())
                close();
            vouchers.push_back({.Sube = FEntBilMerkezdeOlus ? office : branch});
        }
        current = branch;
        const double amount = RoundToDecimals(row.FieldByName("TUTAR").AsFloat(), decimals),
                     inForeign = row.FieldByName("DOVIZ").AsFloat();
        balance += entry ? amount : -amount;
        foreignBalance += entry ? inForeign : -inForeign;
        if (amount == 0)
            continue;
        Enteg_rec line = start;
        line.Kod = row.FieldByName("HESAP").AsString();
        line.Tutar = entry ? amount : -amount;
        line.Miktar = row.FieldByName("MIKTAR").AsFloat();
        line.Aciklama = QString::number(branch) + " Kodlu Şube ";
        if (FMuhTipi == mtDetayli)
            line.Aciklama = line.Aciklama + row.FieldByName("FISNO").AsString() + " Nolu Fiş";
        line.MuhRefKod = row.FieldByName("S_YEDEK1").AsString();
        if (session.State().ProjeUygulamasiVar == 'E')
            line.proje_kodu = row.FieldByName("PROJE_KODU").AsString();
        if (foreign) {
            line.Doviz_Tipi = session.Company().FirmaDovTipi;
            line.DovTut = std::fabs(inForeign);
        }
        if (FEntBilMerkezdeOlus) {  // the line stays that of its branch
            line.Yedek5 = 'E';
            line.Yedek9 = branch;
        }
        line.CustomErrorDesc = row.FieldByName("STOK_KODU").AsString();
        vouchers.back().Satirlar.push_back(std::move(line));
    }
    if (!vouchers.empty())
        close();
    return vouchers;
}
