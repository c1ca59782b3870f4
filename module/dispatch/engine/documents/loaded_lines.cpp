#include "module/dispatch/engine/documents/loaded_lines.h"
#include "module/core/session/session.h"
#include "module/core/sql/document_lines.h"
#include "module/core/sql/literals.h"
#include "module/dispatch/engine/source_lines.h"
#include "module/dispatch/rules/settings.h"
#include "module/invoice/lines/line_row.h"

QString LoadedLinesSource()
{
    return " From TBLSEVKTRA L"
           " Join TBLSEVKMAS M On M.SUBE_KODU = L.SUBE_KODU And M.TIP = L.TIP And M.BELGENO = L.BELGENO"
           " Join TBLSEVKTRA D On D.TIP = 1 And D.BELGENO = L.SIPNO And D.SIRA = L.SIPKONT"
           " Join TBLSIPATRA O On O.SUBE_KODU = D.SUBE_KODU And O.STHAR_FTIRSIP = '6' And O.FISNO = D.SIPNO"
           " And O.STRA_SIPKONT = D.SIPKONT"
           " Join TBLSIPAMAS H On "
        + LinesOfHeader("O", "H").text + " Join TBLSTSABIT S On S.STOK_KODU = O.STOK_KODU ";
}

QString WaitingLoadedLines()
{
    return Sql("L.SUBE_KODU = %1 And L.TIP = 3 And L.IRSFLAG = 0 And M.UPDATEKODU = 'E' And L.MIKTAR > 0"
               " And L.MIKTAR >= Coalesce(L.MALFISK, 0)",
        NeededSession().Branch());
}

static QString LoadingCondition(const TLoadingFilter& filter)
{
    TFilterConditions where;
    where.Add(WaitingLoadedLines());
    where.Within("M.TARIH", filter.date);
    where.Within("L.BELGENO", filter.number);
    where.Within("H.CARI_KODU", filter.customer);
    where.Within("M.KAMYONNO", filter.truck);
    where.Equal("M.KOD1", filter.kod1);
    where.Equal("M.KOD2", filter.kod2);
    where.Equal("M.ACIK1", filter.acik1);
    where.Equal("M.ACIK2", filter.acik2);
    where.Equal("M.ACIK3", filter.acik3);
    return where.Text().text;
}

std::vector<TLoadedLine> ReadLoadedLines(const TLoadingFilter& filter)
{
    const QString eInvoice =
        IsEFaturaSevkYukleme() ? "(Select Sign(Count(*)) From EFATCARIEKR Where KORCARI = H.CARI_KODU)" : "0";
    TXQuery q;
    q.RecSQL(Sql("Select L.INCKEYNO, L.BELGENO, M.TARIH, H.CARI_KODU, C.CARI_ISIM, L.TESCARI, T.CARI_ISIM TES_ISIM,"
                 " M.KAMYONNO, O.FISNO, L.SIPNO, S.STOK_KODU, S.STOK_ADI, L.YAPKOD, V.YAPACIK, L.MIKTAR, %1 EFAT %2"
                 " Left Join TBLCASABIT C On C.CARI_KOD = H.CARI_KODU Left Join TBLCASABIT T On T.CARI_KOD = L.TESCARI"
                 " Left Join TBLESNYAPMAS V On V.YAPKOD = L.YAPKOD Where %3 Order By EFAT, L.BELGENO, L.SIRA",
        SqlPiece{eInvoice}, SqlPiece{LoadedLinesSource()}, SqlPiece{LoadingCondition(filter)}));
    std::vector<TLoadedLine> lines;
    for (const LineRow row(q); !q.Eof(); q.Next())
        lines.push_back({.key = row.Integer("INCKEYNO"),
            .number = row.Text("BELGENO"),
            .date = row.Date("TARIH"),
            .customer = row.Text("CARI_KODU"),
            .customerName = row.Text("CARI_ISIM"),
            .consignee = row.Text("TESCARI"),
            .consigneeName = row.Text("TES_ISIM"),
            .truck = row.Text("KAMYONNO"),
            .order = row.Text("FISNO"),
            .dispatch = row.Text("SIPNO"),
            .stock = row.Text("STOK_KODU"),
            .stockName = row.Text("STOK_ADI"),
            .variant = row.Text("YAPKOD"),
            .variantName = row.Text("YAPACIK"),
            .quantity = row.Number("MIKTAR"),
            .eInvoice = row.Number("EFAT") > 0});
    return lines;
}

static QStringList BreakColumns(const TDocumentBreaks& breaks)
{
    QStringList columns{"M.KAMYONNO"};
    const auto add = [&](bool wanted, const QString& column) {
        if (wanted)
            columns += column;
    };
    add(!breaks.anyCustomer, "H.CARI_KODU");
    add(!breaks.anyCustomer, "L.TESCARI");
    add(breaks.condition, "O.KOSULKODU");
    columns << "H.KOD1"
            << "H.KOD2";
    add(breaks.description, "H.ACIKLAMA");
    columns << "Coalesce(H.KDV_DAHILMI, 'H')"
            << "H.TIPI"
            << "Coalesce(H.EXPORTTYPE, 0)"
            << "H.EXPORTREFNO";
    for (const char* kind : {"H.HALFAT", "H.SARJFAT", "H.ILACFAT", "H.EBELGETIP"})
        columns += QString("Coalesce(%1, 0)").arg(kind);
    for (const char* kind : {"H.GENISK1TIP", "H.GENISK2TIP", "H.GENISK3TIP"})
        add(breaks.discountKinds, QString("Coalesce(%1, 0)").arg(kind));
    add(breaks.paymentPlan, "Coalesce(H.ODEKOD, '')");
    add(breaks.order, "O.FISNO");
    add(breaks.loading, "L.BELGENO");
    add(breaks.project, "O.PROJE_KODU");
    add(breaks.stockCode == 0, "S.GRUP_KODU");
    add(breaks.stockCode > 0, QString("S.KOD_%1").arg(breaks.stockCode));
    return columns;
}

// Rows are sorted by all that parts them: equal ones make one document, wherever they stand on the truck.
std::vector<std::vector<int>> GroupLoadedLines(const std::vector<int>& keys, const TDocumentBreaks& breaks)
{
    TXQuery q;
    q.RecSQL(Sql("Select L.INCKEYNO, Dense_Rank() Over (Order By %1) DOCUMENT %2 Where %3 And L.INCKEYNO In %4 %5"
                 " Order By DOCUMENT, O.KOSULKODU, H.ACIKLAMA, L.INCKEYNO",
        SqlPiece{BreakColumns(breaks).join(", ")}, SqlPiece{LoadedLinesSource()}, SqlPiece{WaitingLoadedLines()},
        SqlPiece{KeyList(keys)},
        SqlPiece{breaks.withoutExports ? "And H.TIPI <> 6 And Coalesce(H.EXPORTTYPE, 0) = 0" : ""}));
    std::vector<std::vector<int>> documents;
    for (int current = 0; !q.Eof(); q.Next()) {
        const int document = q.Fields(1).AsInteger();
        if (std::exchange(current, document) != document || std::ssize(documents.back()) == breaks.mostLines)
            documents.emplace_back();
        documents.back().push_back(q.Fields(0).AsInteger());
    }
    return documents;
}
