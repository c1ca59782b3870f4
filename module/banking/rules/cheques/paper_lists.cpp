/*
 * Turns cheques and notes into text for mails and messages: an HTML table, a sentence with the
 * average due date, and names for codes. CekSenetHtmlTablosu drives a TPaperTable, in which the
 * layout number picks headings, columns and closing line. The order of its calls matters: the
 * facts are read from the current row, writing the rows then moves the dataset on to its end, and
 * the summary needs the count, total and last status gathered on the way.
 */
#include "module/banking/rules/cheques/paper_lists.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"

// ---- Names

static bool FirstText(const QString& sql, QString& text)
{
    TXQuery q;
    // Without a row the text stays untouched, so a caller can preset what to show for an unknown
    // code.
    if (!q.RecSQL(sql))
        return false;
    text = q.Fields(0).AsString();
    return true;
}

bool CariIsim(const QString& CariKod, QString& Isim)
{
    return FirstText(Sql("Select CARI_ISIM From CASABIT Where CARI_KOD = %1", CariKod), Isim);
}

bool PlasiyerAciklama(const QString& PlasiyerKodu, QString& Aciklama)
{
    return FirstText(
        Sql("Select PLASIYER_ACIKLAMA From CARIPLASIYER Where PLASIYER_KODU = %1", PlasiyerKodu), Aciklama);
}

QString BankaHesapAciklama(const QString& HesapKodu)
{
    QString text;
    FirstText(Sql("Select ACIKLAMA From BNKHESSABIT Where KORHESKODU = %1", HesapKodu), text);
    return text;
}

// Texts are taken from module 9 for notes as well as for cheques.
static QString ChequeText(int number) { return GetModuleMessageText(number, 9); }

QString CekSenetYeriMetni(QChar Yer)
{
    switch (Yer.unicode()) {
    case 'C': return Msg(9, 548, "Endorsed");
    case 'E': return Msg(9, 552, "Collateral");
    case 'I': return Msg(35300, "Returned");
    case 'P': return Msg(9, 554, "In the portfolio");
    case 'T': return Msg(9, 550, "At the bank");
    default: return {};
    }
}

// ---- The table

namespace {
// Serves one table: count, total and lastState start empty and are never reset.
class TPaperTable {
public:
    TPaperTable(THTML& page, TDataSet& rows, int layout) : page(page), rows(rows), layout(layout) {}

    void WriteFacts()
    {
        if (layout > 6)
            return;
        // Layouts 2, 4, 5 and 6 count as given. Layout 0 is neither, so it shows the bare
        // SC_VERILENK and leaves slip and date empty.
        const bool received = layout == 1 || layout == 3, given = !received && layout > 1;
        const auto ofSlip = [&](const char* whenReceived, const char* whenGiven) {
            return received ? Text(whenReceived) : given ? Text(whenGiven) : QString();
        };
        page.Fact(ChequeText(1061),
            received    ? CustomerName(Text("SC_VERENK"))
                : given ? CustomerName(Text("SC_VERILENK"))
                        : Text("SC_VERILENK"));
        page.Fact(ChequeText(1062), ofSlip("SC_ALB_NO", "SC_VERB_NO"));
        page.Fact(ChequeText(1063), ofSlip("SC_GIRTRH", "SC_CIKTRH"));
    }

    void WriteRows()
    {
        Line(htTHead, Titles());
        // Starts at the current row, not the first; without a current row just the titles are
        // written.
        for (bool more = rows.RowIndex() >= 0; more; more = rows.MoveBy(1) > 0) {
            // Raised before Cells(), which prints it as the row's number, so the first row is 1.
            count++;
            Line(htTCol, Cells());
            total += rows.FieldByName("TUTAR").AsExtended();
            lastState = Text("SC_SONDUR");
        }
    }

    void WriteSummary(double more)
    {
        if (layout == 7 || layout > 11)
            return;
        // The last row's status decides the wording for the whole list. Layout 8 ending in a row
        // with status P takes text 231, while with another status it takes 232; layout 11 does the
        // reverse.
        const bool received = lastState == "P"
            ? layout == 1 || layout == 3 || layout == 11
            : layout == 1 || layout == 3 || (layout >= 8 && layout <= 10);
        page.Wrt(htBreak, hoStart);
        page.Wrt(htLine, hoStart);
        // The extra amount enters the total but not the count, which stays the number of rows
        // written.
        page.Txt(QStringList{QString::number(count), ChequeText(1074),
                     FormatAmount(double(total + more), {.decimals = 0, .zeroAsText = false}), ChequeText(1075),
                     ChequeText(received ? 232 : 231)}
                     .join(' ')
            + ChequeText(1076));
    }
private:
    bool OfSeveralSlips() const { return layout >= 8; }
    bool OfCheques() const { return layout == 3 || layout == 4 || layout == 6; }

    // Must yield as many titles, in the same order, as Cells() yields cells: layout 3 has 3 + 2 +
    // 2 + 4 = 11, layout 8 has 3 + 6 + 2 + 4 = 15.
    QStringList Titles() const
    {
        const QString holder = ChequeText(1068), place = ChequeText(516);
        QStringList titles{ChequeText(1064), ChequeText(1065), ChequeText(1066)};
        if (OfSeveralSlips())
            titles += {
                ChequeText(565), ChequeText(605), ChequeText(690), ChequeText(608), ChequeText(223), ChequeText(1181)};
        titles += {ChequeText(1067), layout > 6 ? holder + '/' + place : OfCheques() ? holder : place};
        if (OfCheques())
            titles += {ChequeText(1069), ChequeText(1070)};
        return titles + QStringList{ChequeText(1071), ChequeText(1072), ChequeText(1073), ChequeText(558)};
    }

