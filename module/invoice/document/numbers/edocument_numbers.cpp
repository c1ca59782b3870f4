// Last numbers of the e-document series, and the record of an e-document tied to its document.
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/links/moved_costs.h"
#include "module/invoice/document/links/goods_beside.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/lines/waybills/waybill_parking.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/save/shared_waybills.h"
#include "platform/base/errors.h"
#include "platform/database/errors.h"
#include "platform/database/joined_transaction.h"
#include "platform/system/error_log.h"

// The tip and ftirsip columns hold a kind as this one character.
static std::string Letter(TAltFat kind) { return std::string(1, AltFatKod[kind]); }
// No row and a null both come back as an empty string, which the callers test with isEmpty. A
// select of max() gives one row even where nothing matches, and its null lands here.
static QString FirstText(const db::Result& rows)
{
    return rows.rows() ? QString::fromUtf8(rows.text(0, 0).value_or("")) : QString();
}

static const TSpecialParam numbersOfBranch{"EFATURA", "EFATNOSUBELERDEORTAK", 43966,
    "All branches share the numbers of e-documents. The value", TSpecialParam::Whole};

// Branches may share their series: then the setting names the branch that keeps the numbers.
int GetEfatNoSubeKodu()
{
    return numbersOfBranch.IsOn() ? StrToIntNoSeparators(numbersOfBranch.Value()) : NeededSession().Branch();
}

// Reads the last number and, with Artir, counts it up in No alone. Nothing is stored or reserved:
// until one of the update functions has written the number, a second caller gets the same one.
void GetLastEfatNo(TXQuery& q, const QString& Seri, TAltFat AltFat, TGnlFatNo& No, bool Artir)
{
    const auto last = q.DataBase().run("select numara from tblefatuno where sube_kodu=$1 and seri=$2 and tip=$3",
        {std::to_string(GetEfatNoSubeKodu()), Seri.toStdString(), Letter(AltFat)});
    No = FirstText(*last);
    // Nothing stored yet, or an empty number: the series followed by zeros stands for the last
    // number, so that the increment has something to count from.
    if (No.isEmpty())
        No = Seri + QString(14, '0');
    if (Artir)
        No = IncBelgeNo15(No);
    // A leading blank becomes a zero, whether the number was counted up or not.
    if (No.startsWith(' '))
        No[0] = '0';
}

// One row a branch, kind and series. With onlyForward a later number stays.
static void Write(TXQuery& q, const char* table, int branch, const QString& series, TAltFat kind, const QString& number,
    bool onlyForward)
{
    TKorvanBaseDbConnection& database = q.DataBase();
    // Both statements below take these four values in this order.
    const db::Cell values[] = {number.toStdString(), std::to_string(branch), series.toStdString(), Letter(kind)};
    const std::string name = table;
    // Update first, insert only where no row was touched. With onlyForward, no touched row has two
    // meanings: there is none, or it holds an equal or later number. If 12 is stored and 10 is
    // offered, the update skips the row, the insert meets the unique key and 12 stays. The
    // comparison is one of text, so it holds for numbers of equal length. A null counts as a
    // blank, lower than any number.
    if (database
            .run("update " + name + " set numara=$1 where sube_kodu=$2 and seri=$3 and tip=$4"
                    + (onlyForward ? " and coalesce(numara,' ')<$1" : ""),
                values)
            ->affected())
        return;
    try {
        database.run("insert into " + name + " (numara,sube_kodu,seri,tip) values ($1,$2,$3,$4)", values);
    } catch (const EDuplicateKeyError&) {  // it is there, with a later number
    }
}

static void WriteEfatNo(TXQuery& q, const QString& series, TAltFat kind, QString number, bool onlyForward)
{
    const int branch = GetEfatNoSubeKodu();
    // The number that was passed in is dropped for the highest one among the documents. That may
    // be lower than the stored one, as after the last document was deleted, so onlyForward has to
    // be off or the row would never go back. With no document left, an empty number is written,
    // and GetLastEfatNo then begins again from zeros.
    if (LastNumberInUse.IsOn()) {  // what stands in the documents counts
        // Where branches share the series, $3 is true and lifts the condition on the branch, so
        // the documents of all of them are searched.
        const bool shared = numbersOfBranch.IsOn();
        number = FirstText(*q.DataBase().run(
            "select max(fatirs_no) from tblfatuirs where ftirsip=$1 and left(fatirs_no,3)=$2 and ($3 or sube_kodu=$4)",
            {Letter(kind), series.toStdString(), shared ? "t" : "f", std::to_string(branch)}));
        onlyForward = false;
    }
    Write(q, "tblefatuno", branch, series, kind, number, onlyForward);
}

