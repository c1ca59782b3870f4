// The same goods come into documents by different ways: scanned, ticked in a list, out of a workbook, fetched from
// another document, copied, as variants of one window, and with quantities that are changed for all lines at once. The
// books are those of the document whose lines were typed one by one.
//
//     ways_of_goods_test          some documents
//     ways_of_goods_test 7 500    500 seeds from 7 on
//
// Another way is a TWay: what it can bring stands in Brings, how it is done in TClerkOfWays.
#include "module/conditions/dialogs/combination_form.h"
#include "module/core/session/login.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/dialogs/lines/bulk_update_form.h"
#include "module/invoice/dialogs/lines/quick_fetch_form.h"
#include "module/invoice/form/extras/line_variants.h"
#include "module/invoice/form/tests/window_user.h"
#include "module/invoice/posting/tests/books.h"
#include "module/stock/dialogs/serial_form.h"
#include "module/ui/grids/cx_grid.h"
#include "module/ui/import/tests/importing_user.h"
#include "platform/database/test_database.h"
#include <random>

namespace {
// Goods a document can contain. An entry is one stock with one variant, so the two sizes of
// TSR-001 are two entries, and lines point to entries of the table instead of copying them.
struct TStock {
    const char *code, *variant;
    double asked;  // in the document from which lines are fetched
    bool lots = false, dollars = false;
    // Says which goods go into the source document that main saves. Fetch can find only those, and
    // Brings asks the same question.
    bool Fetched() const { return !lots && !dollars; }
};

// One line as it should turn out, whatever way it comes. The quantity counts boxes if boxes is set
// and pieces otherwise.
struct TGoods {
    const TStock* stock;
    int quantity;
    bool boxes = false;   // counted in the second unit
    bool priced = false;  // at the price of the other document
    bool net = false;     // which comes without VAT, and is typed with it where the document wants so
};

struct TDocumentKind {
    const char* name;
    TAltFat kind;
    const char* party;
    // Slips and transfers. PlanOf gives them no condition, no VAT in the price, no scanning and no
    // goods in dollars.
    bool AtCost() const { return IsSlip(kind) || IsTransfer(kind); }
};

// The order counts: NameOf takes the number of a way as an index, and PlanOf rolls among the first
// seven, so Group has to stay last.
enum class TWay { Typed, Scanned, Ticked, Workbook, Fetched, Copied, Variants, Group };

// A document with the way each line comes in. It is worked off twice, once with all lines typed
// and once by their ways, and both must give the same books.
struct TPlan {
    const TDocumentKind* kind;
    const char* condition;
    bool withVat, scanning, detailed = false;  // price lists by unit, variant and currency
    std::vector<std::pair<TWay, TGoods>> lines;
    // 0 means not at all, and so does a number above that of the lines.
    size_t saved = 0;  // and opened again after so many lines
    QString Told() const;
};

// Fills in a whole plan. Type opens the form, brings the lines and saves; Begin, Bring and Save do
// the parts. The ways that use a window prepare their own answers for it, on top of those that
// Answers gives.
class TClerkOfWays : public TTypingUser {
public:
    QString Type(const TPlan& plan, bool oneByOne, const char* number = "71");  // and save it; why not, or nothing
    TAnswers Answers();

    // While the window for lots is open, Form finds no entry form, because another one is active;
    // GiveLots reads the quantity through this instead. Begin sets it, so nothing may ask for lots
    // before.
    TGnlFatFrm* entry = nullptr;  // also while he works in another window
private:
    void GiveLots(TSeriFrm& window) const;
    void Begin(const TPlan& plan, const char* number);
    bool Save() const;
    void OpenAgain(const TPlan& plan, const char* number);
    void Type(const TGoods& goods, const QString& quantity) const;
    void Bring(TWay way, const std::vector<TGoods>& lines);
    void Scan(const TGoods& goods) const;
    void Tick(const std::vector<TGoods>& lines);
    void Import(const std::vector<TGoods>& lines) const;
    void Fetch(const std::vector<TGoods>& lines);
    void ChooseVariants(const std::vector<TGoods>& lines);
    void Copy(const TGoods& goods);
    void ChangeAll(int quantity);
};
}

// Lamps have free goods and steps under BAYI, armchairs bring a lamp, chairs draw on a turnover; a parcel holds some.
static const TStock kStocks[] = {{"STK-001", "", 91}, {"STK-002", "", 260}, {"STK-003", "", 77}, {"STK-004", "", 11},
    {"TSR-001", "B-L", 140}, {"TSR-001", "B-M", 130}, {"KOLI", "", 600}, {"KBL-001", "", 5, false, true},
    {"TKP-002", "", 55, true}};
