// Cards with lines, typed with the keyboard alone and used by their engines.
#include "module/banking/engine/contracts/contracts.h"
#include "module/core/format/dates.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/header_record.h"
#include "module/entry/tests/reader.h"
#include "module/invoice/params/param_record.h"
#include "module/core/sql/dialect.h"
#include "module/mrp/rules/recipes/recipe_fetch.h"
#include "module/stock/price_lists.h"
#include "module/ui/import/tests/importing_user.h"
#include "platform/ui/clipboard.h"
#include "suite/cards/tests/card_user.h"

// Who walks through a stored record with Enter, cell by cell, and saves it has changed nothing.
static void RecordsAreWalkedThrough(TTypingUser&)
{
    // Counts the cards that really had a record, for the check at the end.
    int walked = 0;
    for (const TCardDef& def : CodeCards()) {
        QStringList keys, tables{def.table};
        for (const TCardField& key : def.keys)
            keys += key.column;
        for (const TCardLinesDef& lines : def.lines)
            tables += lines.table;
        // Where a card keeps its lines in its own table, the name would stand here twice.
        tables.removeDuplicates();
        // The record with the lowest first key stands for the whole table. A card whose table is
        // empty is skipped.
        const CachedRows first(Database().run(
            QString("select %1 from %2 order by 1 limit 1").arg(keys.join(','), def.table).toStdString()));
        if (!first.Found())
            continue;
        // The rows are noted before the card opens, so that anything the card does from opening to
        // saving shows up as a difference.
        const TStoredRows before(tables);
        TCardForm& card = Open(def.program);
        // Keys are typed as a user would type them: a date has to be turned into the text form
        // that the card reads, and each key ends with Enter.
        for (const QString& key : keys)
            Type(card,
                qPrintable((IsDateFieldType(card.Field(qPrintable(key)).DataType())
                                   ? DateText(first.Date(qPrintable(key)))
                                   : first.Text(qPrintable(key)))
                    + '\n'));
        const TReader reader{card};
        for (int i = 0; i < 200; i++)
            reader.Next();
        reader.Press(VK_F5);
        // Compared after F5, as it is the saving that could write a changed value.
        before.Expect(def.name);
        card.Close();
        ProcessMessages();
        walked++;
    }
    // Without this the test would also pass on a database in which hardly any table has a record.
    CHECK(walked > 30);
}

// Asks the price engine and not the card, so it proves that what was saved is used. The day is in
// ISO form, 2026-03-01, unlike the 1.3.2026 typed into cards. The group is always applied, even
// when empty.
static double PriceOf(const char* stock, const char* day, const char* group = "")
{
    return GetStockPrice({.StokKodu = stock,
                             .Tarih = QDate::fromString(day, Qt::ISODate).startOfDay(),
                             .FiyatGrubu = group,
                             .FiyatGrubuKullan = true})
        .Fiyat;
}

static constexpr TProgramNo PriceLists{4, 994};

// The day must be given as the list shows it, 01.02.2026, not as it was typed, 1.2.2026.
static bool IsListed(const TCardForm& card, const char* day)
{
    for (int row = 0; row < card.Liste->RowCount(); row++)
        if (card.Liste->Rows(row).contains(day))
            return true;
    return false;
}