    QStringList Cells()
    {
        QStringList cells{QString::number(count), Text("SC_NO"), Text("SC_ABORCLU")};
        if (OfSeveralSlips()) {
            const QString giver = Text("SC_VERENK"), receiver = Text("SC_VERILENK"), salesman = Text("PLASIYER_KODU");
            cells += {giver, CustomerName(giver), receiver, CustomerName(receiver), salesman,
                NameOf(salesman, PlasiyerAciklama)};
        }
        // Holder and place share one cell in every layout, even where the title names just one of
        // them.
        cells += {Text("VADETRH"), Holder() + '/' + CekSenetYeriMetni(Place())};
        if (OfCheques())
            cells += {Text("C_NUMARA"), Text("CEKSERI")};
        return cells
            + QStringList{FormatNDSValue(Number("TUTAR"), 2), Text("DOVTIP"), FormatNDSValue(Number("DOVTUT"), 1),
                Text("RAP_KOD")};
    }

    QString Holder()
    {
        const QString code = Text("SC_VERILENK");
        // SC_VERILENK holds a bank account for a paper at the bank or given as collateral, if
        // BankaEntegre is 'E', and otherwise a customer. An unknown account shows as empty, an
        // unknown customer as its code.
        const bool atBank = NeededSession().Company().BankaEntegre == 'E' && (Place() == 'T' || Place() == 'E');
        return atBank ? BankaHesapAciklama(code) : CustomerName(code);
    }

    void Line(THTMLTag tag, const QStringList& cells)
    {
        page.Wrt(htTRow, hoStart);
        for (const QString& cell : cells)
            page.Element(tag, cell, tag == htTCol ? "ALIGN=\"Center\"" : "");
        page.Wrt(htTRow, hoStop);
    }

    // Most rows name the same few codes: each is looked up once.
    QString NameOf(const QString& code, bool (*find)(const QString&, QString&))
    {
        if (code.isEmpty())
            return code;
        // The lookup function is part of the key because a customer and a salesperson may have the
        // same code. The entry starts as the code itself, so a failed lookup shows the code and is
        // not repeated.
        const auto [known, isNew] = names.try_emplace({code, find}, code);
        if (isNew)
            find(code, known->second);
        return known->second;
    }

    QString Text(const char* column) const
    {
        TField& field = rows.FieldByName(column);
        // Going by the field's type lets date columns such as VADETRH pass through the same call
        // as texts.
        return field.DataType() == ftDate ? DateText(field.AsDateTime()) : field.AsString();
    }
    double Number(const char* column) const { return rows.FieldByName(column).AsFloat(); }
    QChar Place() const { return FirstCharOrDefault(Text("SC_YERI"), ' '); }
    QString CustomerName(const QString& code) { return NameOf(code, CariIsim); }

    THTML& page;
    TDataSet& rows;
    const int layout;
    std::map<std::pair<QString, bool (*)(const QString&, QString&)>, QString> names;
    int count = 0;
    long double total = 0;
    QString lastState;
};
}

void CekSenetHtmlTablosu(THTML& Sayfa, TDataSet& Satirlar, int Duzen, double EkTutar)
{
    TPaperTable table(Sayfa, Satirlar, Duzen);
    Sayfa.Wrt(htCenter, hoStart);
    Sayfa.OpenTable();
    // Has to come before WriteRows, which moves the dataset away from the row that these facts
    // describe.
    table.WriteFacts();
    Sayfa.Wrt(htTable, hoStop);
    Sayfa.Wrt(htCenter, hoStop);
    Sayfa.Wrt(htLine, hoStart);

    Sayfa.Wrt(htCenter, hoStart);
    Sayfa.OpenTable();
    table.WriteRows();
    Sayfa.Wrt(htTable, hoStop);
    Sayfa.Wrt(htCenter, hoStop);
    table.WriteSummary(EkTutar);
}

// ---- The sentence

QString OrtalamaVadeMetni(TXQuery& Satirlar, const QString& Baslik)
{
    long double total = 0, weighted = 0;
    QDate first;
    // Takes all rows from the first, wherever the dataset stood, and leaves it at the end.
    for (Satirlar.First(); !Satirlar.Eof(); Satirlar.Next()) {
        const QDate due = Satirlar.FieldByName("VADETRH").AsDateTime().date();
        const long double amount = Satirlar.FieldByName("TUTAR").AsExtended();
        // The first valid due date is the day from which all others are counted. A row without a
        // due date adds its amount with a distance of 0 days.
        first = first.isValid() ? first : due;
        total += amount;
        // With 100 due on 1 March and 300 due on 11 March, weighted is 300 * 10 = 3000; divided by
        // 400 that is 7.5 days, cut to 7, so the average is 8 March.
        weighted += amount * (first.isValid() && due.isValid() ? first.daysTo(due) : 0);
    }
    // a part of a day is dropped, but not one that only the calculation has left away
    const double days = total != 0 ? std::floor(RoundToDecimals(weighted / total, 6)) : 0;
    // Rows worth nothing in total have no average, and the sentence then ends without a date.
    const QString average = total != 0 ? DateText(first.addDays(qint64(days)).startOfDay()) : QString();
    return Msg(-2180, "Dear customer") + ',' + Baslik + ' ' + Msg(-2183, "the cheques and") + ' '
        + Msg(9, 1236, "notes") + ' ' + Msg(-2182, "are worth") + ' '
        + FormatNDSValue(double(total), GetNDSVal()[ndstTutar]) + ' ' + NeededSession().State().TamParaBr + ','
        + Msg(-2184, "due on average on") + ' ' + average;
}
