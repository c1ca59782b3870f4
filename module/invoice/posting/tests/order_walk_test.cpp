// Orders go out and are billed in random steps: in parts, together, cancelled, deleted, restored. Beside them a model
// keeps where each piece is, and shares no code with the program. After each step every document says what its pieces
// cost, and the customer owes what he has; in the end the invoices are the orders, to the last kurus, and when all is
// cancelled the books are as before.
//
//     order_walk_test          a few walks
//     order_walk_test 7        the walk with this seed, step by step
//     order_walk_test 7 500    500 walks from there
#include "module/bulk/engine/transfer/archive.h"
#include "module/invoice/document/conversion/taken_costs.h"
#include "module/invoice/document/storage/key_change.h"
#include "module/invoice/document/totals/withholding.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/tests/agreeing_user.h"
#include "module/invoice/posting/tests/conversion_roads.h"
#include "module/invoice/posting/tests/line_shares.h"
#include "module/invoice/posting/tests/order_model.h"
#include "platform/ui/screen.h"

namespace {
// A piece that came back, and the invoice it belongs to. While it is listed, that invoice is
// neither cancelled by a step nor changed in the form, and Look takes the total off the debt.
// Renumbered keeps the invoice number current.
struct TReturn {
    QString number, invoice;
    double total;
};

// The form does part of its work when messages are processed, so each action on it is followed by
// this before the next one looks at the result.
void Settled()
{
    while (ProcessMessages()) {
    }
}

// A user opens the document, and confirms it when he has corrected a line. False: there was nothing to do.
bool InForm(TAltFat kind, const QString& number, const std::function<bool(TGnlFatFrm&)>& correct)
{
    const ProgramScope program(KindProgram(kind));
    const TFormAcInfo request{number, "120001", {}};
    TGnlFatFrm& form = *TGnlFatFrm::FormOlustur(nullptr, kind, &request);
    Settled();
    TypeInto("Kod", "");
    const bool done = correct(form);
    Settled();
    // F5 is pressed until the form leaves the page of lines. The limit of four keeps a form that
    // stays there from holding up the test for ever.
    for (int i = 0; i < 4 && done && form.SayfaKontrol->ActivePage() == form.KalemTS; i++) {
        form.Key(VK_F5);
        Settled();
    }
    if (done)
        TypeInto("ToplamOKBtn", "\n");
    Settled();
    // Forms are closed whether or not the document was confirmed, so the next step doesn't meet
    // one that was left open.
    while (auto* open = dynamic_cast<TGnlFatFrm*>(Screen().ActiveForm())) {
        open->CloseForm();
        Settled();
    }
    return done;
}

// Filled by the answers that main prepares, and printed by Run when a walk fails.
QStringList told;  // by boxes

// One walk: Run writes the settings, makes orders, then calls Step and Look in turn. A step does
// the same thing twice, once through the program and once in goods, the list of the model; Look
// compares the two. A step that changes documents must therefore leave goods as the database
// should now be, or the next Look reports a difference.
class TWalk : TOrderModel {
public:
    // The base comes first, so the dice are seeded before the constants below are drawn, in the
    // order of their declaration. Another Toss() among them, or another order, gives each seed a
    // different walk.
    TWalk(int seed, bool tell) : TOrderModel(seed), seed(seed), tell(tell) {}
    void Run();
private:
    TAltFat Kind(TAltFat sold, TAltFat bought) const { return sale ? sold : bought; }
    // One counter serves the numbers of each series, so no two papers of a walk share their
    // digits: S00000000000001 may be followed by W00000000000002. Steps rely on this when they
    // look for goods by number alone.
    QString Next(char series) { return series + QString::number(++made).rightJustified(14, '0'); }

    // ---- Steps: an empty text says that there was nothing to do
    void Order();
    QString Deliver(bool all);
    QString DeliverInBulk();
    QString Bill(bool all);
    QString BillWhole();
    QString BillInBulk();
    QString CancelInvoice();
    QString DeleteRest();
    QString Restore();
    QString Confirmed();
    QString Renumbered();
    QString Lowered();
    QString Typed();
    QString Returned();
    QString Step();
    void Look(const QString& step);
    void Finish();
    void CancelAll();

