/*
 * Reads, checks, saves, deletes and decides on failure requests. The list is read when it is first
 * needed and then kept in step with what is written. Saving, deleting and deciding each run in a
 * TKorBolum, which opens a transaction or leaves that to the caller; notices are given before its
 * commit, and the results reach the list after it. An approval makes a maintenance order through
 * TBakimEmriKayitEngine, and a rejection takes back one that has no operations yet.
 */
#include "module/maintenance/engine/requests.h"
#include "module/conditions/fields/field_panels.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/text/text.h"
#include "module/maintenance/engine/notices.h"
#include "module/maintenance/engine/orders.h"
#include "module/maintenance/rules/lookups.h"
#include "module/maintenance/rules/numbers.h"
#include "module/ui/mail/send.h"
#include "platform/ui/questions.h"

// The right to control requests is asked here. Visible and Onay_Red go by this answer and do not
// ask again.
TTalepEngine::TTalepEngine(TTalepEngineParam pTalepEngineParam)
    : KontrolYetkisi(CheckDateLockForDate({MakBkmModulu, TalepKontrolProgrami}, poOther).allowed),
      param(std::move(pTalepEngineParam))
{}

// ---- The list

static SqlPiece And(const SqlPiece& condition)
{
    // The brackets keep an Or inside the condition from widening the whole: "A = 1 Or B = 2"
    // becomes " And (A = 1 Or B = 2)". The result needs a condition before it, and an empty one
    // adds nothing.
    return {condition.text.trimmed().isEmpty() ? QString() : " And (" + condition.text + ')'};
}

SqlPiece TTalepEngine::Visible() const
{
    // Whoever has no right to control is held to the requests he owns. For the others the piece is
    // empty, which And turns into no restriction.
    return {KontrolYetkisi ? QString() : Sql("OWNER = %1", QString::number(NeededSession().User()))};
}

TTalep TTalepEngine::Oku(TXQuery& row) const
{
    // Whatever goes wrong while a row is read, the company's fields included, leaves as one type
    // of exception with the first message kept in it.
    try {
        TTalep talep = TTalep::SatirdanOku(row);
        if (param.KullaniciTanimliSaha)
            talep.KullaniciTanimliSahalar = param.KullaniciTanimliSaha->GetNewCustCtrlItemsInstance(row);
        return talep;
    } catch (const std::exception& error) {
        throw ENesnelestirmeHatasi("Talep nesneleştirme hatası : " + QString(error.what()));
    }
}

static QString ListStatement(bool ownFields, const SqlPiece& condition)
{
    // "1 = 1" is there so that each further condition can begin with And. Newest come first, and
    // the key decides between equal dates; Kaydet relies on this order when it puts a new request
    // at the front.
    return Sql("Select * From FAILUREPREQUISITIONEKR%1 Where 1 = 1%2 Order By KAYITTARIHI Desc, INCKEYNO Desc",
        SqlPiece{ownFields ? " Left Join FAILUREPREQUISITIONEK On FAILUREPREQUISITION_ID = INCKEYNO" : ""}, condition);
}

void TTalepEngine::ListeyiDoldur(const SqlPiece& filter, int newest)
{
    // TalepList passes param.FilterSql itself, which is then merely assigned to itself. Another
    // filter is kept for later.
    param.FilterSql = filter;
    // The records are destroyed here, so pointers from TalepGetir must not be used after the list
    // is read again.
    list.clear();
    listed = true;
    TXQuery q;
    // Zero means no limit. As the limit follows Order By, 50 gives the 50 newest that the user may
    // see and the filter lets through.
    const QString limit = newest ? Sql(" Limit %1", newest) : QString();
    for (q.RecSQL(ListStatement(param.KullaniciTanimliSaha, {And(Visible()).text + And(filter).text}) + limit);
         !q.Eof(); q.Next())
        list.push_back(std::make_unique<TTalep>(Oku(q)));
}

