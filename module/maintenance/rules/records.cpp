/*
 * Writes and deletes maintenance orders, their operations, and the stocks and workers of these.
 * Saving goes through one row class, which locks the stored row or begins a new one, takes the
 * column values, posts and answers the key. Whatever refers to a row is saved after it, because it
 * needs that key; deletion runs the other way, from the dependent rows up. An order that has a
 * template also gets a maintenance record, which receives a copy of the template's operations.
 */
#include "module/maintenance/rules/records.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/plugins/services.h"
#include "module/core/rights/data_lock.h"
#include "module/core/settings/param_rows.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"
#include "module/maintenance/rules/numbers.h"
#include "module/maintenance/rules/operation_copy.h"
#include "module/ui/approval/workflow_tra.h"

// ---- Rows

namespace {
// Key 0 means a new row, any other key an existing one. The name passed in is that of the view;
// the table to write and its sequence are derived from it, as BKMSBIS gives TBLBKMSBIS and
// TBLBKMSBIS_SEQ.
class TBakimSatiri : public TXQuery {  // one row that is written: the stored one, or a new one
public:
    // The stored row stays locked until the transaction ends.
    TBakimSatiri(const QString& view, int key)
    {
        TableName = "TBL" + view;
        SequenceName = TableName + "_SEQ";
        MasterFields.SetText("INCKEYNO");
        RightChecking = false;
        // Write answers LastRecordId after an insert, which is how the caller learns the new key.
        GetLastRecordId = true;
        AfterInsertOpr = aiNone;
        SQL.SetText(Sql("SELECT * FROM %1 WHERE INCKEYNO = %2", SqlPiece{view}, key));
        if (!key)
            Open();
        else
            Open(TableName, Sql("INCKEYNO = %1", key));
        // The row may have gone since the caller read it. Raised here, before a value is set, so
        // the save stops instead of going on without a row.
        if (key && IsEmpty())
            RaiseWarning(Msg(41002, "Another user has deleted this record"));
        if (!key)
            Insert();
    }
    // An update answers the key it was given, so callers can assign the result to their key member
    // in both cases.
    int Write(int key)  // answers the row's key
    {
        Post();
        return key ? key : LastRecordId;
    }
    void Set(const char* column, const auto& value) { FieldByName(column).Set(value); }
};
}

// Not logged unless the caller asks for it. The number of deleted rows is not looked at, so a
// statement that matches nothing passes silently.
static void DeleteRows(const QString& sql, bool log = false)
{
    TXQuery q;
    q.SetLog(log);
    q.Execute(sql);
}

// ---- An order

static void FillOrderRow(TBakimSatiri& row, const TBakimEmri& order)
{
    // Shared by SaveToDB and OnayYolu, so that the approval path is chosen from the values that
    // will be stored. The template is not among them: it is kept in the maintenance record.
    // Approval number and state are set by BeginOrderApproval.
    row.Set("BELGENO", order.FBakimEmriNo);
    row.Set("REFTIP", int(order.FBakimEmriRefTip));
    row.Set("REFINCKEYNO", order.FRefId);
    row.Set("PERINCKEYNO", order.FPersonelId);
    row.Set("MAKINCKEYNO", order.FMakKayId);
    row.Set("TLPBASTAR", order.FEmirTalepTarihi);
    row.Set("BKMBASTAR", order.FBakimBasTar);
    row.Set("BITTAR", order.FBakimBitTar);
    row.Set("DURUMU", int(order.FBakimEmriDurumu));
    row.Set("DRMINCKEYNO", order.FDurumId);
    row.Set("ARIZAKODU", order.FArizaKodu);
    row.Set("TLPACIKLAMA", order.FEmirAciklama);
    row.Set("BKMACIKLAMA", order.FBakimAciklama);
    row.Set("KATEGORI", int(order.FBakimEmriKategorisi));
    row.Set("DURUSLU", QString(order.FDuruslu ? "E" : "H"));
    row.Set("MAKTIP", int(order.FMakTip));
}

// A record that waits for its approval does not begin another one.
static bool IsApproved(TBakimSatiri& row)
{
    // An empty state is an order that never went through approval, and counts as approved.
    // Otherwise the first letter decides.
    const QString state = row.FieldByName("ONAYTIPI").AsString();
    return state.isEmpty() || state[0] == 'A';
}

