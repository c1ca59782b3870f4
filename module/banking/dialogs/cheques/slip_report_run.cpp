/*
 * Two report runs that print a banking slip: one lays out the whole slip as a table with totals,
 * the other gives a page to each part. Both read the slip's papers from the database first and
 * stop without writing rows if there are none. Rows then go through a shared row writer whose
 * current line moves only when it is told to, so the order of the write and advance calls is the
 * layout. The first paper read supplies the facts at the head of the whole slip, which makes the
 * sort order part of the result. Widths and final formats come in a separate step.
 */
#include "module/banking/dialogs/cheques/slip_report_run.h"
#include "module/banking/engine/open_items/open_rows.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/core/format/amount_in_words.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/sql/literals.h"
#include "module/data/cards/payment_papers.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/reports/book/column_widths.h"

using THucre = TSatirYazici::THucre;

// ---- The book

void TSatirYazici::Ilerle(int lines)
{
    for (int i = 0; i < lines; i++)
        form.NewSheetControl(Satir, true);
}

// Writes into the current row and does not move on. Texts and numbers take different overloads of
// RaporBas, and the number's kind goes along with its place. A cell without a value writes nothing
// but still uses up its column, which is how the totals row leaves gaps.
void TSatirYazici::Yaz(int column, const THucre& cell)
{
    const TRaporHucre place{.col = column, .nds = cell.kind};
    if (cell.value.typeId() == QMetaType::QString)
        form.RaporBas(cell.value.toString(), Satir, place);
    else if (cell.value.isValid())
        form.RaporBas(cell.value.toDouble(), Satir, place);
}

void TSatirYazici::Yaz(const std::vector<THucre>& cells, bool bold)
{
    // Book columns count from 1, so cells[0] lands in column 1.
    for (int column = 1; const THucre& cell : cells)
        Yaz(column++, cell);
    if (bold)
        form.RaporBook->ChangeFormat(
            {Satir, 1, Satir, int(cells.size())}, [](TCellFormat& format) { format.FontBold = true; });
}

void TSatirYazici::Baslik(const QString& text)
{
    // The text goes into column 1 before the row is turned into a heading line. The caller
    // advances, as with the other writers.
    Yaz(1, {text});
    form.KirilimSatiriYap(Satir);
}

static void UseFont(IRaporBook& book, const char* name, int size)
{
    // The range reaches to the limits of the book, not just to the filled cells, so rows written
    // later are covered too. Only name and size change; bold stays as it was.
    book.ChangeFormat({1, 1, book.MaxRow, book.MaxCol}, [=](TCellFormat& format) {
        format.FontName = name;
        format.FontSize = size;
    });
}

static void UseDraftFont(IRaporBook& book) { UseFont(book, "Courier New", 7); }

// ---- The slip's rows

static std::vector<TBordroKagidi> ReadSlipRows(int module, const QString& slip, const char* order, bool withRateGain)
{
    TXQuery q;
    // The table name and the order are put in as pieces of SQL, so callers must pass fixed text
    // from the code as the order, never typed input. The left join keeps a paper whose giver has
    // no card; its name is then empty.
    q.RecSQL(Sql("Select P.*, C.CARI_ISIM From TBL%1 P Left Join TBLCASABIT C On C.CARI_KOD = P.SC_VERENK"
                 " Where P.SUBE_KODU = %2 And P.SC_ALB_NO = %3 Order By %4",
        SqlPiece{CekSenetTabloAdi(module)}, NeededSession().Branch(), slip, SqlPiece{order}));
    const auto text = [&](const char* column) { return q.FieldByName(column).AsString(); };
    const auto date = [&](const char* column) { return q.FieldByName(column).AsDateTime(); };
    const auto number = [&](const char* column) { return q.FieldByName(column).AsFloat(); };
    std::vector<TBordroKagidi> papers;
    for (; !q.Eof(); q.Next()) {
        // The day from which the days to the due date are counted; where the row holds none, the
        // session's work date stands in below. With the rate gain included, an amount of 3200 and
        // a gain of 50 become 3250 here, so the totals, the rate column and the words all start
        // from 3250.
        const QDateTime base = date("YEDEK10");
        const QString place = text("SC_YERI");
        papers.push_back({.No = text("SC_NO"),
            .Borclu = text("SC_ABORCLU"),
            .Yeri = text("YERI"),
            .Sube = text("CEK_SUBE"),
            .IbanNo = text("IBANNO"),
            .HesapNo = text("C_NUMARA"),
            .Seri = text("CEKSERI"),
            .VerenKod = text("SC_VERENK"),
            .VerenAdi = text("CARI_ISIM"),
            .Giris = date("SC_GIRTRH"),
            .Vade = date("VADETRH"),
            .AdatTarihi = IsZeroDate(base) ? NeededSession().WorkDate() : base,
            .Tutar = number("TUTAR") + (withRateGain ? number("KURFARKI") : 0),
            .DovTutar = number("DOVTUT"),
            .DovTip = q.FieldByName("DOVTIP").AsInteger(),
            .CiroEdildi = text("AS_C") == "C" && (place == "C" || place == "I")});
    }
    return papers;
}