// Makes the list of 1.2.2026 that later tests open again, so it has to run before them.
static void APriceListByKeysAlone(TTypingUser& user)
{
    TCardForm& list = Open(PriceLists);
    // The key of the list: the side S, no price group, and the first day.
    Type(list, "S\n\n1.2.2026\n");
    // The price is typed with a decimal comma. Four cells are passed empty before the last day.
    Type(list, "STK-001\n45,5\n\n\n\n\n30.6.2026\n");
    Type(list, "STK-002\n12\n\n\n\n\n\n");
    Type(list, "\n");  // in the empty line: the end, which saves
    // Each price reads as stock, price, branch and last day run together: STK-001, 45.5, -1,
    // 2026-06-30. The second line was typed without a last day and has that of the first. With ||
    // a null last day would make the whole text null, and string_agg would drop the line.
    Expect("two prices",
        "select string_agg(stokkodu || fiyat1::float || sube_kodu || bittar::date, ' ' order by stokkodu)"
        " from tblstokfiat where bastar = '2026-02-01'",
        "STK-00145.5-12026-06-30 STK-00212-12026-06-30");
    CHECK(IsListed(list, "01.02.2026"));
    // The last day itself still belongs to the list.
    CHECK(PriceOf("STK-001", "2026-03-01") == 45.5 && PriceOf("STK-002", "2026-06-30") == 12);
    // One day before and one day after. Another price may hold then, so only this one is ruled
    // out.
    CHECK(PriceOf("STK-001", "2026-01-31") != 45.5 && PriceOf("STK-001", "2026-07-01") != 45.5);
    // A group without a price gets 0, not the price of the list without a group.
    CHECK(PriceOf("STK-001", "2026-03-01", "BAYI") == 0);
    // The wrong side may be refused at any of these steps, as long as the message names it.
    CHECK(Refusal(user, [&] {
        Type(list, "X\n\n1.2.2026\n"), Type(list, "STK-001\n5\n"), list.Key(VK_F5);
    }).contains("X"));
    // Gives up what was typed; with changes left, closing would ask whether to save them.
    list.Key(VK_F6);
    list.Close();
    ProcessMessages();
}

// Where each branch has its own lists, one never writes over those of another.
static void EachBranchHasItsLists(TTypingUser& user)
{
    // Changes the setting of the running session in memory, without touching the database. It is
    // set back before the result is checked, so that the tests that follow work with common lists
    // again.
    bool& apart = const_cast<TG_VClass&>(user.session.Company()).BranchPriceLists;
    apart = true;
    TCardForm& list = Open(PriceLists);
    Type(list, "S\n\n3.2.2031\n");
    Type(list, "STK-001\n80\n\n\n\n\n\n");
    Type(list, "\n");
    apart = false;
    // The list typed with the setting off has -1 here; this one must carry the number of the
    // session's branch.
    Expect("of the session's branch", "select sube_kodu::text from tblstokfiat where bastar = '2031-02-03'",
        QString::number(user.session.Branch()).toUtf8());
    list.Key(VK_F6);
    list.Close();
    ProcessMessages();
}

// Opens the list of side S without a group for a day typed like 1.2.2026. If it is stored, its
// lines are loaded; otherwise the card stands ready for a new one.
static TCardForm& OpenList(const char* day)
{
    TCardForm& list = Open(PriceLists);
    Type(list, "S\n\n");
    Type(list, day);
    Type(list, "\n");
    return list;
}

// Works on the two prices stored by APriceListByKeysAlone and leaves STK-001 at 46.
static void LinesAreCorrectedAndRemoved(TTypingUser& user)
{
    TCardForm& list = OpenList("1.2.2026");
    // Cells takes the column first, then the row, so this is the name in the first line.
    // SelectAndFocusCell takes the row first: (2, 1) is the stock of the second line.
    CHECK(list.Lines().Count() == 2 && list.Lines().Izgara->Cells(2, 1) == "Masa lambası");
    CHECK(Refusal(user, [&] { Type(list, "YOK\n"); }).contains("YOK tanımlı değil"));
    list.Key(VK_ESCAPE);          // gives up the cell alone
    Type(list, "STK-001\n46\n");  // the line that it has
    CHECK(list.Lines().Count() == 2);
    list.Key(VK_DOWN);
    CHECK(Refusal(user, [&] { list.Key(VK_F7); }) == "Satır silinsin mi?");
    Type(list, "STK-003\n7\n");
    list.Lines().Izgara->SelectAndFocusCell(2, 1);
    Type(list, "STK-001\n");
    // The same stock twice is found on saving, and the message names the line that has it already.
    // Once the second line is removed, the list can be saved.
    CHECK(Refusal(user, [&] { list.Key(VK_F5); }).contains("1. satırda da var"));
    list.Key(VK_F7);
    list.Key(VK_F5);
    Expect("one price is left",
        "select string_agg(stokkodu || fiyat1::float, ' ') from tblstokfiat where bastar = '2026-02-01'", "STK-00146");

    // Leaves an unsaved change in the first line, so that Escape has something to ask about.
    list.Lines().Izgara->SelectAndFocusCell(1, 1);
    Type(list, "\n\n\n\n8\n");
    // Answers the question with Cancel and notes its text, so that Refusal can return it. The
    // comma operator does both in one expression.
    TAnswers stay = user.Answers();
    stay.Question = [&](const QString& text, int) { return user.told.append(text), int(mrCancel); };
    {
        // These answers hold to the end of the block; after it the user's usual ones apply again.
        const TPreparedAnswers answers(stay);
        CHECK(Refusal(user, [&] { list.Key(VK_ESCAPE); }).endsWith("\nDeğişiklikler kaydedilsin mi?"));
    }
    ProcessMessages();
    // Cancel must keep the card open and in front.
    CHECK(Screen().ActiveForm() == &list);
    // Brings back the stored 46 and leaves nothing unsaved, so the card closes without a question.
    list.Key(VK_F6);
    CHECK(list.Lines().Value(0, "FIYAT1").toDouble() == 46);
    list.Close();
    ProcessMessages();
}