// The first four are those that PlanOf prefers, and main takes entries 0 and 4 for the documents
// it saves beforehand. Putting a kind in between changes all of that.
static const TDocumentKind kKinds[] = {{"sale", afSFat, "120001"}, {"sales waybill", afSIrs, "120001"},
    {"order", afSSip, "120001"}, {"offer", afSatTeklif, "120001"}, {"purchase", afAFat, "320001"},
    {"issue slip", afAmbarC, "OFIS"}, {"receipt slip", afAmbarG, "OFIS"}, {"transfer", afLokalDepo, ""}};
// The document that Fetch takes its lines from; main saves it under this number before the first
// comparison.
static const char* const kSource = "000000000000900";

static bool IsParcel(const TGoods& goods) { return !qstrcmp(goods.stock->code, "KOLI"); }

static const char* NameOf(TWay way)
{
    static const char* const names[] = {
        "typed", "scanned", "ticked", "workbook", "fetched", "copied", "variants", "changed together"};
    return names[int(way)];
}

// What the way can say of goods. A line of which it says less has what the editor proposes, as a typed one.
static bool Brings(TWay way, const TGoods& goods, const TPlan& plan)
{
    const bool variant = *goods.stock->variant;
    // Goods with lots can be typed, and ticked if the rules for ticking below allow it. All other
    // ways are refused here.
    if (goods.stock->lots && way != TWay::Ticked)  // the others name none, and wait for somebody to choose them
        return way == TWay::Typed;
    switch (way) {
    // Scan reads a code once for each piece or box, so the quantity is kept to 12. A code carries
    // no price.
    case TWay::Scanned: return plan.scanning && !goods.priced && !IsParcel(goods) && goods.quantity <= 12;
    case TWay::Ticked: return !goods.boxes && !IsTransfer(plan.kind->kind);
    // Fetched lines come with the price of the source document. They fit goods that are priced in
    // trade, and goods without a price in slips and transfers.
    case TWay::Fetched: return goods.stock->Fetched() && !goods.boxes && goods.priced != plan.kind->AtCost();
    case TWay::Copied: return !plan.scanning && !IsParcel(goods) && plan.kind->kind != afSatTeklif;
    case TWay::Workbook: return goods.priced || !OneOf(plan.kind->kind, {afSFat, afSatTeklif});  // they need prices
    // The window offers the variants of a stock, by the piece and with the prices the editor
    // proposes.
    case TWay::Variants: return variant && !goods.boxes && !goods.priced;
    case TWay::Group: return !IsParcel(goods) && !goods.boxes && !plan.scanning;
    default: return true;
    }
}

// Printed with a failed seed, so that the document can be followed by hand: the kind and its
// settings first, then one row for each line.
QString TPlan::Told() const
{
    QStringList told{kind->name + (*condition ? QString(" by ") + condition : QString()) + (withVat ? ", with VAT" : "")
        + (scanning ? ", scanning" : "") + (detailed ? ", detailed lists" : "")
        + (saved ? QString(", saved after %1").arg(saved) : QString())};
    for (const auto& [way, goods] : lines)
        told += QString("  %1 %2%3%4, %5")
                    .arg(goods.quantity)
                    .arg(goods.boxes ? "boxes of " : "", QString(goods.stock->code) + ' ' + goods.stock->variant,
                        goods.priced ? QString(" at %1").arg(goods.stock->asked) : QString(), NameOf(way));
    return told.join('\n');
}

// ---- The entry form

static void Settle()
{
    while (ProcessMessages()) {
    }
}

// What goes out is taken from the oldest lot; what comes in is one of its own.
void TClerkOfWays::GiveLots(TSeriFrm& window) const
{
    // The button is there only for goods going out, and does the whole choice.
    if (window.tbFIFOSeri->Enabled() && window.tbFIFOSeri->Visible())
        return window.tbFIFOSeri->Click();
    window.cgSeri->SelectAndFocusCell(1, TSeriFrm::cSerial);
    window.Type("P7\n");
    window.cgSeri->SelectAndFocusCell(1, TSeriFrm::cQuantity);
    // One lot takes the entire quantity of the line, which is read from the entry form behind this
    // window.
    window.Type(QByteArray::number(entry->KalemQ->FieldByName("STHAR_GCMIK").AsFloat()) + '\n');
}

TAnswers TClerkOfWays::Answers()
{
    TAnswers answers = TTypingUser::Answers();
    // The lots are filled in first, then the general handler notes the text and sets the result.
    // The other way round the window would be confirmed with nothing in it.
    answers.Form = [this, others = answers.Form](TForm& box) {
        if (auto* window = dynamic_cast<TSeriFrm*>(&box))
            GiveLots(*window);
        return others(box);
    };
    return answers;
}