std::vector<std::unique_ptr<TTalep>>& TTalepEngine::TalepList()
{
    if (!listed)
        ListeyiDoldur(param.FilterSql);
    return list;
}

static QString GoneText(const QString& code)
{
    return Msg(41200, "Failure request %1 was not found. Another user may have deleted it").arg(code);
}

TTalep TTalepEngine::Stored(int key) const
{
    TXQuery q;
    // The same statement as for the list, so the record has the same fields. Visible is not
    // applied: callers have just written the row or locked it. Inside the transaction this also
    // reads what is not committed yet.
    if (!q.RecSQL(ListStatement(param.KullaniciTanimliSaha, And({Sql("INCKEYNO = %1", key)}))))
        throw ETalepEngineError(GoneText({}));
    return Oku(q);
}

TTalep* TTalepEngine::TalepGetir(const QString& aCode)
{
    const auto found = std::ranges::find_if(
        TalepList(), [&](const auto& talep) { return SameCode(talep->CODE, aCode); });
    // The list holds pointers to records, so the one returned stays good when others are added or
    // removed. It ends when its own request is deleted or the list is read again.
    return found == list.end() ? nullptr : found->get();
}

TTalep* TTalepEngine::TalepGetir(int index)
{
    // The negative index is refused before the cast, which would make a huge number of it.
    // TalepList in the comparison also sees to it that the list is read before it is indexed.
    return index < 0 || size_t(index) >= TalepList().size() ? nullptr : list[size_t(index)].get();
}

// ---- Checks

static bool HasRow(const char* sql, const QString& value) { return Database().run(sql, {value.toStdString()})->rows(); }

std::optional<TMakineBilgisi> TTalepEngine::CheckMachineInfo(int INCKEYNO, int maktip)
{
    // The kind decides in which table the key is looked up, since the same key may exist in both.
    // Both selects name their columns alike, so one way of reading them is enough.
    const CachedRows machine(Database().run(maktip == mtMakine
            ? "select sirketkodu, demir_kodu kod, demir_ismi ad from mrpmakine where inckeyno = $1"
            // of the resources only tools break down
            : "select sirketkodu, kaynak_kodu kod, kaynak_ismi ad from uretkaynak where inckeyno = $1"
              " and kaynaktipi = 'D'",
        {std::to_string(INCKEYNO)}));
    if (!machine.Found())
        return {};
    return TMakineBilgisi{machine.Text("SIRKETKODU"), machine.Text("KOD"), machine.Text("AD")};
}

bool TTalepEngine::CheckPersonelInfo(int INCKEYNO) { return PersonelVarMi(INCKEYNO); }

bool TTalepEngine::CheckDeparmentInfo(const QString& Departman)
{
    // A department has no table of its own in this test: it exists when at least one station names
    // it.
    return HasRow("select from istasyon where departman = $1 limit 1", Departman);
}

std::optional<QString> TTalepEngine::CheckFailureInfo(const QString& Ariza)
{
    // A failure code that is not active counts as not found, so a request that names it cannot be
    // saved, not even one saved earlier.
    const CachedRows failure(Database().run(
        "select aciklama from uakarizasabit where arizakodu = $1 and aktif = 'E'", {Ariza.toStdString()}));
    return failure.Found() ? std::optional(failure.Text("ACIKLAMA")) : std::nullopt;
}

bool TTalepEngine::EkBilgilerKontrolu(const TTalep& pTalep) const
{
    // True means that the handler refused the fields. Without a handler, or without such fields,
    // the answer is false.
    return param.OnKullaniciTanimliSahaBeforePost && !pTalep.KullaniciTanimliSahalar.empty()
        && !param.OnKullaniciTanimliSahaBeforePost(pTalep.KullaniciTanimliSahalar);
}

static bool TalepNoVarMi(const QString& code)
{
    // Looks at the requests of all owners, whatever the user may see, because a number must not be
    // used twice.
    return HasRow("select from failureprequisition where code = $1", code);
}