    const int seed;
    const bool tell;
    // Waybills are owed, or invoiced in parts. The second quantity is typed, or there is none. Each step finds
    // documents as an earlier version stored them. Amounts have four decimals.
    const bool owed = Toss(), seconds = Toss(), updated = Toss(4), fine = Toss(5);
    // Each walk counts from 0 again and so uses the numbers of the one before. That is why a walk
    // has to clear the books behind it, and why Run empties the archive.
    int made = 0;
    // By the number the waybill had. These pieces are no longer in goods, so they count as open in
    // their orders until Restore puts them back.
    std::map<QString, std::vector<TGoods>> deleted;  // rests of waybills
    std::vector<TReturn> returns;
    QStringList offers;
};
}

// ---- Steps

void TWalk::Order()
{
    const int n = int(orders.size());
    // The braces make the dice fall from left to right, which keeps the walk of a seed the same
    // everywhere. Lamps are 4 to 15 pieces, chairs 2 to 13. The first order has costs of 50, a
    // second one 30.07 or none.
    TOrder& order = orders.emplace_back(TOrder{Next('S'),
        {{"STK-001", 100, 4.0 + Roll(12), gifts ? 2.0 : 0}, {"STK-002", 50, 2.0 + Roll(12), gifts ? Roll(3) * 1.0 : 0}},
        n ? 30.07 * Roll(2) : 50});
    const bool offered = sale && Toss(3);  // it begins as an offer
    const QString offer = offered ? Next('T') : order.number;
    SaveOrder(
        offer, "120001",
        {{order.lines[0].stock, order.lines[0].pieces, order.lines[0].price, order.lines[0].free},
            {order.lines[1].stock, order.lines[1].pieces, order.lines[1].price, order.lines[1].free}},
        [&](TGnlFat& made) {
            int place = 0;
            for (const TGnlKalemPtr& line : made.FGnlKalemler.KlmList()) {
                // Places count from 1 here and from 0 in TGoods::line, hence the "- 1" and "+ 1"
                // wherever lines are compared.
                line->STra_SIPKONT = ++place;
                line->STra_GCMIK2 = seconds ? line->STra_GCMIK / 2 : 0;
                line->KalemDetay.GEKAPTutar = line->STra_GCMIK * line->STra_BF * levy / 100;
                line->STra_DOVTIP = dollars;
                // A tenth of the price, because main sets the rate of exchange to 10.
                line->STra_DOVFIAT = dollars ? line->STra_BF / 10 : 0;
            }
            made.Flagler += fgKalemDetay;
            made.Ust.Gen_Isk[1].Oran = discount;
            // Without withholding the costs are split over two fields: 50 becomes 16.67 here and
            // 33.33 in the other, which takes the remainder so that nothing is lost by rounding.
            // With withholding this field is needed for the VAT withheld, and the other one bears
            // all costs.
            made.Ust.Fat_AltM[2] = withheld ? 0 : RoundToDecimals(order.costs / 3, 2);
            made.Ust.Fat_AltM[1] = order.costs - made.Ust.Fat_AltM[2];
            // The totals have to be there before anything is withheld: half of the VAT they yield
            // is read below.
            if (withheld)
                made.ToplamOlustur();
            if (byLine)
                made.Withholding.TevkifatOlustur(false);
            else if (withheld)
                made.Ust.Fat_AltM[2] = -made.Ust.KDV / 2;
        },
        offered ? afSatTeklif : Kind(afSSip, afASip));
    // The offer was saved under a number of its own and becomes the order under the number the
    // model already knows. It is remembered because CancelAll has to cancel it as well.
    if (offered) {
        CHECK(SingleOffer({{offer}, 0, order.number}));
        offers += offer;
    }
}

// Of some orders, into a waybill or straight into an invoice.
QString TWalk::Deliver(bool all)
{
    std::set<QString> open;
    for (int o = 0; o < int(orders.size()); o++)
        for (const int line : {0, 1})
            if (Open(o, line).first > 0)
                open.insert(orders[size_t(o)].number);
    if (open.empty())
        return {};
    // With "all", one order is taken, the first that has something open, and taken completely.
    // Finish therefore calls this until it returns an empty text.
    const std::set<QString> chosen = all ? std::set{*open.begin()} : Some(open);
    const bool directly = Toss(5);
    const QString number = Next(directly ? 'F' : 'W');
    std::vector<TGoods> taken;
    // Called for each line the page offers, with the quantities it proposes. These must be what
    // the model has open; the answer is what the user types instead.
    const auto typed = [&](const TGnlKalem& line, double pieces, double free) {
        const int order = int(std::ranges::find(orders, line.STra_FATIRSNO, &TOrder::number) - orders.begin());
        CHECK(std::pair(pieces, free) == Open(order, line.STra_SIPKONT - 1));
        // As long as nothing is taken, at least one piece of the line is, so the new document
        // doesn't end up without lines.
        const auto part = Taken(pieces, free, all, taken.empty());
        if (part.first > 0)
            taken.push_back({order, line.STra_SIPKONT - 1, part.first, part.second, directly ? QString() : number,
                directly ? number : QString()});
        return part;
    };
    const TAltFat to = directly ? Kind(afSFat, afAFat) : Kind(afSIrs, afAIrs);
    CHECK(OnOrderPage(Kind(afSSip, afASip), to, {{chosen.begin(), chosen.end()}, 0, number, {}, typed}));
    // Added only now, because Open counts what is in goods, and the page's proposals are compared
    // with what was open before this delivery.
    std::ranges::copy(taken, std::back_inserter(goods));
    return number + " of " + QStringList(chosen.begin(), chosen.end()).join(' ');
}