// Walks through the header with Enter in the form's own order, whatever fields the kind has, and
// types only where the map names the field. Called with the number of a saved document, it brings
// that document back.
void TClerkOfWays::Begin(const TPlan& plan, const char* number)
{
    TGnlFatFrm& form = *(entry = TGnlFatFrm::FormOlustur(nullptr, plan.kind->kind));
    Settle();
    const std::map<QString, QString> header{
        {"Numara", number}, {"CikisYeri", "F"}, {"CariKod", plan.kind->party}, {"Kosul_Kodu", plan.condition}};
    // The walk ends at the stock code, where lines begin. The 40 steps are there to end it if a
    // field does not let go of the focus.
    for (int i = 0; i < 40 && form.ActiveControl() && form.ActiveControl()->Name() != "Kod"; i++) {
        TWinControl& field = *form.ActiveControl();
        // The space turns the box over, so it is typed only if the box differs from the plan;
        // after opening again it may already be right.
        if (&field == form.KDVDahil && form.KDVDahil->Checked() != plan.withVat)
            form.Type(" ");
        const auto text = header.find(field.Name());
        // A field that is not in the map gets Enter alone and keeps what it proposes.
        form.Type((text == header.end() ? QString() : text->second).toUtf8() + '\n');
        Settle();
    }
}

void TClerkOfWays::Type(const TGoods& goods, const QString& quantity) const
{
    TGnlFatFrm& form = *Form();
    const int before = form.KalemSayisi();
    Enter("Kod", QString(goods.stock->code) + '\n');
    // After a stock with variants the form itself moves to the variant, so it is typed where the
    // focus stands.
    if (*goods.stock->variant)
        form.Type(QByteArray(goods.stock->variant) + '\n'), Settle();
    if (form.AltFat == afLokalDepo)  // later lines go there as well
        Enter("GDKod", "2\n");
    if (goods.boxes) {
        Enter("FarkliBirim");
        // One step down from the first unit gives the second, the box.
        form.Key(VK_DOWN);
    }
    // Parcels are counted in the second quantity field.
    Enter(IsParcel(goods) ? "Miktar2" : "Miktar", quantity + '\n');
    // A net price comes from the source document, without VAT. If this document has VAT in its
    // prices, it is raised by the rate of the line: 140 at a rate of 20 would be typed as 168. The
    // decimal point becomes the comma that the field expects.
    if (goods.priced)
        Enter("Fiyat",
            QString::number(goods.net && form.GnlFat->Ust.KDV_Dahilmi
                    ? goods.stock->asked * (1 + form.KalemQ->FieldByName("STHAR_KDV").AsFloat() / 100)
                    : goods.stock->asked)
                    .replace('.', ',')
                + '\n');
    // Going back to the code stores the line. The check that follows wants more lines than before,
    // except where barcodes are on.
    Enter("Kod");
    CHECK(form.KalemSayisi() > before || form.GnlPrm->BarkodluIslem == 'E');
}

void TClerkOfWays::Scan(const TGoods& goods) const
{
    for (int i = 0; i < goods.quantity; i++) {
        // The code is built as Prepare has stored it: PTSR-001B-L is one piece of the larger size,
        // KSTK-001 one box of lamps. Three pieces are three scans.
        Enter("Kod", QString("%1%2%3\n").arg(goods.boxes ? 'K' : 'P').arg(goods.stock->code, goods.stock->variant));
        Settle();
    }
}

void TClerkOfWays::Tick(const std::vector<TGoods>& lines)
{
    TAnswers answers = Answers();
    // The window is known by its grid, not by its class. Everything else, such as the window for
    // lots that may come with a ticked line, goes on to the usual answers.
    answers.Form = [&, others = answers.Form](TForm& box) {
        auto* grid = dynamic_cast<TKorvanCxGrid*>(box.FindComponent("Grd"));
        if (!grid)
            return others(box);
        // Fills the list; before this there are no rows to look through.
        box.Click(*static_cast<TControl*>(box.FindComponent("btnNextToTable")));
        TGridView& view = grid->View();
        // Code and variant must both agree, because TSR-001 stands in the list once for each size.
        // Column 0 is the tick. The price is left as proposed unless the plan sets one.
        for (const TGoods& goods : lines)
            for (int rec = 0; rec < view.Rows().Count(); rec++)
                if (view.Text(rec, *view.FindCol("STOK_KODU")) == goods.stock->code
                    && view.Text(rec, *view.FindCol("YAPKOD")) == goods.stock->variant) {
                    view.SetValue(rec, view.Cols(0), true);
                    view.SetValue(rec, *view.FindCol("STHAR_GCMIK"), goods.quantity);
                    if (goods.priced)
                        view.SetValue(rec, *view.FindCol("STHAR_BF"), goods.stock->asked);
                }
        box.Click(*static_cast<TControl*>(box.FindComponent("btnTamam")));
        return true;
    };
    // Holds to the end of this method and must be in place before the menu command opens the
    // window.
    const TPreparedAnswers ticking(answers);
    CHECK(Form()->Menus->Run("CokluStokGiris"));
    Settle();
}

