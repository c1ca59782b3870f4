// What lines bear of the extra costs goes where their goods go: in parts and in odd orders of steps, through
// corrections, copies, the archive and transfer files.
#include "module/bulk/engine/transfer/archive.h"
#include "module/bulk/engine/transfer/transfer_file.h"
#include "module/invoice/document/conversion/taken_costs.h"
#include "module/invoice/document/storage/key_change.h"
#include "module/invoice/document/totals/withholding.h"
#include "module/invoice/posting/tests/conversion_roads.h"
#include <QTemporaryDir>

// Kind reads this at each call, so one road runs on the sales or the purchase side without other
// words. A test that sets it to false puts it back to true at its end: Owed and TypedInTheInvoice
// use TSteps next to fixed sales kinds and would mix the two sides otherwise.
static bool sale = true;
static TAltFat Kind(TAltFat sold, TAltFat bought) { return sale ? sold : bought; }
static TAltFat Orders() { return Kind(afSSip, afASip); }
static TAltFat Waybills() { return Kind(afSIrs, afAIrs); }
static TAltFat Invoices() { return Kind(afSFat, afAFat); }
// One letter and 14 digits: Number("W", "1") is W00000000000001. The steps, the expected texts and
// the SQL conditions all build on this form.
static QString Number(const char* letters, const QString& number) { return letters + number.rightJustified(14, '0'); }

// The values go into the statement as they are, so they must be valid SQL such as c_yedek6='E'.
// Sales and purchase parameters change together, because the tests run the same roads on both
// sides.
static void SetParameters(const char* values)
{
    for (const char* table : {"tblsfatuprm", "tblafatuprm"})
        Database().run(std::string("update ") + table + " set " + values);
    // Comes after both updates, so that what is refreshed has the new values in both tables.
    RefreshFatParams();
}

// ---- Steps in words

