// Checks records, saves and deletes them.
#include "module/core/format/dates.h"
#include "module/core/rights/data_lock.h"
#include "module/core/session/session.h"
#include "module/core/sql/array_values.h"
#include "module/core/text/text.h"
#include "module/data/writing/record_locks.h"
#include "module/maintenance/engine/notices.h"
#include "module/maintenance/engine/results.h"
#include "module/maintenance/rules/lookups.h"
#include "module/maintenance/rules/numbers.h"

// ---- Rights and locks

TBakimEmriKayitResult EmirYetkisi(const TBakimEmri& order, TProgramOperation operation)
{
    // The date lock of the program in use is asked first, and the right to this very order only if
    // that verdict allows the operation. The text that comes back is therefore that of the first
    // refusal, and both kinds carry the same reason.
    const TBasisClass& session = NeededSession();
    Verdict verdict = CheckDateLockForDate({session.Module(), session.Program()}, operation);
    if (verdict)
        verdict = MayChange({MakBkmModulu, BakimEmriProgrami}, JoinKeyValues(order.GetLogKeyData()), operation);
    return verdict ? TBakimEmriKayitResult() : RefusedOrder(verdict.reason, rmrtEksikYetki);
}

// Key 0 marks a record that is not stored yet: 0 asks for poRecord, 17 would ask for poChange.
// Operations, stocks and workers pass their own key, so a new line on an old order asks for
// poRecord on that order.
static TProgramOperation WriteOf(int key) { return key ? poChange : poRecord; }

static QString OrderIsGone(const TBakimEmri& order)
{
    return Msg(41004, "Another user has deleted maintenance order %1").arg(order.FBakimEmriNo);
}

// Call it inside a transaction, because a "for update" lock lasts only until the transaction ends.
// The request is locked before the order; code that took the two the other way round could
// deadlock with this. An order that is gone raises, and InMaintenanceTransaction turns that into a
// refusal.
void HoldMaintenanceOrder(const TBakimEmri& order)
{
    if (order.FBakimEmriRefTip == mbrtBakimTalep)
        Database().run(
            "select from tblfailureprequisition where inckeyno = $1 for update", {std::to_string(order.FRefId)});
    // A new order has key 0 and no row to hold, so only its request is locked. PostgreSQL allows a
    // select without columns and still returns one row for each match, which is what rows() needs.
    if (order.FInckeyNo
        && !Database()
                .run("select from tblbkmtalep where inckeyno = $1 for update", {std::to_string(order.FInckeyNo)})
                ->rows())
        RaiseWarning(OrderIsGone(order));
}

// This reads without locking the row. It relies on the caller having called HoldMaintenanceOrder:
// BakimIslemiSil locks the same order before it deletes, so it has to wait until the caller's
// transaction ends.
static void HoldOperation(int key)
{
    if (!Database().run("select from tblbkmsbis where inckeyno = $1", {std::to_string(key)})->rows())
        RaiseWarning(Msg(41005, "Another user has deleted the operation"));
}

// ---- Lists

// The saved record takes the place of the older one, and the list stays in the order of numbers.
template <class T> static void KeepInList(std::vector<T>& list, const T& saved, QString T::*number)
{
    // The key decides whether a record is known, not its number, so a record whose number was
    // changed replaces its older copy and then moves to its new place.
    const auto old = std::ranges::find(list, saved.FInckeyNo, &T::FInckeyNo);
    if (old == list.end())
        list.push_back(saved);
    else
        *old = saved;
    std::ranges::stable_sort(list, [&](const T& a, const T& b) { return CompareTextForDB(a.*number, b.*number) < 0; });
}

// The key is passed by value, because the record being deleted may itself be an element of this
// list, which erase_if moves or destroys. A key that is not in the list changes nothing.
template <class T> static void DropFromList(std::vector<T>& list, int key)
{
    std::erase_if(list, [key](const T& record) { return record.FInckeyNo == key; });
}