static void KeysWithinACell(TTypingUser& user)
{
    TCardForm& list = OpenList("1.2.2026");
    // No Enter follows, so 47 is still in the cell's editor and not yet in the line.
    Type(list, "STK-001\n47");
    list.Key(VK_F5);  // the cell is still open
    CHECK(PriceOf("STK-001", "2026-03-01") == 47);
    list.Lines().Izgara->SelectAndFocusCell(1, 3);
    Type(list, "48");
    list.Key(VK_F6);
    // F6 drops the open editor along with its text: the line shows the stored 47, not 48.
    CHECK(list.Lines().Value(0, "FIYAT1").toDouble() == 47 && !list.Lines().Izgara->ActiveControl());
    list.Lines().Izgara->SelectAndFocusCell(1, 3);
    Type(list, "48");
    {
        TAnswers stay = user.Answers();
        stay.Question = [&](const QString& text, int) { return user.told.append(text), int(mrCancel); };
        const TPreparedAnswers answers(stay);
        // Text in an open cell counts as a change when the card is closed, just as it does on
        // saving.
        CHECK(Refusal(user, [&] { list.Close(); }).endsWith("\nDeğişiklikler kaydedilsin mi?"));
    }
    list.Key(VK_F7);
    // The line is gone from the card only; the F6 that follows brings it back from the database.
    CHECK(list.Lines().Count() == 0);
    list.Key(VK_F6);

    // The second row, the empty one after the only line.
    list.Lines().Izgara->SelectAndFocusCell(2, 1);
    TAnswers first = user.Answers();
    // Stands in for the user in the list that F2 opens, and takes the entry it stands on with
    // Enter.
    first.Form = [](TForm& picker) {
        picker.Key(VK_RETURN);
        return true;
    };
    {
        const TPreparedAnswers answers(first);
        list.Key(VK_F2);
    }
    Type(list, "\n");
    CHECK(list.Lines().Count() == 2 && !list.Lines().Value(1, "STOKKODU").toString().isEmpty());
    // MoveTo takes the column first: the first cell of the empty third row.
    list.Lines().Izgara->MoveTo(1, 3);
    // Tabs part the cells, here stock, name and price, and each text line becomes a line of the
    // card. Two lines and two pasted ones make four; Value counts from 0, so the 15 of the last is
    // at 3.
    TClipboard::SetAsText("STK-004\tadı\t14,5\nSTK-005\t\t15\n");
    list.Key('V', ssCtrl);
    CHECK(list.Lines().Count() == 4 && list.Lines().Value(3, "FIYAT1").toDouble() == 15);
    list.Key(VK_F6);

    list.SetActiveControl(list.FirstField());
    Type(list, "A\n\n1.5.2026\nSTK-001\n5\n");  // lines of a new list, which gets the key of another
    list.SetActiveControl(list.FirstField());
    // Lines typed for a new list must not end up in one that is stored. The key is refused, and
    // the line typed so far stays.
    CHECK(Refusal(user, [&] { Type(list, "S\n\n1.2.2026\n"); }).contains("zaten var"));
    CHECK(list.Lines().Count() == 1);
    list.Key(VK_F6);
    list.Close();
    ProcessMessages();
}