// All that is open of all orders.
QString TWalk::DeliverInBulk()
{
    const QString number = Next('W');
    std::vector<TGoods> taken;
    // Pieces and free goods are added, so a line with only free goods left is still taken.
    for (int o = 0; o < int(orders.size()); o++)
        for (const int line : {0, 1})
            if (const auto [pieces, free] = Open(o, line); pieces + free > 0)
                taken.push_back({o, line, pieces, free, number, {}});
    if (taken.empty())
        return {};
    CHECK(AllOrders(Kind(afSIrs, afAIrs), number));
    std::ranges::copy(taken, std::back_inserter(goods));
    return number;
}

QString TWalk::Bill(bool all)
{
    const std::set<QString> open = Numbers(&TGoods::waybill, &TGoods::IsOpen);
    if (open.empty())
        return {};
    const std::set<QString> chosen = all ? open : Some(open);
    const QString number = Next('F');
    bool any = false;
    const auto typed = [&](const TGnlKalem& line, double pieces, double free) {
        // Settle leaves one entry for each order, line, waybill and invoice, so at most one entry
        // fits.
        const auto held = std::ranges::find_if(goods, [&](const TGoods& g) {
            return g.IsOpen() && g.waybill == line.STra_FATIRSNO && orders[size_t(g.order)].number == line.STra_SIPNUM
                && g.line == line.STra_SIPKONT - 1;
        });
        CHECK(held != goods.end() && held->pieces == pieces && held->free == free);
        if (held == goods.end())
            return std::pair(0.0, 0.0);
        const auto part = Taken(pieces, free, all, !any);
        any = true;
        // The entry is split: of 5 pieces with 2 billed, 3 stay open on the waybill and a copy
        // with 2 gets the invoice. The entry must be reduced before push_back, which may move the
        // list and leave held pointing nowhere.
        if (part.first > 0) {
            TGoods billed = *held;
            std::tie(billed.pieces, billed.free) = part;
            billed.invoice = number;
            held->pieces -= part.first;
            held->free -= part.second;
            goods.push_back(billed);
        }
        return part;
    };
    CHECK(OnOrderPage(
        Kind(afSIrs, afAIrs), Kind(afSFat, afAFat), {{chosen.begin(), chosen.end()}, 0, number, {}, typed}));
    // Drops entries whose pieces were billed completely; they stand at 0 until here.
    Settle();
    return number + " of " + QStringList(chosen.begin(), chosen.end()).join(' ');
}

// The waybill as it is, without a page in between.
QString TWalk::BillWhole()
{
    const std::set<QString> open = Numbers(&TGoods::waybill, &TGoods::IsOpen);
    if (open.empty())
        return {};
    const QString waybill = Any(open), number = Next('F');
    TSampleDocument d(Kind(afSIrs, afAIrs));
    TFaturaDocNumber next(&d.errors);
    TGnlFatNo wanted = number;
    CHECK(
        (d.Load(qPrintable(waybill)) && d.fat.Irs_Fat(wanted, Kind(afSFat, afAFat), &next, Today(), Today(), false, 0))
        || d.Tell());
    // Only the open part changes; what was billed from this waybill earlier keeps its invoice. The
    // number is new, so no two entries become alike and Settle isn't needed.
    for (TGoods& g : goods)
        if (g.waybill == waybill && g.IsOpen())
            g.invoice = number;
    return number + " of the whole " + waybill;
}

QString TWalk::BillInBulk()
{
    if (Numbers(&TGoods::waybill, &TGoods::IsOpen).empty())
        return {};
    const QString number = Next('F');
    CHECK(AllWaybills(Kind(afSFat, afAFat), number));
    for (TGoods& g : goods)
        if (g.IsOpen())
            g.invoice = number;
    return number;
}

