/*
 * Turns one line of a recipe into the lines that are really consumed. A revision comes first and
 * may overwrite the caller's line with the new material; the policy is then read from that line,
 * and alternatives are sought for it. The policy letter picks the method that splits the quantity
 * by priority, shares or balances, or gives it whole to one material. Balances are read here but
 * not booked, which is left to the caller.
 */
#include "module/mrp/rules/recipes/alternatives.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/text/text.h"
#include "platform/base/errors.h"

// ---- What is defined for a line

// 1 the product and the operation, 2 the product, 3 the operation, 4 everything; 0: it is another line's.
static int DefinedFor(const TSubstitute& other, const TReceteKalem& line)
{
    if (!line.IsSameMaterial(other.BilesenKodu, other.BilYapKod)
        || (!other.OpNo.isEmpty() && other.OpNo != line.OperasyonNo))
        return 0;
    const bool ofProduct = !other.MamulKodu.isEmpty();
    if (ofProduct && !line.IsOfProduct(other.MamulKodu, other.MamYapKod))
        return 0;
    // A row for the product without an operation gives 1 + 1 = 2, one for the operation alone 3 +
    // 0 = 3. Lower is closer, which the sorting and RevisionOf rely on.
    return (ofProduct ? 1 : 3) + (other.OpNo.isEmpty() ? 1 : 0);
}

// The pointers lead into the alternatives of this object and hold as long as that vector is not
// changed. By share a row needs a share above 0 and may have priority 0; otherwise its priority
// must be above 0.
std::vector<const TSubstitute*> TSubstitutes::AlternativesOf(const TReceteKalem& line, int priority, bool byShare) const
{
    std::vector<std::pair<int, const TSubstitute*>> found;
    for (const TSubstitute& other : alternatives)
        if (const int level = DefinedFor(other, line); level && (priority <= 0 || other.Oncelik == priority)
            && (byShare ? other.Planlama_Orani > 0 : other.Oncelik > 0))
            found.emplace_back(level, &other);
    // Priority 1 at level 4 stands before priority 2 at level 1. The stable sort keeps the order
    // of definition among equals.
    std::ranges::stable_sort(found, {}, [](const auto& each) { return std::pair(each.second->Oncelik, each.first); });
    std::vector<const TSubstitute*> rows;
    for (const auto& [level, other] : found)
        rows.push_back(other);
    return rows;
}

const TSubstitute* TSubstitutes::RevisionOf(const TReceteKalem& line) const
{
    if (line.GecSonSetNo.isEmpty() || line.GecSonSetNo == "00000000" || line.GecSonDurum == 'I'
        || line.GecSonDurum == 'Y' || !line.GecTar.isValid())
        return nullptr;
    const TSubstitute* best = nullptr;
    // The strict comparison keeps the first defined of two rows that fit equally well.
    for (const TSubstitute& other : revisions)
        if (const int level = other.Set == line.GecSonSetNo ? DefinedFor(other, line) : 0;
            level && (!best || level < DefinedFor(*best, line)))
            best = &other;
    return best;
}

// ---- The policies

namespace {
using TLines = std::vector<TReceteKalem>;

// Works on the caller's line through a reference, so what Revision writes to m is seen by
// Alternatives and by the caller. The line and the question must outlive the object.
class TAlternativeOperator {
public:
    TAlternativeOperator(TReceteKalem& line, const TAlternatifSorusu& asked) : m(line), question(asked) {}
    TLines Revision(const TSubstitute& row);
    TLines Alternatives(const TSubstitutes& substitutes, QChar policy);

private:
    using TRows = std::vector<const TSubstitute*>;
    TLines ByPriority(const TRows& rows);
    TLines ByShares(const TRows& rows);
    TLines ByBalances(const TRows& rows);
    TLines OneForAll(const TRows& rows);

    double Rounded(double quantity) const { return RoundToDecimals(quantity, question.NDSVal[ndstMiktar]); }
    TReceteKalem MainCopy() const;
    TReceteKalem RowLine(const TSubstitute& row, double quantity) const;
    double QtyFor(const TSubstitute& row, double x) const;
    double Equivalent(const TSubstitute& row, const TReceteKalem& line) const;
    double RevQtyFor(const TSubstitute& row, double x) const;
    int Depot(const TSubstitute& row) const
    {
        return question.Prm.PrmUseSelfDepo ? row.DEPO_KODU : question.Prm.PrmDepo;
    }
    // Asks for the depot that RowLine enters as SarfDepo, so the balance is looked up where the
    // line will take it.
    double BalanceOf(const TSubstitute& row) const
    {
        return question.Bakiye.GetBalanceByDepoCode(row.Card.Ham_Kodu, row.Card.HamYapKod, Depot(row));
    }
    void TakeMain(TLines& lines, double& rest) const;
    void GiveRest(TLines& lines, const TSubstitute& first, double rest) const;

