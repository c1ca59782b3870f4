// Chains of papers, typed at random, in which each takes from others: prices from lists in lira and in dollars, from
// conditions, orders, waybills and invoices; pieces from boxes, serials from where they lie. After each step the books
// say what papers.h works out from the papers, and when all are cancelled they are as before.
//
//     chains_test              some chains
//     chains_test 7            the chain with this seed, step by step
//     chains_test 7 500        500 chains from there
//     chains_test 7 1 2 5 9    of chain 7 the steps 2, 5 and 9: a failure is told like this, as short as it gets
#include "module/core/session/login.h"
#include "module/costing/rules/stockcost/stock_costs.h"
#include "module/invoice/document/links/same_goods.h"
#include "module/invoice/form/tests/paper_clerk.h"
#include "module/invoice/posting/tests/books.h"
#include "platform/database/test_database.h"
#include "suite/companies/branches.h"
#include <random>

namespace {
// Plays one random chain against the program and keeps a model of it in the papers inherited from
// TPapers. Run puts the company back, draws the settings and goes through the numbered steps: Step
// picks an action, the action changes the model and has the clerk do the same, and Difference
// holds the books against the model. At the end Cancelled takes the papers away one by one, and
// the books must be as at the start. The dice are seeded from chain and step, so steps can be left
// out without reseeding the others, which Shortest relies on.
class TChain : TPapers {
public:
    TChain(unsigned seed, const db::TestCase& company) : seed(seed), company(company) {}
    QString Run(const std::vector<int>& steps);  // what is wrong in the end; nothing: the books agree
    QStringList story;
    std::vector<int> taken;  // the steps that did something
private:
    // Each tells what it did; nothing: there was nothing to do.
    template <TRole role> QString Typed();
    QString Returned();
    QString OfPage();
    QString BilledWhole();
    QString Moved();
    QString Counted();
    QString Approved();
    QString Corrected();
    QString Grown();
    QString Shrunk();
    QString Renumbered();
    QString ConfirmedAgain();
    QString Cancelled();
    QString Step();

    // Gives 0 to sides - 1; sides must be at least 1, or the modulo divides by zero. The numbers
    // of mt19937 are fixed by the standard, those of its distributions are not.
    int Roll(int sides) { return int(dice() % unsigned(sides)); }
    // True once in so many throws: Toss(3) one time in three.
    bool Toss(int sides = 2) { return Roll(sides) == 0; }
    // Null when there is nothing to choose from, and then the dice are not thrown.
    template <class T> T* Any(const std::vector<T*>& of)
    {
        return of.empty() ? nullptr : of[size_t(Roll(int(of.size())))];
    }
    // The pointer leads into papers, so it is good only until a paper is added or taken away.
    TPaper* AnyPaper(const std::function<bool(const TPaper&)>& fits);
    TLine* AnyOpenLine(const std::function<bool(const TPaper&, const TLine&)>& fits);
    TPaper Paper(TRole role, int party, int branch) const;
    bool AddLine(TPaper& paper, int goods);
    bool AddPart(TPaper& paper, const TLine& source, bool all = false);
    bool Count(const TPaper& paper, TLine& line, int most, bool all = false);
    QString Added(const TPaper& paper, const std::function<QString()>& make);
    bool Changes(const std::function<void()>& change);  // false: something would be short, and nothing changes
    void Settings();
    QString Difference() const;
    QString CostDifference() const;

    const unsigned seed;
    const db::TestCase& company;
    TClerk clerk{*this};
    std::mt19937 dice;
    // step is also the day of a new paper and part of its number. keys counts from 1 within a
    // chain, as a source of 0 means that a line has none.
    int step = 0, keys = 0;
    // Transfers need an approval. Orders in dollars are delivered at that day's rate. No stock goes below zero.
    bool waits = false, todaysRate = false, strict = false;
};
}

// ---- New papers

TPaper* TChain::AnyPaper(const std::function<bool(const TPaper&)>& fits)
{
    std::vector<TPaper*> some;
    for (TPaper& paper : papers)
        if (fits(paper))
            some.push_back(&paper);
    return Any(some);
}

TLine* TChain::AnyOpenLine(const std::function<bool(const TPaper&, const TLine&)>& fits)
{
    std::vector<TLine*> some;
    for (TPaper& paper : papers)
        for (TLine& line : paper.lines)
            if (Taken(line.key) < line.pieces && fits(paper, line))
                some.push_back(&line);
    return Any(some);
}

TPaper TChain::Paper(TRole role, int party, int branch) const
{
    // A step makes at most one paper, so the numbers differ: step 5 makes 105, and Renumbered in
    // step 9 gives 509. Prepare writes rates up to day 30, which is today; a later step would have
    // none.
    return {.role = role, .party = party, .branch = branch, .day = step, .number = QString::number(100 + step)};
}