// Its waybills are open again, or go with it.
QString TWalk::CancelInvoice()
{
    // Invoices from which something came back are passed over. CancelAll has to cancel the returns
    // first for this reason.
    const std::set<QString> billed = Numbers(&TGoods::invoice, [&](const TGoods& g) {
        return std::ranges::none_of(returns, [&](const TReturn& back) { return back.invoice == g.invoice; });
    });
    if (billed.empty())
        return {};
    const QString number = Any(billed);
    const bool withGoods = Toss(3);
    TSampleDocument d(Kind(afSFat, afAFat));
    const ProgramScope program(KindProgram(d.fat.FAltFat));
    CHECK(
        (d.Load(qPrintable(number)) && d.fat.Iptal(nullptr, true, false, true, withGoods ? fiDeleteAll : fiFromDorbex))
        || d.Tell());
    for (TGoods& g : goods)
        if (g.invoice == number) {
            // Without an invoice the goods are open on their waybill again. If the waybill goes
            // too, or there was none because they were delivered directly, they are in no paper,
            // and Settle drops them: the order waits for them again.
            g.invoice.clear();
            if (withGoods)
                g.waybill.clear();
        }
    // Joins what was split by billing: 3 pieces left open and 2 from the cancelled invoice are one
    // entry of 5 again.
    Settle();
    return number + (withGoods ? " with its goods" : "");
}

QString TWalk::DeleteRest()
{
    const std::set<QString> open = Numbers(&TGoods::waybill, &TGoods::IsOpen);
    if (open.empty())
        return {};
    const QString number = Any(open);
    Cancel(qPrintable(number), Kind(afSIrs, afAIrs));
    // Copied before they are erased below, for Restore. Parts of the waybill that are billed stay
    // in goods.
    for (const TGoods& g : goods)
        if (g.waybill == number && g.IsOpen())
            deleted[number].push_back(g);
    std::erase_if(goods, [&](const TGoods& g) { return g.waybill == number && g.IsOpen(); });
    return number;
}

// From the archive, under a new number, as long as its orders still wait for it.
QString TWalk::Restore()
{
    for (auto each = deleted.begin(); each != deleted.end(); each++) {
        auto& [number, lost] = *each;
        // Other deliveries may have taken the pieces since. If an order has fewer open than the
        // waybill held, the next deleted one is tried.
        const bool fits = std::ranges::all_of(lost, [&](const TGoods& g) {
            const auto open = Open(g.order, g.line);
            return g.pieces <= open.first && g.free <= open.second;
        });
        if (!fits)
            continue;
        for (const auto& kind : OpenArchive(1))
            for (const auto& row : kind.SilinenKayitList)
                if (row->BelgeNo == number) {
                    const QString again = Next('W');
                    const auto document = SilinenFaturaGetir(*row);
                    document->Renumber(again, again);
                    RestoreDocument(*row, *document);
                    CHECK(Confirm(Kind(afSIrs, afAIrs), again));
                    // Made before the erase below, because number refers to the key of the entry
                    // that is erased.
                    const QString told = number + " as " + again;
                    for (TGoods& g : lost)
                        g.waybill = again, goods.push_back(g);
                    deleted.erase(each);
                    return told;
                }
        // Reached when no row of the archive has the number. The text is not null, so its negation
        // is false and the check fails with these words.
        CHECK(!"in the archive");
    }
    return {};
}

QString TWalk::Confirmed()
{
    // The model isn't touched: confirming must leave the sums as they were, and the Look that
    // follows checks it.
    const bool invoice = Toss();
    const std::set<QString> all = invoice ? Numbers(&TGoods::invoice) : Numbers(&TGoods::waybill, &TGoods::IsOpen);
    if (all.empty())
        return {};
    const QString number = Any(all);
    CHECK(Confirm(invoice ? Kind(afSFat, afAFat) : Kind(afSIrs, afAIrs), number));
    return number;
}

QString TWalk::Renumbered()
{
    const bool invoice = Toss();
    const auto paper = invoice ? &TGoods::invoice : &TGoods::waybill;
    const std::set<QString> all = invoice ? Numbers(paper) : Numbers(paper, &TGoods::IsOpen);
    if (all.empty())
        return {};
    const QString number = Any(all), other = Next(invoice ? 'F' : 'W');
    TSampleDocument d(invoice ? Kind(afSFat, afAFat) : Kind(afSIrs, afAIrs));
    const ProgramScope program(KindProgram(d.fat.FAltFat));
    TKeyChange change{.number = other, .official = other};
    CHECK((d.Load(qPrintable(number)) && ChangeDocumentKey(d.fat, change)) || d.Tell());
    // Goes through all goods, not just the open ones: a part of the waybill may be billed already
    // and has to follow to the new number.
    for (TGoods& g : goods)
        if (g.*paper == number)
            g.*paper = other;
    for (TReturn& back : returns)
        if (back.invoice == number)
            back.invoice = other;
    return number + " is " + other;
}

