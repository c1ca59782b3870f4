/*
 * Looks up whether a stock belongs to a risky group that warns for a kind of document, and prints
 * the group's label through a library that is loaded by name. Printing uses the same lookup with
 * the kind that sets no document condition.
 */
#include "module/stock/risky_material.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "platform/system/suite_libraries.h"

std::optional<TRiskliMalzInfo> GetRiskliMalzInfo(const QString& stock, TRiskliBelge kind)
{
    // Indexed by the value of TRiskliBelge, so both must keep the same order. Any has no entry and
    // would read past the end, which is why it is tested before the array is used.
    static const char* const columns[] = {
        "", "ALIS_IRS", "SATIS_IRS", "DAT", "AMBAR_GF", "AMBAR_CF", "SUSK", "KALITE_KK", "UAK"};
    if (stock.isEmpty() || kind == TRiskliBelge::None)
        return {};
    QString sql = Sql("SELECT R.UYARI_MESAJI,R.DIZAYNKODU FROM STSABITEK S INNER JOIN RISKLIMALZEMEGRUBU R"
                      " ON R.GRUP_KODU=S.RISKLIMALKODU WHERE S.STOK_KODU=%1",
        stock);
    if (kind != TRiskliBelge::Any)
        sql += Sql(" AND R.%1='E'", SqlPiece{columns[size_t(kind)]});
    TXQuery q;
    if (!q.RecSQL(sql))
        return {};
    return TRiskliMalzInfo{q.Fields(0).AsString(), q.Fields(1).AsInteger()};
}

void PrintRiskliMalzemeEtiket(const QString& stock)
{
    constexpr int labelProgram = 109;
    const auto print = GetModuleDLLProc<void(TBasisClass&, int, const QString& stock, const QString& design, QString&)>(
        "FaturaDizayn", "RiskliMalzemeBasim");
    if (!print)
        return;
    QString design, result;
    TXQuery q;
    // Without a group or a design the name stays empty, and the label is still sent to print.
    if (const auto info = GetRiskliMalzInfo(stock, TRiskliBelge::Any);
        info && info->DizaynKodu && q.RecSQL(Sql("SELECT DZNADI FROM DIZAYNSABIT WHERE DIZAYNNO=%1", info->DizaynKodu)))
        design = q.Fields(0).AsString();
    print(NeededSession(), labelProgram, stock, design, result);
}