// Orders A and B have ten lamps at 100 and ten chairs at 50. Waybills and invoices are counted from 1.
//
//     order A|B 12          its lamps become 12
//     deliver A|B|AB [4]    a waybill of what is open, or of 4 of each line
//     deliver A 4 5         of 4 lamps and 5 chairs
//     deliver all           one of all that is open, in bulk
//     bill A [4 [5]]        an invoice without a waybill
//     invoice 1 [3]         of a waybill, or of all: "invoice all"
//     change 1 A 4 [5]      the lamps of order A in waybill 1 become 4, and its chairs 5
//     confirm 1             nothing in it changes
//     cancel 1 [goods]      an invoice; with its goods
//     delete 1, restore 1   a waybill, as far as it is open; it comes back under the next number
//     update all            they are as an earlier version stored them
class TSteps {
public:
    // Steps are parted by a comma with one space, and words by one space, so spacing in a road
    // matters. The counters live in the object: a second call goes on counting, while a new TSteps
    // starts again at 1.
    void Take(const QString& steps)
    {
        for (const QString& step : steps.split(", "))
            Take(step.split(' '));
    }
    // Correct empties this before it saves, and no other step touches it. After a road it holds
    // what the last "order" or "change" step asked, even if other steps followed.
    QString told;  // to whoever corrected the last document

private:
    QString Waybill(const QString& number) const { return Number("W", number); }
    // Makes the next waybill or invoice out of the sources. Pieces of 0 stand for whatever is
    // open, which is what a step without a number gives. The counter goes up before the page runs,
    // so numbers in a road follow the order of its steps.
    void Make(TAltFat from, TAltFat to, const QStringList& sources, double pieces, const QString& chairs = {})
    {
        const bool waybill = to == Waybills();
        TTaking wanted{
            sources, pieces, Number(waybill ? "W" : "F", QString::number(++(waybill ? waybills : invoices)))};
        // With a second number the quantity is decided line by line: position 1 in the order gets
        // pieces, another position gets chairs. "deliver A 0 10" thus takes no lamps and ten
        // chairs; here 0 really means none, as the text "0" is not empty. The function refers to
        // the parameters, so it must not outlive this call.
        if (!chairs.isEmpty()) {
            wanted.quantity = 0;
            wanted.typed = [&](const TGnlKalem& line, double, double) {
                return std::pair(line.STra_SIPKONT == 1 ? pieces : chairs.toDouble(), 0.0);
            };
        }
        CHECK(OnOrderPage(from, to, wanted));
    }
    // Loads a document, lets the caller change its lines and saves it, as somebody at the form
    // would. Questions asked while saving are answered with OK, and their text is gathered in
    // told.
    void Correct(TAltFat kind, const QString& number, const std::function<void(TGnlKalem&)>& correct)
    {
        const ProgramScope program(KindProgram(kind));
        TSampleDocument document(kind);
        CHECK(document.Load(qPrintable(number)));
        // Must be made from the loaded lines before they are corrected, and Follow called after
        // that and before saving; otherwise it has no earlier state to set the new quantities
        // against.
        const TTakenCosts costs(document.fat);
        for (const TGnlKalemPtr& line : document.fat.FGnlKalemler.KlmList())
            correct(*line);
        costs.Follow();
        // What was told about an earlier document must not count for this one: Uncharged expects
        // an empty text when nothing is lost.
        told.clear();
        const TPreparedAnswers reads({.Question = [&](const QString& text, int) {
            told += text;
            return int(mrOk);
        }});
        // Tell is reached only if saving fails. The prepared answers must still be in force here,
        // as this is where the questions come.
        CHECK(document.Save() || document.Tell());
    }
    // Looks through each kind in the archive for the number and brings back the first match. The
    // waybill gets the next number of the counter, so after "deliver A, delete 1, restore 1" it is
    // waybill 2, and the road goes on with "invoice 2".
    void Restore(const QString& number)
    {
        for (const auto& kind : OpenArchive(1))
            for (const auto& row : kind.SilinenKayitList)
                if (row->BelgeNo == number) {
                    // The new number has to be set before the document is stored. Confirm then
                    // opens it under that number, which shows that it can be saved again as it
                    // came back.
                    const QString again = Waybill(QString::number(++waybills));
                    const auto document = SilinenFaturaGetir(*row);
                    document->Renumber(again, again);
                    RestoreDocument(*row, *document);
                    CHECK(Confirm(Waybills(), again));
                    return;
                }
        // Reached when no row matched. The negated text is false, so the check fails and shows the
        // words.
        CHECK(!"in the archive");
    }
    // Carries out one step. The first two words are required; the third is read as a number, and a
    // missing one gives 0, which Make takes for everything open.
    void Take(const QStringList& words)
    {
        const QString what = words[0], of = words[1];
        const double pieces = words.value(2).toDouble();
        QStringList orders;
        // "AB" gives both order numbers. The letters are read for each step, also for "all" or a
        // waybill number, where the result means nothing and is not used; those branches must not
        // touch orders.
        for (const QChar order : of)
            orders += Number("S", order == 'A' ? "1" : "2");
        if (what == "order")
            Correct(Orders(), orders[0], [&](TGnlKalem& line) {
                // Chairs keep their quantity, so after "order A 12" the lamps have another share
                // in the value of the order than before.
                if (line.STra_SIPKONT == 1)
                    line.STra_GCMIK = pieces;
            });
        else if (what == "deliver" && of == "all")
            CHECK(AllOrders(Waybills(), Waybill(QString::number(++waybills))));
        else if (what == "deliver" || what == "bill")
            Make(Orders(), what == "bill" ? Invoices() : Waybills(), orders, pieces, words.value(3));
        else if (what == "invoice" && of == "all")
            for (int n = waybills; n > 0; n--) {  // the last one first
                // The counter also runs over waybills that were deleted and came back under
                // another number. A number without a header of the waybill kind is passed over, as
                // Make would fail on it.
                if (Value(Sql("select count(*)::text from tblfatuirs where ftirsip = %1 and fatirs_no = %2",
                        QChar(AltFatKod[Waybills()]), Waybill(QString::number(n))))
                    != "0")
                    Make(Waybills(), Invoices(), {Waybill(QString::number(n))}, 0);
            }
        else if (what == "invoice")
            Make(Waybills(), Invoices(), {Waybill(of)}, pieces);
        else if (what == "change")
            Correct(Waybills(), Waybill(of), [&](TGnlKalem& line) {
                // The position in the order picks the word: in "change 1 A 4 5" lamps have
                // position 1 and take word 3, the 4, and chairs have position 2 and take word 4,
                // the 5. Without a fifth word the chairs get an empty text and stay as they are.
                // In a waybill of both orders the order number keeps the lines of the other one
                // out.
                const QString changed = words.value(2 + line.STra_SIPKONT);
                if (line.STra_SIPNUM == Number("S", words[2] == "A" ? "1" : "2") && !changed.isEmpty())
                    line.STra_GCMIK = changed.toDouble();
            });
        else if (what == "update")
            UpdateDocuments();
        else if (what == "confirm")
            CHECK(Confirm(Waybills(), Waybill(of)));
        else if (what == "cancel") {
            // The last argument decides what becomes of the goods: without the word "goods" they
            // go back to the waybill, and the road can invoice them again; with it they leave the
            // waybill too, and the order is open for them again.
            TSampleDocument invoice(Invoices());
            const ProgramScope program(KindProgram(Invoices()));
            CHECK((invoice.Load(qPrintable(Number("F", of)))
                      && invoice.fat.Iptal(
                          nullptr, true, false, true, words.value(2) == "goods" ? fiDeleteAll : fiFromDorbex))
                || invoice.Tell());
        } else if (what == "delete")
            Cancel(qPrintable(Waybill(of)), Waybills());
        else if (what == "restore")
            Restore(Waybill(of));
        else
            CHECK(!"a known step");
        // Asked after each step and not just at the end, so the message names the step that lost
        // or doubled a cost. A wrong sum counts as a failure, but the road goes on.
        SharesAddUp(words.join(' '));
    }
    // Deleting or cancelling does not lower these, so a number is not given twice within one road.
    // "invoice all" uses the first one as its upper end.
    int waybills = 0, invoices = 0;
};

// ---- In parts