static QString NotSaved() { return Msg(43, 606, "It could not be saved."); }
static QString NotDeleted() { return Msg(255, 6166, "The record could not be deleted."); }

// ---- An order

static bool IsOrderThere(int key)
{
    return Database().run("select from tblbkmtalep where inckeyno = $1", {std::to_string(key)})->rows();
}

// CheckOrder calls this as an early answer, and BakimEmriKaydet calls it again for a new order
// within the transaction, where the answer counts.
static TBakimEmriKayitResult CheckOrderNumber(const TBakimEmri& order)
{
    if (order.FInckeyNo && !IsOrderThere(order.FInckeyNo))
        return RefusedOrder(OrderIsGone(order), rmrtError);
    // Fifteen characters still pass, sixteen are refused.
    if (order.FBakimEmriNo.size() > 15)
        return RefusedOrder(Msg(43, 655, "The order number is too long"), rmrtBakimEmriNo);
    // Only a new order is compared with the stored ones; a stored order would find its own number
    // here and could not be saved again.
    if (!order.FInckeyNo && BakimEmriNoVarMi(order.FBakimEmriNo))
        return RefusedOrder(Msg(43, 656, "There is another order with this number"), rmrtBakimEmriNo);
    return {};
}

// Each key is tested for 0 before it is looked up, so that the user reads "missing" for an empty
// field and "not found" for a card that does not exist. The kind of machine only chooses the word
// in the text and the place of the lookup.
static TBakimEmriKayitResult CheckMachineAndWorker(const TBakimEmri& order)
{
    const QString kind = order.FMakTip == mtKaynak ? Msg(16, 2660, "Resource") : Msg(43, 104, "Machine");
    if (!order.FMakKayId)
        return RefusedOrder(Msg(43, 675, "%1 is missing").arg(kind), rmrtMakKayKod);
    if (!MakineKaynakVarMi(order.FMakKayId, order.FMakTip))
        return RefusedOrder(Msg(43, 657, "%1 was not found").arg(kind), rmrtMakKayKod);
    if (!order.FPersonelId)
        return RefusedOrder(Msg(43, 39, "The worker is missing"), rmrtPerKod);
    if (!PersonelVarMi(order.FPersonelId))
        return RefusedOrder(Msg(43, 657, "%1 was not found").arg(Msg(43, 105, "Worker")), rmrtPerKod);
    return {};
}

// An open order may lack either date, and both may be equal. Closing it is stricter: the order
// must be stored, have an operation, and end after it began. With 09:00 for both dates an open
// order passes, while a closed one is refused.
static TBakimEmriKayitResult CheckOrderDates(const TBakimEmri& order)
{
    const bool begun = !IsZeroDate(order.FBakimBasTar), ended = !IsZeroDate(order.FBakimBitTar);
    const QString wrongOrder = Msg(43, 611, "The maintenance must end after its beginning");
    if (order.FBakimEmriDurumu != bedrmKapandi)
        return begun && ended && order.FBakimBasTar > order.FBakimBitTar
            ? RefusedOrder(wrongOrder, rmrtBakBitTar)
            : TBakimEmriKayitResult();
    // A new order has key 0 and so cannot have operations, which means that no order can be
    // created closed. BakimEmriKaydet relies on this when it chooses its notice.
    if (!order.FInckeyNo || !EmirIslemVarMi(order.FInckeyNo))
        return RefusedOrder(Msg(43, 450, "An order without operations cannot be closed"), rmrtIslemSayisi);
    if (!begun)
        return RefusedOrder(Msg(43, 609, "The beginning of the maintenance is missing"), rmrtBakBasTar);
    if (!ended)
        return RefusedOrder(Msg(43, 610, "The end of the maintenance is missing"), rmrtBakBitTar);
    if (order.FBakimBitTar <= order.FBakimBasTar)
        return RefusedOrder(wrongOrder, rmrtBakBitTar);
    return {};
}

