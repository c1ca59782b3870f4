#include "module/banking/engine/cheques/completion.h"
#include "module/banking/engine/cheques/approval.h"
#include "module/banking/engine/cheques/customer_credits.h"
#include "module/banking/engine/cheques/ledger_lines.h"
#include "module/banking/engine/cheques/taking_back.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/banking/rules/cheques/slip_master.h"
#include "module/banking/rules/vouchers/voucher_deletion.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/sql/literals.h"
#include "module/invoice/posting/accounts/customer_lists.h"
#include "module/invoice/posting/ledger/ledger_provider.h"
#include "module/invoice/posting/ledger/posted.h"
#include "platform/base/errors.h"
#include "platform/database/joined_transaction.h"

// ---- Parts

static long double SumOfPapers(const TKilitliBordro& slip, double TCekSenetSatiri::*column)
{
    long double sum = 0;
    for (const TCekSenetSatiri& row : slip.Satirlar)
        sum += row.*column;
    return sum;
}

static long double SumOfParts(const TParcalamaList& parts, double TParcalama::*column)
{
    long double sum = 0;
    for (const TParcalama& part : parts)
        sum += part.*column;
    return sum;
}

[[noreturn]] static void RaiseUnequalParts(const TKilitliBordro& slip)
{
    RaiseWarning(slip.BordroNo + ": " + Msg(35001, "The parts do not add up to the slip"));
}

// A part that belongs to a cheque of the slip falls due with it, and is no more than that cheque is worth.
static void FitPartsToPapers(TParcalamaList& parts, const TKilitliBordro& slip)
{
    const int decimals = GetNDSVal()[ndstTutar];
    for (const TCekSenetSatiri& paper : slip.Satirlar) {
        long double shared = 0;
        for (TParcalama& part : parts)
            if (part.CekSenNo == paper.SC_NO) {
                shared += part.Tutar;
                if (IsZeroDate(part.VadeTrh))
                    part.VadeTrh = paper.VADETRH;
            }
        if (RoundToDecimals(shared, decimals) > RoundToDecimals(paper.TUTAR, decimals))
            RaiseWarning(paper.SC_NO + ": " + Msg(35423, "The parts are worth more than this cheque or note."));
    }
}

// The parts of a foreign slip are shared out in its currency, unless the company keeps to lira. In lira each is
// rounded, and the last one takes what is left of the slip.
static void SettleParts(TBordroParametreleri& params, const TKilitliBordro& slip)
{
    TParcalamaList& parts = params.ParcalamaList;
    const int currency = slip.Ilk().DOVTIP;
    const bool foreign = NeededSession().Company().DovizTakibi == 'E';
    const bool one = std::ranges::all_of(
        slip.Satirlar, [&](const TCekSenetSatiri& row) { return row.DOVTIP == currency; });
    if (parts.empty() || (foreign && !one))
        RaiseUnequalParts(slip);
    FitPartsToPapers(parts, slip);
    const TNDSVal decimals = GetNDSVal();
    const double left = RoundToDecimals(
        SumOfPapers(slip, &TCekSenetSatiri::TUTAR) - SumOfParts(parts, &TParcalama::Tutar), decimals[ndstTutar]);
    if (foreign && currency > 0 && params.sade_TL != 'E') {
        if (std::ranges::any_of(parts, [&](const TParcalama& p) { return p.DovTip > 0 && p.DovTip != currency; }))
            RaiseWarning(GetModuleMessageText(821, slip.mdl));
        const double foreignLeft = RoundToDecimals(
            SumOfPapers(slip, &TCekSenetSatiri::DOVTUT) - SumOfParts(parts, &TParcalama::DovTut),
            decimals[ndstDovTutar]);
        const double rounding = std::pow(10, -decimals[ndstTutar]) * double(parts.size());
        if (foreignLeft != 0 || std::fabs(left) > rounding)
            RaiseUnequalParts(slip);
        parts.back().Tutar = RoundToDecimals((long double)parts.back().Tutar + left, decimals[ndstTutar]);
    } else if (left != 0)
        RaiseUnequalParts(slip);
}

// ---- Posting

// Those of the last completion are held with the new ones, so that two slips take their customers in one order.
static std::vector<TBordroAcikKalem> WriteCredits(
    const TBordroIsi& work, const QStringList& earlier, std::vector<TCariHareketRecord> movements)
{
    QStringList customers = work.CariKodlari() + earlier;
    customers.removeDuplicates();
    HoldOpenCustomers(customers);
    if (!earlier.isEmpty())
        RemoveCustomerMovements(BordroHareketKosulu(work.Bordro.mdl, work.Bordro.BordroNo));

    const QList<int> keys = CariHareketleriEkle(movements);
    std::vector<TBordroAcikKalem> open;
    for (size_t i = 0; i < movements.size(); i++) {
        if (movements[i].ALACAK == 0)
            continue;
        const QString customer = movements[i].CARI_KOD;
        auto found = std::ranges::find(open, customer, &TBordroAcikKalem::CariKod);
        if (found == open.end())
            found = open.insert(found, {customer, {}});
        found->IncKeyNo += QString::number(keys[qsizetype(i)]);
    }
    return open;
}

