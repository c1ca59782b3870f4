#include "module/invoice/document/numbers/number.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/links/edocument_records.h"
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

static const TUstBilgiler& Needed(const TUstBilgiler* header)
{
    if (header)
        return *header;
    throw std::logic_error("a document number is asked for without a document");
}

bool TFaturaDocNumber::IsNumberUsed(const QString& number)
{
    const TUstBilgiler& header = Needed(FUstB);
    const TCariKodu customer = IsCariKeyedKind(header.FtIrSip) ? header.Cari.Kod : TCariKodu();
    TXQuery q;
    return q.RecSQL(TXQuery::SQLWithNoLock("Select FtIrSip From " + DocNumberTable(header) + ' '
               + FatNoWhereClause(header.FtIrSip, number, header.Yedek, {}, customer)))
        || (header.FtIrSip == afSFat && IsEArsivRecord(number, afSFat, false));
}

// Within the series and the length of the number that was given.
QString TFaturaDocNumber::GetLastNumber()
{
    const TUstBilgiler& header = Needed(FUstB);
    const QString& given = header.FatIrs_No;
    const QString series = FEfatura ? given.left(3) : GetNumberPrefix(given);
    const auto bound = [&](QChar digit) { return QuotedSQLStr((series + QString(15, digit)).left(given.size())); };
    QString sql = "Select Max(FatIrs_No) From " + DocNumberTable(header) + " Where " + FtIrSipCondition(header.FtIrSip)
        + "And FatIrs_No >= " + bound('0') + " And FatIrs_No <= " + bound('9');
    if (header.Yedek > ' ' && header.Yedek != 'D' && header.Yedek != 'M')
        sql += " And Yedek = " + QuotedSQLStr(header.Yedek);
    TXQuery q;
    return q.RecSQL(TXQuery::SQLWithNoLock(sql)) ? q.Fields(0).AsString() : QString();
}