// A template says whether its work stops the machine.
static bool StopsAsTemplateSays(const TBakimEmri& order)
{
    // Without a template of a known kind there is nothing to contradict, and either answer passes.
    // Otherwise the predicate that fits the order's own answer has to agree.
    const std::optional<int> kind = KindOfTemplate(order.FBakimId);
    return !kind || (order.FDuruslu ? StopsMachine(*kind) : LetsMachineRun(*kind));
}

// This works on the caller's copy and may change its number, so the order is not const. The right
// comes first, so that someone without it learns nothing about numbers or machines. The first
// refusal ends the checks.
static TBakimEmriKayitResult CheckOrder(const TBakimEmriKayitEngine& engine, TBakimEmri& order)
{
    if (TBakimEmriKayitResult right = EmirYetkisi(order, WriteOf(order.FInckeyNo)); !right)
        return right;
    if (order.FBakimEmriNo.isEmpty())
        return RefusedOrder(Msg(43, 37, "The order number is missing"), rmrtEksikYetki);
    // The text as typed is kept, because completing it a second time has to start from the same
    // input and not from the first result.
    const QString typed = order.FBakimEmriNo;
    order.FBakimEmriNo = BakimEmriNoTamamla(typed);
    if (TBakimEmriKayitResult number = CheckOrderNumber(order); !number) {
        // A number typed in full completes to the same text again, and its refusal stands. A
        // different result means that the number came from a series which has moved on meanwhile,
        // so the checks continue with the new one.
        const QString next = BakimEmriNoTamamla(typed);
        if (next == order.FBakimEmriNo)
            return number;
        order.FBakimEmriNo = next;  // somebody has just taken that of the series; the save asks again, under its lock
    }
    for (const auto check : {CheckMachineAndWorker, CheckOrderDates})
        if (TBakimEmriKayitResult result = check(order); !result)
            return result;
    if (!StopsAsTemplateSays(order))
        return RefusedOrder(
            Msg(43, 608, "The template says otherwise whether the machine stands still"), rmrtBakimTipiDuruslu);
    // The callback is optional, and it is not asked when the order has no additional fields.
    if (engine.OnKullaniciTanimliSahaBeforePost && !order.FKullaniciTanimliSahalar.empty()
        && !engine.OnKullaniciTanimliSahaBeforePost(order.FKullaniciTanimliSahalar))
        return RefusedOrder(Msg(43, 696, "The additional fields are not complete"), rmrtKulTanSahaHata);
    return {};
}

// A failure request knows whether it has an order (1), and whether its work is done (2).
static void TellRequest(const TBakimEmri& order, const char* state)
{
    if (order.FBakimEmriRefTip != mbrtBakimTalep)
        return;
    // Callers run this inside their transaction after HoldMaintenanceOrder has locked the request,
    // so the status changes together with the order or not at all.
    TXQuery q;
    q.SetLog(true);
    q.Execute(Sql("UPDATE TBLFAILUREPREQUISITION SET STATUS = %1 WHERE INCKEYNO = %2", state, order.FRefId));
}