// Fills a row as if to save it, lets the workflow find the path for these values, and then cancels
// the row, so nothing is written. The answer is meant to be handed to SaveToDB.
QString TBakimEmri::OnayYolu(bool silent) const
{
    if (!NeededSession().State().DeskhubVarmi)
        return {};
    TBakimSatiri row("BKMTALEP", FInckeyNo);
    // The order is still waiting: an empty path makes SaveToDB leave the approval alone.
    if (FInckeyNo && !IsApproved(row))
        return {};
    FillOrderRow(row, *this);
    const QString path = ShowWorkflowPath(
        {MakBkmModulu, BakimEmriProgrami}, row.TableName, row, !FInckeyNo, {.silent = silent});
    row.Cancel();
    return path.trimmed();
}

// Has to run before the row is written, because it puts the approval's number and state into that
// same row.
static void BeginOrderApproval(TBakimEmri& order, TBakimSatiri& row, const QString& path)
{
    const bool isNew = !order.FInckeyNo;
    // Taken from the locked row and not from the order, which may have been read before the number
    // changed.
    const int number = isNew ? 0 : row.FieldByName("ONAYNUM").AsInteger();
    TWorkFlowTra approval{.PATHKODU = path,
        .ONAYNUMARASI = number,
        .MODULNO = MakBkmModulu,
        .PROGRAMNO = BakimEmriProgrami,
        .DURUMU = wfDBeklemede,
        .DBOPTYPE = isNew ? wfOpInsert : wfOpUpdate,
        .WFONTABLES = "TBLBKMTALEP",
        .WFPROCESSTYPE = wfProInsert};
    approval.ILKACIKLAMA = approval.GetUpdInsValue() + '[' + Msg(43, 533, "Maintenance order") + "] "
        + Msg(43, 574, "Order number") + ':' + order.FBakimEmriNo;
    // Number and state are asked for after this call, as the process may change both.
    approval.ExecMainProcess(wfProNone);
    order.FOnayNum = approval.Number();
    order.FOnayTip = approval.FDBOPTYPE();
    row.Set("ONAYNUM", order.FOnayNum);
    row.Set("ONAYTIPI", QString(order.FOnayTip));
}

// The order follows its template: a maintenance record ties them, and has the template's operations.
static int FollowTemplate(const TBakimEmri& order)
{
    // One moment serves the record and the copied operations, so that their start and end times
    // agree.
    const QDateTime now = QDateTime::currentDateTime();
    TBakimSatiri row("BKMTRA", 0);
    row.SetLog(true);
    row.Set("BELGENO", YeniBakimKayitNo());
    row.Set("TLPINCKEYNO", order.FInckeyNo);
    row.Set("BKMSBINCKEYNO", order.FBakimId);
    row.Set("BASTAR", now);
    row.Set("BITTAR", now);
    // Written before the copy, because its key is the owner under which the operations are put.
    const int record = row.Write(0);
    BakimIslemleriniKopyala({mbrtSablon, order.FBakimId}, {mbrtBakimKayit, record}, now, now);
    return record;
}

// Another user may have chosen a template since the order was read: it follows one.
static int RecordOf(const TBakimEmri& order)
{
    // Three outcomes: no record yet, and one is made; a record of the same template, and its key
    // is taken over; a record of another template, and the save is refused. If two users both
    // choose template 7, the second one gets the first one's record, and the operations are not
    // copied twice.
    const CachedRows stored(Database().run(
        "select inckeyno, bkmsbinckeyno from tblbkmtra where tlpinckeyno = $1", {std::to_string(order.FInckeyNo)}));
    if (!stored.Found())
        return FollowTemplate(order);
    if (stored.Integer("BKMSBINCKEYNO") != order.FBakimId)
        RaiseWarning(Msg(41006, "Another user has chosen another template for this order"));
    return stored.Integer("INCKEYNO");
}