void TClerkOfWays::Import(const std::vector<TGoods>& lines) const
{
    std::vector<QVariantList> rows;
    // The unit is 2 for boxes and 1 for pieces. A line without a price leaves its cell empty
    // instead of writing 0, so that the price is proposed.
    for (const TGoods& goods : lines)
        rows.push_back({goods.stock->code, goods.stock->variant, double(goods.quantity), goods.boxes ? 2 : 1,
            goods.priced ? QVariant(goods.stock->asked) : QVariant()});
    TGnlFatFrm& form = *Form();
    QStringList reasons;
    ImportedStates(
        form, WorkbookOf({"Kod", "Yap.Kodu", "Miktar", "Birim", "Fiyat"}, rows), [&](TfrmKorExcelImport& wizard) {
            // A row that can be taken is marked with a plus. The reasons for the others are
            // gathered, and together they count as one failure.
            for (size_t i = 0; i < rows.size(); i++)
                if (States(wizard)[qsizetype(i)] != '+')
                    reasons += Reason(wizard, int(i));
        });
    if (!reasons.isEmpty())
        std::printf("workbook: %s\n", qPrintable(reasons.join(" | "))), failures++;
    form.Show();
}

void TClerkOfWays::Fetch(const std::vector<TGoods>& lines)
{
    Command<THizliKalem>(*this, "Hzl1", [&](THizliKalem& window) {
        // From and to are the same number, so the list holds just the source document.
        for (const auto& number : {&window.xBelge_no__1, &window.xBelge_no__2})
            (*number)->SetText(kSource);
        window.btnNextToTable->Click();
        Settle();
        TGridView& view = window.cxgKalemler->View();
        for (const TGoods& goods : lines)
            for (int rec = 0; rec < view.Rows().Count(); rec++)
                if (view.Text(rec, *view.FindCol("STOK_KODU")) == goods.stock->code
                    && view.Text(rec, *view.FindCol("YAPKODTRA")) == goods.stock->variant) {
                    view.SetValue(rec, *view.FindCol("SECIM"), true);
                    // The source has 2 of each, and the planned quantity overwrites that. The
                    // price is not touched: it is the one thing fetching is meant to bring along,
                    // and PlanOf marks such goods as net.
                    view.SetValue(rec, *view.FindCol("STHAR_GCMIK"), goods.quantity);
                }
        window.KorBitButton1->Click();
        window.KorBitButton3->Click();
    });
}

void TClerkOfWays::ChooseVariants(const std::vector<TGoods>& lines)
{
    // The code of the first line stands for all of them. That holds because only TSR-001 has
    // variants among the stocks.
    Enter("Kod", QString(lines[0].stock->code) + '\n');
    With<TfrmComb>(
        *this,
        [&](TfrmComb& window) {
            window.tbSabitGec->Click();
            auto& grid = window.Page().Grid();
            for (const TGoods& goods : lines) {
                grid.SetFocus();
                // The window lists the larger size first, and the medium one in row 2.
                grid.MoveTo(1, QString(goods.stock->variant) == "B-L" ? 1 : 2);
                window.Type(QByteArray::number(goods.quantity) + '\n');
            }
            window.btnOK->Click();
        },
        [&] { Form()->dbyapkod->sbCombination->Click(); });
    // Leaving the fields of the line is what stores the variants that were chosen.
    Form()->Event([&] { Form()->FocusControl(Form()->KalemEkleDuzeltEdit); });
    Settle();
}

void TClerkOfWays::Copy(const TGoods& goods)  // its gift may stand after it
{
    TGnlFatFrm& form = *Form();
    int place = form.KalemSayisi() - 1;
    // Looks backwards from the end for the last line of the stock, so a gift or an accompanying
    // stock that came with it is passed over.
    while (place >= 0 && form.GnlFat->FGnlKalemler.GetKalem(place)->STra_KOD != goods.stock->code)
        place--;
    if (place < 0)
        return void(told += "nothing to copy");
    // Places count from 0, while the grid has its headings on top, so these are added to find the
    // row.
    form.Event([&] { form.KalemListesi->MoveTo(1, form.KalemListesi->FixedRows() + place); });
    CHECK(form.Menus->Run("KalemKopyala"));
    Settle();
}

