#include "module/edoc/engine/incoming/links.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/key_list.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/edoc/engine/records/rows.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/params/param_record.h"
#include "module/ui/services/after_commit.h"
#include "platform/database/joined_transaction.h"
#include "platform/base/errors.h"
#include "platform/ui/questions.h"
#include <QJsonDocument>
#include <QJsonObject>

bool CheckSeriesKind(const QString& series, TSeriesKind kind)
{
    TXQuery q;
    if (q.RecSQL(Sql("Select C_YEDEK1, C_YEDEK2 From EFATSERI Where SERI = %1", series))) {
        const bool archive = q.Fields(0).AsString() == "A", exports = q.Fields(1).AsString() == "I";
        const bool fits = kind == TSeriesKind::EArchive ? archive
            : kind == TSeriesKind::Export
            ? exports
            : !archive && !exports;
        if (!fits)
            return false;
    }
    const SqlPiece otherKind{kind == TSeriesKind::EArchive ? "EFATPRM" : "EARSIVPRM"};
    return !q.RecSQL(Sql("Select BIRIMKOD From %1 Where BIRIMKOD = %2", otherKind, series));
}

// Answers the official number and the envelope.
static CachedRows LinkEInvoice(int key, const QString& number, const QString& customer, const QString& link)
{
    CachedRows linked(
        Database().run("update tblefatura set fatirs_no=$2, ftirsip='2', cari_kodu=nullif($3,''), yedek10=$4"
                       " where inckeyno=$1 and coalesce(fatirs_no,$2)=$2 returning gib_fatirs_no, zarfid",
            {std::to_string(key), number.toStdString(), customer.toStdString(), link.toStdString()}));
    if (!linked.Found())
        RaiseWarning(Msg(31456, "The e-invoice is gone"));
    return linked;
}

std::unique_ptr<TGnlFat> LinkIncomingEInvoiceToPurchase(
    const QString& number, const QString& customer, int key, THataForm* errors)
{
    auto purchase = std::make_unique<TGnlFat>(errors, GetFatParam(afAFat), afAFat, false, nullptr);
    if (!purchase->BulVeGetir(afAFat, number, customer, true, false, false))
        return nullptr;
    purchase->fFatnoLinkedEfatnoId = key;
    edoc::Atomically([&] { UpdateEfaturaNo(*purchase); });
    return purchase;
}

QString LinkIncomingEInvoiceToVoucher(
    const QString& series, const QString& number, const QString& customer, int key, bool showMessage)
{
    const QJsonObject voucher{{"FDekSeri", series}, {"FDekNo", number}, {"FSube_Kodu", NeededSession().Branch()}};
    db::JoinedTransaction whole(Database());
    const CachedRows linked = LinkEInvoice(key, series.trimmed() + number.trimmed(), customer,
        QString::fromUtf8(QJsonDocument(voucher).toJson(QJsonDocument::Compact)));
    Database().run("update tblefatzarf set cari_kodu=nullif($1,'') where zarfid=$2 and tip=2",
        {customer.toStdString(), linked.Text("ZARFID").toStdString()});
    whole.commit();
    const QString official = linked.Text("GIB_FATIRS_NO");
    if (showMessage)
        ShowMessageDialog(official + ' ' + Msg(4737, "is the e-invoice of this document."), mkNotice);
    return official;
}

void LinkIncomingEInvoiceToDocument(
    const QString& number, const QString& customer, int key, int lineNumber, bool showMessage)
{
    const CachedRows linked = LinkEInvoice(key, number, customer, QString::number(lineNumber));
    if (showMessage)
        ShowMessageDialog(linked.Text("GIB_FATIRS_NO") + " numaralı e-fatura belgesiyle eşleşmiştir.", mkNotice);
}

// Branches number their vouchers alike. A link that names this branch is the one; links that name none all go.
static QList<int> LockLinksOfVoucher(const QString& number)
{
    const CachedRows rows(Database().run(
        "select inckeyno, yedek10 from tblefatura where ftirsip='2' and fatirs_no=$1 order by inckeyno for update",
        {number.toStdString()}));
    QList<int> nameless;
    for (int i = 0; i < rows.RowCount(); i++) {
        const QJsonObject link = QJsonDocument::fromJson(rows.Text("YEDEK10", i).toUtf8()).object();
        const QString branch = link["FSube_Kodu"].toVariant().toString();
        if (branch.isEmpty())
            nameless += rows.Integer("INCKEYNO", i);
        else if (branch == QString::number(NeededSession().Branch()))
            return {rows.Integer("INCKEYNO", i)};
    }
    return nameless;
}

void UnlinkIncomingEInvoiceFromVoucher(const QString& series, const QString& number, bool showMessage)
{
    db::JoinedTransaction whole(Database());
    const QList<int> keys = LockLinksOfVoucher(series.trimmed() + number.trimmed());
    const std::string linked = "e.inckeyno in " + KeyList(keys).toStdString();
    if (!keys.isEmpty()) {
        Database().run("update tblefatura e set fatirs_no=null, cari_kodu=null, yedek10=null where " + linked);
        Database().run("update tblefatmas m set fatirs_no=e.gib_fatirs_no, carikod=e.sendervno, cari_isim=e.sendername"
                       " from tblefatura e where m.efatinckeyno=e.inckeyno and "
            + linked);
        Database().run(
            "update tblefatzarf z set cari_kodu=null from tblefatura e where z.zarfid=e.zarfid and z.tip=2 and "
            + linked);
    }
    whole.commit();
    if (showMessage && !keys.isEmpty())  // the caller's transaction may still be open, and may fail
        AfterCommit([] { ShowMessageDialog(Msg(-1644, "The work is done."), mkNotice); });
}
