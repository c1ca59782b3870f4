/*
 * Copies maintenance operations from one owner to another with INSERT ... SELECT, so that the rows
 * never pass through the program. The operations go first, since the later statements look them up
 * again under the target. Each new operation then gets a detail row, and the stock and worker
 * lines follow, which find their new operation by its line number. The rows that hang directly on
 * the owner come last. One transaction spans all the steps.
 */
#include "module/maintenance/rules/operation_copy.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "platform/database/joined_transaction.h"

namespace {
// Two comma-joined lists that pair by position: the n-th entry of source fills the n-th column of
// target.
struct TKopyaKolonlari {
    QString target, source;  // of an INSERT ... SELECT
};
}

static QString Auditor() { return QuotedSQLStr(NeededSession().State().KorvanUserName.left(12)); }

// The columns that the table has, also those that this program does not know. The copy belongs to another record, and
// to whoever copies.
static TKopyaKolonlari KopyaKolonlari(const QString& view, const TBakimRefData& owner)
{
    // Left out of the copied list: the key and the audit columns of the old row would be wrong in
    // the new one. No INCKEYNO is named in the insert, so the database has to supply it.
    static const QStringList own{"INCKEYNO", "KAYITYAPANKUL", "KAYITTARIHI", "DUZELTMEYAPANKUL", "DUZELTMETARIHI",
        "REF_ISLEM_ID", "REF_PERSONEL_ID"};
    QStringList target, source;
    // Brings no rows, just the column descriptions. They come from the view while the insert goes
    // into its TBL table, so a view column that the table lacks makes the copy fail.
    const auto shape = Database().run(Sql("select * from %1 where false", SqlPiece{view}).toStdString());
    for (const db::Column& column : shape->columns()) {
        const QString name = QString::fromStdString(column.name).toUpper();
        if (own.contains(name))
            continue;
        target += name;
        // For an owner with RefId 70, REFINCKEYNO is paired with the literal 70, while MIKTAR
        // would be paired with itself.
        source += name == "REFTIP"  ? SqlValue(int(owner.RefType))
            : name == "REFINCKEYNO" ? SqlValue(owner.RefId)
                                    : name;
    }
    target += {"KAYITYAPANKUL", "KAYITTARIHI"};
    source += {Auditor(), DateTimeToLocalStr(QDateTime::currentDateTime())};
    return {target.join(','), source.join(',')};
}

static void CopyRowsOf(const QString& view, const TBakimRefData& source, const TBakimRefData& target)
{
    const TKopyaKolonlari columns = KopyaKolonlari(view, target);
    Database().run(
        Sql("insert into tbl%1 (%2) select %3 from %1 where reftip = %4 and refinckeyno = %5 order by inckeyno",
            SqlPiece{view}, SqlPiece{columns.target}, SqlPiece{columns.source}, int(source.RefType), source.RefId)
            .toStdString());
}

// Of an owner's operations each has a line number of its own, by which a copy is found.
static void CopyBelowOperations(
    const QString& table, const QStringList& columns, const TBakimRefData& source, const TBakimRefData& target)
{
    // Needs line numbers that are unique within an owner: if two target operations had number 1, a
    // source line below number 1 would be copied twice. An operation whose number is null matches
    // nothing, and its lines stay behind.
    Database().run(Sql("insert into %1 (ref_islem_id, %2, kayityapankul, kayittarihi)"
                       " select yeni.inckeyno, r.%9, %3, %4 from %1 r"
                       " join bkmsbis eski on eski.inckeyno = r.ref_islem_id"
                       " join bkmsbis yeni on yeni.sirano = eski.sirano and yeni.reftip = %5 and yeni.refinckeyno = %6"
                       " where eski.reftip = %7 and eski.refinckeyno = %8 order by r.inckeyno",
        SqlPiece{table}, SqlPiece{columns.join(", ")}, SqlPiece{Auditor()},
        SqlPiece{DateTimeToLocalStr(QDateTime::currentDateTime())}, int(target.RefType), target.RefId,
        int(source.RefType), source.RefId, SqlPiece{columns.join(", r.")})
                       .toStdString());
}

void BakimIslemleriniKopyala(
    const TBakimRefData& source, const TBakimRefData& target, const QDateTime& start, const QDateTime& end)
{
    db::JoinedTransaction transaction(Database());
    CopyRowsOf("BKMSBIS", source, target);
    // Details are made new, not copied, so states and times of the source do not come along. The
    // select takes all operations of the target, so a target that already had some would get
    // second details for them.
    Database().run(Sql("insert into tblbkmsbisdetay"
                       " (ref_islem_id, durumu, bastarihsaat, bittarihsaat, kayityapankul, kayittarihi)"
                       " select inckeyno, %1, %2, %3, %4, %5 from bkmsbis where reftip = %6 and refinckeyno = %7",
        int(idAcik), SqlPiece{DateTimeToLocalStr(start)}, SqlPiece{DateTimeToLocalStr(end)}, SqlPiece{Auditor()},
        SqlPiece{DateTimeToLocalStr(QDateTime::currentDateTime())}, int(target.RefType), target.RefId)
                       .toStdString());
    CopyBelowOperations("tblbkmsbisstoktra",
        {"sirano", "stokkodu", "miktar", "birimfiyat", "harekettipi", "durumu", "belgeno"}, source, target);
    CopyBelowOperations("tblbkmsbispertra", {"sirano", "perinckeyno", "alternatif", "suretipi", "suresi", "birimucret"},
        source, target);
    CopyRowsOf("BKMSBPER", source, target);
    CopyRowsOf("BKMSBSTOK", source, target);
    transaction.commit();
}