struct TMix {
    // Printed with the road when the sums differ.
    const char* name;
    // Freight is an amount for the whole order, and discount a percentage. Levy is the amount of
    // the first line, second and free are quantities of each line. Zero leaves the thing out.
    double freight = 0, levy = 0, second = 0, discount = 0, free = 0;
    bool chairs = false, withheld = false;
};
// Mixes without chairs put the whole cost on one line, so they try the split by quantity alone.
// Those with chairs also need the split between lines of different value, and InParts runs them
// for sales only.
static const TMix kMixes[] = {{.name = "freight", .freight = 50}, {.name = "levy", .levy = 60},
    {.name = "half of the VAT", .withheld = true}, {.name = "second quantity", .second = 5},
    {.name = "freight and discount", .freight = 50, .discount = 10, .chairs = true},
    {.name = "two levies", .levy = 60, .chairs = true},
    {.name = "VAT and discount", .discount = 10, .chairs = true, .withheld = true},
    {.name = "freight and free goods", .freight = 50, .free = 2, .chairs = true}};

// Saves an order of ten lamps and, if the mix says so, ten chairs, under the kind that sale picks
// at that moment. Set sale before calling.
static void SaveMixed(const QString& number, const TMix& mix)
{
    std::vector<TSampleLine> lines{{"STK-001", 10, 100, mix.free}};
    if (mix.chairs)
        lines.push_back({"STK-002", 10, 50, mix.free});
    SaveOrder(
        number, "120001", lines,
        [&](TGnlFat& order) {
            int place = 0;
            for (const TGnlKalemPtr& line : order.FGnlKalemler.KlmList()) {
                // The steps find lamps and chairs by this position, so lamps must stay first. The
                // levy falls with it: of 60 the lamps have 60 and the chairs 60 / 2 = 30.
                line->STra_SIPKONT = ++place;
                line->STra_GCMIK2 = mix.second;
                line->KalemDetay.GEKAPTutar = mix.levy / place;
            }
            order.Flagler += fgKalemDetay;
            order.Ust.Gen_Isk[1].Oran = mix.discount;
            order.Ust.Fat_AltM[1] = mix.freight;
            // The VAT must be worked out before half of it can be taken: ten lamps at 100 with 20
            // % VAT have 200, so -100 is written. The minus makes it lower the total, unlike
            // freight.
            order.ToplamOlustur();
            if (mix.withheld)
                order.Ust.Fat_AltM[2] = -order.Ust.KDV / 2;
        },
        Orders());
}

static QString Sums(const char* headers, const char* lines, TAltFat kind)
{
    return Value(Sql("select concat_ws(' ', trim_scale(sum(geneltoplam)), 'with', trim_scale(sum(fat_altm1)),"
                     " trim_scale(sum(fat_altm2)), (select concat_ws(' ', trim_scale(sum(gekaptutar)),"
                     " trim_scale(sum(sthar_gcmik2))) from %2 l left join tblkalemdetay d on d.refinckeyno = l.inckeyno"
                     " and d.tablotipi = %3 where sthar_ftirsip = %4)) from %1 where ftirsip = %4",
        SqlPiece{headers}, SqlPiece{lines}, BelgeTipiGrubu(QChar(AltFatKod[kind])), QChar(AltFatKod[kind])));
}

// Each road ends with all ten pieces of each line invoiced, however they got there. The invoices
// together must then have exactly the amounts of the order; a rounding that is lost or a part
// charged twice shows up as a different text.
static void InParts()
{
    // The third road, for lamps: ten are delivered and 3 invoiced, the open 7 are deleted, and
    // cancelling puts the 3 back into waybill 1. They are invoiced again, a new waybill takes the
    // 7, and the last step invoices those: 3 + 7 = 10.
    static const char* const roads[] = {"deliver A, invoice 1",
        "deliver A 4, invoice 1 3, delete 1, deliver A, invoice all",
        "deliver A, invoice 1 3, delete 1, cancel 1, invoice 1, deliver A, invoice all",
        "deliver A, invoice 1 4, delete 1, restore 1, invoice 2",
        "deliver A 4, deliver A, delete 1, restore 1, invoice all",
        "deliver A, invoice 1 4, cancel 1 goods, invoice 1, deliver A, invoice all",
        "deliver A, invoice 1 2, invoice 1 1, invoice 1 1, delete 1, deliver A 1, deliver A 1, deliver A, invoice all",
        "deliver A, invoice 1 3, invoice 1 2, cancel 1, delete 1, deliver A, invoice all",
        "deliver A, invoice 1 3, delete 1, cancel 1, confirm 1, invoice 1, deliver A, invoice all"};
    for (const bool sold : {true, false})
        for (const TMix& mix : kMixes) {
            if (!sold && mix.chairs)
                continue;
            sale = sold;
            // Has to match the mix before the order is saved, as the second header cost is the
            // withheld VAT only in mixes that withhold.
            NameCosts(mix.withheld);
            for (const char* road : roads) {
                SaveMixed(Number("S", "1"), mix);
                TSteps().Take(road);
                const QString ordered = Sums("tblsipamas", "tblsipatra", Orders()),
                              billed = Sums("tblfatuirs", "tblsthar", Invoices());
                if (billed != ordered)
                    std::printf(
                        "%s, %s: billed %s, and ordered %s\n", mix.name, road, qPrintable(billed), qPrintable(ordered)),
                        failures++;
                Forget();
                // Each road counts its waybills from 1 again. A waybill 1 left in the archive by
                // an earlier road could be the first match for Restore in a later one.
                Database().run("delete from tblsilinenkayitlar");
            }
        }
    sale = true;
    NameCosts(false);
}