// Gives every line of the document the same quantity. This fits only plans made of Group lines,
// where PlanOf has set one quantity for all.
void TClerkOfWays::ChangeAll(int quantity)
{
    Command<TfrmTopluKalemGuncelleme>(*this, "TopluKalemGuncelle", [&](TfrmTopluKalemGuncelleme& window) {
        window.btnSelectAll->Click();
        window.Update.Apply("FMiktar", TBulkMethod::Set, QString::number(quantity));
        window.tbKaydet->Click();
    });
}

void TClerkOfWays::Bring(TWay way, const std::vector<TGoods>& lines)
{
    switch (way) {
    case TWay::Ticked: return Tick(lines);
    case TWay::Workbook: return Import(lines);
    case TWay::Fetched: return Fetch(lines);
    case TWay::Variants: return ChooseVariants(lines);
    case TWay::Copied: return Copy(lines[0]);
    case TWay::Scanned: return Scan(lines[0]);
    // The line gets a first quantity that ChangeAll replaces at the end: 15 if 7 is planned, 1 if
    // 8 is. Discounts, free goods and prices that were settled for the first one have to follow
    // the change.
    case TWay::Group: return Type(lines[0], lines[0].quantity % 2 ? "15" : "1");  // until all are changed
    default: Type(lines[0], QString::number(lines[0].quantity));
    }
}

bool TClerkOfWays::Save() const
{
    Totals();
    Confirm();
    Settle();
    // A saved document leaves an empty form behind, or none. This has to be read before the loop
    // closes the form, and the loop runs even if saving failed, so that the next document starts
    // without leftovers.
    const bool saved = !Form() || !Form()->KalemSayisi();
    while (TGnlFatFrm* form = Form()) {
        form->CloseForm();
        Settle();
    }
    return saved;
}

void TClerkOfWays::OpenAgain(const TPlan& plan, const char* number)
{
    CHECK(Save());
    Begin(plan, number);
    // The form shows the saved lines, so a new one has to be started before the next goods can be
    // typed.
    Form()->Event([&] { Form()->StartNewLine(), Form()->FocusControl(Form()->Kod); });
    Settle();
}

// With oneByOne the ways and the saving in between are ignored, and every line is typed with its
// planned quantity. This gives the books that the other run is measured against.
QString TClerkOfWays::Type(const TPlan& plan, bool oneByOne, const char* number)
{
    told.clear();
    const ProgramScope program(KindProgram(plan.kind->kind));
    Begin(plan, number);
    for (size_t i = 0; i < plan.lines.size();) {
        // The test for i keeps a plan with saved at 0 from saving an empty document.
        if (i && i == plan.saved && !oneByOne)
            OpenAgain(plan, number);
        const auto& [way, goods] = plan.lines[i];
        if (oneByOne) {
            Type(goods, QString::number(goods.quantity));
            i++;
            continue;
        }
        std::vector<TGoods> together;  // windows take several
        const bool several = way == TWay::Ticked || way == TWay::Workbook || way == TWay::Fetched
            || way == TWay::Variants;
        // Neighbours of the same way go into one visit of the window. The run is cut where the
        // plan saves, so that the document is opened again between those two lines and not after
        // both.
        do
            together.push_back(plan.lines[i++].second);
        while (several && i < plan.lines.size() && i != plan.saved && plan.lines[i].first == way);
        Bring(way, together);
    }
    // If the first line is of Group, all are. Saving after the last line matters only here: the
    // quantities are then changed in a document that was read back, not in the one just typed.
    if (!oneByOne && plan.lines[0].first == TWay::Group) {
        if (plan.saved == plan.lines.size())
            OpenAgain(plan, number);
        ChangeAll(plan.lines[0].second.quantity);
    }
    // The boxes heard on the way are the likely reason, so they go into the answer.
    return Save() ? QString() : "not saved: " + told.join(" | ").simplified();
}

// ---- Documents at random

