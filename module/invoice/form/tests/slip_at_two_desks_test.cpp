// Two users with one order or waybill before them: one changes, deletes or closes it while the other does the same,
// delivers or invoices it. Their steps mix at random. It ends as if one had come after the other, or as if only one had
// been there; and nobody is refused before the other has stored something. The same with a chain of documents, from the
// offer to the return: what one does to any of them changes others, which the other user may have on his screen.
//
//     slip_at_two_desks_test [SEED [ROUNDS [ROUNDS WITH CHAINS]]]
#include "module/bulk/engine/tools/corrections.h"
#include "module/bulk/engine/tools/period_end.h"
#include "module/entry/exports.h"
#include "module/invoice/document/storage/key_change.h"
#include "module/invoice/form/tests/agreeing_user.h"
#include "module/invoice/form/tests/form_clerk.h"
#include "module/invoice/posting/tests/conversion_roads.h"
#include "module/invoice/posting/tests/lock_walk.h"
#include "module/orders/engine/states/order_states.h"
#include "module/orders/engine/states/repricing.h"
#include "module/orders/engine/supply/other_branch.h"
#include "module/orders/engine/supply/supplier_orders.h"
#include "module/ui/framework/message_numbers.h"
#include "platform/database/test_database.h"
#include "platform/ui/questions.h"
#include <map>
#include <random>

// Mixes the steps of two users on one database and compares what is stored at the end with runs in
// which they came in turn. A TWork makes fresh steps for a desk; its steps share what the first of
// them read or opened, so later ones may act on an outdated picture. A TScene stores the starting
// documents, lists the works and reads the books as one text. TRounds plays works alone, in both
// orders and then mixed, and accepts a mixed result only if it equals one of those. TakeInOneOrder
// watches in which order single works take rows.
static constexpr int kSlip = 71;
// Filled with zeros to fifteen places, 000000000000071, as documents are stored; the form clerk
// gets the bare 71.
static const QString kSlipNumber = QString::number(kSlip).rightJustified(15, '0');
static QStringList told;  // by boxes

using TStep = std::function<void()>;

struct TDesk {
    TBasisClass* session;
    // Fifteen digits. Works that need a letter in front replace the first digit, so
    // 000000000000901 becomes P00000000000901 for a supplier's order and the length stays the
    // same. The last three digits also serve as the description that Describes writes.
    QString number;  // of what is made here
};

struct TWork {
    QString name;
    // Called anew for each run. The returned steps hold their common state through shared
    // pointers, so nothing is carried from one run into the next, and that state lives until the
    // last step is destroyed.
    std::function<std::vector<TStep>(const TDesk&)> steps;
};

// ---- At the entry form

static void Less(TFormClerk& clerk)  // of the first line
{
    clerk.Turn(clerk.form->KalemTS);
    clerk.form->Event([&] { clerk.form->KalemGetir(0, true); });
    Settle();
    // Four of ten pieces is fewer than the six that the delivering and invoicing works take, so
    // this change and theirs cannot both be applied without regard to each other.
    clerk.Into("Miktar", "4\t");
    clerk.Into("Kod");
}

// Gives two steps, opening and ending, with the change put between them when there is one. The
// other user can therefore act both before the change is typed and before it is stored. Deleting
// needs no change and has just the two steps.
static TWork AtForm(TAltFat kind, const char* name, const std::function<void(TFormClerk&)>& change, Step end)
{
    return {name, [=](const TDesk& desk) -> std::vector<TStep> {
                const auto clerk = std::make_shared<TFormClerk>(*desk.session, kSlip, kind);
                std::vector<TStep> steps{[=] { clerk->Do(Step::Open); }, [=] { clerk->Do(end); }};
                if (change)
                    steps.insert(steps.begin() + 1, [=] {
                        const SessionScope inForce(desk.session);
                        // Opening may have left no form, for instance when the other user has
                        // deleted the document before; then there is nothing to change.
                        if (clerk->form)
                            change(*clerk);
                    });
                return steps;
            }};
}

// A line of a new waybill names the order.
static TWork Delivers(const char* name, const char* pieces)
{
    // The clerk types a new waybill under the number of his desk, not under 71: the order is only
    // named in the line. What he draws from can thus change between opening, typing and
    // confirming.
    return {name, [=](const TDesk& desk) -> std::vector<TStep> {
                const auto clerk = std::make_shared<TFormClerk>(*desk.session, desk.number.toInt(), afSIrs);
                const auto line = [=] {
                    const SessionScope inForce(desk.session);
                    clerk->Into("Kod", "STK-001\n");
                    clerk->Into("SiparisNo", qPrintable(QString::number(kSlip) + '\t'));
                    clerk->Into("Miktar", pieces);
                    clerk->Into("Kod");
                };
                return {[=] { clerk->Do(Step::Open); }, line, [=] { clerk->Do(Step::Confirm); }};
            }};
}

// ---- Elsewhere