// ---- Corrections

// Order A has freight of 50, and B of 30 or none. It is charged once, whatever grows and shrinks.
static void Corrected()
{
    // The first text is the freight that must be charged in the end. Order B gets what is over 50:
    // with "80" it has 30, and with "50" none, though it still has lines of its own.
    static const std::pair<const char*, const char*> roads[] = {{"50", "deliver A, change 1 A 4, deliver A"},
        {"50", "deliver A, order A 12, deliver A"}, {"50", "deliver A, change 1 A 4, order A 12, deliver A"},
        {"50", "deliver A 6, order A 12, change 1 A 4, deliver A"},
        {"50", "deliver A 6, order A 8, change 1 A 4, deliver A"}, {"50", "deliver A 4, order A 4, deliver A"},
        {"50", "deliver A 6, deliver A 3, change 1 A 1, deliver A"},
        {"50", "deliver A, invoice 1 4, change 1 A 2, deliver A, invoice all"}, {"50", "bill A 4, deliver A"},
        {"80", "deliver AB, change 1 A 4, deliver A"}, {"80", "deliver AB, change 1 A 4, order A 12, deliver A"},
        {"80", "deliver AB, change 1 A 4, change 1 B 10 2, deliver A, deliver B"},
        {"80", "deliver AB, order A 12, deliver A"}, {"80", "deliver AB, order A 30, deliver A"},
        {"80", "deliver AB, order A 12, change 1 A 4, deliver A"},
        {"80", "deliver AB, order A 12, change 1 B 2, deliver A, deliver B"},
        {"80", "deliver AB, invoice 1 4, change 1 A 2, deliver A, invoice all"},
        {"80", "deliver AB 4, order A 12, deliver A, deliver B"},
        {"80", "deliver AB 4, order A 6, deliver A, deliver B"}, {"80", "deliver A, order A 12, deliver AB"},
        {"80", "deliver A, order A 12, deliver all"}, {"80", "deliver A 4, order A 12, deliver B 3, deliver all"},
        {"50", "deliver AB 4, update all, deliver A, deliver B"},
        {"50", "deliver AB, invoice 1 4, update all, delete 1, deliver AB, invoice all"}};
    for (const bool sold : {true, false})
        for (const auto& [charged, road] : roads) {
            sale = sold;
            SaveMixed(Number("S", "1"), {.name = "A", .freight = 50, .chairs = true});
            SaveMixed(Number("S", "2"), {.name = "B", .freight = QString(charged).toDouble() - 50, .chairs = true});
            TSteps().Take(road);
            // An invoice line made from a waybill is left out, because the waybill line it points
            // to is counted already. Lines invoiced straight from the order point to none and
            // count, so "bill A 4, deliver A" adds the invoice and the waybill up to 50.
            Expect(road,
                "select trim_scale(sum(masrafpayi1))::text from tblsthar where sthar_ftirsip not in ('1', '2') or"
                " coalesce(irs_inckeyno, 0) = 0",
                charged);
            Forget();
        }
    sale = true;
}

// More than was ordered bears nothing of the freight, and takes nothing from the others: of 60 lira the lamps bear 40
// and the chairs 20, in whatever kind of document too many lamps leave. Half of the VAT is withheld of all twelve.
static void MoreThanOrdered()
{
    // Stays in force for both sides and goes back to 'H' at the end, since later tests share the
    // database.
    SetParameters("c_yedek6='E'");
    for (const bool sold : {true, false})
        for (const char* lamps : {"bill A 8 0, deliver A 4 0", "deliver A 8 0, bill A 4 0", "deliver A 12 0"}) {
            sale = sold;
            NameCosts(true);
            SaveMixed(Number("S", "1"), {.name = "A", .freight = 60, .chairs = true, .withheld = true});
            // Each road takes twelve lamps and no chairs, and this adds the ten chairs. The second
            // number must be there, even as 0; without it the chairs would go along with the
            // lamps.
            TSteps().Take(QString(lamps) + ", deliver A 0 10");
            // The order is worth 1000 in lamps and 500 in chairs, so 60 splits into 40 and 20. The
            // withheld VAT follows what really left: twelve lamps have 1200 with 240 VAT, half is
            // 120; the chairs have 500 with 100, half is 50. No waybill is invoiced here, so
            // nothing is counted twice.
            Expect(lamps,
                "select string_agg(concat_ws(' ', trim_scale(freight), trim_scale(withheld)), ', ' order by stok_kodu)"
                " from (select stok_kodu, sum(masrafpayi1) freight, sum(masrafpayi2) withheld from tblsthar group by 1)"
                " l",
                "40 -120, 20 -50");
            Forget();
        }
    sale = true;
    NameCosts(false);
    SetParameters("c_yedek6='H'");
}