void TBakimEmri::SaveToDB(const QString& approvalPath)
{
    {
        TBakimSatiri row("BKMTALEP", FInckeyNo);
        row.SetLog(true);
        FillOrderRow(row, *this);
        // Asked again although OnayYolu did so: the path was found before this row was locked, and
        // an approval may have begun in between.
        if (!approvalPath.isEmpty() && (!FInckeyNo || IsApproved(row)))
            BeginOrderApproval(*this, row, approvalPath);
        FInckeyNo = row.Write(FInckeyNo);
    }
    // Above 0 leaves out both no template (0) and a code without a card (-1). An order that is
    // already tied keeps its record, and the template is not compared again.
    if (FBakimId > 0 && !FBakimTraId)
        FBakimTraId = RecordOf(*this);
    // After the row is written, since a new order has no key before that.
    SaveCustCtrlItems("TBLBKMTALEPEK", "BKMTALEP_ID", FInckeyNo, FKullaniciTanimliSahalar);
}

// The operations of one owner, and what belongs to it directly.
static void DeleteOperationsOf(TMakineBakimRefTip kind, const QString& owners)
{
    // The owners are the inside of an IN list: one key, or a subselect that yields several.
    const QString condition = Sql("REFTIP = %1 AND REFINCKEYNO IN (%2)", int(kind), SqlPiece{owners});
    // These rows are found through their operations, so they have to go while BKMSBIS still has
    // them.
    for (const char* table : {"TBLBKMSBISDETAY", "TBLBKMSBISSTOKTRA", "TBLBKMSBISPERTRA"})
        DeleteRows(Sql("DELETE FROM %1 WHERE REF_ISLEM_ID IN (SELECT INCKEYNO FROM BKMSBIS WHERE %2)", SqlPiece{table},
                       SqlPiece{condition}),
            true);
    for (const char* table : {"TBLBKMSBIS", "TBLBKMSBSTOK", "TBLBKMSBPER"})
        DeleteRows(Sql("DELETE FROM %1 WHERE %2", SqlPiece{table}, SqlPiece{condition}), true);
}

void TBakimEmri::DeleteFromDB() const
{
    // Selects no columns, just counts and locks the row, so that a save by somebody else waits
    // until this deletion is through.
    if (!Database().run("select from tblbkmtalep where inckeyno = $1 for update", {std::to_string(FInckeyNo)})->rows())
        RaiseWarning(Msg(41002, "Another user has deleted this record"));
    // While BKMTRA still has its rows: the subselect finds the records' operations through them.
    DeleteOperationsOf(mbrtBakimKayit, Sql("SELECT INCKEYNO FROM BKMTRA WHERE TLPINCKEYNO = %1", FInckeyNo));
    DeleteRows(Sql("DELETE FROM TBLBKMTRA WHERE TLPINCKEYNO = %1", FInckeyNo), true);
    // Operations can also hang on the order itself, without a template.
    DeleteOperationsOf(mbrtBakimEmir, QString::number(FInckeyNo));
    DeleteRows(Sql("DELETE FROM TBLBKMTALEPEK WHERE BKMTALEP_ID = %1", FInckeyNo));
    // Its expenses are free again for other orders.
    DeleteRows(Sql("DELETE FROM TBLMAKBKMMASRAFFAT WHERE BKMTALEP_ID = %1", FInckeyNo), true);
    DeleteLockedData({MakBkmModulu, BakimEmriProgrami}, JoinKeyValues(GetLogKeyData()));
    if (FOnayNum > 0)
        TWorkFlowTra::DeleteCondition(FOnayNum);
    // Last, after everything that refers to the order's key.
    DeleteRows(Sql("DELETE FROM TBLBKMTALEP WHERE INCKEYNO = %1", FInckeyNo), true);
}

// ---- An operation

static void WriteOperationDetail(const TBakimEmriIslemi& operation)
{
    // The detail is looked up by its operation, which does not know the detail's key. One that is
    // found is updated, so saving repeatedly does not pile up details.
    const CachedRows stored(Database().run(
        "select inckeyno from bkmsbisdetay where ref_islem_id = $1", {std::to_string(operation.FInckeyNo)}));
    const int key = stored.Integer("INCKEYNO");
    TBakimSatiri row("BKMSBISDETAY", key);
    row.Set("REF_ISLEM_ID", operation.FInckeyNo);
    row.Set("DURUMU", int(operation.FBakimEmriIslemDurumu));
    row.Set("BASTARIHSAAT", operation.FBasTarihi);
    row.Set("BITTARIHSAAT", operation.FBitTarihi);
    row.Write(key);
}