static TWork OnPage(TAltFat from, TAltFat to, const char* name, double pieces, const QString& source = kSlipNumber)
{
    return {name, [=](const TDesk& desk) -> std::vector<TStep> {
                // The shared pointer is common to the three steps, and the unique pointer in it
                // may be empty. Empty means that listing or making has failed, and the steps that
                // follow then do nothing.
                const auto page = std::make_shared<std::unique_ptr<TOrderPage>>();
                // A quantity of 0 takes all that is open; any other figure is meant for each line,
                // as with six of each.
                const TTaking taking{.sources = {source}, .quantity = pieces, .number = desk.number};
                const auto at = [=](const TStep& work) {
                    return [=] {
                        const SessionScope inForce(desk.session);
                        const ProgramScope program(KindProgram(to));
                        work();
                    };
                };
                return {at([=] {
                            *page = std::make_unique<TOrderPage>(from, to);
                            if (!(*page)->List(taking))
                                page->reset();
                        }),
                    at([=] {
                        if (*page && !(*page)->Make(taking))
                            page->reset();
                    }),
                    at([=] {
                        // Making and confirming are separate steps, so the other user may come
                        // between the document that the page has made and its confirmation.
                        if (*page)
                            Confirm(to, desk.number);
                        page->reset();
                    })};
            }};
}

static TWork Closes()
{
    return {"closes it", [](const TDesk& desk) -> std::vector<TStep> {
                // The keys of the lines are read in the first step and used in the second. By then
                // the other user may have added, dropped or delivered lines, and the closing works
                // with the old list.
                const auto lines = std::make_shared<std::vector<int>>();
                return {[=] {
                            const SessionScope inForce(desk.session);
                            for (const auto& line : ReadOrderLineStates(afSSip, OfOrder(kSlipNumber)))
                                lines->push_back(line->IncKeyNo);
                        },
                    [=] {
                        const SessionScope inForce(desk.session);
                        if (!lines->empty())
                            SetOrderLinesState(afSSip, *lines, TStateChange::Close);
                    }};
            }};
}

static TWork Bills()
{
    return {"invoices it", [](const TDesk& desk) -> std::vector<TStep> {
                // The waybill is loaded in one step and turned into an invoice in the next, from
                // the copy in memory. If it could not be loaded, the pointer is empty and the
                // second step returns at once.
                const auto slip = std::make_shared<std::unique_ptr<TSampleDocument>>();
                return {[=] {
                            const SessionScope inForce(desk.session);
                            *slip = std::make_unique<TSampleDocument>(afSIrs);
                            if (!(*slip)->Load(qPrintable(kSlipNumber)))
                                slip->reset();
                        },
                    [=] {
                        const SessionScope inForce(desk.session);
                        const ProgramScope program(KindProgram(afSIrs));
                        if (!*slip)
                            return;
                        TFaturaDocNumber next(&(*slip)->errors);
                        // A copy of its own, because the desk is constant inside the step and
                        // Irs_Fat is given a variable for the number.
                        TGnlFatNo number = desk.number;
                        if (!(*slip)->fat.Irs_Fat(number, afSFat, &next, Today(), Today(), false, 0))
                            told += (*slip)->errors.HataMesajiGetir();
                        slip->reset();
                    }};
            }};
}

static std::vector<TWork> WorksWith(TAltFat kind)
{
    const auto step = [](Step one) { return [one](TFormClerk& clerk) { clerk.Do(one); }; };
    std::vector<TWork> works{AtForm(kind, "adds a line", step(Step::AddLine), Step::Confirm),
        AtForm(kind, "drops a line", step(Step::DeleteLine), Step::Confirm),
        AtForm(kind, "wants less", Less, Step::Confirm), AtForm(kind, "deletes it", {}, Step::Delete)};
    // An order can be delivered or closed, a waybill invoiced. With the four works at the form
    // this makes eight works for an order and six for a waybill.
    const std::vector<TWork> others = kind == afSSip
        ? std::vector{Delivers("delivers six", "6\t"), OnPage(afSSip, afSIrs, "delivers all by the page", 0),
            OnPage(afSSip, afSIrs, "delivers six of each by the page", 6), Closes()}
        : std::vector{Bills(), OnPage(afSIrs, afSFat, "invoices six of each", 6)};
    works.insert(works.end(), others.begin(), others.end());
    return works;
}

// ---- A chain of documents

static const QString kOffer = "T00000000000071", kOrder = "S00000000000071", kWaybill = "E00000000000071",
                     kInvoice = "F00000000000071", kReturn = "R00000000000071", kTransfer = "D00000000000071",
                     kOtherOrder = "B00000000000071";

// Both users work in one process, so each step must bring its own session and program into force
// and give them back at its end. Without this a step would run as whoever was in force before. The
// session pointer is copied, and the step does not depend on the desk that was passed.
static TStep At(const TDesk& desk, TProgramNo place, const TStep& work)
{
    return [session = desk.session, place, work] {
        const SessionScope inForce(session);
        const ProgramScope program(place);
        work();
    };
}