// Everything happens on a copy. The caller's record and the list take it over only after the work
// has succeeded, so after a refusal the caller still has his typed number and, for a new order,
// key 0.
TBakimEmriKayitResult TBakimEmriKayitEngine::BakimEmriKaydet(TBakimEmri& pBakimEmri)
{
    const bool isNew = !pBakimEmri.FInckeyNo;
    TBakimEmri order = pBakimEmri;
    if (TBakimEmriKayitResult check = CheckOrder(*this, order); !check)
        return check;
    const QString path = order.OnayYolu(!KorTransaction);

    std::optional<TBakimNumaraKilidi> numbers;  // also of the maintenance record
    // With a transaction of the caller's, the lock on numbers is his to hold. The optional is
    // declared outside the lambda, so it can outlive the commit or rollback inside
    // InMaintenanceTransaction; released earlier, it would let another user pick the same number
    // before this one is visible.
    if (KorTransaction && !order.FBakimTraId)
        numbers.emplace();
    const TBakimEmriKayitResult result = InMaintenanceTransaction(KorTransaction, NotSaved(), [&] {
        TransactionSonundaBirak(numbers);
        HoldMaintenanceOrder(order);
        if (isNew) {  // somebody may have taken it since the check
            // The completion starts again from the caller's text, not from the number that
            // CheckOrder found, because that one may have been taken while this save waited for
            // the lock.
            order.FBakimEmriNo = BakimEmriNoTamamla(pBakimEmri.FBakimEmriNo);
            // EBakimRet carries the field through the rollback. Any other exception would come
            // back as rmrtError, and the screen could not point to the number.
            if (const TBakimEmriKayitResult number = CheckOrderNumber(order); !number)
                throw EBakimRet(number.FMessageString, number.FMessageReasonType);
        }
        order.SaveToDB(path);
        if (isNew)
            LockByDefault({MakBkmModulu, BakimEmriProgrami}, JoinKeyValues(order.GetLogKeyData()));
        // A new or corrected open order writes "1", a closed one "2". Since this runs on each
        // save, an order that is opened again sets its request back to "1".
        TellRequest(order, order.FBakimEmriDurumu == bedrmKapandi ? "2" : "1");
        // A correction of an open order sends no notice. A closed order cannot be new, so the two
        // cases never meet.
        if (isNew || order.FBakimEmriDurumu == bedrmKapandi)
            BakimEmriBildir(order, order.FBakimEmriDurumu == bedrmKapandi ? bbEmirKapandi : bbYeniEmir);
        // If the connection breaks during the commit, the number tells whether the order arrived.
        // This works only for a new order, as the number of an old one is there either way. The
        // number is captured by value, so the question does not depend on this frame.
        if (KorTransaction && isNew)
            Database().settleLostCommitBy([number = order.FBakimEmriNo] { return BakimEmriNoVarMi(number); });
    });
    if (!result)
        return result;
    pBakimEmri = order;
    KeepInList(BakimEmriList, order, &TBakimEmri::FBakimEmriNo);
    return result;
}

TBakimEmriKayitResult TBakimEmriKayitEngine::BakimEmriSil(const TBakimEmri& pBakimEmri)
{
    // With AsksToDelete off the right is not asked, and the caller answers for it.
    const TBakimEmriKayitResult right = AsksToDelete ? EmirYetkisi(pBakimEmri, poDelete) : TBakimEmriKayitResult();
    if (!right)
        return right;
    const int key = pBakimEmri.FInckeyNo;
    const TBakimEmriKayitResult result = InMaintenanceTransaction(KorTransaction, NotDeleted(), [&] {
        HoldMaintenanceOrder(pBakimEmri);
        pBakimEmri.DeleteFromDB();
        // "0" frees the request again, so that a later approval can make another order from it.
        TellRequest(pBakimEmri, "0");
        BakimEmriBildir(pBakimEmri, bbEmirSilindi);
    });
    // The list follows only a success; after a refusal it still shows the order that is still
    // stored.
    if (result)
        DropFromList(BakimEmriList, key);
    return result;
}

// ---- An operation