// Writes at once on the connection of q, and may also lower the stored number. An error ends here
// and is told only by false, so the caller has to look at the result.
bool UpdateEfatNo(TXQuery& q, const QString& Seri, TAltFat AltFat, const TGnlFatNo& No)
{
    try {
        WriteEfatNo(q, Seri, AltFat, No, false);
        return true;
    } catch (const std::exception&) {
        return false;
    }
}

bool NumberedAsEDocument(TGnlFat& fat, TAltFat kind)
{
    // For a sales invoice the customer decides which switch counts: EFaturaVar if he takes
    // e-invoices, EARSIVUYGULANSIN if not.
    const bool invoice = kind == afSFat && (fat.EFaturaCarisiMi() ? fat.EFaturaVar : fat.Prm.EARSIVUYGULANSIN == 'E');
    const bool waybill = fat.Prm.EIRSALIYE && fat.Ust.EBelgeKont == 1
        && OneOf(kind, {afSIrs, afDepo, afLokalDepo, afAmbarC});
    // The last test does not look at the kind that was passed in.
    return invoice || waybill || IsIhracatKayitli(fat);
}

// After the document's commit, as with the other series: nobody waits for the row, and of two savers the higher number
// stays.
bool UpdateEfatNoTek(const QString& Seri, TAltFat AltFat, const TGnlFatNo& No)
{
    // Series and number are captured by value, because this runs when the function has long
    // returned. After a rollback nothing is written, and the session may have ended by then.
    NeededSession().Connection().atEnd([=](bool committed) {
        if (!committed || !CurrentSession())
            return;
        // The document is committed already, so a failure here is logged and goes no further.
        try {
            TXQuery q;
            WriteEfatNo(q, Seri, AltFat, No, true);
        } catch (const std::exception& error) {
            LogError("last number " + No, QString::fromUtf8(error.what()));
        }
    });
    // True says only that the write is queued, not that it succeeded.
    return true;
}

// ---- Answers to received e-waybills

void GetEIrsYanitNo(const QString& Seri, bool Artir, const QString& Referans, QString& No)
{
    // The year is characters 4 to 7 of a number: from ABC2024000000012 comes 2024, and with series
    // ABC the start is ABC2024000000000, 16 characters.
    const QString year = Referans.isEmpty() ? QString::number(QDate::currentDate().year()) : Referans.mid(3, 4),
                  first = Seri + year + QString(9, '0');
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    // Each branch keeps its last number, but all answer in the one series of the company.
    No = FirstText(*database.run("select max(numara) from tbleirsyanitno where seri=$1", {Seri.toStdString()}));
    // An empty result has no year either, so it takes this way too. The answers themselves are
    // then searched for the highest number that begins with series and year.
    if (No.mid(3, 4) != year)  // the numbers begin again with each year
        No = FirstText(
            *database.run("select max(y.yedek9) from tblefatyanit y join tblefatzarf z on z.zarfid=y.zarfid where "
                          "z.profileid=4 and z.ftirsip=4 and z.zarftip=1 and z.tip=2 and left(y.yedek9,7)=$1",
                {(Seri + year).toStdString()}));
    if (No.isEmpty())
        No = first;
    // If no answer of that year was found, ABC2024000000000 is counted up to ABC2024000000001.
    if (Artir)
        No = IncBelgeNo16(No);
}

// Stores under the session's own branch and overwrites a later number as well, while
// GetEIrsYanitNo reads the highest of all branches.
bool UpdateEIrsYanitNo(TXQuery& q, const QString& Seri, TAltFat AltFat, const QString& No)
{
    try {
        Write(q, "tbleirsyanitno", NeededSession().Branch(), Seri, AltFat, No, false);
        return true;
    } catch (const std::exception&) {
        return false;
    }
}