// Some of its pieces, with their serials. False: nothing is left.
bool TChain::Count(const TPaper& paper, TLine& line, int most, bool all)
{
    const TGoods& card = kGoods[line.goods];
    const TPaper* source = line.source ? PaperOf(line.source) : nullptr;
    // What a waybill has already moved out is no longer in the warehouse, so its invoice isn't
    // held to the stock. An order isn't either.
    const bool gone = source && source->role == TRole::Waybill;
    if (paper.GoesOut() && paper.role != TRole::Order && !gone)
        most = std::min(most, Stock(line.goods, line.warehouse));
    const int unit = line.boxes ? card.box : 1;
    // This also ends the cases where most is 0 or less, which Roll could not take.
    if (most < unit)
        return false;
    const TLine* const from = line.source ? LineOf(line.source) : nullptr;
    // Whole boxes: with 20 pieces at most in boxes of 6, 20 / 6 is 3 and the line gets 6, 12 or
    // 18.
    line.pieces = all ? most : unit * (1 + Roll(most / unit));
    if (from && from->free) {
        const TLine open = Rest(*from);
        // At least as many free pieces as the open paid ones can't cover. With 10 open, 3 of them
        // free, a line of 8 finds 7 paid ones: least is 1, and 1 to 3 are free.
        const int least = std::max(0, line.pieces - (open.pieces - open.free));
        line.free = all ? open.free : least + Roll(std::min(open.free, line.pieces) - least + 1);
    }
    // AddPart hands over a copy of the source line, so key and serials are still the source's and
    // have to be replaced here.
    line.key = ++keys;
    line.serials.clear();
    if (!card.serials || paper.role == TRole::Order)
        return true;
    // Serials come from the waybill or invoice the line is taken from, or else from the warehouse;
    // goods that come in get new ones. Seven pieces with lots become 3 of L1 and 4 of L2 or L3. Of
    // a single piece L1 gets 0, which the loop below drops.
    TSerials there;
    if (source && source->role != TRole::Order)
        there = OpenSerials(line.source);
    else if (paper.GoesOut())
        there = Serials(line.goods, line.warehouse);
    else if (card.lots)
        there = {{"L1", line.pieces / 2}, {QString("L%1").arg(2 + Roll(2)), line.pieces - line.pieces / 2}};
    else
        for (int n = 1; n <= line.pieces; n++)
            there.emplace(QString("N%1-%2").arg(step).arg(n), 1);
    // Takes serials in their order until the pieces are covered; the last one may be taken in
    // part.
    for (int left = line.pieces; const auto& [serial, count] : there)
        if (const int taken = std::min(left, count); taken > 0)
            left -= line.serials[serial] = taken;
    return true;
}

// As it was agreed in another paper.
bool TChain::AddPart(TPaper& paper, const TLine& source, bool all)
{
    const TPaper& from = *PaperOf(source.key);
    const double vat = 1 + kGoods[source.goods].vat / 100.0;
    // The new line keeps the terms of the source, whose key becomes the link. free is cleared
    // because Count works out the share anew.
    TLine line = source;
    line.source = source.key;
    line.own = TLine::Nothing;
    line.free = 0;
    // A price with VAT becomes one without, or the reverse, in lira and dollars alike: at 20
    // percent 120 becomes 100.
    if (from.withVat != paper.withVat)
        for (double* price : {&line.price, &line.dollars})
            paper.withVat ? * price *= vat : * price /= vat;
    // Has to come after the VAT, since it starts from the dollars that were just converted.
    if (todaysRate && from.role == TRole::Order && line.dollars != 0)
        line.price = line.dollars * RateOn(paper.day);
    const bool some = Count(paper, line, source.pieces - Taken(source.key), all);
    if (some)
        paper.lines.push_back(line);
    return some;
}

