// The summary of a period: one line for each account that slips name, and one for each account of the stocks.
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/posting/ledger/own_texts.h"
#include "module/logistics/engine/warehouse/slip_posting.h"

// One statement for both sides, so that a slip that is saved meanwhile is on both or on none. Issues count positive.
// A slip without an account is refused, as one by one.
QString TKorXAmbMuhFis::SummaryStatement(int branch, const TPostingPeriod& period) const
{
    const SqlPiece account{"D." + AccountColumn(FHesapTipi).text};
    QStringList sums;
    // STHAR_GCKOD is also among the groups, so issues and receipts do not net: 5 pieces issued at
    // 10 and 2 brought back at 10 give two rows, with TUTAR 50 and -20.
    for (const auto& [value, name] : {std::pair{"H.STHAR_GCMIK", "MIKTAR"}, {"H.STHAR_GCMIK * H.STHAR_NF", "TUTAR"},
             {"H.STHAR_GCMIK * H.FIRMA_DOVMAL", "DOVMAL"}, {"H.STHAR_GCMIK * H.FIRMA_DOVTUT", "GDOVMAL"}})
        sums += QString("Sum(Case When H.STHAR_GCKOD = 'C' Then %1 Else -(%1) End) %2").arg(value, name);
    const SqlPiece values{"H.S_YEDEK1 REFERANS, H.PROJE_KODU, H.STHAR_GCKOD, " + sums.join(", ")
        + ", Min(H.FISNO || ', ' || H.STOK_KODU) ORNEK From TBLSTHARTAMAM H"},
        groups{"H.S_YEDEK1, H.PROJE_KODU, H.STHAR_GCKOD"};
    // The argument is a column, not a value. Rows of products taken apart are read twice, once
    // with the card of the product in STHAR_ACIKLAMA and once with that of the stock itself, to
    // get the accounts of both sides.
    const auto cards = [](const char* stock) {
        return SqlPiece{
            QString(" Join TBLSTSABIT S On S.STOK_KODU = %1 Join TBLSTSABITEK E On E.STOK_KODU = "
                    "S.STOK_KODU Left Join TBLSTMUHDETAY D On D.SUBE_KODU = H.SUBE_KODU And D.MUH_DETAYKOD = "
                    "S.MUH_DETAYKODU")
                .arg(stock)};
    };
    // Grouping is 0 in the set by slip account and 1 in the set by stock account. An issue of 50
    // from account 150 to 770 gives (0, 770, 50) and (1, 150, 50). Testing for Null instead would
    // mistake a slip without an account for the stock side.
    QString statement = Sql("Select Grouping(H.MUH_KODU) STOK_TARAFI, Case Grouping(H.MUH_KODU) When 0 Then H.MUH_KODU "
                            "Else %1 End HESAP, %2%3%4 Group By Grouping Sets ((H.MUH_KODU, %5), (%1, %5))",
        account, values, cards("H.STOK_KODU"), SqlPiece{SlipConditions(branch, period)}, groups);
    // A product that was taken apart stands on the slip's rows as their description.
    if (MamulParcalamaDahil)
        for (const auto& [side, stock] : {std::pair{0, "H.STHAR_ACIKLAMA"}, {1, "H.STOK_KODU"}})
            statement += Sql(" Union All Select %1, %2, %3%4", side, account, values, cards(stock))
                + DisassemblyConditions(branch, period) + Sql(" Group By %1, %2", account, groups);
    return WithPostedDocuments(period) + statement + " Order By 1, 2";
}

TKorXAmbMuhFis::TLines TKorXAmbMuhFis::SummaryLines(int branch, const TPostingPeriod& period)
{
    const TNDSVal decimals = GetNDSVal();
    const QString description = FAciklama.trimmed().isEmpty() ? Msg(305, "WAREHOUSE SLIP") : FAciklama.trimmed();
    const Enteg_rec start = NewPeriodLine(period.Son);
    TLines lines;
    TXQuery row;
    // Rows that round to zero are skipped, but moved stays true, so PostBranch can tell a period
    // without value from one without slips.
    for (moved = row.RecSQL(SummaryStatement(branch, period)); moved && !row.Eof(); row.Next()) {
        const auto number = [&](const char* field) { return row.FieldByName(field).AsFloat(); };
        const bool issue = row.FieldByName("STHAR_GCKOD").AsString() == "C";
        Enteg_rec line = start;
        line.Tutar = RoundToDecimals(number("TUTAR"), decimals[ndstTutar]);
        if (line.Tutar == 0)
            continue;
        // Both sides come with the same sign. Turning the stock side makes them balance: 50 on
        // 770, -50 on 150.
        if (row.FieldByName("STOK_TARAFI").AsInteger())
            line.Tutar = -line.Tutar;
        line.Kod = row.FieldByName("HESAP").AsString();
        line.RefKod = issue ? "AC" : "AG";
        line.MuhRefKod = row.FieldByName("REFERANS").AsString();
        line.Miktar = std::fabs(RoundToDecimals(number("MIKTAR"), decimals[ndstMiktar]));
        // Receipts were summed as negative, so the minus makes the foreign amount positive again,
        // as fabs does for the quantity.
        SetForeignAmount(line, issue ? number("DOVMAL") : -number("GDOVMAL"));
        if (WithProjects())
            line.proje_kodu = row.FieldByName("PROJE_KODU").AsString();
        line.Aciklama = GetCariMuhAciklama(OwnTextOfSlips, row, description).left(100);
        line.CustomErrorDesc = row.FieldByName("ORNEK").AsString();
        lines.push_back(std::move(line));
    }
    return lines;
}