// ---- The whole slip

namespace bordrodk {
TBordroThread::TBordroThread(TRaporForm& form, TDokum wish)
    : TRaporThread(form), dokum(std::move(wish)), decimals(GetNDSVal()), page(form)
{}

QString TBordroThread::Metin(int number) const { return GetModuleMessageText(number, dokum.Modul); }

void TBordroThread::Read()
{
    // The order decides more than the sequence of rows: the facts at the head come from papers[0],
    // and the average due date is counted from the last paper.
    const char* const order = dokum.Siralama == 'C' ? "P.SC_NO, P.VADETRH"
        : dokum.Siralama == 'G'                     ? "P.KAYITTARIHI, P.VADETRH, P.SC_NO"
                                                    : "P.VADETRH, P.SC_NO";
    papers = ReadSlipRows(dokum.Modul, dokum.BordroNo, order, dokum.KurFarkiDahil);
    if (papers.empty())
        return;
    TXQuery card;
    card.RecSQL(Sql("Select C.CARI_ADRES, C.CARI_IL, C.CARI_ILCE, C.VERGI_DAIRESI, C.VERGI_NUMARASI, E.TCKIMLIKNO"
                    " From TBLCASABIT C Left Join TBLCASABITEK E On E.CARI_KOD = C.CARI_KOD Where C.CARI_KOD = %1",
        papers[0].VerenKod));
    // One entry for each selected column, empty if the giver has no card, so WriteFacts can index
    // the list without checks. The order of the Select is therefore the order of the indexes
    // there.
    for (int i = 0; i < card.FieldCount(); i++)
        giver += card.IsEmpty() ? QString() : card.Fields(i).AsString();
}

void TBordroThread::DoWork()
{
    Synchronize([this] { RapFrm.RaporStatus->SetSimpleText(Metin(890)); });
    Read();
    if (papers.empty())
        return;
    // The columns can be declared only after Read, because some of their titles and the
    // endorsement column depend on the papers. The small font is set before anything is written.
    Synchronize([this] {
        if (dokum.KucukYazi)
            UseFont(*RapFrm.RaporBook, "Arial", 6);
        WriteFacts();
        DeclareColumns();
        std::vector<THucre> titles;
        for (const TColumn& column : columns)
            titles.push_back({column.title});
        page.Yaz(titles, true);
        page.Ilerle();
    });
    ForEach(papers.size(), [this](size_t i) { WritePaper(papers[i]); });
    // A run that was stopped has added up only some of the papers, so it gets no totals.
    if (!Terminated())
        Synchronize([this] { WriteTotals(); });
}

void TBordroThread::WriteFacts()
{
    const TBordroKagidi& first = papers[0];
    const std::pair<QString, QString> facts[] = {{Metin(783), first.VerenKod}, {Metin(784), first.VerenAdi},
        {Metin(785), giver[0]}, {Msg(-1365, "Province") + '/' + Msg(-1366, "District"), giver[1] + '/' + giver[2]},
        {Metin(812), DateText(first.Giris)}, {Metin(786), giver[3] + ' ' + giver[4] + ' ' + giver[5]},
        {Metin(787), dokum.BordroNo}};
    // One line for each fact. Starting from row 1, seven facts and two more steps put the table's
    // titles in row 10, which WriteTotals needs later as the top of the formatted range.
    for (const auto& [label, value] : facts) {
        page.Baslik(label, value);
        page.Ilerle();
    }
    page.Ilerle(2);
    firstTableRow = page.Satir;
}

void TBordroThread::AddColumn(const QString& title, std::function<THucre(const TBordroKagidi&)> value)
{
    columns.push_back({title, std::move(value)});
}

// Builds the table from left to right; titles and cells both follow this one list, so a column is
// added or dropped in a single place. The company's own cheques show neither giver nor debtor, and
// own papers of both kinds show no branch.
void TBordroThread::DeclareColumns()
{
    using P = const TBordroKagidi&;
    constexpr int most = 25, mostOfSerial = 20;
    const bool own = dokum.Modul == mdBorcCek || dokum.Modul == mdBorcSenet, notes = SenetMi(dokum.Modul);
    AddColumn(Metin(531), [](P p) { return THucre{p.No}; });
    AddColumn(Metin(568), [](P p) { return THucre{DateText(p.Vade)}; });
    if (dokum.Modul != mdBorcCek) {
        if (dokum.VerenAdiBas)
            AddColumn(Metin(605), [](P p) { return THucre{p.VerenAdi.left(most)}; });
        AddColumn(Metin(788), [](P p) { return THucre{p.Borclu.left(most)}; });
    }
    AddColumn(Metin(notes ? 789 : 539), [](P p) { return THucre{p.Yeri}; });
    if (!own)
        AddColumn(GetModuleMessageText(notes ? 1246 : 1244, dokum.Modul), [](P p) { return THucre{p.Sube}; });
    if (!notes) {
        // Each cell prefers the IBAN and falls back to the account number.
        AddColumn(papers[0].IbanNo.isEmpty() ? Metin(791) : Msg(-4390, "IBAN"),
            [](P p) { return THucre{p.IbanNo.isEmpty() ? p.HesapNo : p.IbanNo}; });
        AddColumn(Metin(214), [](P p) { return THucre{p.Seri.left(mostOfSerial)}; });
    }
    AddColumn(Metin(790), [](P p) { return THucre{p.Tutar, ndstTutar}; });
    // Taken right after the amount was added, so it is that column's number counted from 1. For
    // received cheques with the giver's name it is 9.
    amountColumn = int(columns.size());
    // The foreign columns must follow the amount directly: WriteTotals finds the foreign amount
    // three columns to the right of it.
    if (dokum.SadeTl != 'E')
        DeclareForeignColumns();
    // Filled only on endorsed papers, and left out altogether if the slip has none.
    if (dokum.KesideciBas && std::ranges::any_of(papers, &TBordroKagidi::CiroEdildi))
        AddColumn(Metin(1055), [](P p) { return THucre{p.CiroEdildi ? p.VerenAdi : QString()}; });
}

void TBordroThread::DeclareForeignColumns()
{
    using P = const TBordroKagidi&;
    // With a value other than H the three columns stay, but without titles.
    const auto title = [this](int number) { return dokum.SadeTl == 'H' ? Metin(number) : QString(); };
    AddColumn(title(560), [](P p) { return THucre{double(p.DovTip)}; });
    // The rate is worked out from the two amounts: 3250 against 100 gives 32.5. A paper without a
    // foreign amount shows 0, which also avoids the division by zero.
    AddColumn(title(813), [places = decimals[ndstKur]](P p) {
        return THucre{p.DovTutar > 0 ? RoundToDecimals(p.Tutar / p.DovTutar, places) : 0, ndstKur};
    });
    AddColumn(title(561), [](P p) { return THucre{p.DovTutar, ndstDovTutar}; });
}

void TBordroThread::WritePaper(const TBordroKagidi& paper)
{
    std::vector<THucre> cells;
    for (const TColumn& column : columns)
        cells.push_back(column.value(paper));
    page.Yaz(cells);
    page.Ilerle();
    // Totals are gathered unrounded while the rows are written, so each paper must pass here
    // exactly once. Papers without a foreign amount open no entry in foreignTotals, and so do not
    // disturb the test for a single currency.
    total += paper.Tutar;
    if (paper.DovTutar > 0)
        foreignTotals[paper.DovTip] += paper.DovTutar;
}

void TBordroThread::WriteTotals()
{
    // Empty cells keep the sums under their columns. The index is one less than the column number:
    // with the amount in column 9, its sum goes to index 8 and the foreign sum to index 11, which
    // is column 12.
    std::vector<THucre> sums(columns.size());
    sums[size_t(amountColumn - 1)] = {double(total), ndstTutar};
    // Amounts in several currencies have no sum.
    if (dokum.SadeTl != 'E' && foreignTotals.size() == 1)
        sums[size_t(amountColumn + 2)] = {double(foreignTotals.begin()->second), ndstDovTutar};
    page.Yaz(sums, true);
    IRaporBook& book = *RapFrm.RaporBook;
    // Done while the totals row is still the last one, so that the lines below stay outside the
    // table's format.
    RapFrm.RapFormat_Kisitli(1, firstTableRow, book.LastCol(), book.LastRow());
    // This comes after the small font of DoWork and replaces both its name and its size.
    if (RapFrm.Taslak)
        UseDraftFont(book);
    page.Ilerle(2);

    page.Baslik(QStringList{Metin(792), Metin(793), QString::number(papers.size()), Metin(796)}.join(' '));
    page.Ilerle();
    if (dokum.OrtalamaBas) {
        TOrtalamaVade due;
        int days = 0;
        // Days run from the base date to the due date and are negative for a paper due earlier.
        // The result of the last call, after all papers have gone in, is the one printed.
        for (const TBordroKagidi& paper : papers)
            days = due.AddWeightedDueDay(int(paper.AdatTarihi.date().daysTo(paper.Vade.date())), paper.Tutar);
        page.Ilerle();
        page.Baslik(Metin(692) + "  " + QString::number(days));
        page.Ilerle();
        page.Baslik(Metin(693) + "  " + DateText(papers.back().AdatTarihi.addDays(days)));
    }
    page.Ilerle();
    WriteTotalsInWords();
    page.Ilerle();
    for (const QString& line : dokum.AciklamaBas ? dokum.Aciklamalar : QStringList()) {
        page.Ilerle();
        page.Baslik(line);
    }
}

void TBordroThread::WriteTotalsInWords()
{
    const bool english = NeededSession().State().AktifKorvanDilNo == 1;
    // Rounded to the decimals of amounts before it is put into words.
    const double sum = RoundToDecimals(total, decimals[ndstTutar]);
    page.Baslik(Metin(797) + ' '
        + (english ? YaziIleParaEn(true, decimals[ndstTutar], sum) + ' ' + NeededSession().State().TamParaBr
                   : YaziIleParaWithFraction(sum)));
    if (dokum.SadeTl == 'E')
        return;
    // Unlike the totals row, which shows a foreign sum only for a single currency, this gives
    // every currency its own line. Amounts with no currency number above zero are passed over.
    for (const auto& [currency, amount] : foreignTotals) {
        if (currency <= 0)
            continue;
        const int places = decimals[ndstDovTutar];
        const double rounded = RoundToDecimals(amount, places);
        page.Ilerle();
        page.Baslik(Metin(797) + ' ' + (english ? YaziIleParaEn(true, places, rounded) : YaziIleParaTr(places, rounded))
            + ' ' + CurrencyNameOf(currency).left(3) + '.');
    }
}

void TBordroThread::FormatReport()
{
    RapFrm.RaporStatus->SetSimpleText(Metin(891));
    RapFrm.RapFormat_Duzenlemesiz();
    // Column 3 of received cheques holds the giver's name, or the debtor's if the giver is not
    // printed. The small print is left out of this.
    if (dokum.Modul == mdMusteriCek && !papers.empty() && !dokum.KucukYazi)
        SetTypicalColWidth(*RapFrm.RaporBook, 3);
}
}