// Both cards read the list before either is saved. The second stores 60, so the first must not
// write its 50 over it.
static void TwoUsersInOneList(TTypingUser& user)
{
    TCardForm& first = OpenList("1.2.2026");
    Type(first, "STK-001\n50\n");
    TCardForm& second = OpenList("1.2.2026");
    Type(second, "STK-001\n60\n");
    second.Key(VK_F5);
    second.Close();
    ProcessMessages();
    // Brings the first card back to the front before it gets keys.
    first.Show();
    CHECK(Refusal(user, [&] { first.Key(VK_F5); }).contains("başka bir kullanıcı"));
    CHECK(PriceOf("STK-001", "2026-03-01") == 60);
    // Gives up the 50, so that closing does not ask about it.
    first.Key(VK_F6);
    first.Close();
    ProcessMessages();
}

static void ALineOfTheWorkbookIsALine(TTypingUser& user)
{
    TCardForm& list = Open(PriceLists);
    // The headings are the labels of the card's fields. The key of the list is repeated in each
    // row, so one workbook can fill several lists.
    const QString file = WorkbookOf({"Alış/Satış (A/S)", "Fiyat Grubu", "Başlangıç Tarihi", "Stok Kodu", "Fiyat 1"},
        {{"S", "BAYI", "1.3.2026", "STK-001", 30.0}, {"S", "BAYI", "1.3.2026", "YOK", 1.0},
            {"S", "BAYI", "1.3.2026", "STK-002", 10.0}, {"S", {}, "1.2.2026", "STK-001", 61.0},
            {"S", {}, "1.2.2026", "STK-003", 3.0}, {"S", "YOKGRUP", "1.2.2026", "STK-003", 3.0}});
    // One sign for each row: the second fails for its stock and the last for its group. A failed
    // row does not stop the others, not even those of the same list.
    CHECK(ImportedStates(list, file) == "+-+++-");
    CHECK(PriceOf("STK-001", "2026-03-01", "BAYI") == 30 && PriceOf("STK-002", "2026-03-01", "BAYI") == 10);
    // The list of 1.2.2026 existed already: the import changes its STK-001 from 60 to 61 and adds
    // STK-003.
    CHECK(PriceOf("STK-001", "2026-03-01") == 61 && PriceOf("STK-003", "2026-03-01") == 3);
    list.Close();
    ProcessMessages();

    TCardForm& dealers = Open(PriceLists);
    Type(dealers, "S\nBAYI\n1.3.2026\n");
    // Where the focus is decides what F7 removes: in a line it is that line, in a key field the
    // whole record.
    dealers.SetActiveControl(dealers.FirstField());
    CHECK(Refusal(user, [&] { dealers.Key(VK_F7); }) == "Kayıt silinsin mi?");
    Expect("the whole list is gone", "select count(*) from tblstokfiat where bastar = '2026-03-01'", "0");
    CHECK(!IsListed(dealers, "01.03.2026") && dealers.YapilanSB->Panel(0) == "✓ Kayıt silindi.");
    CHECK(PriceOf("STK-001", "2026-03-01") == 61);
    dealers.Close();
    // The list without a group keeps its price; only the one of BAYI was removed.
    ProcessMessages();
}

static void APlanOfThreeInstalments(TTypingUser& user)
{
    TCardForm& plan = Open(lookups::PaymentPlans.program);
    Type(plan, "UCAY\nÜç ay\n");
    Type(plan, "40\n\n0\n\n");
    Type(plan, "30\n\n30\n\n");
    // An empty line ends the plan, but 40 and 30 make only 70, so it is refused until a third line
    // brings the total to 100.
    CHECK(Refusal(user, [&] { Type(plan, "\n"); }).contains("toplamı 70"));
    plan.Lines().Izgara->SelectAndFocusCell(3, 1);
    Type(plan, "30\n\n45\n\n");
    Type(plan, "\n");
    // The type of term was passed empty in each line and is stored as 1.
    Expect("its instalments",
        "select string_agg(sirano || ':' || vadetipi || ':' || gun || ':' || oran::float, ' ' order by sirano)"
        " from tblcaodetra where odekod = 'UCAY'",
        "1:1:0:40 2:1:30:30 3:1:45:30");
    plan.Close();
    ProcessMessages();
    TXQuery q;
    TUstBilgiler header;
    header.OdeKod = "UCAY";
    header.Tarih = QDate(2026, 1, 1).startOfDay();
    header.GenelToplam = 1000;
    const TVadeListe due = OdemePlaniOku(q, header, PARAM(), GetNDSVal());
    // 40 % of 1000 is 400 and 30 % is 300. Days count from the instalment before, not from the
    // invoice: 1 January and 0, 30 and 45 days give 17 March, where 45 days from the invoice would
    // give 15 February.
    CHECK(due.size() == 3 && due[0].Tutar == 400 && due[2].Tutar == 300 && due[2].Tarih.date() == QDate(2026, 3, 17));
}