// He opens the document, and later does something with what he has on his screen.
using TDeed = std::function<bool(TSampleDocument&, const TDesk&)>;
// The first step loads the document and the second hands this same copy to the deed, however much
// has been stored in between. A deed that returns false leaves its reason in the document's
// errors, from where it goes into told. If loading fails the second step does nothing. The branch
// is entered anew in each step, because the other user's steps run between them.
static TWork OnStored(TAltFat kind, const QString& number, const char* name, const TDeed& deed, int branch = 0)
{
    return {name, [=](const TDesk& desk) -> std::vector<TStep> {
                const auto known = std::make_shared<std::unique_ptr<TSampleDocument>>();
                const auto at = [=](const TStep& work) {
                    return At(desk, KindProgram(kind), [=] {
                        const BranchScope there(branch);
                        work();
                    });
                };
                return {at([=] {
                            *known = std::make_unique<TSampleDocument>(kind, branch);
                            if (!(*known)->Load(qPrintable(number)))
                                known->reset();
                        }),
                    at([=] {
                        if (*known && !deed(**known, desk))
                            told += (*known)->errors.HataMesajiGetir();
                        known->reset();
                    })};
            }};
}

static TWork Describes(TAltFat kind, const QString& number, const char* name, int branch = 0)
{
    const auto deed = [](TSampleDocument& d, const TDesk& desk) {
        // Writes 801 or 901, depending on the desk, so that the books show whose description was
        // stored last.
        d.fat.Ust.Aciklama = desk.number.right(3);
        return d.Save();
    };
    return OnStored(kind, number, name, deed, branch);
}

static TWork Renames(TAltFat kind, const QString& number, const char* name)
{
    return OnStored(kind, number, name, [number](TSampleDocument& d, const TDesk& desk) {
        // Keeps the letter that tells the documents of the chain apart and takes the rest from the
        // desk: E00000000000071 becomes E00000000000901. Two users who rename the same document
        // therefore want different numbers.
        const QString other = number[0] + desk.number.mid(1);
        TKeyChange change{.number = other, .official = other};
        return ChangeDocumentKey(d.fat, change);
    });
}

static TWork Cancels(TAltFat kind, const QString& number, const char* name)
{
    return OnStored(kind, number, name, [](TSampleDocument& d, const TDesk&) {
        d.fat.Prm.FARKLISUBESIPSEVK = 'E';
        return d.fat.Iptal(nullptr, true, false, true, fiFromDorbex);
    });
}

static TWork Revises(TAltFat kind, const QString& number, const char* name)
{
    return OnStored(kind, number, name, [number](TSampleDocument& d, const TDesk& desk) {
        return ReviseOrder(d.fat, {.number = number[0] + desk.number.mid(1)});
    });
}

// For works that read and write in one go. They have a single step, so the other user can come
// before or after it but not between its reading and its writing.
static TWork AtOnce(const char* name, TProgramNo program, const TStep& deed)
{
    return {name, [=](const TDesk& desk) { return std::vector{At(desk, program, deed)}; }};
}

static TWork OrdersFromSupplier()
{
    return {"orders it from the supplier", [](const TDesk& desk) -> std::vector<TStep> {
                const auto lines = std::make_shared<std::vector<TSipOlusSecim>>();
                return {At(desk, {1, 45},
                            [=] {
                                // The candidates are copied out of the list, since the second step
                                // works with them after the list is gone. What the other user
                                // stores in between is not seen in them.
                                for (const auto& line : SipOlusAdayListesi({{Today(), Today()}, {Today(), Today()}}))
                                    lines->push_back(*line);
                            }),
                    At(desk, {1, 45}, [=] {
                        THataForm errors;
                        MakeSupplierOrders(*lines, {.firstNumber = "P" + desk.number.mid(1)}, errors);
                        told += errors.HataMesajiGetir();
                    })};
            }};
}

static TWork SendsToBranch()
{
    return {"sends it to the branch", [](const TDesk& desk) -> std::vector<TStep> {
                const auto lines = std::make_shared<other_branch::TOrderList>();
                // The list is read in the first step and shipped as a whole in the second, so it
                // may hold lines that have been changed or cancelled meanwhile.
                return {At(desk, {1, 167}, [=] { *lines = other_branch::ReadLinesToShip(); }), At(desk, {1, 167}, [=] {
                            for (const auto& line : *lines)
                                line->Selected = true;
                            const auto header = [&](const other_branch::TOrder&, TGnlFat&) {
                                return std::optional(other_branch::TTransferHeader{"D" + desk.number.mid(1), Today()});
                            };
                            for (const auto& result : other_branch::ShipLines(*lines, {header}))
                                told += result.ErrorMessage;
                        })};
            }};
}

static void Deliver(TAltFat from, const QString& source, TAltFat to, const QString& number, double pieces)
{
    const ProgramScope program(KindProgram(to));
    CHECK(OnOrderPage(from, to, {{source}, pieces, number}));
}

