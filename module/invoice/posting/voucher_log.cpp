/*
 * Keeps a copy of a ledger voucher as JSON and writes it to tblsilinenkayitlar once its deletion
 * is committed. ReadVoucherForLog has to run while the rows of muhmas and muhfis still exist. Its
 * result goes to LogDeletedVoucher, which holds it until the open transaction ends. The record is
 * shared, so its Kaldi flag can still call the entry off until then. A write that fails goes to
 * the error log, since the deletion already stands.
 */
#include "module/invoice/posting/voucher_log.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/switches.h"
#include "module/core/sql/literals.h"
#include "module/data/row_json.h"
#include "platform/system/error_log.h"
#include <QJsonArray>

static constexpr TProgramNo kVouchers{12, 4};

// How the archive finds the tables again.
static void Describe(QJsonObject& json, const QString& prefix, const TXQuery& query)
{
    // The prefix keeps two tables apart in one object: the header gives "TableName", the lines
    // give "MuhFis.TableName".
    json[prefix + "TableName"] = json[prefix + "OprTableName"] = query.TableName;
    json[prefix + "MasterFields"] = query.MasterFields.Text();
    json[prefix + "IsItDeskhub"] = false;
    json[prefix + "SQL.Text"] = query.SQL.Text();
}

// Null when logging is switched off for vouchers or no header is found. LogDeletedVoucher
// dereferences its argument, so a null must not be passed on.
std::shared_ptr<TSilinenFis> ReadVoucherForLog(const TFisNo& Fis)
{
    if (!IsSilinenKayitlarAktif(kVouchers))
        return nullptr;
    TXQuery header, lines;
    const QString voucher = QString("='%1' and ay_kodu=%2 and yil_kodu=%3").arg(Fis.No).arg(Fis.Ay).arg(Fis.Yil);
    header.TableName = "MUHMAS";
    header.MasterFields.SetText("AY_KODU\nMAS_FISNO\nYIL_KODU");
    lines.TableName = "MUHFIS";
    lines.MasterFields.SetText("FISNO\nSIRA\nYIL_KODU");
    if (!header.RecSQL("select * from muhmas where mas_fisno" + voucher))
        return nullptr;
    auto deleted = std::make_shared<TSilinenFis>();
    deleted->No = Fis;
    deleted->Tip = header.FieldByName("FISTIP").AsString();
    deleted->Aciklama = header.FieldByName("MASACIK1").AsString();
    QJsonObject json = QueryFieldsToJson(header);
    QJsonArray rows;
    for (lines.RecSQL("select * from muhfis where fisno" + voucher + " order by sira"); !lines.Eof(); lines.Next()) {
        QJsonObject row = QueryFieldsToJson(lines);
        row["INCKEYNOEK"] = QJsonValue::Null;
        rows += row;
        // Each line overwrites the date, so the one with the highest sira counts. A line of 100
        // with BA "1" goes to Borc, lines of 60 and 40 with another BA to Alacak, and both sides
        // come to 100.
        deleted->Tarih = lines.FieldByName("TARIH").AsDateTime();
        (lines.FieldByName("BA").AsString() == "1" ? deleted->Borc : deleted->Alacak) += lines.FieldByName("TUTAR").AsFloat();
    }
    Describe(json, {}, header);
    Describe(json, "MuhFis.", lines);
    json["Kalem"] = rows;
    deleted->Icerik = QString::fromUtf8(QJsonDocument(json).toJson(QJsonDocument::Compact));
    return deleted;
}

static void Write(const TSilinenFis& voucher)
{
    const TBasisClass& session = NeededSession();
    // Two bytes for each UTF-16 unit, in the byte order of the machine and without a mark in
    // front. They travel as hex and the statement decodes them.
    const QByteArray utf16(reinterpret_cast<const char*>(voucher.Icerik.utf16()), voucher.Icerik.size() * 2);
    const auto text = [](const QString& value) { return db::Cell(value.toStdString()); };
    const auto amount = [&](double value) { return text(FloatToSQLStr(RoundToDecimals(value, 8))); };
    // key1 to key3 hold month, number and year, the order of the header's MasterFields.
    session.Connection().run("insert into tblsilinenkayitlar (isletme_kodu, sube_kodu, modul_no, program_no, key1, key2, key3, infocolumn1, infocolumn2, infocolumn3, infocolumn4,"
                             " infocolumn5, silinen_kayit, kayityapankul, kayittarihi) values ($1,$2,$3,$4,$5,$6,$7,$8,$9,left($10,100),$11,$12,decode($13,'hex'),$14,localtimestamp)",
                             {text(QString::number(session.Company().IsletmeKodu)), text(QString::number(session.Branch())), text(QString::number(kVouchers.module)),
                              text(QString::number(kVouchers.program)), text(QString::number(voucher.No.Ay)), text(voucher.No.No), text(QString::number(voucher.No.Yil)),
                              text(voucher.Tarih.toString("yyyy-MM-dd HH:mm:ss")), text(voucher.Tip), text(voucher.Aciklama), amount(voucher.Borc), amount(voucher.Alacak),
                              utf16.toHex().toStdString(), text(session.State().KorvanUserName.left(12))});
}

void LogDeletedVoucher(std::shared_ptr<TSilinenFis> Fis)
{
    // The lambda takes over the pointer, so the record lives until the transaction ends.
    NeededSession().Connection().atEnd([Fis = std::move(Fis)](bool committed) {
        // Kaldi is read here and not on registration, so it may be set at any time before the
        // commit.
        if (!committed || Fis->Kaldi)
            return;
        try {
            Write(*Fis);
        } catch (const std::exception& error) {
            LogError("ledger", "deleted voucher " + Fis->No.No + ": " + error.what());
        }
    });
}