void TTalepEngine::Check(TTalep& talep) const
{
    // The number proposed for a new request may have been taken meanwhile; then it gets a fresh
    // one. This is why Kaydet takes the number lock before it checks. A stored request keeps its
    // number.
    if (!talep.INCKEYNO && TalepNoVarMi(talep.CODE))
        talep.CODE = YeniArizaTalepNo();
    // Must come before CheckMachineInfo, which picks the table by it. Every value other than
    // mtMakine becomes mtKaynak.
    talep.MAKTIP = talep.MAKTIP == mtMakine ? mtMakine : mtKaynak;
    if (talep.CODE.isEmpty())
        throw ETalepEngineError(Msg(43, 41, "The request number is missing"), "CODE");
    if (!talep.MAKINCKEYNO)
        throw ETalepEngineError(Msg(43, 25, "The machine is missing"), "MAKINCKEYNO");
    if (!talep.PERINCKEYNO)
        throw ETalepEngineError(Msg(43, 633, "The worker is missing"), "PERINCKEYNO");
    if (!CheckMachineInfo(talep.MAKINCKEYNO, talep.MAKTIP))
        throw ETalepEngineError(Msg(43, 29, "The machine was not found"), "MAKINCKEYNO");
    if (!CheckPersonelInfo(talep.PERINCKEYNO))
        throw ETalepEngineError(Msg(43, 677, "The worker was not found"), "PERINCKEYNO");
    // Department and failure code may be left empty, and are looked up only when given. Machine
    // and worker are required.
    if (!talep.DEPARTMAN.isEmpty() && !CheckDeparmentInfo(talep.DEPARTMAN))
        throw ETalepEngineError(Msg(43, 678, "The department was not found"), "DEPARTMAN");
    if (!talep.ARIZAKODU.isEmpty() && !CheckFailureInfo(talep.ARIZAKODU))
        throw ETalepEngineError(Msg(43, 679, "The failure code was not found"), "ARIZAKODU");
}

// ---- Saving and deleting

namespace {
class TTalepSatiri : public TXQuery {  // one row that is written: the stored one, or a new one
public:
    // The stored row stays locked until the transaction ends.
    TTalepSatiri(const QString& view, const SqlPiece& stored)
    {
        // Rows are read through the view but written to the table of the same name with TBL before
        // it, whose sequence is named after it too.
        TableName = "TBL" + view;
        SequenceName = TableName + "_SEQ";
        MasterFields.SetText("INCKEYNO");
        RightChecking = false;  // callers know whose right it takes
        GetLastRecordId = true;
        AfterInsertOpr = aiNone;
        SetLog(true);
        const bool isNew = stored.text.isEmpty();
        // For a new row "1 = 2" finds nothing, yet the query has the columns that Insert needs.
        SQL.SetText(Sql("SELECT * FROM %1 WHERE %2", SqlPiece{view}, isNew ? SqlPiece{"1 = 2"} : stored));
        isNew ? Open() : Open(TableName, stored.text);
        if (isNew)
            Insert();
    }
};

class TKorBolum {  // the engine's own transaction, or the caller's one
public:
    TKorBolum(bool own, bool takesNumbers)
    {
        // The number lock is taken before the transaction starts. With the caller's transaction
        // neither is made here, and the caller must hold the lock.
        if (own && takesNumbers)
            numbers.emplace();
        if (own)
            transaction.emplace(Database());
        TransactionSonundaBirak(numbers);
    }
    TKorBolum(const TKorBolum&) = delete;
    void Commit(std::function<bool()> isThere)
    {
        // In the caller's transaction nothing is committed here; the work stands or falls with his
        // commit.
        if (!transaction)
            return;
        // Each caller hands in a test that looks in the database for the effect of its own work,
        // and it has to be set before the commit. For a deletion the effect is that the code is
        // gone.
        Database().settleLostCommitBy(std::move(isThere));
        transaction->commit();
    }
private:
    // Declared before the transaction and so destroyed after it: when the work fails, the
    // transaction ends first and the numbers are released after it.
    std::optional<TBakimNumaraKilidi> numbers;
    std::optional<db::Transaction> transaction;
};
}

