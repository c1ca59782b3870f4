/*
 * Turns posting records into voucher lines and these into the statements that store them.
 * ToVoucherLine replaces the sign of an amount by a side, WithInflationDifferences may split a
 * line in two, and VoucherStatements numbers the lines and builds a procedure call for each,
 * followed by the inserts into tblmuhfisek. The statements are only returned, and the caller has
 * to run them. Company currency, user name and switches come from the session.
 */
#include "module/invoice/posting/ledger/voucher_rows.h"
#include "module/core/accounting/defaults.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/data/writing/procedure_call.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/posting/ledger/accounts.h"

TFisSatiri ToVoucherLine(Enteg_rec Satir)
{
    TFisSatiri line;
    // A line may have an amount in foreign currency only, and then that one decides the side. Both
    // signs are needed here, so this comes before the amounts lose them.
    const double side = Satir.Tutar != 0 ? Satir.Tutar : Satir.DovTut;
    // 100 from source "DD" is debit and -100 is credit. From a source ending in "B" it is the
    // other way round: 100 is credit, -100 debit.
    line.Borc = (side > 0) != IsCreditSource(Satir.MGecDK);
    Satir.DovTut = std::fabs(Satir.DovTut);
    Satir.Tutar = std::fabs(Satir.Tutar);
    // Other currencies leave FirmaDovTut at 0, and WithInflationDifferences passes such lines on
    // unchanged.
    if (const int own = NeededSession().Company().FirmaDovTipi; own == Satir.Doviz_Tipi) {
        line.FirmaDovTip = own;
        line.FirmaDovTut = Satir.DovTut;
    }
    line.Kayit = std::move(Satir);
    return line;
}

// Only what is posted for stocks counts: their costs, warehouse slips and depot transfers.
static bool IsStockPosting(const QString& key)
{
    return key.startsWith("28") || key.mid(8, 12) == "SAT.MAL.MAL." || key.mid(13, 12) == "SAT.MAL.MAL."
        || key.endsWith("AMBARMUH") || key.endsWith("DEPTRANSMUH");
}

// Lines come with two amounts: the one once paid, and what it is worth today. The ledger takes the first, and the
// difference on an account for it, so that both sides show today's worth. Accounts that carry the value of the stock
// keep the difference themselves, where the company says so.
std::vector<TFisSatiri> WithInflationDifferences(std::vector<TFisSatiri> Satirlar)
{
    // The key of the first line decides for all, so the lines of one call must belong to one
    // posting.
    if (!NeededSession().State().DovizliMuhasebeVar || Satirlar.empty()
        || !IsStockPosting(Satirlar.front().Kayit.EntegrefKey))
        return Satirlar;
    const bool stockApart = GetCachedParamQuery(PRM_MUHASEBE)->IsOn("YEDEK8");
    std::vector<TFisSatiri> lines;
    QHash<QString, QString> places;  // where the difference of an account goes
    TXQuery query;
    for (TFisSatiri& row : Satirlar) {
        // The reference holds only until the vector grows again. The push_back at the end of the
        // loop may move the elements, so line must not be used after it.
        TFisSatiri& line = lines.emplace_back(std::move(row));
        if (line.FirmaDovTut <= 0)
            continue;
        // Rounding removes binary noise, so that equal amounts give exactly 0 and no second line.
        const double difference = RoundToDecimals((long double)line.FirmaDovTut - line.Kayit.Tutar, 8);
        line.FirmaDovTut = line.Kayit.Tutar;
        line.Kayit.Doviz_Tipi = 0;
        line.Kayit.DovTut = 0;
        if (difference == 0)
            continue;
        const QString account = line.Kayit.Kod;
        // Each account is looked up once per call, however many lines it has.
        if (!places.contains(account))
            places[account] = stockApart && StokHesDegVar(account, query) ? account : GetEnfFarkHesKod(account);
        // Copied after the currency fields were cleared, so the second line has none either, but
        // keeps date, key and document of the first.
        TFisSatiri rest = line;
        rest.Kayit.Kod = places[account];
        rest.Kayit.Aciklama = "ENFLASYON FİRMA DÖVİZ-TUTAR FARKI";
        rest.Kayit.Tutar = std::fabs(difference);
        // With 100 in debit and 130 in the company's currency, 30 more go to debit. With 80
        // instead of 130 the difference is -20, and 20 go to credit.
        rest.Borc = line.Borc == (difference > 0);
        // The quantity stays with the first line, otherwise it would count twice.
        rest.Kayit.Miktar = rest.FirmaDovTut = 0;
        rest.FirmaDovTip = 0;
        lines.push_back(std::move(rest));
    }
    return lines;
}