// A waybill has fewer pieces than were typed. What is missing waits in the order again.
QString TWalk::Lowered()
{
    std::vector<TGoods*> open;
    // More than one piece, so that one can be taken away and one remains. Nothing is added to
    // goods in this step, so the pointers stay good.
    for (TGoods& g : goods)
        if (g.IsOpen() && g.pieces > 1)
            open.push_back(&g);
    if (open.empty())
        return {};
    TGoods& g = *open[size_t(Roll(int(open.size())))];
    TSampleDocument waybill(Kind(afSIrs, afAIrs));
    const ProgramScope program(KindProgram(waybill.fat.FAltFat));
    CHECK(waybill.Load(qPrintable(g.waybill)));
    // Made while the lines still have their old quantities; Follow comes after the change and
    // before saving.
    const TTakenCosts costs(waybill.fat);
    const double all = g.pieces + g.free;
    // Between one piece and all but one go: of 5 pieces 1 to 4 are left.
    g.pieces -= 1 + Roll(int(g.pieces) - 1);
    for (const TGnlKalemPtr& line : waybill.fat.FGnlKalemler.KlmList())
        if (line->STra_SIPNUM == orders[size_t(g.order)].number && line->STra_SIPKONT == g.line + 1) {
            line->STra_GCMIK = g.pieces;
            // The second quantity and the levy shrink with all pieces, free ones included. From 6
            // and 2 free down to 2 and 2 free is 4 of 8, so both are halved.
            line->STra_GCMIK2 = RoundToDecimals(
                (long double)line->STra_GCMIK2 * (g.pieces + g.free) / all, waybill.fat.NDSVal[ndstMiktar]);
            line->KalemDetay.GEKAPTutar *= (g.pieces + g.free) / all;
        }
    costs.Follow();
    CHECK(waybill.Save() || waybill.Tell());
    return g.waybill + " to " + QString::number(g.pieces) + " of " + orders[size_t(g.order)].lines[g.line].stock;
}

// In the entry form a line gets another quantity, or goes.
QString TWalk::Typed()
{
    const bool invoice = Toss();
    std::vector<TGoods*> all;
    // For an invoice this picks billed goods, for a waybill open ones. Lines with free goods are
    // left out.
    for (TGoods& g : goods)
        if (invoice != g.IsOpen() && g.free == 0)
            all.push_back(&g);
    if (all.empty() || (invoice && owed))
        return {};
    const TGoods before = *all[size_t(Roll(int(all.size())))];
    const QString number = invoice ? before.invoice : before.waybill;
    if (std::ranges::any_of(returns, [&](const TReturn& back) { return back.invoice == number; }))
        return {};
    // The most that can be typed is what the line has and what its source still has open. The
    // source is the order, or the waybill if the invoice was made from one: with 3 billed and 2
    // open, up to 5.
    double most = before.pieces;
    if (!invoice || before.waybill.isEmpty())
        most += Open(before.order, before.line).first;
    else
        for (const TGoods& g : goods)
            if (g.IsOpen()
                && std::tie(g.waybill, g.order, g.line) == std::tie(before.waybill, before.order, before.line))
                most += g.pieces;
    const bool alone = std::ranges::count_if(goods, [&](const TGoods& g) {
        return (invoice ? g.invoice : g.waybill) == number && invoice != g.IsOpen();
    }) == 1;
    // The line is deleted in one case of four, but not if it is the only one of its document.
    const double pieces = !alone && Toss(4) ? 0 : 1 + Roll(int(most));

    const QString& order = orders[size_t(before.order)].number;
    const auto correct = [&](TGnlFatFrm& form) {
        const TKalemListesi& lines = form.GnlFat->FGnlKalemler.KlmList();
        const auto line = std::ranges::find_if(lines, [&](const TGnlKalemPtr& each) {
            return each->STra_SIPNUM == order && each->STra_SIPKONT == before.line + 1
                && (!invoice || each->Irsaliyeno == before.waybill);
        });
        CHECK(line != lines.end() && form.KalemGetir(int(line - lines.begin()), true));
        Settled();
        if (pieces == 0)
            return form.AskDeleteLine(int(line - lines.begin())), true;
        if (!form.Miktar->Enabled())  // the waybill was invoiced as a whole
            return false;
        return TypeInto("Miktar", (QString::number(pieces) + '\t').toUtf8()) && TypeInto("Kod", "");
    };
    if (!InForm(invoice ? Kind(afSFat, afAFat) : Kind(afSIrs, afAIrs), number, correct))
        return {};
    for (TGoods& g : goods)
        if (g.Place() == before.Place())
            g.pieces = pieces;
    if (invoice && !before.waybill.isEmpty()) {
        TGoods rest = before;
        rest.invoice.clear();
        // What is no longer billed goes back to the waybill. If the quantity was raised this is
        // negative: from 3 to 5 gives -2, which Settle adds to the 2 that were open, and the entry
        // of 0 is dropped.
        rest.pieces = before.pieces - pieces;
        goods.push_back(rest);
    }
    Settle();
    return QString("%1 has %2 of %3 of %4")
        .arg(number)
        .arg(pieces)
        .arg(orders[size_t(before.order)].lines[before.line].stock, order);
}