// 10 % and one free for five, from a condition that is typed, in an invoice that is typed.
static void AConditionWithABonus(TTypingUser& user)
{
    TCardForm& condition = Open(lookups::Conditions.program);
    Type(condition, "YAZ\nYaz kampanyası\n");
    // Passes the fields of the head with Enter until the lines have the focus. The limit ends the
    // loop if they never get it.
    for (int field = 0; field < 30 && !condition.Lines().Izgara->Focused(); field++)
        Type(condition, "\n");
    Type(condition, "STK-003\n\n1.1.2020\n\n\n10\n\n\n\n\n\n5\n1\n");
    // Down goes on to a new line and Home to its first cell, as the cells behind the last typed
    // one are not needed.
    condition.Key(VK_DOWN);
    condition.Key(VK_HOME);
    Type(condition, "\nKURFARKI\n\n\n\n7\n");  // a group
    condition.Key(VK_DOWN);
    condition.Key(VK_HOME);
    Type(condition, "STK-001\n\n\n\n\n130\n");
    // 130 is above what the rate may be. F7 then removes that line, so the rest can be saved.
    CHECK(Refusal(user, [&] { condition.Key(VK_F5); }).contains("En çok 100"));
    condition.Key(VK_F7);
    condition.Key(VK_HOME);
    Type(condition, "\n\n");  // neither a stock nor a group: the end
    // The end of the first lines leads to the second table of lines on the same card.
    CHECK(condition.Lines(1).Izgara->Focused());
    condition.Key(VK_F5);
    // concat leaves out nulls, so a line shows its stock or its group, whichever it has.
    Expect("a stock and a group",
        "select string_agg(concat(stokkodu, raporkodu, ' ', degeri::float), ', ' order by degeri) from tblkosdetay"
        " where kosul_kod = 'YAZ'",
        "KURFARKI 7, STK-003 10");
    condition.Close();
    ProcessMessages();

    // Set before the invoice is opened, which works with these parameters.
    Parameter("c_yedek16='E', mal_fazlasi_iskonto='E'");
    user.Open(1);
    user.Header("A00000000000301");
    user.Enter("Kosul_Kodu", "YAZ\n");
    user.Enter("Kod", "STK-003\n");
    user.Enter("Miktar", "10\n");
    user.Enter("Kod");
    user.Totals();
    user.Confirm();
    // One free for each five makes 2 for the 10 typed, so 12 pieces leave the stock. 10 at 3 are
    // 30, less a tenth 27, and 27 over 12 pieces is 2.25 net.
    Expect("ten at 3, less a tenth, for twelve pieces",
        "select concat_ws(' ', sthar_gcmik::float, sthar_malfisk::float, sthar_bf::float, sthar_nf::float) from "
        "tblsthar"
        " where fisno = 'A00000000000301'",
        "12 2 3 2.25");
    TCardForm& again = Open(lookups::Conditions.program);
    Type(again, "YAZ\n");
    // An invoice names the condition now, so it can no longer be deleted.
    CHECK(Refusal(user, [&] { again.Key(VK_F7); }).contains("silinemez"));
    again.Close();
    ProcessMessages();
}

// The contract is typed into the card and then read by the functions that other programs use.
static void AContractOfACustomer(TTypingUser&)
{
    TCardForm& contract = Open({5, 59});
    Type(contract, "7001\n120001\nYıllık bağlantı\n\n\n90000\n");
    contract.Key(VK_F5);
    contract.Close();
    ProcessMessages();
    const std::vector<TContract> active = ActiveContractsOf("120001");
    CHECK(active.size() == 1 && active[0].BaglantiNo == 7001 && active[0].Tutar == 90000 && active[0].OwnSide(true));
    // Nothing has been bought under the contract yet, so all of its 90000 is still open.
    CHECK(BaglantiAcikTutar(7001) == 90000);
}

