#include "module/invoice/document/numbers/number.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/numbers/number_queries.h"

void TFaturaDocNumber::SetUstBilgiler(TUstBilgiler* FatUstB)
{
    FUstB = FatUstB;
    Number = FatUstB->FatIrs_No;
    FunctionId =
        QString("FDoc_%1_%2").arg(int(FatUstB->FtIrSip)).arg(FatUstB->Yedek < ' ' ? QChar('0') : FatUstB->Yedek);
    if (IsCariKeyedKind(FatUstB->FtIrSip))
        FunctionId += '_' + FatUstB->Cari.Kod;
}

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
    if (LinesOutliveHeaders(header.FtIrSip))
        question.sql += Sql(" union all select 1 from tblsubeler b join tblsthar l on l.sube_kodu=b.sube_kodu"
                            " and l.sthar_ftirsip in %1 and l.fisno=$1",
                            CodesSharingNumbers(header.FtIrSip))
                            .toStdString()
            + ofLines;
    if (header.FtIrSip == afSFat)
        question.sql += " union all select 1 from earsiv where ftirsip='1' and fatirs_no=$1";
    return question;
}

// Within the series and the length of the number that was given.
QString TFaturaDocNumber::GetLastNumber()
{
    const TUstBilgiler& header = Needed(FUstB);
    const QString& given = header.FatIrs_No;
    const QString series = FEfatura ? given.left(3) : GetNumberPrefix(given);
    const auto bound = [&](QChar digit) { return (series + QString(15, digit)).left(given.size()); };
    QString last;
    TXQuery q;
    for (const TAltFat kind : KindsSharingNumbers(header.FtIrSip)) {  // one by one: each answer is the end of an index
        q.RecSQL(TXQuery::SQLWithNoLock(
            Sql("Select Max(FatIrs_No) From %1 Where FtIrSip = %2 And FatIrs_No >= %3 And FatIrs_No <= %4",
                SqlPiece{DocNumberTable(header)}, AltFatKod[kind], bound('0'), bound('9'))
            + (IsMarked(header) ? Sql(" And Yedek = %1", header.Yedek) : QString())));
        last = std::max(last, q.Fields(0).AsString());
    }
    if (LinesOutliveHeaders(header.FtIrSip)) {
        q.RecSQL(Sql("Select Max((Select Max(FISNO) From TBLSTHAR L Where L.SUBE_KODU = B.SUBE_KODU And"
                     " L.STHAR_FTIRSIP = %1 And L.FISNO >= %2 And L.FISNO <= %3%4)) From TBLSUBELER B",
            AltFatKod[header.FtIrSip], bound('0'), bound('9'),
            SqlPiece{IsMarked(header) ? Sql(" And L.C_YEDEK6 = %1", header.Yedek) : QString()}));
        last = std::max(last, q.Fields(0).AsString());
    }
    return last;
}