QString TWalk::Returned()
{
    const std::set<QString> billed = Numbers(&TGoods::invoice);
    if (billed.empty() || dollars)
        return {};
    const QString invoice = Any(billed), number = Next('R');
    const auto same = [&](const QString& of) { return of == invoice; };
    // An invoice gets one return at most.
    if (std::ranges::any_of(returns, same, &TReturn::invoice))
        return {};
    const TGoods& g = *std::ranges::find_if(goods, same, &TGoods::invoice);
    const auto& line = orders[size_t(g.order)].lines[g.line];
    // The kinds are swapped: what a customer sends back is entered as a purchase, what goes back
    // to a supplier as a sale.
    TSampleDocument back(Kind(afAFat, afSFat));
    const ProgramScope program(KindProgram(back.fat.FAltFat));
    back.Head(qPrintable(number));
    back.fat.Ust.Tipi = ftIade;
    back.Line(line.stock, 1, line.price * (1 - discount / 100));
    back.fat.FGnlKalemler.IlkKalem()->KalemDetay.IadeFaturaNo = invoice;
    back.fat.FGnlKalemler.IlkKalem()->STra_IAF = 40;  // what it cost
    CHECK(back.Save() || back.Tell());
    // Read after saving, so it is the program's own total. Look checks that the debt falls by it,
    // not the amount itself.
    returns.push_back({number, invoice, back.fat.Ust.GenelToplam});
    return "a " + QString(line.stock) + " of " + invoice;
}

QString TWalk::Step()
{
    static constexpr struct {
        const char* name;
        QString (TWalk::*take)();
    } steps[] = {{"billed whole", &TWalk::BillWhole}, {"cancelled", &TWalk::CancelInvoice},
        {"deleted", &TWalk::DeleteRest}, {"restored", &TWalk::Restore}, {"confirmed", &TWalk::Confirmed},
        {"another number", &TWalk::Renumbered}, {"lowered", &TWalk::Lowered}, {"came back", &TWalk::Returned},
        {"delivered in bulk", &TWalk::DeliverInBulk}, {"billed in bulk", &TWalk::BillInBulk}, {"typed", &TWalk::Typed},
        {"typed", &TWalk::Typed}, {"typed", &TWalk::Typed}, {"typed", &TWalk::Typed}};
    // 0 to 2 deliver, 3 to 5 bill, and 6 to 19 choose one of the 14 entries above, where a
    // repeated entry is chosen more often. Whoever adds an entry has to raise the 20 as well, or
    // the last one is out of reach.
    const int roll = Roll(20);
    QString name = roll < 3 ? "delivered" : "billed";
    QString what;
    if (roll < 3)
        what = Deliver(Toss(4));
    else if (roll < 6)
        what = Bill(Toss(4));
    else
        name = steps[roll - 6].name, what = (this->*steps[roll - 6].take)();
    // An empty text stays empty, without the name, since Run tells by it that there is nothing to
    // look at.
    return what.isEmpty() ? what : name + ": " + what;
}

// ---- What is looked at

static QString Text(double amount) { return QString::number(amount, 'f', 2); }