// ---- Its parts

namespace parcabas {
TBordroThread::TBordroThread(TRaporForm& form, int module, const QString& slip, TParcalamaList parts, bool explained)
    : TRaporThread(form), module(module), slip(slip), parts(std::move(parts)), explained(explained), page(form)
{}

QString TBordroThread::Metin(int number) const { return GetModuleMessageText(number, module); }

void TBordroThread::DoWork()
{
    // The draft font covers the whole book, so setting it once before the first page serves all
    // parts.
    Synchronize([this] {
        RapFrm.RaporStatus->SetSimpleText(Metin(890));
        if (RapFrm.Taslak)
            UseDraftFont(*RapFrm.RaporBook);
    });
    // Sorted by due date because PaperOf falls back on the first entry. The rate gain is left out;
    // the amounts printed here are those of the parts.
    papers = ReadSlipRows(module, slip, "P.VADETRH, P.SC_NO", false);
    // PaperOf relies on there being at least one paper.
    if (papers.empty() || parts.empty())
        return;
    // The customers of all parts are fetched with one query and kept by code, instead of one query
    // for each page.
    QStringList codes;
    for (const TParcalama& part : parts)
        codes += part.CariKod;
    TXQuery q;
    for (q.RecSQL(Sql("Select CARI_KOD, CARI_ISIM, CARI_ADRES, VERGI_DAIRESI, VERGI_NUMARASI From TBLCASABIT"
                      " Where CARI_KOD In %1",
             codes));
         !q.Eof(); q.Next())
        customers[q.Fields(0).AsString()] = {
            q.Fields(1).AsString(), q.Fields(2).AsString(), q.Fields(3).AsString(), q.Fields(4).AsString()};
    ForEach(parts.size(), [this](size_t i) {
        if (i > 0) {
            // WritePart leaves the writer on its last written line, so it must step on before the
            // break is set; otherwise the break would fall on a line of the previous part.
            page.Ilerle();
            RapFrm.RaporBook->AddRowPageBreak(page.Satir);
        }
        WritePart(parts[i]);
    });
}

// The one that the part belongs to, else the first that falls due.
const TBordroKagidi& TBordroThread::PaperOf(const TParcalama& part) const
{
    const auto own = std::ranges::find(papers, part.CekSenNo, &TBordroKagidi::No);
    return own == papers.end() ? papers[0] : *own;
}

void TBordroThread::WritePart(const TParcalama& part)
{
    // A code without a card gives an empty customer, and the page is printed with those facts
    // blank.
    const TMusteri customer = customers.value(part.CariKod);
    const TBordroKagidi& paper = PaperOf(part);
    const std::pair<int, QString> facts[] = {{783, part.CariKod}, {784, customer.Isim}, {785, customer.Adres},
        {812, DateText(paper.Giris)}, {786, customer.VergiDairesi + ' ' + customer.VergiNo}, {787, slip}};
    for (const auto& [label, value] : facts) {
        page.Yaz(1, {Metin(label) + " : " + value});
        page.Ilerle();
    }
    page.Ilerle();

    const int firstRow = page.Satir;
    std::vector<THucre> titles{{Metin(531)}, {Metin(568)}}, cells{{paper.No}, {DateText(paper.Vade)}};
    // Adds title and cell together, so that the two rows stay equally long and each value stands
    // under its title.
    const auto add = [&](int title, const THucre& cell) {
        titles.push_back({Metin(title)});
        cells.push_back(cell);
    };
    if (module != mdBorcCek)
        add(788, {paper.Borclu.left(25)});
    add(789, {paper.Yeri});
    if (!SenetMi(module)) {
        add(791, {paper.HesapNo});
        add(214, {paper.Seri.left(20)});
    }
    add(790, {part.Tutar, ndstTutar});
    page.Yaz(titles, true);
    page.Ilerle();
    page.Yaz(cells);
    // The range is just the title row and the one row of values; Satir still points at the latter,
    // so this must come before the next step.
    RapFrm.RapFormat_Kisitli(1, firstRow, RapFrm.RaporBook->LastCol(), page.Satir);
    page.Ilerle(2);

    page.Yaz(1, {Metin(797) + ' ' + YaziIleParaWithFraction(part.Tutar)});
    if (explained) {
        page.Ilerle(2);
        page.Yaz(1, {Metin(719)});
    }
}

void TBordroThread::FormatReport()
{
    RapFrm.RaporStatus->SetSimpleText(Metin(891));
    RapFrm.RapFormat_Duzenlemesiz();
}
}