// State and times are not columns of the operation's row but of its detail, which is written
// second because it refers to the operation's key.
void TBakimEmriIslemi::SaveToDB()
{
    TBakimSatiri row("BKMSBIS", FInckeyNo);
    row.SetLog(true);
    row.Set("REFTIP", int(FRefTip));
    row.Set("REFINCKEYNO", FRefId);
    row.Set("SIRANO", FSiraNo);
    row.Set("BKMTIPINCKEYNO", FIslemId);
    row.Set("ACIKLAMA", FAciklama);
    FInckeyNo = row.Write(FInckeyNo);
    WriteOperationDetail(*this);
}

void TBakimEmriIslemi::DeleteFromDB() const
{
    // First what refers to the operation, then the operation itself. Just the last deletion is
    // logged.
    for (const char* table : {"TBLBKMSBISDETAY", "TBLBKMSBISSTOKTRA", "TBLBKMSBISPERTRA"})
        DeleteRows(Sql("DELETE FROM %1 WHERE REF_ISLEM_ID = %2", SqlPiece{table}, FInckeyNo));
    DeleteRows(Sql("DELETE FROM TBLBKMSBIS WHERE INCKEYNO = %1", FInckeyNo), true);
}

// ---- What it uses

void TBakimEmriIslemStogu::SaveToDB()
{
    TBakimSatiri row("BKMSBISSTOKTRA", FInckeyNo);
    row.Set("SIRANO", FSiraNo);
    row.Set("STOKKODU", FStokKodu);
    row.Set("HAREKETTIPI", int(FHareketTipi));
    row.Set("MIKTAR", FMiktar);
    row.Set("BIRIMFIYAT", FBirimFiyat);
    // The operation must have been saved before, as FRefId has to be its key.
    row.Set("REF_ISLEM_ID", FRefId);
    FInckeyNo = row.Write(FInckeyNo);
}

void TBakimEmriIslemStogu::DeleteFromDB() const
{
    DeleteRows(Sql("DELETE FROM TBLBKMSBISSTOKTRA WHERE INCKEYNO = %1", FInckeyNo));
}

void TBakimEmriIslemStogu::PrepareBakiyeAndAsgariStokInfo()
{
    // The balance is entries less exits in the current branch and the maintenance warehouse: 100
    // in and 30 out give 70. The least stock is the highest one among the rows that name no
    // customer. The outer select is on the stock card, so a stock without movements still gives a
    // row.
    const CachedRows stock(Database().run(
        "select (select sum(p.top_giris_mik - p.top_cikis_mik) from stokph p"
        " where p.sube_kodu = k_sube() and p.stok_kodu = s.stok_kodu"
        " and p.depo_kodu = (select coalesce(depo_kodu, 0) from bkmprm)) bakiye,"
        " (select max(asgari_stok) from caristok c where c.stok_kodu = s.stok_kodu and c.cari_kod is null) asgari_stok"
        " from stsabit s where s.stok_kodu = $1",
        {FStokKodu.toStdString()}));
    // For an unknown stock code the members keep what they had.
    if (stock.Found()) {
        FBakiye = stock.Float("BAKIYE");
        FAsgariStok = stock.Float("ASGARI_STOK");
    }
}

void TBakimEmriIslemPersoneli::SaveToDB()
{
    TBakimSatiri row("BKMSBISPERTRA", FInckeyNo);
    row.Set("SIRANO", FSiraNo);
    row.Set("PERINCKEYNO", FPersonelId);
    row.Set("BIRIMUCRET", FSaatlikBirimUcret);
    // The copy from a template brings its own value along; saving the worker here sets it back to
    // 0. The columns for duration are not touched and stay as copied.
    row.Set("ALTERNATIF", 0);
    row.Set("REF_ISLEM_ID", FRefId);
    FInckeyNo = row.Write(FInckeyNo);
}

void TBakimEmriIslemPersoneli::DeleteFromDB() const
{
    DeleteRows(Sql("DELETE FROM TBLBKMSBISPERTRA WHERE INCKEYNO = %1", FInckeyNo));
}