void TTalepEngine::WriteRow(TTalep& talep) const
{
    const bool isNew = !talep.INCKEYNO;
    // With Visible in the condition, the request of another owner is not found by a user without
    // the right to control, and is reported as gone.
    TTalepSatiri row(
        "FAILUREPREQUISITION", isNew ? SqlPiece{} : SqlPiece{Sql("INCKEYNO = %1%2", talep.INCKEYNO, And(Visible()))});
    if (row.IsEmpty() && !isNew)
        throw ETalepEngineError(GoneText(talep.CODE));
    talep.SatiraYaz(row);
    // The hook runs when the fields are filled but the row is not yet written, inside the
    // transaction. If it throws, nothing is posted.
    if (BeforeKaydet)
        BeforeKaydet();
    row.Post();
    if (AfterKaydet)
        AfterKaydet();
    // The key exists only after Post, and the company's fields below are stored under it.
    if (isNew)
        talep.INCKEYNO = row.LastRecordId;
    if (!talep.KullaniciTanimliSahalar.empty())
        SaveCustCtrlItems(
            "TBLFAILUREPREQUISITIONEK", "FAILUREPREQUISITION_ID", talep.INCKEYNO, talep.KullaniciTanimliSahalar);
}

void TTalepEngine::Kaydet(TTalep& Talep)
{
    // All work is done on a copy, so the caller's record stays as it was when a check or the
    // database refuses it.
    TTalep talep = Talep;
    // A negative key counts as new, too: -1 becomes 0.
    talep.INCKEYNO = std::max(talep.INCKEYNO, 0);
    const bool isNew = !talep.INCKEYNO;
    TKorBolum work(KorTrans, isNew);
    Check(talep);
    WriteRow(talep);
    // Read back, so that the notice, the caller and the list get what is stored, with the columns
    // that only the view has.
    talep = Stored(talep.INCKEYNO);
    if (isNew)
        TalepBildir(talep, bbYeniTalep);
    work.Commit([code = talep.CODE] { return TalepNoVarMi(code); });
    Talep = talep;
    if (!listed)
        return;  // it will be read with the others
    // A known record is overwritten in place, which keeps pointers to it good. A new one goes to
    // the front, where the newest stand.
    if (TTalep* known = TalepGetir(talep.CODE))
        *known = talep;
    else
        list.insert(list.begin(), std::make_unique<TTalep>(talep));
}

static void HoldRequest(const TTalep& talep, const SqlPiece& visible = {})
{
    // The lock makes two users who decide on or delete the same request wait for each other. What
    // is read after it cannot be changed by the other until the transaction ends.
    if (!Database()
             .run(Sql(
                 "select from tblfailureprequisition where inckeyno = %1%2 for update", talep.INCKEYNO, And(visible))
                      .toStdString())
             ->rows())
        throw ETalepEngineError(GoneText(talep.CODE));
}

enum TTalepDurumu : uint8_t { tdEmirsiz = 1, tdEmirli, tdIslemliEmir };  // no order, one without or with operations

static int OrderOf(int request)
{
    // The kind of reference is needed beside the key, as an order may refer to something else with
    // the same number. Callers take 0 as no order.
    return CachedRows(Database().run("select inckeyno from tblbkmtalep where reftip = $1 and refinckeyno = $2",
                          {std::to_string(mbrtBakimTalep), std::to_string(request)}))
        .Integer("INCKEYNO");
}

static TTalepDurumu StateOfRequest(int request)
{
    const int order = OrderOf(request);
    return !order ? tdEmirsiz : EmirIslemVarMi(order) ? tdIslemliEmir : tdEmirli;
}