// Collections name a contract's terms by their number.
static void TermsThatCollectionsName(TTypingUser& user)
{
    // Each term reads as its first and last instalment and its number, in the order of the
    // numbers.
    const QString terms = "select string_agg(taksitbas || '-' || taksitbit || ' ' || inckeyno, ', ' order by inckeyno)"
                          " from tblkrtsoztra where sozlesmekodu = 'POS'";
    const QString before = Value(terms);
    // A collection that names the first term, the one with the lowest number.
    Run("insert into tbltahsilat (tahtip, sozkodu, krtsoztrainckeyno) select 1, 'POS', min(inckeyno) from tblkrtsoztra"
        " where sozlesmekodu = 'POS'");
    TCardForm& contract = Open({37, 42});
    Type(contract, "POS\n1.1.2020\n");
    contract.Lines().Izgara->SelectAndFocusCell(1, 1);
    Type(contract, "1\n");
    contract.Key(VK_F5);
    // Only the first instalment changed, from 0 to 1. The numbers are the same as before, so the
    // row was updated in place; deleted and inserted again it would have a new number, and the
    // collection would point nowhere.
    CHECK(Value(terms) == QString(before).replace("0-1 ", "1-1 "));
    contract.Lines().Izgara->SelectAndFocusCell(1, 1);
    contract.Key(VK_F7);
    // The line can be removed on the card, but saving refuses it, as the collection names that
    // term.
    CHECK(Refusal(user, [&] { contract.Key(VK_F5); }).contains("silinemez"));
    contract.Key(VK_F6);
    // No collection names the third term, so it may go, and two are left.
    contract.Lines().Izgara->SelectAndFocusCell(3, 1);
    contract.Key(VK_F7);
    contract.Key(VK_F5);
    CHECK(contract.Lines().Count() == 2);
    contract.Close();
    ProcessMessages();
}

// Reads a recipe through the engine and gives each part as code, amount and kind, such as STK-001
// 2B. The ids are shared with the engine, so that the numbers it returns can be turned back into
// codes.
static QString PartsOf(const char* product)
{
    TTextIds ids;
    TCapacityOptions options;
    options.fReceteyeHammaddeGetir = true;
    options.fReceteEngineOprBilType = obtHepsi;
    const TReceteKey recipe{{ids.Of(product), 0}};
    TCapacityReceteGetirEngine engine(ids, options);
    engine.InitializeEngineForKarsilastirmaRaporu({recipe});
    TCapacityReceteGetirEngine::TLineList lines;
    engine.ReceteGetir(lines, recipe);
    QStringList parts;
    for (const TCapacityReceteKalem* line : lines)
        parts += QString("%1 %2%3").arg(ids.Text(line->Ham_Kodu)).arg(line->Miktar).arg(QChar(line->OprBil));
    return parts.join(", ");
}

static void ARecipeWithItsRouting(TTypingUser& user)
{
    // The operation must be known before the recipe can name it.
    Run("insert into tbloperations_katalog (opkodu, opisim) values ('KES', 'Kesme')");
    TCardForm& recipe = Open({16, 1});
    Type(recipe, "STK-002\n\n");
    Type(recipe, "STK-002\n1\n");
    // A product cannot be a material of itself. This is found on saving, and F7 then removes the
    // line.
    CHECK(Refusal(user, [&] { recipe.Key(VK_F5); }).contains("Kendisi"));
    recipe.Key(VK_F7);
    Type(recipe, "STK-001\n2\n");
    recipe.Key(VK_DOWN);
    recipe.Key(VK_HOME);
    // Half a piece, used at operation 0020.
    Type(recipe, "STK-003\n0,5\n0020\n");
    recipe.Key(VK_DOWN);
    recipe.Key(VK_HOME);
    Type(recipe, "\n");  // the end of the materials: on to the operations
    Type(recipe, "KES\n0010\n\n\n90\n");
    recipe.Key(VK_F5);
    // Materials (B) and operations (O) come from two tables of lines and are put in one order by
    // operation number: STK-001 was typed without one, KES has 0010 and STK-003 has 0020.
    CHECK(PartsOf("STK-002") == "STK-001 2B, KES 1O, STK-003 0.5B");
    Run("update tblstokurm set gec_flag = 1 where ham_kodu = 'STK-003'");  // a revision has ended it
    Type(recipe, "STK-002\n\n");
    // The ended line is not shown when the recipe is read again.
    CHECK(recipe.Lines().Count() == 1);
    recipe.SetActiveControl(recipe.FirstField());
    recipe.Key(VK_F7);
    // Deleting the recipe takes the ended line with it, though the card did not show it, and the
    // stock is marked H, no longer a product.
    Expect("nothing is left",
        "select count(*) || (select mamulmu from tblesnstmas where stokkodu = 'STK-002') from tblstokurm"
        " where mamul_kodu = 'STK-002'",
        "0H");
    recipe.Close();
    ProcessMessages();
}

