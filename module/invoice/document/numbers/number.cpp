/*
 * Answers two questions for the document being saved: is a number in use, and which is the highest
 * of its series. SetUstBilgiler has to come first, as both answers read the header it was given
 * and throw without one. Both also search goods lines in tblsthar for kinds whose lines can
 * outlive their header.
 */
#include "module/invoice/document/numbers/number.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/numbers/number_queries.h"

void TFaturaDocNumber::SetUstBilgiler(TUstBilgiler* FatUstB)
{
    // The header is kept as a pointer, so it must live as long as it is asked about, and later
    // changes to it count. Number and FunctionId are fixed at this moment.
    FUstB = FatUstB;
    Number = FatUstB->FatIrs_No;
    // Kind 1 with an unset Yedek gives FDoc_1_0; purchase kinds add the supplier's code, as each
    // supplier has numbers of his own.
    FunctionId =
        QString("FDoc_%1_%2").arg(int(FatUstB->FtIrSip)).arg(FatUstB->Yedek < ' ' ? QChar('0') : FatUstB->Yedek);
    if (IsCariKeyedKind(FatUstB->FtIrSip))
        FunctionId += '_' + FatUstB->Cari.Kod;
}

// Marked documents are compared only with those of the same mark. For the others no mark is asked,
// so a marked document can use up their number too.
static bool IsMarked(const TUstBilgiler& header)
{
    return header.Yedek > ' ' && header.Yedek != 'D' && header.Yedek != 'M';
}

static const TUstBilgiler& Needed(const TUstBilgiler* header)
{
    if (header)
        return *header;
    throw std::logic_error("a document number is asked for without a document");
}

// Lines that have lost their header keep its number: another document of that number would have them as its own.
db::Bound TFaturaDocNumber::UsedQuestion(const QString& number)
{
    const TUstBilgiler& header = Needed(FUstB);
    db::Bound question{"select 1 from " + DocNumberTable(header).toStdString() + " where"
            + FtIrSipCondition(header.FtIrSip).toStdString() + "and fatirs_no=$1",
        {number.toStdString()}};
    std::string ofLines;
    // Adds one condition twice, for headers and for lines, on the same placeholder. The number is
    // $1, so the first value added becomes $2.
    const auto also = [&](const char* column, const char* ofLine, const QString& value) {
        question.values.push_back(value.toStdString());
        const std::string same = "=$" + std::to_string(question.values.size());
        question.sql += std::string(" and ") + column + same;
        ofLines += std::string(" and ") + ofLine + same;
    };
    if (IsMarked(header))
        also("yedek", "c_yedek6", header.Yedek);
    if (IsCariKeyedKind(header.FtIrSip) && !header.Cari.Kod.isEmpty())
        also("cari_kodu", "sthar_aciklama", header.Cari.Kod);
    if (LinesOutliveHeaders(
            header.FtIrSip))  // The end of a range is read at the index, however many lines are expected.
        for (const QString& code : CodesSharingNumbers(header.FtIrSip))
            question.sql += Sql(" union all select 1 from tblsubeler b where (select max(fisno) from tblsthar l"
                                " where l.sube_kodu=b.sube_kodu and l.sthar_ftirsip=%1 and l.fisno between $1 and $1",
                                code)
                                .toStdString()
                + ofLines + ") is not null";
    // A sales invoice's number is also taken if the e-archive table has it.
    if (header.FtIrSip == afSFat)
        question.sql += " union all select 1 from tblearsiv where ftirsip='1' and fatirs_no=$1";
    return question;
}

// Within the series and the length of the number that was given.
QString TFaturaDocNumber::GetLastNumber()
{
    const TUstBilgiler& header = Needed(FUstB);
    const QString& given = header.FatIrs_No;
    const QString series = FEfatura ? given.left(3) : GetNumberPrefix(given);
    // For an e-document ABC000000000012 the range runs from ABC000000000000 to ABC999999999999,
    // cut to the length of the given number.
    const auto bound = [&](QChar digit) { return (series + QString(15, digit)).left(given.size()); };
    const auto also = [&](const char* column) {
        return SqlPiece{IsMarked(header) ? Sql(" and %1=%2", SqlPiece{column}, header.Yedek) : QString()};
    };
    QStringList highest;  // one by one: each is the end of an index
    for (const QString& code : CodesSharingNumbers(header.FtIrSip)) {
        highest += Sql("select max(fatirs_no) n from %1 where ftirsip=%2 and fatirs_no>=%3 and fatirs_no<=%4%5",
            SqlPiece{DocNumberTable(header)}, code, bound('0'), bound('9'), also("yedek"));
        if (LinesOutliveHeaders(header.FtIrSip))
            highest += Sql("select max((select max(fisno) from tblsthar l where l.sube_kodu=b.sube_kodu"
                           " and l.sthar_ftirsip=%1 and l.fisno>=%2 and l.fisno<=%3%4)) from tblsubeler b",
                code, bound('0'), bound('9'), also("l.c_yedek6"));
    }
    TXQuery q;
    q.RecSQL(TXQuery::SQLWithNoLock("select max(n) from (" + highest.join(" union all ") + ") highest"));
    return q.Fields(0).AsString();
}