void TTalepEngine::Sil(const QString& aCode)
{
    // Only a request in the list can be deleted. An unknown code is passed over without an error.
    const TTalep* listedOne = TalepGetir(aCode);
    if (!listedOne)
        return;
    // A copy, because erase_if below destroys the listed record while its key is still being
    // compared.
    const TTalep talep = *listedOne;
    TKorBolum work(KorTrans, false);
    // Locked before the test for a decision; otherwise one could be made between the test and the
    // deletion.
    HoldRequest(talep, Visible());
    if (OrderOf(talep.INCKEYNO)
        || HasRow("select from tblbkmtalepkontrol where talep_id = $1", QString::number(talep.INCKEYNO)))
        throw ETalepDeleteError(Msg(43, 644, "The request was decided on and cannot be deleted"));
    if (BeforeSil)
        BeforeSil();
    TXQuery row;
    // The company's fields go first, as they refer to the request by its key. The log is switched
    // on after that, for the deletion of the request itself.
    row.Execute(Sql("DELETE FROM TBLFAILUREPREQUISITIONEK WHERE FAILUREPREQUISITION_ID = %1", talep.INCKEYNO));
    row.SetLog(true);
    row.Execute(Sql("DELETE FROM TBLFAILUREPREQUISITION WHERE INCKEYNO = %1", talep.INCKEYNO));
    if (AfterSil)
        AfterSil();
    TalepBildir(talep, bbTalepSilindi);
    work.Commit([code = talep.CODE] { return !TalepNoVarMi(code); });
    std::erase_if(list, [&](const auto& each) { return each->INCKEYNO == talep.INCKEYNO; });
}

// ---- Decisions

static void WriteDecision(const TTalep& talep, TTalepOnayi decision, const QString& note)
{
    const QString request = QString::number(talep.INCKEYNO);
    // A request has one row of decision. Deciding again changes that row instead of adding
    // another.
    const bool decided = HasRow("select from tblbkmtalepkontrol where talep_id = $1", request);
    TTalepSatiri row("BKMTALEPKONTROL", decided ? SqlPiece{"TALEP_ID = " + request} : SqlPiece{});
    row.FieldByName("TALEP_ID").Set(talep.INCKEYNO);
    row.FieldByName("ONAY_DURUM").Set(int(decision));
    row.FieldByName("KONTROL_ACIKLAMA").Set(note);
    row.FieldByName("KONTROL_EDEN").Set(NeededSession().User());
    // Only the first decision sets the date. A later one replaces state, note and user and leaves
    // it as it is.
    if (!decided)
        row.FieldByName("KONTROL_TARIHI").Set(QDateTime::currentDateTime());
    row.Post();
}

static void NeedGood(const TBakimEmriKayitResult& result)
{
    // The order engine reports refusals by its result. Thrown instead, they end the work before
    // its commit, so no decision is kept without its order.
    if (!result)
        throw EBakimEmriKayitError(result.FMessageString);
}

static void MakeOrder(const TTalep& talep)
{
    TBakimEmri order;
    // Looked up first, because without a usual state no order can be made and no number needs to
    // be found.
    order.FDurumId = GetVarsayilanBakimDurumu();
    if (!order.FDurumId)
        throw ETalepEngineError(Msg(43, 218, "There is no usual state of maintenance orders"));
    order.FBakimEmriNo = YeniBakimEmriNo();
    // These two are what OrderOf searches by, to find the order of this request again.
    order.FBakimEmriRefTip = mbrtBakimTalep;
    order.FRefId = talep.INCKEYNO;
    order.FTalepNo = talep.CODE;
    order.FMakTip = MakTipOf(talep.MAKTIP);
    order.FMakKayId = talep.MAKINCKEYNO;
    order.FBakimId = talep.IYEDEK2;
    order.FPersonelId = talep.PERINCKEYNO;
    order.FEmirTalepTarihi = talep.PREQDATE;
    // IYEDEK2 holds the key of the maintenance template. Its kind tells whether the machine stops;
    // with no kind known, 0 is asked about.
    order.FDuruslu = StopsMachine(KindOfTemplate(talep.IYEDEK2).value_or(0));
    order.FArizaKodu = talep.ARIZAKODU;
    order.FBakimEmriKategorisi = BakimEmriKategorisiOf(talep.KATEGORI);
    order.FEmirAciklama = talep.DESCRIPTION;
    TBakimEmriKayitEngine engine;
    // The order has to be saved in the transaction of Decide, which also took the number lock for
    // an approval when the transaction is its own.
    engine.KorTransaction = false;
    NeedGood(engine.BakimEmriKaydet(order));
}