    TReceteKalem& m;
    const TAlternatifSorusu& question;
};
}

static constexpr double Nothing = 1e-10;  // what calculations leave behind is no quantity

TReceteKalem TAlternativeOperator::MainCopy() const
{
    TReceteKalem line = m;
    line.Sinif = AlternatifReceteSinifi(m, m.USKPolitika, question.OtoRecBakma);
    line.NDSVal = question.NDSVal;
    // Just the copy is rounded; m keeps its exact quantities, from which the other lines are
    // calculated.
    for (double TReceteKalem::*quantity : {&TReceteKalem::MamulMiktari, &TReceteKalem::Miktar,
             &TReceteKalem::FireMiktari, &TReceteKalem::SabitFireMiktari, &TReceteKalem::SarfMiktari})
        line.*quantity = Rounded(line.*quantity);
    line.AlisFiyati = RoundToDecimals(m.AlisFiyati, question.NDSVal[ndstTutar]);
    return line;
}

// The other material in the line's place: what the recipe says of the product stays.
TReceteKalem TAlternativeOperator::RowLine(const TSubstitute& row, double quantity) const
{
    TReceteKalem line = MainCopy();
    const TReceteKalem& card = row.Card;
    line.Ham_Kodu = card.Ham_Kodu;
    line.HamYapKod = card.HamYapKod;
    line.OTOMATIK_URETIM = card.OTOMATIK_URETIM;
    line.MamulMu = card.MamulMu;
    line.Kilitli = card.Kilitli;
    line.AlisFiyati = RoundToDecimals(card.AlisFiyati, question.NDSVal[ndstTutar]);
    line.HammaddeStokAdi = card.HammaddeStokAdi;
    line.HammaddeYapKodAdi = card.HammaddeYapKodAdi;
    line.HammaddeOlcuBirimi = card.HammaddeOlcuBirimi;
    line.GirisSeriVar = card.GirisSeriVar;
    line.CikisSeriVar = card.CikisSeriVar;
    line.SerilerOtomatik = card.SerilerOtomatik;
    line.CikisSerilerOtomatik = card.CikisSerilerOtomatik;
    // MainCopy determined this for the material of the recipe; with the card's fields in place it
    // has to be determined anew.
    line.Sinif = AlternatifReceteSinifi(line, m.USKPolitika, question.OtoRecBakma);
    line.GecSonSetNo.clear();  // its own line has not ended
    line.Oncelik = row.Oncelik;
    line.PlanlamaOrani = row.Planlama_Orani;
    line.Miktar = Rounded(row.Miktar);
    line.FireMiktari = Rounded(row.FireMiktar);
    line.SabitFireMiktari = Rounded(row.SabitFire);
    line.SarfDepo = Depot(row);
    line.SarfMiktari = quantity;
    // ByShares, ByBalances, GiveRest and Revision replace this with the quantity of the recipe's
    // material that the line stands for.
    line.AlternatifSarfMikForBilesen = quantity;
    return line;
}

// What is needed of the other material for x of this one; and back.
double TAlternativeOperator::QtyFor(const TSubstitute& row, double x) const
{
    // With 3 in the place of 2, x = 10 needs 3 * 10 / 2 = 15. Where Miktar multiplies instead, it
    // needs 3 * 10 = 30.
    return row.ReplacesQuantity ? RecipeQuotient(row.Miktar * x, m.Miktar, m.Ham_Kodu) : row.Miktar * x;
}

double TAlternativeOperator::Equivalent(const TSubstitute& row, const TReceteKalem& line) const
{
    // The same numbers backwards: 15 * 2 / 3 = 10, or 30 * 1 / 3 = 10.
    return RecipeQuotient(line.SarfMiktari * (row.ReplacesQuantity ? m.Miktar : 1), row.Miktar, line.Ham_Kodu);
}

double TAlternativeOperator::RevQtyFor(const TSubstitute& row, double x) const
{
    // A fixed quantity does not grow with x: 3 when it replaces the recipe's 2, and 3 * 2 = 6 when
    // it multiplies it.
    if (row.YeniMiktarSabit)
        return row.ReplacesQuantity ? row.Miktar : row.Miktar * m.Miktar;
    return QtyFor(row, x);
}

