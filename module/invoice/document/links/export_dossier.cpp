/*
 * Copies the foreign trade dossier of one document to another by one Insert ... Select per table.
 * The key columns are written anew for the target, and the rest comes from the source row. A
 * target that has a row already keeps it, so a second call changes nothing.
 */
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/header_record.h"
#include "platform/database/schema.h"

// Follows the order of kKey, where the number stands twice: as dosyano and as fatirs_no.
static QString KeyOf(const TUstBilgiler& document)
{
    return QStringList{QuotedSQLStr(document.FatIrs_No), QuotedSQLStr(document.FatIrs_No),
        QuotedSQLStr(document.Cari.Kod), QuotedSQLStr(QChar(AltFatKod[document.FtIrSip]))}
        .join(',');
}

// The new document gets a dossier of its own: a header, and of each part the first row, unless it has one. All branches
// share them.
void IhracatDosyasiKopyala(const TGnlFat& Kaynak, const TUstBilgiler& Hedef)
{
    static const QStringList kKey{"dosyano", "fatirs_no", "cari_kod", "ftirsip"};
    for (const char* table : {"TBLIHRDOSYAMAS", "TBLIHRAKREDATIF", "TBLIHRSIGORTATRA", "TBLIHRNAKLIYETRA",
             "TBLIHRBANKA", "TBLIHRKONSIMENTO"}) {
        const db::Table* known = db::CatalogueOf(table);
        if (!known)  // foreign trade is a part of its own
            continue;
        const bool header = table == std::string_view("TBLIHRDOSYAMAS");
        // A header gets only its key and two fixed values. The parts copy all columns but the key
        // and the identity, which the database gives out itself.
        QStringList columns = header ? QStringList{"tip", "sube_kodu"} : QStringList();
        for (const db::Column& column : known->columns)
            if (const QString name = QString::fromStdString(column.name);
                !header && column.name != known->identity && !kKey.contains(name))
                columns += name;
        const auto row = [&](const TUstBilgiler& of) {
            return "(" + kKey.join(',') + ",sube_kodu)=(" + KeyOf(of) + ",-99)";
        };
        // Limit 1 takes one source row, even if the part has several.
        TXQuery().Execute("Insert Into " + QString(table) + " (" + (kKey + columns).join(',') + ") Select "
            + KeyOf(Hedef) + ',' + (header ? "'0',-99" : columns.join(',')) + " From " + table + " Where "
            + row(Kaynak.Ust) + " And Not Exists (Select 1 From " + table + " Where " + row(Hedef) + ") Limit 1");
    }
}