// Of ten lamps that were offered and ordered six were delivered, four billed, and one of these came back.
static void BeginChain()
{
    SaveOrder(kOffer, "120001", {{"STK-001", 10, 100}, {"STK-003", 10, 50}}, {}, afSatTeklif);
    CHECK(SingleOffer({{kOffer}, 0, kOrder}) && Confirm(afSSip, kOrder));
    // Marks each order line with the supplier, after the order was confirmed, so that
    // OrdersFromSupplier finds something to order in this scene.
    Database().run("update tblsipatra set ekalan = 'E320001'");
    Deliver(afSSip, kOrder, afSIrs, kWaybill, 6);
    Deliver(afSIrs, kWaybill, afSFat, kInvoice, 4);
    const ProgramScope program(KindProgram(afAFat));
    TSampleDocument back(afAFat);
    back.Head(qPrintable(kReturn));
    back.fat.Ust.Tipi = ftIade;
    back.Line("STK-001", 1, 100);
    // Ties the return to the invoice. Renaming the invoice concerns this field as well, and
    // BooksOfChain prints it, so a link that was left behind shows up as different books.
    back.fat.FGnlKalemler.IlkKalem()->KalemDetay.IadeFaturaNo = kInvoice;
    back.fat.FGnlKalemler.IlkKalem()->STra_IAF = 40;
    CHECK(back.Save() || back.Tell());
}

// Sixteen works, which make 256 ordered pairs. TRounds finds works by these names, so a name must
// occur once in its scene and be spelled as in the calls of Overtake.
static std::vector<TWork> WorksWithChain()
{
    return {Describes(afSatTeklif, kOffer, "describes the offer"), Describes(afSSip, kOrder, "describes the order"),
        Describes(afSIrs, kWaybill, "describes the waybill"), Describes(afSFat, kInvoice, "describes the invoice"),
        Describes(afAFat, kReturn, "describes the return"), Renames(afSatTeklif, kOffer, "renames the offer"),
        Renames(afSSip, kOrder, "renames the order"), Renames(afSIrs, kWaybill, "renames the waybill"),
        Renames(afSFat, kInvoice, "renames the invoice"), Renames(afAFat, kReturn, "renames the return"),
        Revises(afSatTeklif, kOffer, "revises the offer"), Revises(afSSip, kOrder, "revises the order"),
        Cancels(afAFat, kReturn, "cancels the return"), OrdersFromSupplier(),
        AtOnce("carries orders over", {1, 14}, [] { CarryOrdersOver(Today()); }),
        AtOnce("deletes old orders", {1, 16}, [] { DeleteOldOrders(Today(), {afSSip}); })};
}

// Lamps were ordered from the supplier for a customer, and chairs are still to be.
static void BeginSupplied()
{
    // Only the first line is marked for the supplier at this point, so the candidate at position 0
    // is the lamps. The chairs are marked after the purchase has been made and remain for
    // OrdersFromSupplier.
    SaveOrder(kOrder, "120001", {{"STK-001", 10, 100}, {"STK-003", 10, 50}},
        [](TGnlFat& order) { order.FGnlKalemler.IlkKalem()->Ekalan = "E320001"; });
    THataForm errors;
    const auto lamps = SipOlusAdayListesi({{Today(), Today()}, {Today(), Today()}});
    CHECK(MakeSupplierOrders({*lamps.at(0)}, {.firstNumber = kOtherOrder}, errors).at(0).Saved);
    Database().run("update tblsipatra set ekalan = 'E320001' where sthar_ftirsip = '6' and stok_kodu = 'STK-003'");
}

static std::vector<TWork> WorksWithSupplied()
{
    return {Describes(afSSip, kOrder, "describes the order"), Describes(afASip, kOtherOrder, "describes the purchase"),
        Renames(afSSip, kOrder, "renames the order"), Renames(afASip, kOtherOrder, "renames the purchase"),
        Revises(afASip, kOtherOrder, "revises the purchase"), Cancels(afASip, kOtherOrder, "cancels the purchase"),
        OrdersFromSupplier()};
}

// Six of ten lamps were delivered, and one waits for the customer in the other warehouse.
static void BeginDelivered()
{
    // A scene begins many times on the same database, and the salesperson may still be there from
    // the last time; without the conflict clause the second insert could fail.
    Database().run("insert into tblcariplasiyer (plasiyer_kodu) values ('PL2') on conflict do nothing");
    SaveOrder(kOrder, "120001", {{"STK-001", 10, 100}, {"STK-003", 10, 50}});
    Deliver(afSSip, kOrder, afSIrs, kWaybill, 6);
    Deliver(afSSip, kOrder, afLokalDepo, kTransfer, 1);
}

static TWork ChangesState(const char* name, TStateChange change)
{
    // Unlike Closes, it looks up the lines in the same step in which it changes them, and takes
    // those of all sales orders, not of one.
    return AtOnce(name, {1, 22}, [=] {
        std::vector<int> lines;
        for (const auto& line : ReadOrderLineStates(afSSip, "TRA.STHAR_FTIRSIP = '6'"))
            lines.push_back(line->IncKeyNo);
        SetOrderLinesState(afSSip, lines, change);
    });
}