static void WriteLedger(const TKilitliBordro& slip, bool postedBefore, std::vector<Enteg_rec> lines)
{
    const auto ledger = createARProvider({.ExactSearchForEnRefKey = false});
    try {
        if (postedBefore)
            ledger->ProcessOldRecord(BordroAnahtarBasi(slip.mdl, slip.BordroNo));
        for (Enteg_rec& line : lines) {
            line.KayitTipi = ledger->GetOldRecFound() ? ktDegisen : slip.IslendiMi() ? ktIslenmis : ktYeni;
            ledger->AddToAccList(line);
        }
        ledger->ProcessNewRecord(QString::number(NeededSession().Branch()));
    } catch (const EKorvanWarning& refusal) {
        RaiseWarning(Msg(100, 462, "The ledger refuses the slip:") + ' ' + QString::fromUtf8(refusal.what()));
    }
}

// ---- What the slip keeps of it

static QString CodesWhere(const char* condition, const char* code, const char* report)
{
    return Sql("RAPOR_KODU = Case When %1 Then %2 Else RAPOR_KODU End, RAP_KOD = Case When %1 Then %3 Else RAP_KOD End",
        SqlPiece{condition}, SqlPiece{code}, SqlPiece{report});
}

static std::string MarkStatement(
    const TKilitliBordro& slip, const TBordroParametreleri& params, const TBordroOnayi& approval, bool posted)
{
    QStringList values{Sql("YEDEK10 = %1", params.AdatTarihi)};
    if (posted) {
        values += "YEDEK6 = 'E'";
        // The marks of a shared slip stand where a cheque has no report codes of its own.
        values += params.ParcalamaOK ? CodesWhere("Trim(Concat(RAPOR_KODU, RAP_KOD)) = ''", "'P'", "'PARCA'")
                                     : CodesWhere("RAP_KOD = 'PARCA'", "Null", "Null");
        if (NeededSession().Company().MhHesEnt == 'E')
            values += "GIRIS_BORDRO = 'E'";
    }
    if (NeededSession().State().DeskhubVarmi)
        values += Sql("ONAYTIPI = %1, ONAYNUM = %2", approval.OnayTipi, approval.OnayNum);
    return Sql("Update TBL%1 Set %2 Where %3", SqlPiece{CekSenetTabloAdi(slip.mdl)}, SqlPiece{values.join(", ")},
        SqlPiece{slip.Kosul()})
        .toStdString();
}

static void WriteHeader(const TKilitliBordro& slip, bool posted)
{
    if (BordroMasYazilsinMi(slip.mdl, slip.Ilk().YEDEK5))
        BordroMasTamamlandiYaz(slip.mdl, slip.BordroNo, posted);
}

static TBordroOnayi ApproveSlip(const TKilitliBordro& slip, const TBordroParametreleri& params, bool posted)
{
    TBordroOnayi approval = BordroOnayDurumu(slip.Satirlar);
    if (approval.YolSorulsunMu && !params.FRetPath.isEmpty())
        BordroIsAkisiKaydi(approval, params, posted);
    return approval;
}

TBordroSonucu BordroTamamlamaIsle(const TBordroParametreleri& Params)
{
    const ProgramScope program(Params.mdl, 3);
    const bool ledger = BordroMuhasebelesirMi(Params.mdl);
    NeedOpenDay(Params.mdl, poRecord, Params.AdatTarihi);
    if (ledger)
        NeedOpenDay(Params.mdl, poRecord, Params.EntegreTarihi);

    db::JoinedTransaction transaction(Database());
    TKilitliBordro slip(Params.mdl, Params.belgeno);
    if (Params.kayitTar == 'E')
        NeedOpenDay(Params.mdl, poRecord, slip.Ilk().SC_GIRTRH);
    TBordroParametreleri params = Params;
    if (params.ParcalamaOK)
        SettleParts(params, slip);
    const TBordroOnayi approval = ApproveSlip(slip, params, true);

    // All is made before customers are locked, so that others wait for the writing alone.
    TBordroIsi work(slip, params);
    work.OnayTipi = approval.OnayTipi;
    work.OnayNum = approval.OnayNum;
    std::vector<TCariHareketRecord> credits = BordroCariHareketleri(work);
    NeedCollectedCredits(slip, credits);
    std::vector<Enteg_rec> lines = ledger ? BordroMuhasebeSatirlari(work) : std::vector<Enteg_rec>();

    const TQuestion<bool> inLedger = PostedQuestion(BordroAnahtarBasi(slip.mdl, slip.BordroNo), false);
    const auto answers = Database().runMany(std::vector<db::Bound>{{MarkStatement(slip, params, approval, true)},
        inLedger.Statement, {ParcalamaSilme(slip.mdl, slip.BordroNo).toStdString()}});
    if (params.ParcalamaOK)
        ParcalamaEkle(slip.mdl, slip.BordroNo, params.ParcalamaList);
    WriteHeader(slip, true);
    const QStringList earlier = BordroAlacaklilari(slip, poRecord);
    TBordroSonucu result{WriteCredits(work, earlier, std::move(credits))};
    if (ledger || answers[1]->rows())  // the company may have posted its slips until lately
        WriteLedger(slip, slip.IslendiMi() || !earlier.isEmpty(), std::move(lines));
    transaction.commit();
    return result;
}

void BordroTamamlamaEntegresiz(const TBordroParametreleri& Params)
{
    const ProgramScope program(Params.mdl, 3);
    db::JoinedTransaction transaction(Database());
    const TKilitliBordro slip(Params.mdl, Params.belgeno);
    WriteHeader(slip, false);
    Database().run(MarkStatement(slip, Params, ApproveSlip(slip, Params, false), false));
    transaction.commit();
}
