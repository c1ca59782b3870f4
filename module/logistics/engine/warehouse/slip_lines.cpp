// Lines by slip: what a slip gave out or took in, by stock account and purpose, each with its counter line.
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/declared_params.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/posting/ledger/own_texts.h"
#include "module/logistics/engine/warehouse/slip_posting.h"

// The purpose of a slip is a project where the company keeps them, else an expense code.
// Stocks without a ledger detail come without an account, and are refused by name.
QString TKorXAmbMuhFis::StatementBySlip(int branch, const TPostingPeriod& period) const
{
    const bool projects = WithProjects();
    const SqlPiece account = AccountColumn(FHesapTipi), code{projects ? "H.PROJE_KODU" : "H.EKALAN"},
                   text{projects ? "P.REF_KOD" : "P.ACIKLAMA"},
                   purposes{
                       projects ? "TBLPROJE P On P.PROJE_KODU = H.PROJE_KODU" : "TBLMASRAF P On P.MKOD = H.EKALAN"};
    // A line without a cost of its own counts at its price, as the summary does. What was brought back costs what it
    // did when it was given out.
    const QString sums =
        "Sum(H.STHAR_GCMIK) MIKTAR, Sum(H.STHAR_GCMIK * Coalesce(NullIf(H.STHAR_IAF, 0), H.STHAR_NF)) "
        "MALIYET, Sum(H.STHAR_GCMIK * H.STHAR_NF) NET, Sum(H.STHAR_GCMIK * H.FIRMA_DOVMAL) DOVMAL, Sum(H.STHAR_GCMIK * "
        "H.FIRMA_DOVTUT) GDOVMAL, Min(H.STOK_KODU) STOK_KODU";
    QString statement =
        Sql("Select D.%1 STOK_HESABI, H.MUH_KODU KARSI_HESAP, %2 KOD, H.FISNO, %3 TANIM, H.S_YEDEK1 "
            "REFERANS, H.STHAR_GCKOD, 0 PARCALAMA, %4 From TBLSTHARTAMAM H Join TBLSTSABIT S On S.STOK_KODU "
            "= H.STOK_KODU Join TBLSTSABITEK E On E.STOK_KODU = H.STOK_KODU Left Join TBLSTMUHDETAY D On "
            "D.SUBE_KODU = H.SUBE_KODU And D.MUH_DETAYKOD = S.MUH_DETAYKODU Left Join %5",
            account, code, text, SqlPiece{sums}, purposes)
        + SlipConditions(branch, period)
        + Sql(" Group By D.%1, H.MUH_KODU, %2, H.FISNO, %3, H.S_YEDEK1, H.STHAR_GCKOD", account, code, text);
    if (MamulParcalamaDahil)
        statement +=
            Sql(" Union All Select D.%1, Null, %2, H.FISNO, %3, %4, H.STHAR_GCKOD, 1, %5 From TBLSTHARTAMAM H%6 "
                "Join TBLSTSABIT S On S.STOK_KODU = H.STOK_KODU Join TBLSTSABITEK E On E.STOK_KODU = "
                "H.STOK_KODU Left Join TBLSTMUHDETAY D On D.SUBE_KODU = H.SUBE_KODU And D.MUH_DETAYKOD = "
                "S.MUH_DETAYKODU",
                account, code, projects ? text : SqlPiece{"Null"}, SqlPiece{projects ? "Null" : "H.S_YEDEK1"},
                SqlPiece{sums}, SqlPiece{projects ? " Join " + purposes.text : QString()})
            + DisassemblyConditions(branch, period)
            + Sql(" And H.STOK_KODU Not Like 'HIZ%' Group By D.%1, %2, H.FISNO, H.STHAR_GCKOD, %3", account, code,
                projects ? text : SqlPiece{"H.S_YEDEK1"});
    return WithPostedDocuments(period) + statement + " Order By FISNO, STHAR_GCKOD";
}

// "AMBAR FİŞİ 770 Temizlik", with the groups of stocks that were asked for.
QString TKorXAmbMuhFis::DescriptionBySlip(TXQuery& row) const
{
    constexpr int most = 50;
    const QString name = Msg(305, "WAREHOUSE SLIP"), code = row.FieldByName("KOD").AsString().trimmed(),
                  groups = FGrupKod1 + ' ' + FGrupKod2;
    QStringList parts{name, code};
    if (!WithProjects())
        parts += row.FieldByName("TANIM").AsString().left(std::max(0, most - int((name + code + groups).size()) - 3));
    const QString text = (parts.join(' ') + ' ' + groups).trimmed();
    return GetCariMuhAciklama(OwnTextOfSlips, row, text).left(100);
}

static const TSpecialParam referenceOfSlipLine{
    "FATURA", "AMBARMUHSATIRREFKOD", 43751, "Warehouse slips are posted with the reference code of the line"};

QString TKorXAmbMuhFis::ReferenceBySlip(TXQuery& row) const
{
    const QString own = row.FieldByName("REFERANS").AsString(), text = row.FieldByName("TANIM").AsString();
    if (WithProjects())
        return referenceOfSlipLine.IsOn() ? own : text;
    constexpr const char* mark = "R:";  // expense codes may tell theirs: "Temizlik R:7788"
    if (const qsizetype at = text.indexOf(mark); at >= 0)
        return text.mid(at + 2, 4);
    return own.isEmpty() ? QString("9011") : own;
}

TKorXAmbMuhFis::TLines TKorXAmbMuhFis::LinesBySlip(int branch, const TPostingPeriod& period)
{
    const TNDSVal decimals = GetNDSVal();
    const bool projects = WithProjects();
    Enteg_rec start = NewPeriodLine(period.Son);
    TLines lines;
    TXQuery row;
    for (moved = row.RecSQL(StatementBySlip(branch, period)); moved && !row.Eof(); row.Next()) {
        const auto number = [&](const char* field) { return row.FieldByName(field).AsFloat(); };
        const bool issue = row.FieldByName("STHAR_GCKOD").AsString() == "C";
        Enteg_rec line = start;
        const bool apart = row.FieldByName("PARCALAMA").AsInteger();
        const double worth = number(!issue && apart ? "NET" : "MALIYET");
        line.Tutar = RoundToDecimals(issue ? -worth : worth, decimals[ndstTutar]);
        if (line.Tutar == 0)
            continue;
        line.RefKod = issue ? "AC" : "AG";
        line.Miktar = std::fabs(RoundToDecimals(number("MIKTAR"), decimals[ndstMiktar]));
        SetForeignAmount(line, number(issue ? "DOVMAL" : "GDOVMAL"));
        line.Kod = row.FieldByName("STOK_HESABI").AsString();
        line.Aciklama = DescriptionBySlip(row);
        line.MuhRefKod = ReferenceBySlip(row);
        if (projects)
            line.proje_kodu = row.FieldByName("KOD").AsString();
        line.CustomErrorDesc = row.FieldByName("FISNO").AsString() + ", " + row.FieldByName("STOK_KODU").AsString();
        lines.push_back(line);
        if (apart)  // its other side are the other stocks of the slip
            continue;
        line.Kod = row.FieldByName("KARSI_HESAP").AsString();
        line.Tutar = -line.Tutar;
        lines.push_back(std::move(line));
    }
    return lines;
}