// Lowers rest by what it takes: balance 4 and rest 10 give a line of 4 and leave 6. Without a
// balance there is no line.
void TAlternativeOperator::TakeMain(TLines& lines, double& rest) const
{
    const double balance = question.Bakiye.GetBalance(m);
    if (balance <= 0)
        return;
    TReceteKalem line = MainCopy();
    line.SarfMiktari = line.AlternatifSarfMikForBilesen = std::min(balance, rest);
    rest -= line.SarfMiktari;
    lines.push_back(line);
}

// C: the first one, when it does not stand after the material of the recipe or was asked for.
TLines TAlternativeOperator::ByPriority(const TRows& rows)
{
    // There is a first row, since Alternatives stops when none is found. At equal priority the
    // other material wins.
    if (question.Oncelik == 0 && rows[0]->Oncelik > m.Oncelik)
        return {};
    return {RowLine(*rows[0], QtyFor(*rows[0], m.SarfMiktari))};
}

// O: all of them, each by its share.
TLines TAlternativeOperator::ByShares(const TRows& rows)
{
    TLines lines{MainCopy()};
    // For a need of 10, shares of 60 and 40 and 3 in the place of 2, this line takes 6. The other
    // one takes 15 * 40 / 100 = 6, which stands for 4 of this material. Shares are not brought to
    // a total of 100.
    lines[0].SarfMiktari = lines[0].AlternatifSarfMikForBilesen = m.PlanlamaOrani / 100 * m.SarfMiktari;
    for (const TSubstitute* row : rows) {
        TReceteKalem& line = lines.emplace_back(RowLine(*row, QtyFor(*row, m.SarfMiktari) * row->Planlama_Orani / 100));
        line.AlternatifSarfMikForBilesen = Equivalent(*row, line);
    }
    return lines;
}

// B: each as far as its balance reaches, by priority. What nobody has goes to the first one.
TLines TAlternativeOperator::ByBalances(const TRows& rows)
{
    TLines lines;
    double rest = m.SarfMiktari;
    bool mainDone = false;
    for (const TSubstitute* row : rows) {
        if (rest <= Nothing)
            break;
        // The recipe's material has its turn once, before the first row with a larger priority
        // number. It counts as done even if it had nothing.
        if (m.Oncelik < row->Oncelik && !std::exchange(mainDone, true)) {
            TakeMain(lines, rest);
            if (rest <= Nothing)
                break;
        }
        const double balance = BalanceOf(*row);
        if (balance <= 0)
            continue;
        // The balance is in the other material, while rest stays in that of the recipe. With 3 in
        // the place of 2, rest 10 and balance 6, min(6, 15) = 6 stands for 4, and 6 remain.
        TReceteKalem line = RowLine(*row, std::min(balance, QtyFor(*row, rest)));
        line.AlternatifSarfMikForBilesen = Equivalent(*row, line);
        rest -= line.AlternatifSarfMikForBilesen;
        lines.push_back(line);
    }
    // No row had a larger priority number, so the recipe's material comes last.
    if (!mainDone && rest > Nothing)
        TakeMain(lines, rest);
    if (rest > Nothing)
        GiveRest(lines, *rows[0], rest);
    return lines;
}

void TAlternativeOperator::GiveRest(TLines& lines, const TSubstitute& first, double rest) const
{
    const bool toMain = first.Oncelik > m.Oncelik;
    const TReceteKalem& taker = toMain ? m : first.Card;
    const double quantity = toMain ? rest : QtyFor(first, rest);
    // A material that has a line already is topped up instead of appearing twice: 6 taken and a
    // rest of 6, worth 9, make one line of 15.
    auto line = std::ranges::find_if(
        lines, [&](const TReceteKalem& each) { return each.IsSameMaterial(taker.Ham_Kodu, taker.HamYapKod); });
    if (line == lines.end()) {
        line = lines.insert(line, toMain ? MainCopy() : RowLine(first, 0));
        // MainCopy brings the whole need along, which must go before the rest is added.
        line->SarfMiktari = 0;
    }
    line->SarfMiktari += quantity;
    line->AlternatifSarfMikForBilesen = toMain ? line->SarfMiktari : Equivalent(first, *line);
}

// Y: one material for the whole quantity.
TLines TAlternativeOperator::OneForAll(const TRows& rows)
{
    for (const TSubstitute* row : rows) {
        // Rows come by priority, so the recipe's material is tried before the first row that
        // stands after it.
        if (row->Oncelik > m.Oncelik && question.Bakiye.GetBalance(m) > m.SarfMiktari)
            return {MainCopy()};
        if (const double need = QtyFor(*row, m.SarfMiktari); BalanceOf(*row) >= need)
            return {RowLine(*row, need)};
    }
    // Nobody covers the need alone, so the first in priority takes all of it, whatever its
    // balance.
    if (rows[0]->Oncelik > m.Oncelik)
        return {MainCopy()};
    TReceteKalem line = RowLine(*rows[0], QtyFor(*rows[0], m.SarfMiktari));
    line.SarfDepo = !question.Prm.PrmUseSelfDepo && rows[0]->DEPO_KODU ? question.Prm.PrmDepo : rows[0]->DEPO_KODU;
    return {line};
}

