/*
 * Keeps a copy of a ledger voucher that is about to be deleted and archives it when the deletion
 * is final. ReadVoucherForLog runs while the rows still exist and returns the header, the lines
 * and their sums in one shared record. LogDeletedVoucher ties that record to the end of the
 * session's transaction, where Write makes an archive entry of it. Since the record is shared, a
 * change to Kaldi still counts until then.
 */
#include "module/invoice/posting/ledger/voucher_log.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/switches.h"
#include "module/core/sql/literals.h"
#include "module/data/writing/deleted_records.h"
#include "module/data/dataset/row_json.h"
#include "platform/system/error_log.h"
#include <QJsonArray>

static constexpr TProgramNo kVouchers{12, 4};

// How the archive finds the tables again.
static void Describe(QJsonObject& json, const QString& prefix, const TXQuery& query)
{
    // The prefix keeps two tables apart in one object: the header writes "TableName", the lines
    // write "MuhFis.TableName".
    json[prefix + "TableName"] = json[prefix + "OprTableName"] = query.TableName;
    json[prefix + "MasterFields"] = query.MasterFields.Text();
    json[prefix + "IsItDeskhub"] = false;
    json[prefix + "SQL.Text"] = query.SQL.Text();
}

// With the lines of all branches: they go with it, too. Those of other postings would keep it, however many they are.
std::shared_ptr<TSilinenFis> ReadVoucherForLog(const TFisNo& Fis, const QString& Kayit)
{
    // Null also means that no header was found. LogDeletedVoucher reads its record unchecked at
    // commit, so null must not reach it.
    if (!IsSilinenKayitlarAktif(kVouchers))
        return nullptr;
    TXQuery header, lines;
    // Begins with "=", because it follows a column name directly: mas_fisno for the header, fisno
    // for the lines.
    const QString voucher = '=' + QuotedSQLStr(Fis.No)
        + QString(" and ay_kodu=%1 and yil_kodu=%2").arg(Fis.Ay).arg(Fis.Yil);
    header.TableName = "MUHMAS";
    header.MasterFields.SetText("AY_KODU\nMAS_FISNO\nYIL_KODU");
    lines.TableName = "MUHFIS";
    lines.MasterFields.SetText("FISNO\nSIRA\nYIL_KODU");
    if (!header.RecSQL("select * from tblmuhmas where mas_fisno" + voucher))
        return nullptr;
    auto deleted = std::make_shared<TSilinenFis>();
    deleted->No = Fis;
    deleted->Tip = header.FieldByName("FISTIP").AsString();
    deleted->Aciklama = header.FieldByName("MASACIK1").AsString();
    QJsonObject json = QueryFieldsToJson(header);
    QJsonArray rows;
    for (lines.RecSQL("select * from tblmuhfis where fisno" + voucher + " and " + Kayit + " order by sira");
         !lines.Eof(); lines.Next()) {
        QJsonObject row = QueryFieldsToJson(lines);
        row["INCKEYNOEK"] = QJsonValue::Null;
        rows += row;
        // The last line by sira gives the date. Without lines the date stays invalid and both sums
        // stay 0.
        deleted->Tarih = lines.FieldByName("TARIH").AsDateTime();
        (lines.FieldByName("BA").AsString() == "1" ? deleted->Borc : deleted->Alacak) +=
            lines.FieldByName("TUTAR").AsFloat();
    }
    Describe(json, {}, header);
    Describe(json, "MuhFis.", lines);
    json["Kalem"] = rows;
    deleted->Icerik = QString::fromUtf8(QJsonDocument(json).toJson(QJsonDocument::Compact));
    return deleted;
}

static void Write(const TSilinenFis& voucher)
{
    // Sums of doubles carry binary noise: 0.1 + 0.2 gives 0.30000000000000004 and is archived as
    // 0.3.
    const auto amount = [](double value) { return FloatToSQLStr(RoundToDecimals(value, 8)); };
    ArchiveDeletedRecord({.program = kVouchers,
        .keys = {QString::number(voucher.No.Ay), voucher.No.No, QString::number(voucher.No.Yil)},
        .infos = {voucher.Tarih.toString("yyyy-MM-dd HH:mm:ss"), voucher.Tip, voucher.Aciklama, amount(voucher.Borc),
            amount(voucher.Alacak)},
        .json = voucher.Icerik});
}

void LogDeletedVoucher(std::shared_ptr<TSilinenFis> Fis)
{
    NeededSession().Connection().atEnd([Fis = std::move(Fis)](bool committed) {
        if (!committed || Fis->Kaldi)
            return;
        // The deletion is already committed here, so an error can no longer undo it and ends in
        // the log.
        try {
            Write(*Fis);
        } catch (const std::exception& error) {
            LogError("ledger", "deleted voucher " + Fis->No.No + ": " + error.what());
        }
    });
}