static std::vector<TWork> WorksWithDelivered()
{
    return {Describes(afSSip, kOrder, "describes the order"), Describes(afSIrs, kWaybill, "describes the waybill"),
        Describes(afLokalDepo, kTransfer, "describes the transfer"), Renames(afSSip, kOrder, "renames the order"),
        Renames(afSIrs, kWaybill, "renames the waybill"), Renames(afLokalDepo, kTransfer, "renames the transfer"),
        Cancels(afSIrs, kWaybill, "cancels the waybill"), Cancels(afLokalDepo, kTransfer, "cancels the transfer"),
        ChangesState("closes the order", TStateChange::Close),
        AtOnce("names a salesperson", {1, 20},
            [] {
                if (const auto waybill = FindCorrectedDocument(afSIrs, kWaybill))
                    ChangeSalesperson(*waybill, "PL2");
            }),
        AtOnce("gives new prices", {1, 15},
            [] {
                Reprice({.kind = afSIrs, .dates = {Today(), Today()}, .priceKind = pkCard1});
            }),
        AtOnce("gives the order new prices", {1, 15},
            [] {
                Reprice({.kind = afSSip, .dates = {Today(), Today()}, .priceKind = pkCard1});
            }),
        AtOnce("invoices waybills", {1, 5}, [] { AllWaybills(afSFat, "F00000000000077"); }),
        AtOnce("carries orders over", {1, 14}, [] { CarryOrdersOver(Today()); })};
}

// Branch 1 has two orders for goods of the head office, which has sent those of one.
static void BeginBranch()
{
    // The order to be sent comes first and is shipped before the second one exists. The other way
    // round, the list of lines to ship would hold both orders and both would be sent.
    for (const QString& number : {kOtherOrder, kOrder}) {
        {
            // The order is saved as branch 1. The scope ends before the shipping, which is done
            // outside the branch.
            const BranchScope there(1);
            SaveOrder(number, "120001", {{"STK-001", 4, 100}},
                [](TGnlFat& order) { order.FGnlKalemler.IlkKalem()->KalemDetay.SevkSubeDepo = 1; });
        }
        if (number == kOrder)
            break;
        const auto lines = other_branch::ReadLinesToShip();
        for (const auto& line : lines)
            line->Selected = true;
        const auto header = [](const other_branch::TOrder&, TGnlFat&) {
            return std::optional(other_branch::TTransferHeader{kTransfer, Today()});
        };
        CHECK(other_branch::ShipLines(lines, {header}).at(0).IsSuccessful);
    }
}

static std::vector<TWork> WorksWithBranch()
{
    return {Describes(afSSip, kOrder, "describes the order", 1),
        Describes(afSSip, kOtherOrder, "describes the sent order", 1), SendsToBranch(),
        Renames(afDepo, kTransfer, "renames the transfer"), Cancels(afDepo, kTransfer, "cancels the transfer")};
}

// Six of ten lamps were delivered with their levy and costs; four of these were billed, and one more is being billed.
static void BeginBilled()
{
    SaveOrder(kOrder, "120001", {{"STK-001", 10, 100}, {"STK-003", 10, 50}}, [](TGnlFat& order) {
        for (const TGnlKalemPtr& line : order.FGnlKalemler.KlmList())
            line->KalemDetay.GEKAPTutar = 60;
        order.Flagler += fgKalemDetay;
    });
    Deliver(afSSip, kOrder, afSIrs, kWaybill, 6);
    Deliver(afSIrs, kWaybill, afSFat, kInvoice, 4);
    const ProgramScope program(KindProgram(afSFat));
    // This invoice is made but not confirmed, and it has the number 71 because that is the one
    // AtForm opens. The two works that type at the invoice form continue it.
    const TTaking one{{kWaybill}, 1, kSlipNumber};
    TOrderPage page(afSIrs, afSFat);
    CHECK(page.List(one) && page.Make(one));
}

static TWork DropsLine(TAltFat kind, const QString& number, const char* name)
{
    return OnStored(kind, number, name, [](TSampleDocument& d, const TDesk&) {
        d.fat.FGnlKalemler.KalemSil(0);
        return d.Save();
    });
}

// These works are only walked for the order of their locks, one at a time; no two of them are
// mixed.
static std::vector<TWork> WorksWithBilled()
{
    return {Describes(afSSip, kOrder, "describes the order"), Describes(afSIrs, kWaybill, "describes the waybill"),
        Describes(afSFat, kInvoice, "describes the invoice"), Renames(afSSip, kOrder, "renames the order"),
        Renames(afSIrs, kWaybill, "renames the waybill"), Renames(afSFat, kInvoice, "renames the invoice"),
        Cancels(afSFat, kInvoice, "cancels the invoice"), DropsLine(afSFat, kInvoice, "drops a line of the invoice"),
        DropsLine(afSIrs, kWaybill, "drops a line of the waybill"),
        AtForm(
            afSFat, "drops a line of the invoice that he types", [](TFormClerk& clerk) { clerk.Do(Step::DeleteLine); },
            Step::Confirm),
        AtForm(afSFat, "deletes the invoice that he types", {}, Step::Delete),
        Revises(afSSip, kOrder, "revises the order"),
        AtOnce("gives new prices", {1, 15},
            [] {
                Reprice({.kind = afSIrs, .dates = {Today(), Today()}, .priceKind = pkCard1});
            }),
        OnPage(afSSip, afSIrs, "delivers two more", 2, kOrder),
        OnPage(afSIrs, afSFat, "invoices one more", 1, kWaybill),
        AtOnce("invoices waybills", {1, 5}, [] { AllWaybills(afSFat, "F00000000000077"); })};
}