static TBakimEmriKayitResult CheckOperation(const TBakimEmri& order, const TBakimEmriIslemi& operation)
{
    if (TBakimEmriKayitResult right = EmirYetkisi(order, WriteOf(operation.FInckeyNo)); !right)
        return right;
    if (operation.FSiraNo.isEmpty())
        return RefusedOrder(Msg(43, 622, "The line number is missing"), rmrtIslemSiraNo);
    // Only a new operation is compared, since a stored one would meet its own line number.
    if (!operation.FInckeyNo && EmirIslemSiraNoVarMi(order, operation.FSiraNo))
        return RefusedOrder(Msg(43, 663, "There is another line with this number"), rmrtIslemSiraNo);
    if (!operation.FIslemId)
        return RefusedOrder(Msg(43, 623, "The kind of work is missing"), rmrtIslemKodu);
    if (!BakimTipiVarMi(operation.FIslemId))
        return RefusedOrder(Msg(43, 657, "%1 was not found").arg(Msg(43, 221, "Kind of work")), rmrtIslemKodu);
    // A beginning wants its end; an end alone may stand.
    if (!IsZeroDate(operation.FBasTarihi)
        && (IsZeroDate(operation.FBitTarihi) || operation.FBasTarihi > operation.FBitTarihi))
        return RefusedOrder(Msg(43, 624, "The operation must end after its beginning"), rmrtIslemBitTar);
    return {};
}

TBakimEmriKayitResult TBakimEmriKayitEngine::BakimIslemiKaydet(
    const TBakimEmri& pBakimEmri, TBakimEmriIslemi& pBakimIslemi)
{
    // The checks run before the transaction, so a plain typing mistake takes no locks.
    if (TBakimEmriKayitResult check = CheckOperation(pBakimEmri, pBakimIslemi); !check)
        return check;
    TBakimEmriIslemi operation = pBakimIslemi;
    // An operation without a parent gets the key of this order; one that has a parent already
    // keeps it.
    if (!operation.FRefId)
        operation.FRefId = pBakimEmri.FInckeyNo;
    const TBakimEmriKayitResult result = InMaintenanceTransaction(KorTransaction, NotSaved(), [&] {
        // This raises if the order was deleted since the screen was filled, and otherwise keeps it
        // from being deleted until the operation is written.
        HoldMaintenanceOrder(pBakimEmri);
        operation.SaveToDB();
    });
    if (!result)
        return result;
    pBakimIslemi = operation;
    KeepInList(BakimIslemList, operation, &TBakimEmriIslemi::FSiraNo);
    return result;
}

TBakimEmriKayitResult TBakimEmriKayitEngine::BakimIslemiSil(
    const TBakimEmri& pBakimEmri, const TBakimEmriIslemi& pBakimIslemi)
{
    // Taking an operation away asks for the right to delete on the order, not merely to change it.
    if (TBakimEmriKayitResult right = EmirYetkisi(pBakimEmri, poDelete); !right)
        return right;
    const int key = pBakimIslemi.FInckeyNo;
    const TBakimEmriKayitResult result = InMaintenanceTransaction(KorTransaction, NotDeleted(), [&] {
        HoldMaintenanceOrder(pBakimEmri);
        pBakimIslemi.DeleteFromDB();
    });
    if (result)
        DropFromList(BakimIslemList, key);
    return result;
}

// Sets one state for all operations in BakimIslemList at once, so the list must be filled for the
// right order before the call. A null order skips both the right and the lock.
TBakimEmriKayitResult TBakimEmriKayitEngine::UpdateBakimEmriIslemDurumu(
    const TBakimEmri* pBakimEmri, TBakimEmriIslemDurumu durum)
{
    if (pBakimEmri)
        if (TBakimEmriKayitResult right = EmirYetkisi(*pBakimEmri, poChange); !right)
            return right;
    const TBakimEmriKayitResult result = InMaintenanceTransaction(KorTransaction, NotSaved(), [&] {
        if (pBakimEmri)
            HoldMaintenanceOrder(*pBakimEmri);
        // One statement takes all keys as an array, so the details change together. With an empty
        // list there is nothing to send.
        if (!BakimIslemList.empty())
            Database().run("update tblbkmsbisdetay set durumu = $1 where ref_islem_id = any($2::int[])",
                {std::to_string(durum),
                    ArrayCell(BakimIslemList, [](const auto& each) { return QString::number(each.FInckeyNo); })});
    });
    // The copies in memory follow only after the database has accepted the state.
    if (result)
        for (TBakimEmriIslemi& operation : BakimIslemList)
            operation.FBakimEmriIslemDurumu = durum;
    return result;
}