static void TakeOrderBack(const TTalep& talep)
{
    TBakimEmriKayitEngine engine;
    // The right to reject is enough here, so the engine does not ask for the right to delete
    // orders.
    engine.KorTransaction = engine.AsksToDelete = false;
    engine.PrepareBakimEmriList({Sql("BE.INCKEYNO = %1", OrderOf(talep.INCKEYNO))});
    // The loop runs over a copy, since BakimEmriSil removes the order from the engine's own list.
    for (const TBakimEmri& order : std::vector(engine.BakimEmriList))
        NeedGood(engine.BakimEmriSil(order));
}

namespace {
struct EIslemliEmir : ETalepEngineError {  // ends the work for all requests
    using ETalepEngineError::ETalepEngineError;
};
}

void TTalepEngine::Decide(TTalep& talep, bool approve, const QString& note)
{
    // Only an approval can make an order, so only an approval takes the number lock.
    TKorBolum work(KorTrans, approve);
    HoldRequest(talep);
    // Read after the lock and used from here on in place of the listed record, which may be out of
    // date.
    const TTalep stored = Stored(talep.INCKEYNO);  // another user may have changed it, or decided
    const TTalepDurumu state = StateOfRequest(talep.INCKEYNO);
    if (!approve && state == tdIslemliEmir)
        throw EIslemliEmir(Msg(43, 470, "The request's order has operations") + "\r\n"
            + Msg(43, 471, "Request %1 cannot be rejected any more").arg(talep.CODE));
    const TTalepOnayi decision = approve ? toOnaylandi : toReddedildi;
    WriteDecision(stored, decision, note);
    // Approving again makes no second order. A rejection without an order only writes the
    // decision.
    if (approve && state == tdEmirsiz)
        MakeOrder(stored);
    if (!approve && state == tdEmirli)
        TakeOrderBack(stored);
    const TTalep decided = Stored(talep.INCKEYNO);
    TalepBildir(decided, approve ? bbTalepOnaylandi : bbTalepReddedildi);
    work.Commit([key = talep.INCKEYNO, decision] {
        return Database()
            .run("select from tblbkmtalepkontrol where talep_id = $1 and onay_durum = $2",
                {std::to_string(key), std::to_string(decision)})
            ->rows();
    });
    talep = decided;
}

void TTalepEngine::Onay_Red(bool Onay, const QString& Ack)
{
    if (!KontrolYetkisi)
        throw ETalepEngineError(Msg(41201, "You may not decide on failure requests"));
    const ProgramScope control(MakBkmModulu, TalepKontrolProgrami);
    const TMailBatch failuresTogether;
    for (const auto& talep : TalepList()) {
        // The tick is cleared before the attempt, so a request that fails is not tried again by
        // the next call unless it is ticked anew.
        if (!std::exchange(talep->SELECTED, false))
            continue;
        // With its own transactions, each request stands alone: if the second of three fails, the
        // first and third are still decided. If the second has an order with operations, the first
        // stays decided, but the third is not reached and keeps its tick.
        try {
            Decide(*talep, Onay, Ack);
        } catch (const EIslemliEmir&) {
            throw;
        } catch (const std::exception& error) {
            // In the caller's transaction the error must reach him, as he has to roll back all of
            // it.
            if (!KorTrans)
                throw;
            ShowMessageDialog(talep->CODE + ": " + error.what(), mkWarning);
        }
    }
}