static QString BooksOfChain()
{
    // Adds to the books of the slips what ties the documents together: descriptions, numbers of
    // sources, the supplier's mark, salespersons and prices. Two runs are compared as whole texts,
    // so each list is sorted; otherwise equal data could differ merely by the order in which the
    // rows come back. A column that is to be checked must be printed here, or a lost change in it
    // goes unnoticed.
    return BooksOfSlips() + Value(R"(select concat_ws(' | ', '',
        (select string_agg(concat_ws(' ', fatirs_no, aciklama), ', ' order by ftirsip, fatirs_no) from tblfatuirs),
        (select string_agg(concat_ws(' ', fatirs_no, aciklama, s_yedek1), ', ' order by fatirs_no) from tblsipamas),
        (select string_agg(concat_ws(' ', fatirs_no, aciklama, s_yedek1), ', ' order by fatirs_no) from tblteklifmas),
        (select string_agg(concat_ws(' ', fisno, sira, sthar_sipnum, irsaliye_no, ambar_kabulno, ekalan), ', ' order by fisno, sira) from tblsipatra),
        (select string_agg(concat_ws(' ', fisno, sira, plasiyer_kodu, trim_scale(sthar_bf)), ', ' order by fisno, sira, sthar_ftirsip) from tblsthar),
        (select string_agg(concat_ws(' ', tablotipi, iadefaturano, sevkbelgeno), ', ' order by tablotipi, iadefaturano, sevkbelgeno)
            from tblkalemdetay where coalesce(iadefaturano, sevkbelgeno) <> '')))");
}

// ---- Both

struct TScene {
    QString name;
    // Must lead to the same stored state each time, because results of different runs are compared
    // with each other.
    std::function<void()> begin;
    std::vector<TWork> works;
    QString (*books)() = BooksOfSlips;
};

static void SaveSlip(TAltFat kind)
{
    const ProgramScope program(KindProgram(kind));
    TSampleDocument slip(kind);
    slip.Head(qPrintable(kSlipNumber));
    slip.fat.Ust.Siparis_Test = slip.fat.Ust.FiiliTarih = slip.fat.Ust.Tarih;
    slip.Line("STK-001", 10, 100);
    slip.Line("STK-003", 10, 50);
    for (const TGnlKalemPtr& line : slip.fat.FGnlKalemler.KlmList())
        line->STra_testar = slip.fat.Ust.Tarih;
    CHECK(slip.Save() || slip.Tell());
}

static TScene With(TAltFat kind)
{
    // The number of the kind is part of the name because both kinds have works of the same name,
    // such as "adds a line". TRounds remembers the allowed books by scene and work names, and
    // would otherwise judge a waybill by those of an order.
    return {QString::number(kind), [kind] { SaveSlip(kind); }, WorksWith(kind)};
}

// A step runs to its end before the other user gets his turn, all in one thread. A step that kept
// row locks beyond its end would therefore make the other one wait for somebody who cannot go on.
// An exception ends only its own step; its text is kept and the round continues.
static void Take(const TStep& step)
{
    try {
        step();
    } catch (const std::exception& error) {  // on the screen a box shows it
        told += error.what();
    }
    Settle();
}

static void Begin(const TScene& scene)
{
    CloseAll();
    Forget();
    scene.begin();
}

// Plays the users one after the other, each with all his steps, from a fresh beginning. With a
// single user it gives the books as if the other had not been there.
static QString InTurn(const TScene& scene, const std::vector<std::pair<const TWork*, const TDesk*>>& users)
{
    Begin(scene);
    for (const auto& [work, desk] : users)
        for (const TStep& step : work->steps(*desk))
            Take(step);
    return scene.books();
}

// Any leaves each turn to chance, so one user may be through before the other starts. BothBegin
// only fixes that the second turn goes to the user who did not have the first.
enum class Turns { Any, BothBegin, Overtaken };  // both begin before one ends; B does all between the first steps of A

class TRounds {
public:
    TRounds(const TDesk& one, const TDesk& other, unsigned seed) : desks{one, other}, random(seed) {}
    void Play(const TScene& scene)
    {
        const auto any = [&] { return &scene.works[random() % scene.works.size()]; };
        const TWork* const first = any();
        Play(scene, first, any(), Turns::Any);
    }
    void Overtake(const TScene& scene, const char* first, const char* second)
    {
        // The result of the search is used without a look at whether it was found, so the name
        // must be in the scene.
        const auto named = [&](const char* name) { return &*std::ranges::find(scene.works, name, &TWork::name); };
        Play(scene, named(first), named(second), Turns::Overtaken);
    }
    void PlayPairs(const TScene& scene, int count);
    bool Toss() { return random() % 2; }
private:
    void Play(const TScene& scene, const TWork* first, const TWork* second, Turns turns);
    const TDesk desks[2];
    // Chooses works, turns and the order of the pairs, so the same seed repeats the same rounds.
    std::mt19937 random;
    // The books that are right for a scene and two works, kept because finding them takes four
    // runs. The key is text and not the address of a work, since a scene may be a temporary one.
    std::map<QString, std::vector<QString>> allowed;
};