static TPlan PlanOf(unsigned seed)
{
    // Everything comes from the seed, so a failed document can be made again. The remainder is
    // used instead of a standard distribution, whose results may differ between libraries. Adding,
    // dropping or moving a roll turns each seed into another document.
    std::mt19937 dice(seed);
    const auto roll = [&](size_t sides) { return size_t(dice() % sides); };
    static const char* const conditions[] = {"", "BAYI", "PESIN", "ADET", "CIRO"};
    // Half the time one of the four sales kinds, otherwise any of the eight; together that makes
    // sales three in four.
    const TDocumentKind& kind = kKinds[roll(2) ? roll(4) : roll(std::size(kKinds))];
    const bool trades = !kind.AtCost();
    TPlan plan{.kind = &kind,
        .condition = trades ? conditions[roll(5)] : "",
        .withVat = trades && !roll(4),
        .scanning = trades && !roll(3)};
    plan.detailed = trades && !roll(3);
    const bool group = !plan.scanning && !roll(4);
    const int quantity = int(2 + roll(40));
    std::vector<const TStock*> used;
    // One to four lines, and one more for a group. Goods that do not suit their way are thrown
    // away and rolled again, so the loop counts only lines that were taken.
    for (size_t wanted = 1 + roll(4) + group; plan.lines.size() < wanted;) {
        TGoods goods{.stock = &kStocks[roll(std::size(kStocks))],
            .quantity = group ? quantity : int(1 + roll(plan.scanning ? 12 : 40)),
            .priced = kind.kind == afAFat || (trades && !roll(3))};
        // Goods in dollars keep the price the editor proposes; they are left out of purchases,
        // slips and transfers altogether.
        goods.priced = goods.priced && !goods.stock->dollars;
        goods.boxes = !group && !goods.priced && !IsParcel(goods) && !*goods.stock->variant && !roll(4);
        const bool again = std::ranges::count(used, goods.stock);
        if (goods.stock->dollars && (plan.kind->AtCost() || kind.kind == afAFat))
            continue;
        TWay way = group ? TWay::Group : TWay(roll(7));
        // The first line of a transfer is typed, because typing also gives the place the goods go
        // to, and later lines take it over.
        if (kind.kind == afLokalDepo && plan.lines.empty() && !group)
            way = TWay::Typed;
        // A copy repeats the line before it, with its price and quantity, whatever was rolled.
        // After a window for variants, or with no line before, there is nothing to copy. All other
        // ways refuse a stock that is already in the document.
        if (way == TWay::Copied && !plan.lines.empty() && plan.lines.back().first != TWay::Variants)
            goods = plan.lines.back().second;
        else if (way == TWay::Copied || again || !Brings(way, goods, plan))
            continue;
        // A list returns its lines in its own order, not in that of the ticks. Goods in one visit
        // therefore have to follow the order of kStocks, or the two documents would differ only by
        // their order.
        const bool inList = way == TWay::Ticked || way == TWay::Fetched || way == TWay::Variants;  // by code
        if (!Brings(way, goods, plan)
            || (inList && !plan.lines.empty() && plan.lines.back().first == way
                && goods.stock < plan.lines.back().second.stock))
            continue;
        // Kept for a copy as well, which takes over the net price of the fetched line it repeats.
        goods.net = goods.net || way == TWay::Fetched;
        used.push_back(goods.stock);
        plan.lines.emplace_back(way, goods);
    }
    // For 3 lines this gives 0 to 6: 1 and 2 save in between, 3 counts only for a group, and the
    // rest do not save early.
    plan.saved = roll(2 * plan.lines.size() + 1);
    return plan;
}

// ---- Twice the same document

// Gifts stand after the lines of their window, and after each typed one.
static TBooks Read()
{
    // The lines are added to the general books through BookLines, which is told the columns that
    // may differ: the order, what depends on it, and who said the price.
    TBooks books = ReadBooks();
    const QString places = ",'sira','stra_irskont','stra_sipkont','l_yedek9','soyleyen'";  // and who said the price
    for (const char* table : {"tblsthar", "tblsipatra", "tbltekliftra"}) {
        TXQuery rows;
        QStringList& lines = books[table];
        for (rows.RecSQL(BookLines(table, places)); !rows.Eof(); rows.Next())
            lines += rows.Fields(0).AsString();
    }
    books.erase("goods");
    return books;
}

// By the box, a variant and in euros there are other prices.
static void DetailPriceLists(bool wanted)
{
    if (wanted)
        Run("update tblparam set detayli_fiat_listesi = 'E';"
            "insert into tblstokfiat (stokkodu, a_s, bastar, sube_kodu, fiyat1, fiyat2, fiyatdoviztipi, olcubr, yapkod)"
            " values ('STK-001', 'S', '2020-01-01', -1, 95, 80, 0, 2, null),"
            " ('STK-002', 'S', '2021-01-01', -1, 240, 0, 0, 2, null),"
            " ('TSR-001', 'S', '2021-01-01', -1, 170, 0, 0, 1, 'B-M'),"
            " ('KBL-001', 'S', '2021-01-01', -1, 4.5, 0, 2, 1, null)");
    // Also needed when the lists are not wanted: Undo has taken back those of the document before,
    // and the session would go on using the parameter it has read.
    NeededSession().ParamDoldur();
}