// Ten lamps with freight of 50 were ordered. When the order is cut to what has left, nobody follows who would bear the
// rest of it.
static void Uncharged()
{
    // Each lamp bears 50 / 10 = 5. In the third road 4 + 5 lamps have left and bear 45, so cutting
    // the order to 9 leaves 5,00, named with waybill 2. In the sixth the order keeps one open lamp
    // that can still bear the rest, so nothing is told.
    static const std::tuple<const char*, const char*, const char*> roads[] = {
        {"deliver A, change 1 A 4, order A 4", "30,00", "W00000000000001"},
        {"deliver A 4, invoice 1, order A 4", "30,00", "F00000000000001"},
        {"deliver A 4, deliver A, invoice 1, change 2 A 5, order A 9", "5,00", "W00000000000002"},
        {"deliver A 4, bill A 4, order A 8", "10,00", "F00000000000001"},
        {"bill A 4, deliver A 4, order A 8", "10,00", "W00000000000001"},
        {"deliver A, change 1 A 4, order A 5", "", ""}, {"deliver A 4, deliver A, order A 10", "", ""}};
    for (const bool sold : {true, false})
        for (const auto& [road, amount, document] : roads) {
            sale = sold;
            SaveMixed(Number("S", "1"), {.name = "A", .freight = 50});
            TSteps steps;
            steps.Take(road);
            // An empty amount means that no question may come. The two searches then look for an
            // empty text, which is found in any text, so the first comparison alone decides.
            if (steps.told.isEmpty() != !*amount || !steps.told.contains(amount) || !steps.told.contains(document))
                std::printf("%s: told \"%s\"\n", road, qPrintable(steps.told)), failures++;
            Forget();
        }
    sale = true;
}

// Another program has given the same number to the order of another branch, whose deliveries lack 30 lira, too. That is
// nothing to whoever cuts this one.
static void UnchargedInOneBranch()
{
    AddBranch();
    // One object for both orders, so that the second delivery becomes waybill 2 and differs from
    // the first in the message.
    TSteps steps;
    SaveMixed(Number("S", "1"), {.name = "A", .freight = 50});
    steps.Take("deliver A, change 1 A 4, order A 4");
    SaveMixed(Number("S", "2"), {.name = "B", .freight = 50});
    // Order 1 becomes a second order 2, in branch 1, and its delivered lines follow through their
    // order number. The order saved as number 2 stays in branch 0, because the condition asks for
    // number 1.
    const std::string to = " = '" + Number("S", "2").toStdString() + "', sube_kodu = 1 where sube_kodu = 0 and ",
                      from = " = '" + Number("S", "1").toStdString() + "'";
    for (const auto& [table, column] : {std::pair<std::string, std::string>{"tblsipamas", "fatirs_no"},
             {"tblsipatra", "fisno"}, {"tblsthar", "sthar_sipnum"}})
        Database().run("update " + table + " set " + column + to + column + from);
    // Just waybill 1 exists here. This must come before the next delivery, or waybill 2 would move
    // to the other branch with it.
    Database().run("update tblfatuirs set sube_kodu = 1");
    steps.Take("deliver B, change 2 B 4, order B 4");
    // Each order lacks 6 lamps at 5, so an amount taken over both branches would not be 30,00. If
    // the check fails, printf returns a positive number, and its negation keeps the check false
    // after the text is out.
    CHECK((steps.told.contains("30,00") && steps.told.contains("W00000000000002"))
        || !std::printf("in one branch: told \"%s\"\n", qPrintable(steps.told)));
    Forget();
}

// ---- What the customer owes