// No two works meet twice before all have met once.
void TRounds::PlayPairs(const TScene& scene, int count)
{
    // Includes each work against itself and both orders of two different ones, as A and B have
    // different desks. For five works this gives 25 pairs; a count above that starts again with
    // the first pair.
    std::vector<std::pair<const TWork*, const TWork*>> pairs;
    for (const TWork& first : scene.works)
        for (const TWork& second : scene.works)
            pairs.push_back({&first, &second});
    std::ranges::shuffle(pairs, random);
    for (int round = 0; round < count; round++) {
        const auto& [first, second] = pairs[size_t(round) % pairs.size()];
        Play(scene, first, second, Turns::BothBegin);
    }
}

void TRounds::Play(const TScene& scene, const TWork* first, const TWork* second, Turns turns)
{
    const TWork* const chosen[] = {first, second};
    QString story = QString("%1: A %2, B %3:").arg(scene.name, chosen[0]->name, chosen[1]->name);
    auto& right = allowed[story];
    const std::pair a(chosen[0], &desks[0]), b(chosen[1], &desks[1]);
    // Four results are right: only A, only B, A before B, and B before A. The first two cover a
    // user who was refused because the other had been quicker.
    if (right.empty())
        right = {InTurn(scene, {a}), InTurn(scene, {b}), InTurn(scene, {a, b}), InTurn(scene, {b, a})};
    Begin(scene);
    const QString before = scene.books();
    // A work that changes nothing even when alone would make the round prove nothing, so this
    // counts as a failure. The messages of the runs in turn are still in told and may say why;
    // they are cleared before the mixed run.
    if (right[0] == before || right[1] == before)
        std::printf("%s nothing was done\n%s\n", qPrintable(story), qPrintable(told.join('\n'))), failures++;
    told.clear();
    std::vector<TStep> steps[] = {chosen[0]->steps(desks[0]), chosen[1]->steps(desks[1])};
    for (int turn = 0, last = 0; !steps[0].empty() || !steps[1].empty(); turn++) {
        // True means B. When one user has no steps left it is the other's turn, and only while
        // both have some does chance decide.
        const bool free = steps[0].empty() || (!steps[1].empty() && random() % 2);
        // Overtaken gives A the first turn, then B until he is through, then A again: A B B A for
        // two steps each. With BothBegin the second turn goes to the other user, who surely has a
        // step left, because each work has at least one and he has taken none.
        const int who = turns == Turns::Overtaken ? turn > 0 && !steps[1].empty()
            : turn == 1 && turns == Turns::BothBegin
            ? !last
            : free;
        last = who;
        story += who ? " B" : " A";
        Take(steps[who].front());
        steps[who].erase(steps[who].begin());
    }
    const QString books = scene.books();
    // Books that are still as at the beginning are refused even if they are among the right ones:
    // then both users were turned away, though neither had stored anything before the other.
    if (books != before && std::ranges::find(right, books) != right.end())
        return;
    std::printf("%s\n    %s\n", qPrintable(story), qPrintable(books));
    for (const QString& one : right)
        std::printf("    not %s\n", qPrintable(one));
    std::printf("    told: %s\n", qPrintable(told.join(" | ")));
    failures++;
}

// ---- In which order they take the rows of the chain

static const char* const kRows = R"(
    select 'tblfatuirs', ctid::text, concat_ws(' ', 'header', ftirsip, fatirs_no) from tblfatuirs
    union all select 'tblsipamas', ctid::text, concat_ws(' ', 'order', ftirsip, fatirs_no) from tblsipamas
    union all select 'tblteklifmas', ctid::text, concat_ws(' ', 'offer', ftirsip, fatirs_no) from tblteklifmas
    union all select 'tblsthar', ctid::text, concat_ws(' ', 'line', sthar_ftirsip, fisno, stok_kodu) from tblsthar
    union all select 'tblsipatra', ctid::text, concat_ws(' ', 'order line', fisno, stok_kodu) from tblsipatra
    union all select 'tbltekliftra', ctid::text, concat_ws(' ', 'offer line', fisno, stok_kodu) from tbltekliftra
    union all select 'tblkalemdetay', d.ctid::text, concat_ws(' ', 'details', sthar_ftirsip, fisno, stok_kodu)
        from tblkalemdetay d join tblsthar l on tablotipi = 1 and l.inckeyno = refinckeyno
    union all select 'tblkalemdetay', d.ctid::text, concat_ws(' ', 'order details', fisno, stok_kodu)
        from tblkalemdetay d join tblsipatra l on tablotipi = 2 and l.inckeyno = refinckeyno
    union all select 'tblstokph', ctid::text, concat_ws(' ', 'stock', stok_kodu, sube_kodu, depo_kodu) from tblstokph
        where stok_kodu in ('STK-001', 'STK-003')
    union all select 'tblcasabit', ctid::text, 'customer ' || cari_kod from tblcasabit where cari_kod in ('120001', '320001')
    union all select 'tblcahar', ctid::text, 'movement ' || ent_ref_key from tblcahar)";