// ---- A stock of an operation

// A template may say -1, what the stock costs. That stays when the line is corrected.
static bool IsStoredPrice(const TBakimEmriIslemStogu& stock)
{
    // The stored line must have both this key and this price. A line stored with -1 can be saved
    // again with -1, but not with -2, and a new line with key 0 finds no match, so a negative
    // price is refused there.
    return Database()
        .run(Sql(
            "select from tblbkmsbisstoktra where inckeyno = %1 and birimfiyat = %2", stock.FInckeyNo, stock.FBirimFiyat)
                 .toStdString())
        ->rows();
}

static TBakimEmriKayitResult CheckStockLine(
    const TBakimEmri& order, const TBakimEmriIslemi& operation, const TBakimEmriIslemStogu& stock)
{
    if (TBakimEmriKayitResult right = EmirYetkisi(order, WriteOf(stock.FInckeyNo)); !right)
        return right;
    if (stock.FSiraNo.isEmpty())
        return RefusedOrder(Msg(43, 622, "The line number is missing"), rmrtIslemStoguSiraNo);
    if (!stock.FInckeyNo && IslemStoguSiraNoVarMi(operation, stock.FSiraNo))
        return RefusedOrder(Msg(43, 663, "There is another line with this number"), rmrtIslemSiraNo);
    if (stock.FStokKodu.isEmpty())
        return RefusedOrder(Msg(43, 629, "The stock is missing"), rmrtIslemStoguStokKodu);
    // This sees only what the caller's record knows. NeedStockLineWithoutDocument asks the
    // database again inside the transaction.
    if (!stock.FBelgeNo.isEmpty())
        return RefusedOrder(Msg(43, 630, "A document was made of this line already"), rmrtIslemStoguBelgeAcilmis);
    // A quantity of 0 is allowed.
    if (stock.FMiktar < 0)
        return RefusedOrder(Msg(43, 631, "The quantity cannot be below 0"), rmrtIslemStoguMiktar);
    if (stock.FBirimFiyat < 0 && !IsStoredPrice(stock))
        return RefusedOrder(Msg(43, 632, "The price cannot be below 0"), rmrtIslemStoguBirimFiyat);
    return {};
}

// The document may have been made after the caller read his line, so the stored row decides. A
// null belgeno does not match the condition and counts as no document, and key 0 of a new line
// finds no row.
static void NeedStockLineWithoutDocument(int key)
{
    if (Database()
            .run("select from tblbkmsbisstoktra where inckeyno = $1 and belgeno <> ''", {std::to_string(key)})
            ->rows())
        throw EBakimRet(Msg(43, 630, "A document was made of this line already"), rmrtIslemStoguBelgeAcilmis);
}

TBakimEmriKayitResult TBakimEmriKayitEngine::BakimIslemStoguKaydet(
    const TBakimEmri& pBakimEmri, const TBakimEmriIslemi& pBakimIslemi, TBakimEmriIslemStogu& pBakimIslemStogu)
{
    if (TBakimEmriKayitResult check = CheckStockLine(pBakimEmri, pBakimIslemi, pBakimIslemStogu); !check)
        return check;
    TBakimEmriIslemStogu stock = pBakimIslemStogu;
    if (!stock.FRefId)
        stock.FRefId = pBakimIslemi.FInckeyNo;
    const TBakimEmriKayitResult result = InMaintenanceTransaction(KorTransaction, NotSaved(), [&] {
        HoldMaintenanceOrder(pBakimEmri);
        // The order is held first, and only then is the operation looked up; the other way round
        // it could vanish between the two steps.
        HoldOperation(stock.FRefId);
        NeedStockLineWithoutDocument(stock.FInckeyNo);
        stock.SaveToDB();
        // This runs on the copy and before the hand-over, so that the caller's record and the list
        // entry both get what it sets. If it raises, the save has failed, too.
        stock.PrepareBakiyeAndAsgariStokInfo();
    });
    if (!result)
        return result;
    pBakimIslemStogu = stock;
    KeepInList(BakimIslemStoklariList, stock, &TBakimEmriIslemStogu::FSiraNo);
    return result;
}