// Ten lamps stand on the account, with freight of 50 or half of the VAT withheld. Four are invoiced. Then comes one of
// these; the waybill (or its copy) and the customer say what is left.
static void Owed()
{
    const QString waybill = Number("W", "1"), invoice = Number("F", "1");
    // Gives a stored document another number, and the same one as its official number.
    const auto rename = [](TAltFat kind, const QString& number, const QString& other) {
        const ProgramScope program(KindProgram(kind));
        TSampleDocument document(kind);
        TKeyChange change{.number = other, .official = other};
        CHECK((document.Load(qPrintable(number)) && ChangeDocumentKey(document.fat, change)) || document.Tell());
    };
    // What happens, what is expected with freight, what with VAT withheld, and the step. The whole
    // is 1000 + 200 + 50 = 1250, or 1000 + 200 - 100 = 1100. Four lamps make 500 or 440 of it, and
    // the other six 750 or 660. A copy takes just those six, so the customer owes 1250 + 750 =
    // 2000.
    const std::tuple<const char*, const char*, const char*, std::function<void()>> steps[] = {
        {"nothing", "1250 of 1250", "1100 of 1100", [] {}},
        {"copy", "750 of 2000", "660 of 1760",
            [&] {
                TSampleDocument document(afSIrs);
                TDocumentCopy copy{.number = waybill};
                CHECK((document.Load(qPrintable(waybill)) && CopyDocument(document.fat, copy)) || document.Tell());
                // The query below shows the header with the highest number. Z sorts after W, so
                // the copy is the one whose total is compared.
                rename(afSIrs, copy.number, Number("Z", "1"));
                CHECK(Confirm(afSIrs, Number("Z", "1")));
            }},
        {"another number", "1250 of 1250", "1100 of 1100", [&] { rename(afSIrs, waybill, Number("Z", "1")); }},
        {"invoice deleted with its goods", "750 of 750", "660 of 660", [] { TSteps().Take("cancel 1 goods"); }},
        {"rest deleted", "500 of 500", "440 of 440", [] { TSteps().Take("delete 1"); }},
        {"and the invoice cancelled", "500 of 500", "440 of 440", [] { TSteps().Take("delete 1, cancel 1"); }},
        {"another price", "2450 of 1970", "2200 of 1760",
            [&] {
                TSampleDocument document(afSIrs);
                CHECK(document.Load(qPrintable(waybill)));
                TGnlKalem& line = *document.fat.FGnlKalemler.IlkKalem();
                // At 200 the whole waybill comes to 2000 + 400 + 50 = 2450. The invoice keeps its
                // four lamps at the old price, 500, and the six others make 1200 + 240 + 30 =
                // 1470, so the customer owes 1970.
                line.STra_BF = line.Yed_Bf = 200;
                // A copy of the header while its totals still belong to the old price; RenewTotals
                // needs it beside the changed lines.
                const TUstBilgiler before = document.fat.Ust;
                RenewTotals(document.fat, before);
                CHECK(document.Save() || document.Tell());
            }},
        {"invoice with another number, cancelled", "1250 of 1250", "1100 of 1100", [&] {
             rename(afSFat, invoice, Number("F", "2"));
             TSteps().Take("cancel 2");
         }}};
    SetParameters("irs_cari='E'");
    // Way 0 has freight, 1 has half of the VAT as a cost of the header, and 2 withholds it by
    // line. Ways 1 and 2 must lead to the same amounts, so they share one column of expectations.
    for (const int way : {0, 1, 2}) {
        const bool withheld = way > 0, byLine = way == 2;
        byLine ? WithholdByLine(true) : NameCosts(withheld);
        for (const auto& [what, freight, vat, step] : steps) {
            SaveWaybill(waybill, {{"STK-001", 10, 100}}, "120001", [&](TGnlFat& made) {
                made.Ust.Fat_AltM = {{withheld ? 0.0 : 50, withheld ? -100.0 : 0, 0}};
                made.ToplamOlustur();
            });
            CHECK(OnOrderPage(afSIrs, afSFat, {{waybill}, 4, invoice}));
            step();
            Expect(what,
                "select (select trim_scale(geneltoplam) from tblfatuirs where ftirsip <> '1' order by fatirs_no desc "
                "limit"
                " 1) || ' of ' || (select trim_scale(sum(borc)) from tblcahar)",
                withheld ? vat : freight);
            SharesAddUp(what);
            Forget();
        }
    }
    WithholdByLine(false);
    SetParameters("irs_cari='H'");
}

// The invoice of four lamps gets other amounts than they had. The rest bears what is left, in whatever order invoices
// come and go; of more than the whole has, it keeps its own.
static void TypedInTheInvoice()
{
    // Four of ten lamps would bear 20 freight, 24 levy and 2 of the second quantity. Typing 25, 30
    // and 3 leaves 25, 30 and 2 of the whole 50, 60 and 5. Typing 70, 90 and 9 is more than the
    // whole, so the other six keep their 30, 36 and 3.
    for (const auto& [freight, levy, second, expected] :
        {std::tuple(25, 30, 3, "25 30 3, 25 30 2"), {70, 90, 9, "30 36 3, 70 90 9"}}) {
        SaveWaybill(Number("W", "1"), {{"STK-001", 10, 100}}, "120001", [](TGnlFat& made) {
            made.Ust.Fat_AltM[1] = 50;
            made.FGnlKalemler.IlkKalem()->STra_GCMIK2 = 5;
            made.FGnlKalemler.IlkKalem()->KalemDetay.GEKAPTutar = 60;
            made.Flagler += fgKalemDetay;
        });
        TSteps steps;
        steps.Take("invoice 1 4");
        TSampleDocument invoice;
        CHECK(invoice.Load(qPrintable(Number("F", "1"))));
        invoice.fat.Ust.Fat_AltM[1] = freight;
        invoice.fat.FGnlKalemler.IlkKalem()->STra_GCMIK2 = second;
        invoice.fat.FGnlKalemler.IlkKalem()->KalemDetay.GEKAPTutar = levy;
        CHECK(invoice.Save() || invoice.Tell());
        steps.Take("invoice 1");
        // Invoice lines come by freight, and where that is equal, the larger second quantity
        // first. That is why the typed line stands first in "25 30 3, 25 30 2", but last after the
        // 30 of the rest.
        const auto expect = [](const char* when, const char* amounts) {
            Expect(when,
                "select string_agg(concat_ws(' ', trim_scale(masrafpayi1), trim_scale(gekaptutar),"
                " trim_scale(sthar_gcmik2)), ', ' order by masrafpayi1, sthar_gcmik2 desc) from tblsthar l join"
                " tblkalemdetay d on d.refinckeyno = l.inckeyno and d.tablotipi = 1 where sthar_ftirsip = '1'",
                amounts);
        };
        expect("typed in the invoice", expected);
        if (freight == 25) {
            // The invoice is made again as number 3 from the goods that came back. The typed
            // amounts must come back with them, and not be spread anew by quantity.
            steps.Take("cancel 1, invoice 1");
            expect("made again", expected);
        }
        Forget();
    }
}

// ---- Archive and transfer file

