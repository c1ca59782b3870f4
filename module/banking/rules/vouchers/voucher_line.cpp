/*
 * Tells what a voucher line is and which branch it counts for, builds the keys its postings carry,
 * and moves lines between TDekotraItem and the voucher table. Both branch functions fall back to
 * the session's branch. VoucherLineKey is built on VoucherKey, and that on DekontNoMetni, so a
 * change in the padding changes both keys. Reading, the inserted values and the column names all
 * go through EachVoucherColumn, one list that keeps them in step.
 */
#include "module/banking/rules/vouchers/voucher_line.h"
#include "module/core/session/branches.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/literals.h"

TVoucherLineKind KindOf(const TDekotraItem& line)
{
    using enum TVoucherLineKind;
    if (line.C_M == "B" && NeededSession().Company().BankaEntegre == 'E')
        return Bank;
    return line.C_M == "M" ? Ledger : line.C_M == "S" ? Stock : Customer;
}

bool SubeGirilebilir()
{
    const TG_VClass& company = NeededSession().Company();
    return company.IsletmeKodu == 0 || (company.MerkezMi && HasBranches());
}

int GetRealBranchCode(int RecBranchCode, const QString& SubeGirilecek)
{
    // The branch stored in the line counts only while the company allows it and the flag is E;
    // otherwise it is ignored, not rejected. Branch 7 with flag N in a session of branch 2 gives
    // 2.
    return SubeGirilebilir() && SubeGirilecek.trimmed() == "E" ? RecBranchCode : NeededSession().Branch();
}

int BranchOf(const TDekotraItem& line) { return GetRealBranchCode(line.YEDEK9, line.SUBEGIRILECEK); }

static const TSpecialParam voucherStockBranch{
    "DEKONT", "STOKSUBEGIRILECEK", 44025, "A stock line of a voucher moves the goods of the branch that it"};

int StockBranchOf(const TDekotraItem& line)
{
    return voucherStockBranch.IsOn() ? BranchOf(line) : NeededSession().Branch();
}

static const TSpecialParam longVoucherNumbers{
    "DEKONT", "DEKONTNOON", 44026, "Voucher numbers of eight digits and more are written with ten."};

QString DekontNoMetni(const QString& number)
{
    bool whole = false;
    const qlonglong value = number.toLongLong(&whole);
    // Going through the integer drops leading zeros before the length is measured, so 00012345
    // counts as five digits. Text that is no whole number is padded as it stands.
    const QString text = whole ? QString::number(value) : number;
    // Padding never cuts: nine digits stay nine while the parameter is off. 123 becomes 00000123,
    // and with the parameter on 12345678 becomes 0012345678.
    return text.rightJustified(text.size() >= 8 && longVoucherNumbers.IsOn() ? 10 : 8, '0');
}

QString VoucherKey(const QString& series, int number)
{
    // Branch 3, series A and number 42 give 11$00003 A00000042; a series of one letter gets a
    // space in front.
    return "11$" + QString::number(NeededSession().Branch()).rightJustified(5, '0') + series.rightJustified(2)
        + DekontNoMetni(QString::number(number));
}

QString VoucherLineKey(const TDekotraItem& line, int lineNumber)
{
    const QString place = QString::number(lineNumber).rightJustified(5, '0');
    // With a series of two characters and a number of eight digits, 24 characters stand before
    // KOD, so the cut at 50 leaves room for 26 of it.
    return (VoucherKey(line.SERI_NO, line.DEKONT_NO) + place + line.C_M + line.KOD).left(50);
}

// ---- The table

static void EachVoucherColumn(auto& line, auto visit)
{
#define COLUMN(name) visit(#name, line.name)
    COLUMN(SERI_NO), COLUMN(DEKONT_NO), COLUMN(SIRA_NO), COLUMN(C_M), COLUMN(KOD), COLUMN(B_A), COLUMN(TUTAR);
    COLUMN(KDV_ORAN), COLUMN(YEDEK3), COLUMN(YEDEK4), COLUMN(YEDEK5);
    COLUMN(TEV_TUTAR), COLUMN(TEV_HESAP_KODU), COLUMN(TEVMUHKOD);
    COLUMN(DOVTIP), COLUMN(DOVTUT), COLUMN(KDVDOVIZ), COLUMN(DOVTL), COLUMN(TARIH), COLUMN(VALORTRH), COLUMN(VALORGUN);
    COLUMN(MIKTAR), COLUMN(CEVRIM), COLUMN(OLCUBR), COLUMN(DEPO_KODU), COLUMN(YAPKOD), COLUMN(FISNO), COLUMN(ACIKLAMA1);
    COLUMN(REFERANS), COLUMN(PROJE_KODU), COLUMN(PLASIYER), COLUMN(CRAPKOD), COLUMN(RAPOR_KODU2);
    COLUMN(SUBEGIRILECEK), COLUMN(YEDEK9), COLUMN(BELGE_TIPI), COLUMN(ODEME_TURU), COLUMN(ENTEGREFKEY);
    COLUMN(YEDEK1), COLUMN(BFORMCARI_KODU), COLUMN(INDKDV), COLUMN(EXPORTREFNO), COLUMN(EXEXPENSETYPE);
    COLUMN(CMISLENECEK), COLUMN(GENEL_KDV), COLUMN(ACIKLAMA2), COLUMN(ACIKLAMA3), COLUMN(ACIKLAMA4);
#undef COLUMN
}

namespace {
struct TVoucherRowReader {
    const CachedRows& rows;
    int row;
    void operator()(const char* name, QString& value) const { value = rows.Text(name, row); }
    void operator()(const char* name, int& value) const { value = rows.Integer(name, row); }
    void operator()(const char* name, double& value) const { value = rows.Float(name, row); }
    void operator()(const char* name, QDateTime& value) const { value = rows.Date(name, row); }
};
}

std::vector<TDekotraItem> ReadVoucherLines(const QString& series, int number)
{
    const CachedRows rows(
        Database().run("select * from tbldekotra where sube_kodu=$1 and seri_no=$2 and dekont_no=$3 order by sira_no",
            {std::to_string(NeededSession().Branch()), series.toStdString(), std::to_string(number)}));
    std::vector<TDekotraItem> lines(size_t(rows.RowCount()));
    for (int row = 0; TDekotraItem & line : lines)
        EachVoucherColumn(line, TVoucherRowReader{rows, row++});
    return lines;
}

static QString VoucherRowValues(const TDekotraItem& line)
{
    // The branch is no member of the line, so it is put first by hand, here and in
    // VoucherRowColumns; the two must agree.
    QStringList values{SqlValue(NeededSession().Branch())};
    EachVoucherColumn(line, [&](const char*, const auto& value) {
        const QString literal = SqlValue(value);
        // Empty text goes into the table as NULL.
        values += literal == "''" ? "NULL" : literal;
    });
    return values.join(',');
}

static QString VoucherRowColumns()
{
    QStringList names{"SUBE_KODU"};
    const TDekotraItem any;
    EachVoucherColumn(any, [&](const char* name, const auto&) { names += name; });
    return names.join(',');
}

void InsertVoucherLines(const std::vector<TDekotraItem>& lines)
{
    QStringList rows;
    for (const TDekotraItem& line : lines)
        rows += VoucherRowValues(line);
    // Joining with ),( makes one insert of all rows; without lines there would be no values, so
    // nothing is run.
    if (!rows.isEmpty())
        Database().run(
            Sql("Insert Into DEKOTRA (%1) Values (%2)", SqlPiece{VoucherRowColumns()}, SqlPiece{rows.join("),(")})
                .toStdString());
}