// The place of a value in the list is its parameter number in the procedure, so one put in or left
// out shifts all that follow. The first character marks the kind: "$" before text, "#" before
// numbers, and "%" alone where nothing is given, such as a zero date.
static db::Bound Row(
    const TFisNo& voucher, int number, const TFisSatiri& row, const QString& branch, TDataBaseType kind)
{
    const auto text = [](const QString& value) { return '$' + value; };
    const auto amount = [](double value) { return '#' + FloatToSQLStr(value); };
    const auto date = [](const QDateTime& value) {
        return IsZeroDate(value) ? QString("%") : '$' + FormatDateStr(value);
    };
    const auto moment = [&](const QDateTime& value) { return text(value.toString("yyyy-MM-dd HH:mm:ss")); };
    const Enteg_rec& line = row.Kayit;
    const QString user = NeededSession().State().KorvanUserName.left(12);
    const QDateTime now = QDateTime::currentDateTime();
    // A corrected posting keeps its first user and time, and the present ones go into the next
    // pair of parameters. A new posting has the present ones in the first pair and leaves the
    // second open.
    const bool corrected = row.KayitTarihi.isValid();
    const QString values[] = {amount(voucher.Ay), text(voucher.No), amount(number), text(line.Kod), date(line.Tarih),
        row.Borc ? "$1" : "$2", text(line.Aciklama), amount(line.Tutar), amount(line.Miktar), text(line.MuhRefKod),
        text(line.yedek1), amount(line.Doviz_Tipi), amount(line.DovTut), amount(row.FirmaDovTip),
        amount(row.FirmaDovTut), text(line.Update_kodu), date(line.EvrakTarihi), text(row.HesapIsmi), text(line.yontem),
        text(line.EntegrefKey), "%", "%", "%", "%", amount(line.VadeGunu), "%", "%", "%", "%", "%", "%",
        text(line.proje_kodu), '#' + branch, "%", row.Yuvarlama ? amount(1) : QString("%"),
        text(corrected ? row.Kaydeden : user), moment(corrected ? row.KayitTarihi : now), corrected ? text(user) : "%",
        corrected ? moment(now) : "%", "%", "%", amount(line.IslemSiraNo), text(line.GUID), text(line.KayitSekli), "$I",
        text(line.MGecDK), amount(NeededSession().User()), text(line.RefKod), amount(voucher.Yil)};
    TKSPCall call;
    call.ProcedureName = "KSP_MUHFIS_DBOP";
    for (int i = 0; i < int(std::size(values)); i++)
        call.SetParams(i, values[i]);
    return call.Call(kind);
}

// Numbers go on from SonSira: after 7, three lines get 8, 9 and 10. The procedure call and the row
// in tblmuhfisek share the number, which ties them together.
std::vector<db::Bound> VoucherStatements(
    const TFisNo& Fis, int SonSira, const std::vector<TFisSatiri>& Satirlar, const QString& Sube, TDataBaseType Kind)
{
    std::vector<db::Bound> statements;
    QStringList documents;
    int number = SonSira;
    for (const TFisSatiri& row : Satirlar) {
        const Enteg_rec& line = row.Kayit;
        // With Yedek5 at 'E' the branch is Yedek9, even if the line names another in Sube_Kodu.
        // Sube serves only lines that have neither.
        const QString branch = line.Yedek5 == 'E' ? QString::number(line.Yedek9)
            : line.Sube_Kodu.isEmpty()            ? Sube
                                                  : QString(line.Sube_Kodu);
        statements.push_back(Row(Fis, ++number, row, branch, Kind));
        const auto text = [](const QString& value) {
            return value.trimmed().isEmpty() ? QString("null") : QuotedSQLStr(value);
        };
        const QString values[] = {QString::number(Fis.Yil), QString::number(Fis.Ay), QuotedSQLStr(Fis.No),
            QString::number(number), branch, "0", text(line.Belge_Tipi),
            text(line.Belge_No.isEmpty() ? Fis.No : QString(line.Belge_No)), SQLDateLiteral(line.Belge_Tarih), "1",
            text(line.Odeme_Turu), text(line.KaynakDovKurBilgisi)};
        documents += '(' + QStringList(std::begin(values), std::end(values)).join(',') + ')';
    }
    constexpr qsizetype block = 500;  // the server takes far longer for a list of many thousands
    // 1201 lines make inserts of 500, 500 and 201 rows. Without lines there is none.
    for (qsizetype from = 0; from < documents.size(); from += block)
        statements.push_back(
            {("insert into tblmuhfisek (muhyil_kodu, muhay_kodu, muhfisno, muhsira, sube_kodu, aysira, "
              "belge_tipi, belge_no, tarih, islem_tipi, s_yedek1, kaynakdovkur) values "
                + documents.mid(from, block).join(','))
                    .toStdString()});
    return statements;
}