// Two of them may meet wherever they take two rows in different orders.
static void TakeInOneOrder(const std::vector<TScene>& scenes, const TDesk& desk)
{
    // The query gives each row's table, its ctid and a readable name, so that a row can be
    // reported in words. Details have no document number of their own and get theirs through the
    // line they belong to.
    TLockWalk walk(kRows);
    for (const TScene& scene : scenes)
        for (const TWork& work : scene.works) {
            // Each work runs alone and from a fresh beginning, by one user. The orders are
            // gathered over all works and scenes and judged together at the end, so a conflict is
            // found without the two works having to meet.
            Begin(scene);
            for (const TStep& step : work.steps(desk))
                walk.Take((scene.name + ": " + work.name).toStdString(), [&] { Take(step); });
        }
    walk.ExpectOneOrder();
}

int main(int argc, char** argv)
{
    std::setbuf(stdout, nullptr);
    const auto given = [&](int place, int usual) { return argc > place ? std::atoi(argv[place]) : usual; };
    const db::TestDatabase database;
    const auto at = [&](const char* user, const char* password, const char* number) {
        return TDesk{InvoiceModule()->OpenSession({.user = user, .password = password}, &database.login()), number};
    };
    // Three sessions on one database. The second and third share a number, which does no harm
    // because they are not used in the same rounds.
    const TDesk desks[] = {at("DEMO", "demo", "000000000000801"), at("memur", "memur", "000000000000901"),
        at("DEMO", "demo", "000000000000901")};  // who may do everything
    const TPreparedAnswers answers(Agreeing(told));
    for (const TDesk& desk : desks) {
        // Settings are written and parameters read again with each session in force in turn, so
        // that no user goes on with the values from before.
        const SessionScope inForce(desk.session);
        WriteSetting("FATURA", "ENTERHEPSI", "");  // Enter stops in every field
        Database().run("update tblsfatuprm set fat_siparis_takibi = 'E', ssipmaz = 'E', irssaklansin = 'E',"
                       " irsaliyeparcalama = 'E'");
        RefreshFatParams();
    }
    {
        // Whatever runs outside the steps, such as storing the starting documents and reading the
        // books, uses the first desk's session. The steps put their own over it.
        const SessionScope inForce(desks[0].session);
        const unsigned seed(given(1, 7));
        // Slips are played between two different users, chains between two sessions of the same
        // one. Each has its own random numbers, so more rounds with slips do not change the pairs
        // of the chains.
        TRounds slips(desks[0], desks[1], seed), chains(desks[0], desks[2], seed);
        for (int round = given(2, 12); round > 0; round--)
            slips.Play(With(slips.Toss() ? afSSip : afSIrs));
        const TScene chain{"chain", BeginChain, WorksWithChain(), BooksOfChain},
            branch{"branch", BeginBranch, WorksWithBranch(), BooksOfChain};
        // In each pair A has a document on his screen while B does all of something that reaches
        // into it from elsewhere, and then A stores his older copy. These pairs are played on each
        // run; the shuffled ones after them depend on the seed.
        for (const auto& [first, second] : {std::pair("describes the order", "renames the offer"),
                 {"describes the order", "orders it from the supplier"}, {"describes the waybill", "renames the order"},
                 {"describes the invoice", "carries orders over"}, {"describes the invoice", "renames the waybill"},
                 {"describes the return", "renames the invoice"}})
            chains.Overtake(chain, first, second);
        chains.PlayPairs(chain, given(3, 3));
        const TScene supplied{"supplied", BeginSupplied, WorksWithSupplied(), BooksOfChain};
        chains.Overtake(supplied, "describes the order", "cancels the purchase");
        chains.PlayPairs(supplied, given(3, 3));
        const TScene delivered{"delivered", BeginDelivered, WorksWithDelivered(), BooksOfChain};
        chains.Overtake(delivered, "describes the transfer", "renames the order");
        chains.PlayPairs(delivered, given(3, 3));
        // The billed scene appears only here. All these scenes are walked together, so that a work
        // of one is also compared with the works of the others.
        TakeInOneOrder(
            {{"billed", BeginBilled, WorksWithBilled(), BooksOfChain}, chain, supplied, delivered}, desks[2]);
        // From here on the company has a second branch, and cards are changed for it. That is why
        // the scenes without a branch come first and this one is walked separately.
        AddBranch();
        Database().run("update tblstsabit set sube_kodu=-1; update tblcasabit set sube_kodu=-1;"
                       "insert into tblsipsevkcariesle values (1,'120002')");
        chains.Overtake(branch, "describes the order", "sends it to the branch");
        chains.Overtake(branch, "describes the sent order", "cancels the transfer");
        // A third of the rounds of the other chains, rounded down: one by default, and none if
        // fewer than three were asked for.
        chains.PlayPairs(branch, given(3, 3) / 3);
        TakeInOneOrder({branch}, desks[2]);
        // What is still open is closed while the sessions exist; they end right after this block.
        CloseAll();
    }
    for (const TDesk& desk : desks)
        InvoiceModule()->ModulKapat(desk.session);
    return failures;
}