// Shares of freight are rounded; by how much depends on who took his before.
void TWalk::Look(const QString& step)
{
    if (tell)
        std::printf("%s\n", qPrintable(step));
    const QString place = QString("walk %1, %2").arg(seed).arg(step);
    SharesAddUp(place);
    if (updated) {
        UpdateDocuments();
        SharesAddUp(place + ", after an update");
    }
    // The comma joins printing and counting into one statement, so both depend on the condition.
    const auto expect = [&](const QString& what, double found, double expected) {
        if (std::fabs(found - expected) > 0.035)
            std::printf("%s: %s is %s and not %s\n", qPrintable(place), qPrintable(what), qPrintable(Text(found)),
                qPrintable(Text(expected))),
                failures++;
    };
    const auto total = [](const QString& kinds, const QString& number) {
        return Value(Sql("select max(geneltoplam)::text from tblfatuirs where ftirsip = any(%1) and fatirs_no = %2",
                         '{' + kinds + '}', number))
            .toDouble();
    };
    // A waybill's total covers what has been billed of it too, so the sum doesn't ask whether
    // goods are open.
    for (const QString& number : Numbers(&TGoods::waybill))
        expect(
            number, total(sale ? "3,A,E" : "4,B,F", number), Sum([&](const TGoods& g) { return g.waybill == number; }));
    for (const QString& number : Numbers(&TGoods::invoice))
        expect(number, total(sale ? "1" : "2", number), Sum([&](const TGoods& g) { return g.invoice == number; }));
    // If waybills are owed, goods count from their delivery, and billing them must not change the
    // debt. Otherwise they count once they have an invoice.
    double debt = Sum([&](const TGoods& g) { return owed || !g.IsOpen(); });
    for (const TReturn& back : returns)
        debt -= back.total;
    // The whole table is added up, without asking for a walk or a customer, so it must hold
    // nothing from before. For purchases the balance is negative.
    expect("what is owed", Value("select coalesce(sum(borc - alacak), 0)::text from tblcahar").toDouble(),
        sale ? debt : -debt);
}

void TWalk::Finish()
{
    const int failed = failures;
    // One order is delivered in each round. Both loops end at the first new failure, so that what
    // is printed is close to its cause.
    for (QString step; failures == failed && !(step = Deliver(true)).isEmpty();)
        Look("the rest is delivered: " + step);
    for (QString step; failures == failed && !(step = Bill(true)).isEmpty();)
        Look("the rest is billed: " + step);
    // The sums become one line of text, with zeros at the end of numbers trimmed, so that equal
    // amounts give equal texts. Unlike in Look, no difference is allowed for.
    const auto sums = [](const char* headers, const char* lines, const QString& kind) {
        return Value(Sql("select concat_ws(' ', 'total', trim_scale(sum(geneltoplam)), 'VAT', trim_scale(sum(kdv)),"
                         " 'costs', trim_scale(sum(fat_altm1)), trim_scale(sum(fat_altm2)), 'levy', (select"
                         " concat_ws(' ', trim_scale(sum(gekaptutar)), 'second quantity',"
                         " trim_scale(sum(sthar_gcmik2))) from %2 l left join tblkalemdetay d on"
                         " d.refinckeyno = l.inckeyno and d.tablotipi = %3 where sthar_ftirsip = %4)) from %1 where"
                         " ftirsip = %4",
            SqlPiece{headers}, SqlPiece{lines}, BelgeTipiGrubu(kind[0]), kind));
    };
    const QString ordered = sums("tblsipamas", "tblsipatra", sale ? "6" : "7"),
                  billed = sums("tblfatuirs", "tblsthar", sale ? "1" : "2");
    if (ordered != billed && !updated)  // an update may give one order the odd kurus of another
        std::printf("walk %d: billed %s\n        ordered %s\n", seed, qPrintable(billed), qPrintable(ordered)),
            failures++;
}

void TWalk::CancelAll()
{
    // Papers go in the reverse order of their making: returns, invoices, waybills, orders, offers.
    // Emptying the list of returns lets CancelInvoice choose their invoices again.
    for (const TReturn& back : std::exchange(returns, {}))
        Cancel(qPrintable(back.number), Kind(afAFat, afSFat));
    while (!CancelInvoice().isEmpty()) {
    }
    while (!DeleteRest().isEmpty()) {
    }
    for (const TOrder& order : orders)
        Cancel(qPrintable(order.number), Kind(afSSip, afASip));
    for (const QString& offer : offers)
        Cancel(qPrintable(offer), afSatTeklif);
}