bool TChain::AddLine(TPaper& paper, int goods)
{
    // Two times in three an earlier paper is looked for, of the same party and branch. The day
    // matters when Grown adds to an old paper, which must not take from a later one. An odd line
    // is taken only where its price needs no converting for VAT.
    const TLine* source = Toss(3) ? nullptr : AnyOpenLine([&](const TPaper& from, const TLine& line) {
        return from.party == paper.party && from.branch == paper.branch && from.role < paper.role && !from.back
            && from.day < paper.day && line.goods == goods && (!line.IsOdd() || from.withVat == paper.withVat);
    });
    if (source)
        return AddPart(paper, *source);
    const TGoods& card = kGoods[goods];
    const double listed = Listed(card, paper.IsSale(), paper.day);
    // Branch 0 uses warehouses 1 and 2, branch 1 uses 3 and 4. Goods listed in dollars keep that
    // price beside the lira, which are worked out at the rate of the paper's day.
    TLine line{.goods = goods,
        .price = card.dollars ? listed * RateOn(paper.day) : listed,
        .dollars = card.dollars ? listed : 0,
        .off = kParties[paper.party].condition ? card.agreed : 0,
        .general = kParties[paper.party].off,
        .warehouse = 2 * paper.branch + 1 + Roll(2),
        .boxes = card.OnlyBoxes() || (card.box > 1 && Toss(3))};
    // A line gets a price of its own or a discount of its own, not both. Where no discount
    // applies, half of these prices are drawn from 0.0001 to 99.9999.
    if (Toss(6) && !card.dollars) {
        line.own = TLine::Price;
        line.price = line.off == 0 && line.general == 0 && Toss() ? (1 + Roll(999'999)) / 10'000.0 : 264 / card.piece;
    } else if (Toss(6))
        line.own = TLine::Discount, line.off = 20;
    // Without lots each piece has its own serial, so such a line stays at 3 pieces.
    const bool some = Count(paper, line, card.serials && !card.lots ? 3 : 30);
    // One piece at least stays paid: of 4 pieces 1 to 3 are free. It follows Count, which has to
    // settle the pieces first.
    if (some && !line.boxes && !card.serials && !line.IsOdd() && line.pieces > 1 && Toss(4))
        line.free = 1 + Roll(std::min(line.pieces - 1, 5));
    if (some)
        paper.lines.push_back(line);
    return some;
}

// The paper is in the model before make has the clerk enter it, and nothing is made if it is empty
// or stock would run short. What make returns goes behind a line break. During the steps that only
// enters the story and the books decide; when Run cancels the papers, a break is itself the
// failure.
QString TChain::Added(const TPaper& paper, const std::function<QString()>& make)
{
    if (paper.lines.empty() || !Changes([&] { papers.push_back(paper); }))
        return {};
    const QString why = make();
    return paper.Text() + (why.isEmpty() ? why : "\n  " + why);
}

template <TRole role> QString TChain::Typed()
{
    TPaper paper = Paper(role, Roll(3), Roll(2));
    paper.withVat = Toss(3);
    for (int goods = 0; goods < kKinds; goods++)
        if (Toss())
            AddLine(paper, goods);
    // Lines taken from another paper keep its terms, and odd ones theirs, so a discount for the
    // whole paper is given only where there are neither. It replaces the party's general discount
    // on the lines.
    const auto stays = [](const TLine& line) { return line.source || line.IsOdd(); };
    if (Toss(4) && std::ranges::none_of(paper.lines, stays)) {
        paper.discount = 20;
        for (TLine& line : paper.lines)
            line.general = paper.discount;
    }
    return Added(paper, [&] { return clerk.Type(paper); });
}

// Some pieces of invoices, at what was paid for them. A return waybill is invoiced like any other.
QString TChain::Returned()
{
    // One time in three a return waybill is invoiced; otherwise goods of an invoice come back, on
    // an invoice or a waybill.
    const bool billed = Toss(3);
    const auto comesBack = [&](const TPaper& paper, const TLine&) {
        return billed ? paper.role == TRole::Waybill && paper.back : paper.role == TRole::Invoice && !paper.back;
    };
    const TLine* first = AnyOpenLine(comesBack);
    if (!first)
        return {};
    const TPaper& source = *PaperOf(first->key);
    TPaper paper = Paper(billed || Toss() ? TRole::Invoice : TRole::Waybill, source.party, source.branch);
    paper.back = true;
    paper.withVat = Toss();
    for (int goods = 0; goods < kKinds; goods++) {
        const TLine* sold = goods == first->goods ? first
            : Toss(3)                             ? nullptr
                                                  : AnyOpenLine([&](const TPaper& from, const TLine& line) {
                            return comesBack(from, line) && line.goods == goods && from.party == paper.party
                                && from.branch == paper.branch;
                        });
        // The company's costs (-1) on the day of the paper the goods come from; without a purchase
        // cost the line is left out. An invoice of a return waybill keeps the cost that came with
        // the copied line.
        const auto costs = sold ? Costs(goods, -1, PaperOf(sold->key)->day) : std::nullopt;
        if (costs && costs->bought > 0 && AddPart(paper, *sold) && !billed)
            paper.lines.back().cost = costs->bought;
    }
    return Added(paper, [&] { return clerk.Type(paper); });
}

// The page that lists open orders and waybills makes a paper of one, or of a part. It would ask for serials.
QString TChain::OfPage()
{
    const TLine* any = AnyOpenLine([](const TPaper& paper, const TLine& line) {
        return paper.role < TRole::Invoice && !paper.back && !kGoods[line.goods].serials;
    });
    if (!any)
        return {};
    // A copy, not a reference: Added puts a paper into the vector, which may move its elements,
    // and the clerk still reads source after that.
    const TPaper source = *PaperOf(any->key);
    TPaper paper = Paper(
        source.role == TRole::Waybill || Toss() ? TRole::Invoice : TRole::Waybill, source.party, source.branch);
    paper.withVat = source.withVat;
    // A line that is wholly taken gets no part, as AddPart refuses it. If no line comes over,
    // Added makes no paper.
    for (const TLine& line : source.lines)
        if (!kGoods[line.goods].serials && !Toss(4))
            AddPart(paper, line);
    return Added(paper, [&] { return clerk.TakeFrom(source, paper); });
}

QString TChain::BilledWhole()
{
    const TPaper* open = AnyPaper([&](const TPaper& paper) { return paper.role == TRole::Waybill && IsLast(paper); });
    if (!open)
        return {};
    const TPaper waybill = *open;
    TPaper paper = Paper(TRole::Invoice, waybill.party, waybill.branch);
    paper.withVat = waybill.withVat;
    paper.back = waybill.back;
    // Corrected, Grown and Shrunk leave a paper with this mark alone.
    paper.whole = true;
    for (const TLine& line : waybill.lines)
        AddPart(paper, line, true);
    return Added(paper, [&] { return clerk.Bill(waybill, paper); });
}

QString TChain::Moved()
{
    TPaper paper = Paper(TRole::Transfer, 0, Roll(2));
    paper.away = Toss();
    // Where transfers need no approval they have arrived at once; otherwise Approved turns this
    // later.
    paper.arrived = !waits;
    for (int goods = 0; goods < kKinds; goods++) {
        TLine line{.goods = goods, .warehouse = 2 * paper.branch + 1 + Roll(2), .boxes = kGoods[goods].OnlyBoxes()};
        if (Toss() && Count(paper, line, 30))
            paper.lines.push_back(line);
    }
    return Added(paper, [&] { return clerk.Type(paper); });
}

// Some goods are missing, or there are more than the books say.
QString TChain::Counted()
{
    TPaper paper = Paper(TRole::Slip, 0, Roll(2));
    paper.back = Toss();
    for (int goods = 0; goods < kKinds; goods++) {
        const TGoods& card = kGoods[goods];
        // Price and cost are both the card's purchase price. Cards in dollars stay out.
        TLine line{.goods = goods,
            .price = card.bought,
            .warehouse = 2 * paper.branch + 1 + Roll(2),
            .cost = card.bought,
            .boxes = card.OnlyBoxes(),
            .own = TLine::Price};
        if (!card.dollars && Toss() && Count(paper, line, 5))
            paper.lines.push_back(line);
    }
    return Added(paper, [&] { return clerk.Type(paper); });
}

// ---- Papers that are there

bool TChain::Changes(const std::function<void()>& change)
{
    // Tries the change on the papers themselves and puts the copy back if it doesn't work out.
    // Approved and Corrected go on using their pointers after a success, so their changes are made
    // in place. After false such pointers must not be used, and the callers return at once.
    const std::vector<TPaper> before = papers;
    change();
    if (!WasEverShort())
        return true;
    papers = before;
    return false;
}

// A transfer arrives, or goes back on its way.
QString TChain::Approved()
{
    // Without the setting no transfer fits, so nothing happens.
    TPaper* transfer = AnyPaper([&](const TPaper& paper) { return waits && paper.role == TRole::Transfer; });
    if (!transfer || !Changes([&] { transfer->arrived = !transfer->arrived; }))
        return {};
    clerk.Approve(*transfer, transfer->arrived);
    return transfer->number + (transfer->arrived ? " has arrived" : " is on its way again");
}

// A line gets another quantity, also when later papers have taken some of it.
QString TChain::Corrected()
{
    TLine* line = AnyOpenLine([&](const TPaper& paper, const TLine& each) {
        return !kGoods[each.goods].serials && !paper.whole && paper.role != TRole::Transfer;
    });
    if (!line)
        return {};
    const TPaper& paper = *PaperOf(line->key);
    // A line that comes from no other paper may grow by 10 pieces, a taken one by the paid pieces
    // its source still has.
    const TLine rest = line->source ? Rest(*LineOf(line->source)) : TLine{.pieces = 10};
    // least counts boxes, rounded up. For a waybill line of 12 in boxes of 6, with 6 taken, none
    // free and no source, most is 22 and least is (0 + 7 + 5) / 6 = 2, so it gets 12 or 18. The
    // one piece in open keeps the waybill line from being wholly taken.
    const int unit = line->boxes ? kGoods[line->goods].box : 1, before = line->pieces,
              most = before + rest.pieces - rest.free, taken = Taken(line->key) - Taken(line->key, &TLine::free),
              open = paper.role == TRole::Waybill && taken ? 1 : 0,  // or the line would be gone
        least = (line->free + std::max(1, taken + open) + unit - 1) / unit;
    // The same quantity again is no correction, and the step counts as not done.
    if (!Changes([&] { line->pieces = unit * (least + Roll(most / unit - least + 1)); }) || line->pieces == before)
        return {};
    const QString why = clerk.Correct(paper, *line);
    // trimmed removes the break that is left when the clerk has nothing to say.
    return QString("%1 has %2 instead of %3 %4\n  %5")
        .arg(paper.number)
        .arg(line->pieces)
        .arg(before)
        .arg(kGoods[line->goods].code, why)
        .trimmed();
}

// A saved paper gets another line.
QString TChain::Grown()
{
    // The general discount has to be the party's own on the lines that are there, because AddLine
    // gives just that to the new one.
    TPaper* paper = AnyPaper([&](const TPaper& each) {
        return each.role < TRole::Transfer && !each.back && !each.whole && Shown(each)
            && std::ranges::all_of(
                each.lines, [&](const TLine& line) { return line.general == kParties[each.party].off; });
    });
    const int goods = Roll(kKinds);
    if (!paper || std::ranges::count(paper->lines, goods, &TLine::goods))
        return {};
    // AddLine works on a copy, for the paper's own day. The model gets it in one go inside
    // Changes, which can undo it.
    TPaper longer = *paper;
    if (!AddLine(longer, goods) || !Changes([&] { *paper = longer; }))
        return {};
    return (paper->Text() + " has grown\n  " + clerk.Add(*paper, paper->lines.back())).trimmed();
}

// One loses a line that nobody has taken anything of.
QString TChain::Shrunk()
{
    TPaper* paper = AnyPaper([](const TPaper& each) { return each.lines.size() > 1 && !each.whole; });
    // The paper has at least two lines here, so one remains.
    const size_t place = paper ? size_t(Roll(int(paper->lines.size()))) : 0;
    if (!paper || Taken(paper->lines[place].key) || (waits && paper->role == TRole::Transfer && paper->arrived))
        return {};
    // Line, text and place are read before the erase, because the clerk still finds the paper with
    // this line in it.
    const TLine line = paper->lines[place];
    const QString was = paper->Text();
    const int shown = Shown(*paper, line.key);
    if (!Changes([&] { paper->lines.erase(paper->lines.begin() + long(place)); }))
        return {};
    return QString("%1 loses [%2]\n  %3").arg(was).arg(line.key).arg(clerk.Delete(*paper, shown)).trimmed();
}

QString TChain::Renumbered()
{
    TPaper* paper = AnyPaper(
        [&](const TPaper& each) { return Shown(each) && !(waits && each.role == TRole::Transfer); });
    if (!paper)
        return {};
    const TPaper before = *paper;
    // Lines are linked by key, so nothing that was taken from this paper has to change. No goods
    // move, so Changes isn't needed.
    paper->number = QString::number(500 + step);
    return (before.number + " becomes " + paper->number + "\n  " + clerk.Renumber(before, paper->number)).trimmed();
}

QString TChain::ConfirmedAgain()
{
    // The model stays as it is, so the books must come out of this unchanged.
    const TPaper* paper = AnyPaper([&](const TPaper& each) { return each.role != TRole::Waybill || IsLast(each); });
    return paper ? (paper->number + " is confirmed again\n  " + clerk.ConfirmAgain(*paper)).trimmed() : QString();
}

QString TChain::Cancelled()
{
    const TPaper* last = AnyPaper([&](const TPaper& each) { return IsLast(each); });
    if (!last)
        return {};
    // Copied before the erase, after which last would point at another paper or past the end.
    const TPaper paper = *last;
    if (!Changes([&] { papers.erase(papers.begin() + (last - papers.data())); }))
        return {};
    // With approvals on, a transfer that has arrived is sent back before it is cancelled.
    if (waits && paper.role == TRole::Transfer && paper.arrived)
        clerk.Approve(paper, false);
    return (paper.number + " is cancelled\n  " + clerk.Cancel(paper)).trimmed();
}

QString TChain::Step()
{
    // The weights add up to 35 and are taken off the roll one after the other: 9 goes to 6, 1 and
    // -4, so the third entry, a typed invoice, is drawn. Another entry, weight or order changes
    // what a known seed plays.
    static constexpr struct {
        int often;
        QString (TChain::*take)();
    } steps[] = {{3, &TChain::Typed<TRole::Order>}, {5, &TChain::Typed<TRole::Waybill>},
        {5, &TChain::Typed<TRole::Invoice>}, {2, &TChain::Returned}, {3, &TChain::OfPage}, {2, &TChain::BilledWhole},
        {2, &TChain::Moved}, {1, &TChain::Counted}, {2, &TChain::Approved}, {3, &TChain::Corrected},
        {2, &TChain::Grown}, {1, &TChain::Shrunk}, {1, &TChain::Renumbered}, {1, &TChain::ConfirmedAgain},
        {2, &TChain::Cancelled}};
    int all = 0;
    for (const auto& [often, take] : steps)
        all += often;
    int roll = Roll(all);
    for (const auto& [often, take] : steps)
        if ((roll -= often) < 0)
            return (this->*take)();
    return {};
}

// ---- The books

static QString Amount(double amount, int decimals = 2) { return QString::number(amount, 'f', decimals); }

// What they have and the papers have not, or the other way round.
QString TChain::Difference() const
{
    // The rows are compared as text, so both sides have to write them alike: prices with 4
    // decimals, totals with 2.
    struct {
        const char *name, *sql;
        QStringList expected{};
    } books[] = {
        {"lines",
            "select concat_ws(' ', ltrim(fisno, '0'), stok_kodu, trim_scale(round(sthar_gcmik, 4)), 'at', "
            "round(sthar_bf, 4),"
            " round(coalesce(sthar_dovfiat, 0), 4), 'in', depo_kodu) from (select fisno, stok_kodu, sthar_gcmik,"
            " sthar_bf, sthar_dovfiat, depo_kodu from tblsthar l where sthar_ftirsip in ('1', '2') or sthar_ftirsip in"
            " ('3', '4') and not exists (select from tblsthar o where o.fisno = l.fisno and o.stok_kodu = l.stok_kodu"
            " and o.sthar_ftirsip > 'A') union all select fisno, stok_kodu, sthar_gcmik, sthar_bf, sthar_dovfiat,"
            " depo_kodu from tblsipatra) l"},
        {"totals",
            "select ltrim(fatirs_no, '0')||' '||round(max(geneltoplam), 2) from (select fatirs_no, geneltoplam from"
            " tblfatuirs where ftirsip not in ('8', '9') union all select fatirs_no, geneltoplam from tblsipamas) h"
            " group by fatirs_no"},
        {"accounts",
            "select cari_kod||' '||round(sum(borc - alacak), 2) from tblcahar group by cari_kod having"
            " sum(borc - alacak) <> 0"},
        {"stock",
            "select concat_ws(' ', depo_kodu, stok_kodu, trim_scale(round(sum(top_giris_mik - top_cikis_mik), 4))) from"
            " tblstokph where depo_kodu > 0 group by depo_kodu, stok_kodu having round(sum(top_giris_mik"
            " - top_cikis_mik), 4) <> 0"},
        {"serials",
            "select concat_ws(' ', depokod, stok_kodu, seri_no, trim_scale(pieces)) from (select depokod, l.stok_kodu,"
            " seri_no, sum(case s.gckod when 'G' then s.miktar else -s.miktar end) pieces from tblseritra s join"
            " tblsthar l on l.inckeyno = stra_inc where sthar_gcmik <> 0 group by 1, 2, 3) s where pieces <> 0"}};
    // The names go by position, so they have to follow the order of the table above.
    auto& [lines, totals, accounts, stock, serials] = books;
    for (const TPaper& paper : papers) {
        // Transfers and slips show in stock, serials and costs, not among these lines and totals;
        // the SQL leaves them out too.
        if (paper.role >= TRole::Transfer)
            continue;
        totals.expected += paper.number + ' ' + Amount(Total(paper));
        // A waybill line drops out as soon as something is taken of it: here by Taken, in the SQL
        // by a row of the same number and goods whose sthar_ftirsip sorts after 'A'.
        for (const TLine& line : paper.lines)
            if (paper.role != TRole::Waybill || Taken(line.key) == 0)
                lines.expected += QString("%1 %2 %3 at %4 %5 in %6")
                                      .arg(paper.number, kGoods[line.goods].code)
                                      .arg(kGoods[line.goods].Quantity(line.pieces))
                                      .arg(Amount(line.price, 4), Amount(line.dollars, 4))
                                      .arg(line.warehouse);
    }
    // A tiny remainder from adding doubles is no debt; the SQL leaves out accounts at zero too.
    for (int party = 0; party < int(std::size(kParties)); party++)
        if (const double owed = Owed(party); std::fabs(owed) > 0.001)
            accounts.expected += QString(kParties[party].code) + ' ' + Amount(owed);
    for (int warehouse = 1; warehouse <= 4; warehouse++) {
        for (int goods = 0; goods < kKinds; goods++)
            if (const int there = Stock(goods, warehouse))
                stock.expected +=
                    QString("%1 %2 %3").arg(warehouse).arg(kGoods[goods].code, kGoods[goods].Quantity(there));
        for (int goods = 0; goods < kKinds; goods++)
            for (const auto& [serial, count] : Serials(goods, warehouse))
                serials.expected += QString("%1 %2 %3 %4").arg(warehouse).arg(kGoods[goods].code, serial).arg(count);
    }
    // removeOne strikes out one match at a time, so the order of rows doesn't matter, but a row
    // that comes twice must be expected twice. What remains on either side is the difference, and
    // the first book that has one ends the check.
    for (auto& [name, sql, expected] : books) {
        QStringList found;
        TXQuery q;
        for (q.RecSQL(sql); !q.Eof(); q.Next())
            if (const QString row = q.Fields(0).AsString(); !expected.removeOne(row))
                found += row;
        if (!found.isEmpty() || !expected.isEmpty())
            return QString("%1: %2\n  instead of %3").arg(name, found.join(", "), expected.join(", "));
    }
    // Costs are looked at only once the other books agree, so a wrong movement is told as such and
    // not as a wrong cost.
    return CostDifference();
}

// By all methods, for the company and for each branch.
QString TChain::CostDifference() const
{
    const QDate today = Today().date();
    for (int goods = 0; goods < kKinds; goods++)
        for (const int branch : {-1, 0, 1}) {
            const auto expected = Costs(goods, branch);
            if (!expected)
                continue;
            // -1 stands for the company, which is asked for from branch 0.
            const BranchScope there(std::max(branch, 0));
            const TStockCosts costs({.stock = kGoods[goods].code,
                .scope = branch < 0 ? TCostScope::Company : TCostScope::Branch,
                .EkMaliyetVar = branch ? emvNo : emvYes});
            // With nothing counted the weighted average would divide by zero, so the newest price
            // stands in for it.
            const std::tuple<const char*, TCostMethod, double> methods[] = {
                {"FIFO", TCostMethod::Fifo, expected->Mean(expected->pieces)},
                {"LIFO", TCostMethod::Lifo, expected->Mean(expected->last)},
                {"moving average", TCostMethod::Moving, expected->moving},
                {"weighted average", TCostMethod::Weighted,
                    expected->counted > 0 ? expected->value / expected->counted : expected->newest}};
            // Prices may differ by up to 0.005, half a unit of the second decimal.
            for (const auto& [name, method, price] : methods)
                if (const double found = costs.Cost(method, today, HUGE_VAL, today.addDays(-400)).price;
                    std::fabs(found - price) > 0.005)
                    return QString("%1 of %2, branch %3: %4\n  instead of %5")
                        .arg(name, kGoods[goods].code)
                        .arg(branch)
                        .arg(found)
                        .arg(price);
        }
    return {};
}

void TChain::Settings()
{
    // This is the seed a step 0 would have, and main's own steps count from 1. The settings hang
    // on the chain alone and stay the same when steps are left out.
    dice.seed(seed * 1000);
    waits = Toss();
    todaysRate = Toss();
    strict = Toss();
    // Not kept in the model: whichever way it falls, the books are expected to be the same.
    const bool consigned = Toss();
    const auto on = [](bool is) { return is ? 'E' : 'H'; };
    for (const char* table : {"tblsfatuprm", "tblafatuprm"})
        Database().run(Sql("update %1 set iskonto3_oranlansin = %2, dep_trans_onayli = %2, sipkurguncelle = %3,"
                           " eksi_bakiye_gosterim = %4, ekside_cikma = %5, konsinye = %6",
            SqlPiece{table}, on(waits), on(todaysRate), on(strict), on(strict), on(consigned))
                           .toStdString());
    Database().run(Sql("update tblstokparam set gir_ipt_eksibakiyekontrol = %1", on(strict)).toStdString());
    // The tables were changed by plain SQL, so the parameters the program holds are refreshed.
    RefreshParamQuery(PRM_STOK);
    RefreshFatParams();
}

QString TChain::Run(const std::vector<int>& steps)
{
    // Shortest runs the same chain many times, so what an earlier run left in the database and in
    // the members is cleared first.
    company.Undo();
    papers.clear();
    story.clear();
    taken.clear();
    keys = 0;
    Settings();
    const TPreparedAnswers answers(clerk.Answers());
    // Read after the settings and before the first paper: the state that the end is compared with.
    const TBooks before = ReadBooks();
    for (const int each : steps) {
        step = each;
        // Step 5 of chain 7 is seeded with 7005, whatever came before it. From step 1000 on the
        // seeds would be those of the next chain.
        dice.seed(seed * 1000 + unsigned(step));
        const QString done = Step();
        // A step that did nothing is neither told nor checked, and stays out of taken.
        if (done.isEmpty())
            continue;
        story += QString::number(step) + ": " + done;
        taken.push_back(step);
        if (const QString wrong = Difference(); !wrong.isEmpty())
            return wrong;
    }
    // An empty answer means that the paper drawn can't go now, for instance because stock would
    // run short, and the loop draws again.
    while (!papers.empty())
        if (const QString done = Cancelled(); done.contains('\n'))
            return done;
    story += "all is cancelled";
    // The :: is needed, as the member of the same name hides the function that compares books.
    return ::Difference(before, ReadBooks());
}

// Without each step that it does not need to fail.
static std::vector<int> Shortest(TChain& chain)
{
    // Copied first, because each Run below overwrites taken.
    std::vector<int> steps = chain.taken;
    // Goes from the last step to the first, so a removal never shifts the places still to be
    // tried. Of 2, 5 and 9 it leaves out 9, then 5, then 2, and a step stays out if the rest still
    // fails. Any failure counts, also another than the first.
    for (size_t i = steps.size(); i-- > 0;) {
        std::vector<int> fewer = steps;
        fewer.erase(fewer.begin() + long(i));
        if (!chain.Run(fewer).isEmpty())
            steps = fewer;
    }
    return steps;
}

// ---- The company: two branches with two warehouses each, new price lists on a day, and another rate each day

static void Prepare()
{
    const auto run = [](const QString& sql) { Database().run(sql.toStdString()); };
    const QString depot = "insert into tblstokdp (sube_kodu, depo_kodu, depo_ismi, depo_kilitle, eksibakiye, i_yedek1)"
                          " values (%1, %2, 'Depo %2', 'H', 'E', 1)";
    // Warehouse 1 stays and 2 joins it in branch 0. For branch 1 only 4 is inserted here; 3 has to
    // be there once SaveBranch is done, as the papers of branch 1 use both.
    run("delete from tblstokdp where depo_kodu > 1");
    run(depot.arg(0).arg(2));
    TBranchCard branch = ReadBranches().front();
    branch.Number = -1;
    branch.HeadOffice = false;
    branch.Title = "Şube";
    SaveBranch(branch, {}, true);
    run(depot.arg(1).arg(4));
    for (const char* table : {"tblsfatuprm", "tblafatuprm"})
        run(QString("update %1 set fat_siparis_takibi = 'E', ssipmaz = 'E', asipmaz = 'E', sipkn = 'H',"
                    " irssaklansin = 'E', irsaliyeparcalama = 'E', kdv_sorulsun = 'E', farkli_birimden_giri = 'E',"
                    " doviz_takip = 'E', doviz_takip_hangisi = 1, mal_bazi_iskontosu = 'E', mal_fazlasi_iskonto = 'E',"
                    " maliyet_tipi = 'T'")
                .arg(table));
    for (const int number : {0, 1}) {
        const BranchScope there(number);
        for (const char* kind : {"SFAT", "AFAT", "SIRS", "AIRS"})
            WriteSetting("FATURA", QString(kind) + "FARKLIDOVKONTYAPMA", "E");  // lines in lira beside some in dollars
    }
    // The old rates and price lists go, so that those written below are the ones found.
    run("update tblsfatuprm set c_yedek16 = 'E'; update tblcasabit set kosulkodu = 'PESIN' where cari_kod = '120002';"
        "update tblkosulmas set sipfyengectargun = 'H'; delete from doviz; delete from tblstokfiat");
    // Day 30 is today and day 0 thirty days ago; the price lists below count the same way.
    for (int day = 0; day <= 30; day++)
        run(QString("insert into doviz (tarih, sira, dov_alis, dov_satis, eff_alis, eff_satis) values (current_date +"
                    " (%1), 1, %2, %2, %2, %2)")
                .arg(day - 30)
                .arg(TPapers::RateOn(day)));
    // jsonb_populate_record takes the row t and replaces just the fields named in the JSON, so
    // STK-010 is like STK-003 in everything else.
    for (const char* table : {"tblstsabit", "tblstsabitek"})
        run(QString("insert into %1 select (jsonb_populate_record(t, '{\"stok_kodu\": \"STK-010\"}')).* from %1 t where"
                    " stok_kodu = 'STK-003'")
                .arg(table));
    for (const TGoods& goods : kGoods) {
        run(QString(
            "update tblstsabit set kdv_orani = %2, alis_kdv_kodu = %2, olcu_br2 = 'KL', pay_1 = %5, payda_1 = %3,"
            " sat_dov_tip = %4, alis_dov_tip = %4, fiat_birimi = 1 where stok_kodu = '%1'")
                .arg(goods.code)
                .arg(goods.vat)
                .arg(goods.box)
                .arg(int(goods.dollars))
                .arg(goods.pieces));
        // Sales and purchases each get a list from day 0 and another from kNewLists, with prices
        // from the same Listed that AddLine uses.
        for (const bool sale : {false, true})
            for (const int day : {0, TPapers::kNewLists})
                run(QString("insert into tblstokfiat (stokkodu, a_s, bastar, sube_kodu, fiyat1, fiyatdoviztipi, olcubr)"
                            " values ('%1', '%2', current_date + (%3), -1, %4, %5, 1)")
                        .arg(goods.code, sale ? "S" : "A")
                        .arg(day - 30)
                        .arg(TPapers::Listed(goods, sale, day))
                        .arg(int(goods.dollars)));
    }
}

int main(int count, char** arguments)
{
    std::setbuf(stdout, nullptr);
    const db::TestDatabase database;
    {
        // This session ends with the block, and a new one is opened below, so the chains work in a
        // session that began with the prepared company.
        const auto session = LogIn({"demo", "demo"}, database.login());
        const SessionScope inForce(session.get());
        Prepare();
    }
    // Made after Prepare, so that Undo in Run returns to the prepared company.
    const db::TestCase company(database);
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    ChoosePapers = nullptr;  // the same goods on two papers moved twice
    std::vector<int> numbers, steps;
    for (int i = 1; i < count; i++)
        numbers.push_back(std::atoi(arguments[i]));
    for (int step = 1; step <= 16; step++)
        steps.push_back(step);
    if (numbers.size() > 2)
        steps.assign(numbers.begin() + 2, numbers.end());
    // Without arguments seeds 1 to 8 are run, with one argument just that seed, and from two on as
    // many as the second says.
    const int first = numbers.empty() ? 1 : numbers[0],
              chains = numbers.size() > 1 ? numbers[1]
        : numbers.empty()                 ? 8
                                          : 1;
    for (int seed = first; seed < first + chains; seed++) {
        TChain chain(unsigned(seed), company);
        const bool right = chain.Run(steps).isEmpty();
        // Among several chains the good ones are silent; a single one tells its story either way.
        if (right && chains > 1)
            continue;
        if (right) {
            std::printf("%s\n", qPrintable(chain.story.join('\n')));
            continue;
        }
        failures++;
        const std::vector<int> shortest = Shortest(chain);
        // Run once more, since the last try in Shortest may have been one that passed, and story
        // would be of that one.
        const QString wrong = chain.Run(shortest);
        // Prints the arguments that repeat this failure, with a chain count of 1 before the steps.
        std::printf("chains_test %d 1", seed);
        for (const int step : shortest)
            std::printf(" %d", step);
        std::printf("\n%s\n%s\n", qPrintable(chain.story.join('\n')), qPrintable(wrong));
    }
    return failures;
}
