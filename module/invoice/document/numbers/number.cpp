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
    const auto bound = [&](QChar digit) { return (series + QString(15, digit)).left(given.size()); };
    const bool marked = header.Yedek > ' ' && header.Yedek != 'D' && header.Yedek != 'M';
    QString last;
    TXQuery q;
    for (const TAltFat kind : KindsSharingNumbers(header.FtIrSip)) {  // one by one: each answer is the end of an index
        q.RecSQL(TXQuery::SQLWithNoLock(
            Sql("Select Max(FatIrs_No) From %1 Where FtIrSip = %2 And FatIrs_No >= %3 And FatIrs_No <= %4",
                SqlPiece{DocNumberTable(header)}, AltFatKod[kind], bound('0'), bound('9'))
            + (marked ? Sql(" And Yedek = %1", header.Yedek) : QString())));
        last = std::max(last, q.Fields(0).AsString());
    }
    return last;
}