TBakimEmriKayitResult TBakimEmriKayitEngine::BakimIslemStoguSil(
    const TBakimEmri& pBakimEmri, const TBakimEmriIslemStogu& pBakimIslemStogu)
{
    if (TBakimEmriKayitResult right = EmirYetkisi(pBakimEmri, poDelete); !right)
        return right;
    const int key = pBakimIslemStogu.FInckeyNo;
    const TBakimEmriKayitResult result = InMaintenanceTransaction(KorTransaction, NotDeleted(), [&] {
        HoldMaintenanceOrder(pBakimEmri);
        // Someone whose record shows the document number may delete the line without this
        // question.
        if (pBakimIslemStogu.FBelgeNo.isEmpty())  // who does not know of its document would have it issued again
            NeedStockLineWithoutDocument(key);
        pBakimIslemStogu.DeleteFromDB();
    });
    if (result)
        DropFromList(BakimIslemStoklariList, key);
    return result;
}

// ---- A worker of an operation

TBakimEmriKayitResult TBakimEmriKayitEngine::BakimIslemPersoneliKaydet(
    const TBakimEmri& pBakimEmri, const TBakimEmriIslemi& pBakimIslemi, TBakimEmriIslemPersoneli& pBakimIslemPersoneli)
{
    // The right is judged by the worker line's own key: a new line needs poRecord on the order, an
    // old one poChange.
    if (TBakimEmriKayitResult right = EmirYetkisi(pBakimEmri, WriteOf(pBakimIslemPersoneli.FInckeyNo)); !right)
        return right;
    if (pBakimIslemPersoneli.FSiraNo.isEmpty())
        return RefusedOrder(Msg(43, 622, "The line number is missing"), rmrtIslemPersoneliSiraNo);
    if (!pBakimIslemPersoneli.FPersonelId)
        return RefusedOrder(Msg(43, 633, "The worker is missing"), rmrtIslemPersoneliPersonelKodu);
    TBakimEmriIslemPersoneli worker = pBakimIslemPersoneli;
    if (!worker.FRefId)
        worker.FRefId = pBakimIslemi.FInckeyNo;
    const TBakimEmriKayitResult result = InMaintenanceTransaction(KorTransaction, NotSaved(), [&] {
        HoldMaintenanceOrder(pBakimEmri);
        // Order and operation are both confirmed before the write, so that no worker line is left
        // without its parent.
        HoldOperation(worker.FRefId);
        worker.SaveToDB();
    });
    if (!result)
        return result;
    pBakimIslemPersoneli = worker;
    KeepInList(BakimIslemPersonelleriList, worker, &TBakimEmriIslemPersoneli::FSiraNo);
    return result;
}

TBakimEmriKayitResult TBakimEmriKayitEngine::BakimIslemPersoneliSil(
    const TBakimEmri& pBakimEmri, const TBakimEmriIslemPersoneli& pBakimIslemPersoneli)
{
    if (TBakimEmriKayitResult right = EmirYetkisi(pBakimEmri, poDelete); !right)
        return right;
    // Only the order is held here. The operation need not be looked up, because nothing new is
    // attached to it.
    const int key = pBakimIslemPersoneli.FInckeyNo;
    const TBakimEmriKayitResult result = InMaintenanceTransaction(KorTransaction, NotDeleted(), [&] {
        HoldMaintenanceOrder(pBakimEmri);
        pBakimIslemPersoneli.DeleteFromDB();
    });
    if (result)
        DropFromList(BakimIslemPersonelleriList, key);
    return result;
}