// Each takes a record with a line in each of its tables, finds it again and lets it go: so all that it names exists.
static void EveryCardWithLines(TTypingUser& user)
{
    Run("update tblsfatuprm set kademeli = '6', iskonto4 = 'E', iskonto5 = 'E', kosgrupuygulamayeri = '3';"
        " update tblparam set karma_koli = 'E'");
    // The parameters kept in memory are dropped first, and then the session reads them again;
    // otherwise the cards would still go by the old ones.
    ForgetParamQueries();
    user.session.ParamDoldur();
    // Keys in the order of the card's key fields, for cards on which the general rule of typeKey
    // gives no valid record.
    const QHash<QString, QStringList> keys{{"FiyatListesiFrm", {"S", "", "5.2.2019"}}, {"IstasyonTakvimiFrm", {"YENI"}},
        {"CariBankaFrm", {"120002"}}, {"KullaniciSahaFrm", {"4", "YENI"}}, {"OzellikFiyatFrm", {"NUMARA", "S"}},
        {"PrimTanimFrm", {"77"}}};
    // Values for columns where a 1 or the highest code would not do, whatever the card. ORAN is
    // 100 because the single line of a plan has to make up the whole.
    const QHash<QString, QString> known{{"DEGERKOD", "40"}, {"ANADEGERKOD", "BYZ"}, {"ASORTIDEGERKOD", "40"},
        {"YILKODU", "2026"}, {"ORAN", "100"}, {"RAPORKODU", Value("select max(grup_kod) from stgrup")}};
    Run("insert into tblistasyon (istkodu, istisim) values ('YENI', 'Yeni')");
    Run("insert into tblesnyapmas (yapkod) values ('ZZZ')");  // of all stocks
    for (const TCardDef& def : CodeCards()) {
        // Own fields become columns, and an assortment needs two features: both have a road of their own.
        if (def.lines.empty() || QStringList{"KullaniciSahaYeriFrm", "AsortiFrm"}.contains(def.name))
            continue;
        TCardForm& card = Open(def.program);
        // Finds a value that the field accepts: its initial one, else its first choice, else 1, or
        // for a field with a lookup the highest code in that table, within the session's branch
        // where codes belong to one.
        const auto some = [](const TCardField& field) {
            const TCardLookup* codes = field.lookup;
            return field.initial ? QString(field.initial)
                : !codes         ? QString(field.choices.empty() ? "1" : field.choices[0].value)
                                 : Value(QString("select max(%1) from %2").arg(codes->key, codes->table)
                                     + (codes->ofBranch ? " where sube_kodu = k_sube()" : ""));
        };
        // Used twice, to make the record and to find it again, so both times it has to type the
        // same. A date comes first, then an optional key stays empty even if it has a lookup, and
        // a key without a lookup gets 77.
        const auto typeKey = [&] {
            card.SetActiveControl(card.FirstField());
            if (const QStringList own = keys.value(def.name); !own.isEmpty())
                return Type(card, qPrintable(own.join('\n') + '\n'));
            for (const TCardField& key : def.keys)
                Type(card,
                    qPrintable((IsDateFieldType(card.Field(key.column).DataType()) ? "5.2.2019"
                                       : key.optional                              ? ""
                                       : key.lookup                                ? some(key)
                                                                                   : "77")
                        + '\n'));
        };
        typeKey();
        // Required fields are set directly in the record and not typed, as this test is about the
        // lines.
        for (const TCardGroup& group : def.groups)
            for (const TCardField& field : group.fields)
                if (field.required)
                    card.Field(field.column)
                        .Set(IsDateFieldType(card.Field(field.column).DataType())
                                ? QVariant(QDateTime::currentDateTime())
                                : QVariant(!qstrcmp(field.column, "AOZKOD") ? "NUMARA" : some(field)));
        for (size_t i = 0; i < def.lines.size(); i++) {
            if (def.lines[i].below)  // after the others were saved
                continue;
            // A field without a label gets no text at all, which is not the same as an empty one.
            std::vector<std::optional<QString>> texts(def.lines[i].fields.size());
            for (size_t field = 0; field < texts.size(); field++)
                if (const TCardField& one = def.lines[i].fields[field]; one.label)
                    texts[field] = one.time          ? "8:00"
                        : known.contains(one.column) ? known[one.column]
                        : IsDateFieldType(card.Lines(i).FieldOf(one).DataType())
                        ? "5.2.2026"
                        : some(one);
            card.Lines(i).Take(texts);
        }
        // Saving, finding, counting and deleting run in one go, and whatever is told on the way is
        // collected.
        QString refused = Refusal(user, [&] {
            card.Key(VK_F5);
            typeKey();
            for (size_t i = 0; i < def.lines.size(); i++)
                if (card.Lines(i).Count() != !def.lines[i].below)
                    user.told += QString("%1 lines of %2").arg(card.Lines(i).Count()).arg(def.lines[i].table);
            card.SetActiveControl(card.FirstField());
            card.Key(VK_F7);
        });
        // The question before deleting is expected and taken out. Anything left is a failure,
        // printed with the card's name, and the loop goes on so that one run shows all cards that
        // fail.
        if (refused.remove("Kayıt silinsin mi?"); !refused.isEmpty())
            std::printf("%s: %s\n", def.name, qPrintable(refused)), failures++;
        // Drops what a refused card still holds, so that closing it does not ask.
        card.Key(VK_F6);
        card.Close();
        ProcessMessages();
    }
}