void InsertEIrsYanitKalem(const QString& YanitId, const std::vector<TEIrsaliyeYanitKalemObj>& Kalemler)
{
    // The values of each row below have to stand in the order of these columns.
    static const std::string kColumns[] = {"refyanitid", "kalem_sirano", "stok_kodu", "stok_isim", "irsaliye_miktar",
        "irsaliye_olcubr", "ret_miktar", "ret_olcubr", "eksik_miktar", "eksik_olcubr", "fazla_miktar", "fazla_olcubr",
        "teslim_miktar", "teslim_olcubr", "kalem_aciklama", "durum"};
    std::vector<std::vector<db::Cell>> rows;
    const auto text = [](const QString& value) { return value.isEmpty() ? db::Cell() : db::Cell(value.toStdString()); };
    // Fixed notation with eight decimals and a point: 0.00001 is sent as 0.00001000, not as 1e-05.
    const auto number = [](double value) { return db::Cell(QString::number(value, 'f', 8).toStdString()); };
    for (const TEIrsaliyeYanitKalemObj& k : Kalemler)
        rows.push_back({text(YanitId), std::to_string(k.FSiraNo), text(k.FStokKod), text(k.FStokAdi),
            number(k.FIrsaliyeMiktar), text(k.FIrsaliyeOlcuBr), number(k.FRejectedQuantity),
            text(k.FRejectedQuantityOlcuBr), number(k.FShortQuantity), text(k.FShortQuantityOlcuBr),
            number(k.FOverSupplyQuantity), text(k.FOverSupplayQuantityOlcuBr), number(k.FReceivedQuantity),
            text(k.FReceivedQuantityOlcuBr), text(k.FKalemAciklama), std::to_string(k.FDurum)});
    if (!rows.empty())
        NeededSession().Connection().insertMany("tbleirsyanitkalem", kColumns, rows);
}

// ---- The record of a received e-document and the document that was made from it

// They count from the day of the waybills that the purchase is tied to, or no longer is.
static void FollowItsGoods(const TGnlFat& purchase)
{
    // The goods lines carry the supplier's code in sthar_aciklama; number and kind alone would
    // also hit another supplier's document.
    LetCostsFollow(Sql("sube_kodu=%1 and sthar_ftirsip=%2 and fisno=%3 and sthar_aciklama=%4", int(purchase.FSube_Kodu),
        QChar(AltFatKod[purchase.FAltFat]), purchase.Ust.FatIrs_No, purchase.Ust.Cari.Kod));
}

// The e-record knows afAmbarG and afSAIrs only as "4", while the document's own tables keep their
// real letters. Queries on tblefatura therefore need this function, those on tblfatuirs need
// Letter.
static std::string RecordLetter(TAltFat kind) { return kind == afAmbarG || kind == afSAIrs ? "4" : Letter(kind); }

// The record waits again, and the copy of its header shows its own values. `which` is a condition on $5: the document
// stays, and stands for another record.
static bool Release(TGnlFat& document, const std::string& which = {}, const db::Cell& value = {})
{
    const TUstBilgiler& u = document.Ust;
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    std::vector<db::Cell> values{RecordLetter(u.FtIrSip), u.Cari.Kod.toStdString(), u.FatIrs_No.toStdString(),
        std::to_string(document.FSube_Kodu)};
    if (!which.empty())
        values.push_back(value);
    const auto record = database.run(
        "select inckeyno from tblefatura where ftirsip=$1 and cari_kodu=$2 and fatirs_no=$3 and sube_kodu=$4" + which,
        values);
    // The keys were read before the loop, since the first update clears the very columns by which
    // the records were found.
    for (size_t row = 0; row < record->rows(); row++) {
        const db::Cell key = std::string(*record->text(row, 0));
        const bool waybill = RecordLetter(u.FtIrSip) == "4";
        // A null number marks the record as free: UpdateEfaturaNo takes such records.
        database.run("update tblefatura set fatirs_no=null, cari_kodu=null where inckeyno=$1", {key});
        database.run(std::string(waybill ? "update tbleirsmas set supp_cari_isim" : "update tblefatmas set cari_isim")
                + "=e.sendername, fatirs_no=e.gib_fatirs_no, carikod=e.sendervno from tblefatura e"
                  " where e.inckeyno=$1 and efatinckeyno=$1",
            {key});
        // Only where the document stays does it matter what its goods cost and which waybills it
        // names. ReleaseEfaturaRecord passes no condition and skips this.
        if (!which.empty() && u.FtIrSip == afAFat) {
            FollowItsGoods(document);
            GiveBackNamedWaybills(document);
        }
    }
    return record->rows() > 0;
}