// Makes the document twice from the same starting point and compares the books. A run that fails
// ends the seed, since books of an unfinished document would only add differences that say
// nothing.
static void Compare(const db::TestCase& company, TClerkOfWays& clerk, unsigned seed)
{
    const TPlan plan = PlanOf(seed);
    TBooks books[2];
    for (const bool oneByOne : {true, false}) {
        // Takes back everything the run before has written, so the settings that follow must be
        // made again each time.
        company.Undo();
        const QString on = plan.scanning ? "E" : "H";
        for (const char* table : {"tblsfatuprm", "tblafatuprm", "tblteklifprm"})
            Run(QString("update %1 set barkodluislem = '%2', miktar_bir_gelsin = '%2'").arg(table, on));
        RefreshFatParams();
        DetailPriceLists(plan.detailed);
        // Checks that fail inside the clerk only raise the counter, so it is compared with this to
        // notice them.
        const int before = failures;
        const TPreparedAnswers answers(clerk.Answers());
        QString why;
        try {
            why = clerk.Type(plan, oneByOne);
        } catch (const std::exception& error) {
            why = error.what();
        }
        // Typed books go to index 1, the others to index 0.
        books[oneByOne] = Read();
        if (!why.isEmpty() || failures > before) {
            failures++;
            std::printf("%u, %s: %s\n%s\n", seed, oneByOne ? "one by one" : "by its ways", qPrintable(why),
                qPrintable(plan.Told()));
            return;
        }
    }
    if (const QString difference = Difference(books[true], books[false]); !difference.isEmpty())
        failures++, std::printf("%u: %s\n%s\n", seed, qPrintable(plan.Told()), qPrintable(difference));
}

static void Prepare()
{
    const auto run = [](const QString& sql) { Database().run(sql.toStdString()); };
    // The parcel is a copy of the rows of the lamp with only its code and its mark changed, so all
    // other columns have usable values. It holds 2 lamps and 3 of STK-002, at 25 and 75 % of its
    // price.
    run("update tblparam set karma_koli = 'E'; update tblstokparam set esnekyap = 'E';"
        "insert into tblstsabit select (jsonb_populate_record(s, '{\"stok_kodu\": \"KOLI\", \"b_yedek7\": 1}')).*"
        " from tblstsabit s where stok_kodu = 'STK-001';"
        "insert into tblstsabitek select (jsonb_populate_record(s, '{\"stok_kodu\": \"KOLI\"}')).* from tblstsabitek s"
        " where stok_kodu = 'STK-001';"
        "insert into tblstokkoli (kolistok_kodu, bilesenstok_kodu, miktar, oran, bilesenozelfiyat) values"
        " ('KOLI', 'STK-001', 2, 25, 'E'), ('KOLI', 'STK-002', 3, 75, 'E');"
        "insert into tblstokfiat (stokkodu, a_s, bastar, sube_kodu, fiyat1, fiyatdoviztipi, olcubr)"
        " values ('KOLI', 'S', '2020-01-01', -1, 800, 0, 1)");
    // a cable is 5 dollars
    run("insert into tblstsabit select (jsonb_populate_record(s, '{\"stok_kodu\": \"KBL-001\", \"sat_dov_tip\": 1,"
        " \"dov_satis_fiat\": 5, \"satis_fiat1\": 0}')).* from tblstsabit s where stok_kodu = 'STK-001';"
        "insert into tblstsabitek select (jsonb_populate_record(s, '{\"stok_kodu\": \"KBL-001\"}')).*"
        " from tblstsabitek s where stok_kodu = 'STK-001';"
        "insert into tblstokfiat (stokkodu, a_s, bastar, sube_kodu, fiyat1, fiyatdoviztipi, olcubr)"
        " values ('KBL-001', 'S', '2020-01-01', -1, 5, 1, 1)");
    for (const char* kind : {"SFAT", "SIRS"})
        WriteSetting("FATURA", QString(kind) + "FARKLIDOVKONTYAPMA", "E");
    run("insert into tblesnyapmas (yapkod, yapacik, yplndrstokkod) values ('B-M', 'Beyaz, Orta', 'TSR-001'),"
        " ('B-L', 'Beyaz, Büyük', 'TSR-001');"
        "insert into tblesnyaptra (yapkod, ozkod, degerkod) values ('B-M', 'RENK', 'BYZ'), ('B-M', 'BEDEN', 'M'),"
        " ('B-L', 'RENK', 'BYZ'), ('B-L', 'BEDEN', 'L')");
    // A box is 12 pieces. The pattern wants a hyphen in fourth place, which fits the cable added
    // above but leaves out KOLI. So this has to come after the cable.
    run("update tblstsabit set olcu_br2 = 'KL', pay_1 = 1, payda_1 = 12 where stok_kodu like '___-00%'");
    // Each entry gets a code for the piece and one for the box, which Scan puts together in the
    // same way. Goods without a variant store null for it, not an empty text.
    for (const TStock& stock : kStocks)
        for (const char* unit : {"P", "K"})
            run(QString("insert into tblstokbar (barkod, stok_kodu, yapkod, i_yedek1) values ('%1%2%3', '%2',"
                        " nullif('%3', ''), %4)")
                    .arg(unit, stock.code, stock.variant)
                    .arg(*unit == 'P' ? 1 : 2));
    // ADET: lamps have another price from the eleventh on
    run("insert into tblkosulmas (kosul_kod, vadeiskveyafaiz) values ('ADET', 'H');"
        "insert into tblkosdetay (kosul_kod, baslangictarihi, stokkodu, listefiati, miktar1, miktar2, miktar3) values"
        " ('ADET', '2020-01-01', 'STK-001', 1, 10, 20, 30);"
        "update tblstokfiat set fiyat2 = 90, fiyat3 = 85 where stokkodu = 'STK-001'");
    // Opens the fields that the clerk types into for sales, purchases and offers alike. Compare
    // later changes only the settings for scanning.
    for (const char* table : {"tblsfatuprm", "tblafatuprm", "tblteklifprm"})
        run(QString("update %1 set kdv_sorulsun = 'E', kdvdegis = 'E', c_yedek16 = 'E', mal_fazlasi_iskonto = 'E',"
                    " ikinci_miktar_girils = 'E', farkli_birimden_giri = 'E', barkoddosyadanmi = 'E'")
                .arg(table));
}