void TWalk::Run()
{
    if (tell)
        std::printf("%s%s%s%s%s%s%s, %g off, levy %g%s\n", sale ? "sales" : "purchases",
            byLine         ? ", VAT withheld by line"
                : withheld ? ", VAT withheld"
                           : "",
            twoRates ? ", two rates" : "", owed ? ", waybills are owed" : "", updated ? ", updated" : "",
            fine ? ", four decimals" : "", dollars ? ", in dollars" : "", discount, levy,
            gifts ? ", with free goods" : "");
    for (const char* table : {"tblsfatuprm", "tblafatuprm"})
        Database().run(std::string("update ") + table
            + (owed ? " set irs_cari='E', irsaliyeparcalama='H'" : " set irs_cari='H', irsaliyeparcalama='E'"));
    // The rate of chairs has to agree with VatOf, which reckons with the same 10 or 20 percent.
    Database().run(std::string("update tblstsabit set kdv_orani=") + (twoRates ? "10" : "20")
        + ", alis_kdv_kodu=" + (twoRates ? "10" : "20") + " where stok_kodu='STK-002'");
    fine ? WriteSetting("NDS", "TUTAR", "4") : RemoveSetting("NDS", "TUTAR");
    WithholdByLine(byLine);
    NameCosts(withheld);
    Forget();
    // Restore looks for a document by its number alone, and would find that of an earlier walk.
    Database().run("delete from tblsilinenkayitlar");
    // Taken after the settings are written, so that they don't count as a difference at the end.
    const TState before = Tables();
    const int failed = failures;
    for (int n = 1 + Roll(2); n > 0; n--)
        Order();
    // A step that finds nothing to do counts among the 14 but isn't looked at.
    for (int steps = 0; steps < 14 && failures == failed; steps++)
        if (const QString step = Step(); !step.isEmpty())
            Look(step);
    if (failures == failed)
        Finish();
    if (failures > failed) {
        std::printf("%s\n", qPrintable(told.join('\n')));
        if (tell)
            for (const char* sql :
                {"select string_agg(concat_ws(' "
                 "',ftirsip,fatirs_no,bruttutar,gen_isk1t,kdv,fat_altm1,fat_altm2,fat_altm3,geneltoplam),E'\n') from "
                 "(select ftirsip,fatirs_no,bruttutar,gen_isk1t,kdv,fat_altm1,fat_altm2,fat_altm3,geneltoplam from "
                 "tblsipamas union all select "
                 "ftirsip,fatirs_no,bruttutar,gen_isk1t,kdv,fat_altm1,fat_altm2,fat_altm3,geneltoplam from tblfatuirs) "
                 "h",
                    "select string_agg(concat_ws(' "
                    "',sthar_ftirsip,fisno,stok_kodu,sthar_gcmik,f_yedek3,sthar_bf,sthar_kdv,sthar_sipnum,irsaliye_no,"
                    "masrafpayi1,masrafpayi2,masrafpayi3),E'\n') from tblsthar h",
                    "select string_agg(concat_ws(' "
                    "',sthar_ftirsip,fisno,stok_kodu,sthar_gcmik,sthar_bf,sthar_kdv,firma_dovtut,masrafpayi1,"
                    "masrafpayi2,masrafpayi3),E'\n') from tblsipatra h"})
                std::printf("%s\n", qPrintable(Value(sql)));
        // After a failure nothing is cancelled, and the comparison with the state before is left
        // out.
        return;
    }
    CancelAll();
    // Cancelling itself fills the archive, so its table is exempt from the comparison.
    ExpectSame(qPrintable(QString("walk %1, all is cancelled").arg(seed)), before,
        [](const std::string& table) { return table == "tblsilinenkayitlar"; });
}

int main(int count, char** arguments)
{
    // Without a buffer, what was printed last is still seen if the program breaks down in the
    // middle of a walk.
    std::setbuf(stdout, nullptr);
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope program(1, 1);
    NameAccounts(*session);
    Database().run("update doviz set dov_alis=10, dov_satis=10");
    // Restore needs the cancelled documents in the archive.
    KeepDeleted();
    const TPreparedAnswers answers(Agreeing(told));
    for (const char* table : {"tblsfatuprm", "tblafatuprm"})
        Database().run(std::string("update ") + table + " set doviz_takip='E', gekap='E', ikinci_miktar_girils='E'");
    const int first = count > 1 ? std::atoi(arguments[1]) : 1,
              walks = count > 2 ? std::atoi(arguments[2])
        : count > 1             ? 1
                                : 8;
    // Each seed gets a new model. The steps are told whenever there is just one walk, also if the
    // 1 was given as the second argument.
    for (int seed = first; seed < first + walks; seed++)
        TWalk(seed, walks == 1).Run();
    return failures;
}