void UpdateEfaturaNo(TGnlFat& Fat, const std::optional<QStringList>& Irsaliyeler)
{
    if (Fat.fFatnoLinkedEfatnoId <= 0)
        return;
    const TUstBilgiler& u = Fat.Ust;
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    const db::Cell key = std::to_string(Fat.fFatnoLinkedEfatnoId), number = u.FatIrs_No.toStdString(),
                   customer = u.Cari.Kod.toStdString(), letter = RecordLetter(u.FtIrSip);
    // Other records of this document are let go first, so that it stands for one at most. The
    // chosen one is excepted, as it may be tied to the document already.
    Release(Fat, " and inckeyno<>$5", key);
    const bool waybill = u.FtIrSip == afAIrs || u.FtIrSip == afAmbarG;
    // Test and claim are one statement, so two users cannot both take the record. It must be free
    // or already bear this number and account, which lets the same document be saved again.
    const auto taken = database.run(
        std::string("update tblefatura set fatirs_no=$1, ftirsip=$2, cari_kodu=$3") + (waybill ? ", yedek4=3" : "")
            + " where inckeyno=$4 and (fatirs_no is null or fatirs_no=$1 and cari_kodu=$3) returning gib_fatirs_no, "
              "sendervno",
        {number, letter, customer, key});
    if (!taken->affected())  // somebody has booked it since it was chosen
        RaiseWarning(Msg(31456, "The e-invoice is gone, or stands for another record."));
    // Here the document's own letter is needed, not that of the record. The header is only
    // updated, so one that is not stored yet gets no official number.
    database.run("update tblfatuirs set gib_fatirs_no=(select gib_fatirs_no from tblefatura where inckeyno=$1) where "
                 "ftirsip=$2 and cari_kodu=$3 and fatirs_no=$4 and sube_kodu=$5",
        {key, Letter(u.FtIrSip), customer, number, std::to_string(Fat.FSube_Kodu)});
    database.run("update tblefatzarf set cari_kodu=$1 from tblefatura e where e.inckeyno=$2 and "
                 "tblefatzarf.zarfid=e.zarfid and tblefatzarf.sube_kodu=e.sube_kodu",
        {customer, key});
    // A caller who passes the list has held these waybills already, so they are only set aside.
    // Otherwise they are looked up and held first, and the costs follow afterwards.
    if (Irsaliyeler)
        SetWaybillsAside(Fat, *Irsaliyeler);
    else {
        if (const QStringList waybills = WaybillsBeside(Fat); !waybills.isEmpty()) {
            HoldWaybills(Fat, waybills);
            SetWaybillsAside(Fat, waybills);
            FollowItsGoods(Fat);
        }
        ShareWaybillsOnceTied(Fat);
    }
    // The statement that claimed the record also returned its official number and the sender's
    // number, which are used here.
    if (u.FtIrSip == afAIrs)
        SetAsideForItsInvoices(Fat, FirstText(*taken), QString::fromUtf8(taken->text(0, 1).value_or("")));
}

void ReleaseEfaturaRecord(TGnlFat& Fat)
{
    // Record and header copy change in one transaction. It is committed before the message, so
    // that this block does not keep it open while the dialog waits.
    db::JoinedTransaction releasing(Database());
    const bool released = Release(Fat);
    releasing.commit();
    if (released)
        ShowMessageDialog(Msg(1644, "The e-document no longer belongs to this"), 2);
}

void ReleaseRenumberedRecord(TGnlFat& document)
{
    // Records with the same official number stay tied, and so do those with none, since a
    // comparison with null selects no row.
    Release(document, " and gib_fatirs_no<>$5", document.Ust.Gib_Fatirs_No.toStdString());
}