static QString ThroughAFile(const QTemporaryDir& folder, TAltFat kind, const std::function<void()>& meanwhile)
{  // the new number
    // Each document of the kind goes into the file, but just the first one found in it is
    // imported. Callers should have a single document of that kind.
    TFaturaDataList rows = ListInvoices({kind});
    for (const auto& row : rows)
        row->Secim = true;
    const QString file = ExportDoc(rows, folder.filePath("invoices.json")).name;
    // Runs when the file is written and before it is read. The callers take the exported documents
    // away here, so what comes in is built from the file and not found in the database.
    meanwhile();
    TImportFatManager manager;
    manager.DosyaAl(file);
    manager.FaturaImportList.at(0)->Secim = true;
    // Anything but one imported document is a failure, printed with the errors that the import
    // noted.
    if (manager.ImportDoc({"C", true}) != 1)
        std::printf("%s\n", qPrintable(manager.FaturaImportList[0]->FatHataList.join('\n'))), failures++;
    return manager.FaturaImportList[0]->KorvanBelgeNo;
}

// The invoice that goods came back of stays in the other company.
static void ReturnThroughAFile()
{
    const QTemporaryDir folder;
    TSampleDocument sold, back(afAFat);
    sold.Head("F00000000000001");
    sold.Line("STK-001", 2, 100);
    CHECK(sold.Save() || sold.Tell());
    back.Head("R00000000000001");
    back.fat.Ust.Tipi = ftIade;
    back.Line("STK-001", 2, 100);
    back.fat.FGnlKalemler.IlkKalem()->KalemDetay.IadeFaturaNo = "F00000000000001";
    back.fat.FGnlKalemler.IlkKalem()->STra_IAF = 40;
    CHECK(back.Save() || back.Tell());
    // The return goes first, then the sale it names. When the file is read, the number in its line
    // leads to no invoice here.
    ThroughAFile(folder, afAFat, [] {
        Cancel("R00000000000001", afAFat);
        Cancel("F00000000000001");
    });
    // Kind 2 and the total 240 written together: two lamps at 100 with 20 % VAT. A sale that came
    // back too would add a second part to the text.
    Expect("a return", "select string_agg(ftirsip || trim_scale(geneltoplam), ' ') from tblfatuirs", "2240");
    Forget();
}

// Two orders in one document: 1,000 with a tenth off at 20 % VAT, and 1,000 without it at 10 %. Each line keeps its
// rate.
static void OwnDiscounts()
{
    const QTemporaryDir folder;
    // Brought back to 20 at the end, as OfTheirOwn counts on 20 % for the chairs.
    Database().run("update tblstsabit set kdv_orani=10 where stok_kodu='STK-002'");
    for (const char* const road : {"archive", "archive of waybills", "transfer file"}) {
        for (const char* number : {"1", "2"})
            SaveOrder(Number("S", number), "120001", {{*number == '1' ? "STK-001" : "STK-002", 10, 100}},
                [&](TGnlFat& order) {
                    order.FGnlKalemler.IlkKalem()->STra_SIPKONT = 1;
                    order.Ust.Gen_Isk[1].Oran = *number == '1' ? 10 : 0;
                });
        const bool waybill = QString(road).endsWith("waybills");
        TSteps steps;
        // The document takes both orders: 1000 less a tenth is 900, with 20 % VAT 1080, and 1000
        // with 10 % is 1100, together 2180. One discount for the whole document could not give
        // this sum.
        steps.Take(waybill ? "deliver AB" : "bill AB");
        const QString total = "select string_agg(trim_scale(geneltoplam)::text, ' ') from tblfatuirs";
        Expect(road, total, "2180");
        // A restored waybill has the next number, 2. The invoice from the archive is not
        // renumbered and stays 1; for the transfer file this is replaced by the number that the
        // import gave.
        QString again = Number(waybill ? "W" : "F", waybill ? "2" : "1");
        if (waybill)
            steps.Take("delete 1, restore 1");
        else if (QString(road) == "archive") {
            steps.Take("cancel 1");
            // The row is copied, so that it does not depend on the list that OpenArchive returned.
            const TSilinenKayit row = *OpenArchive(1)[0].SilinenKayitList.at(0);
            RestoreDocument(row, *SilinenFaturaGetir(row));
        } else {
            again = ThroughAFile(folder, afSFat, [&] { steps.Take("cancel 1"); });
        }
        // The total must hold when the document is back, and again after it is confirmed; a
        // discount lost from the lines could stay hidden until then.
        Expect(road, total, "2180");
        CHECK(Confirm(waybill ? afSIrs : afSFat, again));
        Expect(road, total, "2180");
        Forget();
    }
    Database().run("update tblstsabit set kdv_orani=20 where stok_kodu='STK-002'");
}

// ---- What the program makes

// Two lines go out one after the other, each with what is its own.
static void GoOutApart(TAltFat orders, const char* first, const char* second, const char* totals)
{
    // The side comes from the kind of the order and not from sale, so callers need not set that.
    const TAltFat waybills = GoesOut(orders) ? afSIrs : afAIrs, invoices = GoesOut(orders) ? afSFat : afAFat;
    for (const char* stock : {first, second}) {
        // The other line gets zero pieces and zero free goods and so stays open in the order for
        // the second round. W and F number the documents of the first round, X and G those of the
        // second.
        const auto only = [&](const TGnlKalem& line, double pieces, double free) {
            return line.STra_KOD == stock ? std::pair(pieces, free) : std::pair(0.0, 0.0);
        };
        const QString number = Number(stock == first ? "W" : "X", "1");
        CHECK(OnOrderPage(orders, waybills, {{Number("S", "1")}, 0, number, {}, only}));
        CHECK(OnOrderPage(waybills, invoices, {{number}, 0, Number(stock == first ? "F" : "G", "1")}));
    }
    // Waybills and invoices must show the same two totals. They are sorted as numbers, so 120
    // comes before 1000 whichever line went out first.
    for (const bool billed : {false, true})
        Expect(first,
            Sql("select string_agg(trim_scale(geneltoplam)::text, ' ' order by geneltoplam) from tblfatuirs where"
                " (ftirsip in ('1', '2')) = %1",
                SqlPiece{billed ? "true" : "false"}),
            totals);
    Forget();
}