int main(int count, char** arguments)
{
    std::setbuf(stdout, nullptr);
    const db::TestDatabase database;
    {
        // This session is closed again after Prepare, so the next one reads the new settings when
        // it is opened.
        const auto session = LogIn({"demo", "demo"}, database.login());
        const SessionScope inForce(session.get());
        Prepare();
    }
    {
        TBasisClass* const session = InvoiceModule()->OpenSession({"demo", "demo"}, &database.login());
        const SessionScope inForce(session);
        TPlan source{.kind = &kKinds[0], .condition = "", .withVat = false, .scanning = false};
        TPlan lots{.kind = &kKinds[4], .condition = "", .withVat = false, .scanning = false};
        // Two documents come first: a sale with 2 of everything that can be fetched, each at its
        // own price, and a purchase of 500 of the goods with lots, so that later sales have a lot
        // to take from.
        for (const TStock& stock : kStocks)
            if (stock.Fetched())
                source.lines.emplace_back(TWay::Typed, TGoods{.stock = &stock, .quantity = 2, .priced = true});
            else if (stock.lots)
                lots.lines.emplace_back(TWay::Typed, TGoods{.stock = &stock, .quantity = 500, .priced = true});
        TClerkOfWays clerk{{*session}};
        const TPreparedAnswers answers(clerk.Answers());
        // Typed one by one, with no saving in between, since the plans leave saved at 0.
        for (const auto& [plan, number] : {std::pair{&source, kSource}, {&lots, "901"}})
            if (const QString why = clerk.Type(*plan, true, number); !why.isEmpty())
                failures++, std::puts(qPrintable(why));
        InvoiceModule()->ModulKapat(session);
    }
    // Created only after those two documents are in the books, so that Undo goes back to a company
    // that still has them.
    const db::TestCase company(database);
    TBasisClass* const session = InvoiceModule()->OpenSession({"demo", "demo"}, &database.login());
    InvoiceModule()->InitDll(*session);
    {
        const SessionScope inForce(session);
        // First seed and number of seeds, 1 and 30 if they are not given. With 7 and 500 the seeds
        // are 7 to 506; with 7 alone they are 7 to 36.
        const std::vector<std::string> numbers(arguments + 1, arguments + count);
        const unsigned first = numbers.empty() ? 1 : unsigned(std::stoi(numbers[0])),
                       seeds = numbers.size() < 2 ? 30 : unsigned(std::stoi(numbers[1]));
        // One clerk and one session serve all seeds; Type empties what was told before each
        // document.
        TClerkOfWays clerk{{*session}};
        for (unsigned seed = first; seed < first + seeds; seed++)
            Compare(company, clerk, seed);
    }
    InvoiceModule()->ModulKapat(session);
    return failures;
}