TLines TAlternativeOperator::Alternatives(const TSubstitutes& substitutes, QChar policy)
{
    // A wished priority overrules the line's own policy when OncelikDegissin is set.
    if (question.Oncelik > 0 && m.OncelikDegissin)
        policy = 'C';
    const TRows rows = substitutes.AlternativesOf(m, question.Oncelik, policy == 'O');
    if (rows.empty())
        return {};
    switch (policy.toLatin1()) {
    case 'C': return ByPriority(rows);
    case 'O': return ByShares(rows);
    case 'B': return ByBalances(rows);
    case 'Y': return OneForAll(rows);
    default: return {};
    }
}

// Y the old material when it covers all, else the new one; B the old one as far as it reaches; K the old one only. In
// any other case the new one holds from the day of the revision on, as in planning.
TLines TAlternativeOperator::Revision(const TSubstitute& row)
{
    const bool hasCome = m.GecTar <= question.Prm.Tarih.date();
    // The ended line gets quantity 0 in the caller's recipe from its day on; before that nothing
    // changes.
    if (row.YeniDurum == 'I') {
        if (hasCome)
            m.SarfMiktari = 0;
        return {};
    }
    const QChar policy = row.RevizyonPolitikasi;
    TLines lines;
    double rest = m.SarfMiktari;
    if (policy == 'B') {
        if (rest <= 0)
            return {};
        // From here on rest is what the old material cannot cover, and the new line is made for
        // that alone.
        TakeMain(lines, rest);
        if (rest <= Nothing)
            return lines;
    } else if (policy == 'Y' || policy == 'K') {
        if (question.Bakiye.GetBalance(m) >= rest)
            return {MainCopy()};
        // The warning has to leave the method: going on would bring in the new material, which K
        // does not allow.
        if (policy == 'K')
            RaiseWarning(m.Ham_Kodu + ' ' + m.HamYapKod + ' ' + Msg(16, 2565, "is used up, and its revision allows"));
    } else if (!hasCome)
        return {};

    const bool asMuch = row.YeniDurum == 'Y';
    TReceteKalem line = RowLine(row, asMuch ? rest : RevQtyFor(row, rest));
    if (asMuch)
        line.Miktar = m.Miktar;
    line.AlternatifSarfMikForBilesen = rest;  // that much of the old material
    line.MiktarSabitle = row.YeniMiktarSabit;
    line.USKPolitika = row.YeniUSK;
    line.DATPolitika = row.YeniDAT;
    line.ACFPolitika = row.YeniACF;
    lines.push_back(line);
    // The caller's line becomes the new material, so its policies and alternatives apply next. The
    // earlier returns leave the old material in it.
    m = line;
    return lines;
}

// ---- Both together

std::vector<TReceteKalem> PrepareAlternativeList(
    TReceteKalem& Recete, const TSubstitutes& substitutes, const TAlternatifSorusu& question)
{
    if (Recete.FiktifMi || Recete.IsEmrindenMi())
        return {};
    TAlternativeOperator work(Recete, question);
    TLines result;
    if (const TSubstitute* revision = substitutes.RevisionOf(Recete))
        result = work.Revision(*revision);
    // Read after the revision, which may have put policies of its own into the line.
    const QChar policy = question.Tip == atUretim ? Recete.USKPolitika : Recete.DATPolitika;
    TLines others = policy == 'H' ? TLines() : work.Alternatives(substitutes, policy);
    if (others.empty())
        return result;
    if (!result.empty()) {  // alternatives of the new material stand in its place
        // The alternatives refer to the new material, and this leads on to the old one: if 15 of
        // the new stand for 10 of the old, 6 become 4. A quantity of 0 keeps the factor at 1, as
        // it cannot divide.
        const double ofOld = Recete.SarfMiktari ? Recete.AlternatifSarfMikForBilesen / Recete.SarfMiktari : 1;
        for (TReceteKalem& line : others)
            line.AlternatifSarfMikForBilesen *= ofOld;
        // The line that the alternatives split up has to go, or its quantity would count twice.
        // What policy B kept of the old material remains.
        std::erase_if(result, [&](const TReceteKalem& line) {
            return line.Ham_Kodu == Recete.Ham_Kodu && line.HamYapKod == Recete.HamYapKod;
        });
    }
    result.insert(result.end(), others.begin(), others.end());
    return result;
}