// A lawyer for 1,000, of which a fifth is withheld as income tax, and goods for 100. Lamps for 1,000 with half of their
// VAT withheld, and chairs for 100 without.
static void OfTheirOwn()
{
    // A copy of the lamp's cards in which just the stock code differs, so the new item has the
    // same VAT rate.
    for (const std::string cards : {"tblstsabit", "tblstsabitek"})
        Database().run("insert into " + cards
            + " select (jsonb_populate_record(s, '{\"stok_kodu\":\"HIZ-01\"}')).* from " + cards
            + " s where stok_kodu = 'STK-001'");
    SetParameters("stopajuygulamasi=3");
    // Both orders are tried, since a cost of one line could stick to whichever document is made
    // first. The lawyer comes to 1000 + 200 VAT - 200 income tax = 1000, and the goods to 100 + 20
    // = 120.
    for (const bool goodsFirst : {true, false}) {
        SaveOrder(
            Number("S", "1"), "120001", {{"HIZ-01", 1, 1000}, {"STK-002", 1, 100}},
            [](TGnlFat& order) {
                for (int i = 0; i < 2; i++)
                    order.FGnlKalemler.GetKalem(i)->STra_SIPKONT = i + 1;
                order.FGnlKalemler.IlkKalem()->KalemDetay.StopajOran = 20;
                order.Flagler += fgKalemDetay;
            },
            afASip);
        const char *const goods = "STK-002", *const lawyer = "HIZ-01";
        GoOutApart(afASip, goodsFirst ? goods : lawyer, goodsFirst ? lawyer : goods, "120 1000");
    }
    SetParameters("stopajuygulamasi=0");

    WithholdByLine(true);
    SaveOrder(Number("S", "1"), "120001", {{"STK-001", 10, 100}, {"STK-002", 1, 100}}, [](TGnlFat& order) {
        for (int i = 0; i < 2; i++)
            order.FGnlKalemler.GetKalem(i)->STra_SIPKONT = i + 1;
        order.Flagler += fgKalemDetay;
        order.ToplamOlustur();
        // Needs the totals made just before. The lamps have 200 VAT, of which 100 is withheld, and
        // the chairs 20 without any: 1100 + 120 = 1220.
        order.Withholding.TevkifatOlustur(false);
    });
    Expect("half of the lamps' VAT", "select trim_scale(geneltoplam)::text from tblsipamas", "1220");
    const auto lamps = [](const TGnlKalem& line, double pieces, double free) {
        return line.STra_KOD == "STK-001" ? std::pair(pieces, free) : std::pair(0.0, 0.0);
    };
    CHECK(OnOrderPage(afSSip, afSIrs, {{Number("S", "1")}, 0, Number("W", "2")}));
    CHECK(OnOrderPage(afSIrs, afSFat, {{Number("W", "2")}, 0, Number("F", "2"), {}, lamps}));
    TSampleDocument chairs(afSIrs);  // the totals page withholds nothing of them
    CHECK(chairs.Load(qPrintable(Number("W", "2"))));
    chairs.fat.Withholding.TevkifatOlustur(false);
    CHECK(chairs.Save() || chairs.Tell());
    // The lamps are invoiced and the chairs still open, so headers of two kinds may stand for this
    // waybill. Equal totals fold into one, and a single 1220 means that they agree.
    Expect("the waybill of both",
        "select string_agg(distinct trim_scale(geneltoplam)::text, ' ') from tblfatuirs where ftirsip in ('3', 'E')",
        "1220");
    // The invoice has to go before the waybill: a waybill is deleted as far as it is open. After
    // both, the order is open again for GoOutApart.
    Cancel(qPrintable(Number("F", "2")));
    Cancel(qPrintable(Number("W", "2")), afSIrs);
    GoOutApart(afSSip, "STK-002", "STK-001", "120 1100");
    WithholdByLine(false);
}

int main()
{
    // Declared first and so destroyed last, after the session and the scopes that work on it.
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope program(1, 1);
    NameAccounts(*session);
    NameCosts(false);
    // The "restore" steps and the archive road of OwnDiscounts need deleted documents to be kept.
    KeepDeleted();
    // The tests share one database and one session, so each has to put back the parameters and
    // sale as it found them. UnchargedInOneBranch does not take away the branch it adds, and
    // stands last.
    for (const auto test : {InParts, Corrected, MoreThanOrdered, Uncharged, Owed, TypedInTheInvoice, OwnDiscounts,
             ReturnThroughAFile, OfTheirOwn, UnchargedInOneBranch})
        test();
    return failures;
}