// A price of all branches and one of this branch, in a foreign currency, stand in one list that is kept in detail.
static void PricesOfABranch(TTypingUser& user)
{
    AddBranch();
    Run("update tblparam set detayli_fiat_listesi='E'");
    // The session has to read the changed parameter before the list is opened.
    user.session.ParamDoldur();
    TCardForm& list = OpenList("1.7.2026");
    Type(list, "STK-001\n70\n\n\n\n1\n\n\n\n5\n");
    // 5 is not a valid value for that cell; the 0 typed next takes its place.
    CHECK(Refusal(user, [&] { list.Key(VK_F5); }).contains("Geçersiz değer: 5"));
    Type(list, "0\n");
    // A price in a foreign currency needs the sales currency of the stock, which is empty until
    // the update below sets it to 1.
    CHECK(Refusal(user, [&] { list.Key(VK_F5); }).contains("\"Satış Döviz Tipi\" boş"));
    Run("update tblstsabit set sat_dov_tip=1 where stok_kodu='STK-001'");
    list.Key(VK_F5);
    Expect("of this branch, in dollars",
        "select concat_ws(' ', sube_kodu, fiyatdoviztipi, fiyat1::float) from tblstokfiat where bastar = '2026-07-01'",
        "0 1 70");
    list.Close();
    ProcessMessages();
    // The session works as branch 1 until the end of the function. The price belongs to branch 0,
    // so the same list is empty there.
    const BranchScope there(1);
    CHECK(OpenList("1.7.2026").Lines().Count() == 0);
}

int main()
{
    // The order matters, as the tests share one database. The walk comes first and sees the
    // records as they were delivered. The list of 1.2.2026 is then handed on from test to test,
    // with STK-001 going from 45.5 to 46, 47, 60 and 61. The tests that change parameters for good
    // come last.
    return WorkInDemo({RecordsAreWalkedThrough, APriceListByKeysAlone, EachBranchHasItsLists,
        LinesAreCorrectedAndRemoved, KeysWithinACell, TwoUsersInOneList, ALineOfTheWorkbookIsALine,
        APlanOfThreeInstalments, AConditionWithABonus, AContractOfACustomer, TermsThatCollectionsName,
        ARecipeWithItsRouting, EveryCardWithLines, PricesOfABranch});
}
