/*
 * Reads and writes the lock of one record, which module number, program number and key identify.
 * The engine first lists the users with a right to the program, then lays the stored lock over
 * that list. A caller changes its public fields and calls LockOrUnLockData, which writes them in a
 * transaction and then takes them as the stored state. LockOf answers from one query without the
 * engine, while LockByDefault drives the engine for a save.
 */
#include "module/data/writing/record_locks.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"

static QString Record(TProgramNo program, const QString& key)
{
    // One condition for all lookups of the lock row, so that reading and writing find the same
    // one.
    return QString("MODUL_NO=%1 AND PROGRAM_NO=%2 AND KEYDATA=").arg(program.module).arg(program.program)
        + QuotedSQLStr(key);
}

TBelgeKilitlemeAyarlarEngine::TBelgeKilitlemeAyarlarEngine(TProgramNo p, const QString& k) : program(p), key(k)
{
    // The users come first: ReadLock sets its ticks on the entries that ReadUsers made.
    ReadUsers();
    ReadLock();
}

void TBelgeKilitlemeAyarlarEngine::ReadUsers()
{
    TXQuery q;
    // A rights row applies by the user's number, by -1, or by a number that equals the user's
    // group code as text. The conditions on branch and program stand in the join, not in WHERE, so
    // that administrators without any rights row stay in the result. DISTINCT is needed because
    // several rows may fit one user.
    q.SQL.Add("SELECT DISTINCT K.KULLANICI_NO FROM KULLANP K LEFT JOIN KULLANPROGP P ON ("
              "(P.KULLANICI_NO IN (K.KULLANICI_NO,-1) OR CAST(P.KULLANICI_NO AS VARCHAR(12))=K.GRUPKODU) "
              "AND P.SUBE_KODU IN (-1,K.SUBE_KODU)");
    q.SQL.Add(QString("AND P.MODUL_NO=%1 AND P.PROGRAM_NO=%2)").arg(program.module).arg(program.program));
    q.SQL.Add(QString("WHERE K.KULLANICI_NO>0 AND K.SUBE_KODU=%1").arg(NeededSession().Branch()));
    q.SQL.Add("AND (K.ADMINMI='E' OR P.SORGU='E' OR P.KAYIT='E' OR P.DUZELTME='E' OR P.SILME='E')");
    QSet<int> allowed;
    for (q.Open(); !q.Eof(); q.Next())
        allowed.insert(q.Fields(0).AsInteger());
    TKullanPEngine users;
    for (const auto& user : users.List)
        if (allowed.contains(user->KULLANICI_NO)) {
            auto entry = std::make_unique<TYetkiliKullanici>();
            static_cast<TKullanP&>(*entry) = *user;
            // The session's user starts ticked; ReadLock takes the tick away again where a lock is
            // stored.
            entry->SECIM = user->KULLANICI_NO == NeededSession().User();
            KullaniciListesi.push_back(std::move(entry));
        }
}

void TBelgeKilitlemeAyarlarEngine::ReadLock()
{
    TXQuery q;
    // Without a lock row the defaults stay: not locked, and only the session's user ticked.
    if (!q.RecSQL("SELECT * FROM LOCKEDDATAMAS WHERE " + Record(program, key)))
        return;
    lock = q.FieldByName("INCKEYNO").AsInteger();
    const TField& state = q.FieldByName("KILIT_DURUMU");
    // A row without a state reads as bkdSadeceBanaAcik, not as unlocked.
    KilitDurumu = storedState = state.IsNull() ? bkdSadeceBanaAcik : TBelgeKilitDurumu(state.AsInteger());
    KilitlenecekIslem = storedOperation = TBelgeKilitlenecekIslem(q.FieldByName("KILITLENECEK_ISLEM").AsInteger());
    Aciklama = q.FieldByName("ACIKLAMA").AsString();
    // From here only the stored rows decide who is ticked, so the tick given in advance has to go.
    for (const auto& user : KullaniciListesi)
        user->SECIM = false;
    for (q.RecSQL("SELECT * FROM LOCKEDDATAYETKILILER WHERE LOCKEDDATAMAS_ID=" + QString::number(lock)); !q.Eof();
         q.Next())
        for (const auto& user : KullaniciListesi)
            if (user->KULLANICI_NO == q.FieldByName("YETKILI_KULLANICI_NO").AsInteger()) {
                user->SECIM = user->SecimOrg = true;
                user->YetkiVerenKullanici = q.FieldByName("KAYITYAPANKUL").AsString();
                user->YetkiTarihi = q.FieldByName("KAYITTARIHI").AsDateTime();
            }
}

bool TBelgeKilitlemeAyarlarEngine::Edited() const
{
    // Ticks count only while the record is to be locked. On an unlocked one the session's user is
    // ticked in advance with SecimOrg false, and would otherwise look like an edit as soon as the
    // engine is made.
    return KilitDurumu != storedState || KilitlenecekIslem != storedOperation
        || (KilitDurumu != bkdKilitliDegil
            && std::ranges::any_of(KullaniciListesi, [](const auto& user) { return user->SECIM != user->SecimOrg; }));
}

void TBelgeKilitlemeAyarlarEngine::PrepareKullaniciSecimList(const QStringList& names)
{
    for (const auto& user : KullaniciListesi)
        user->SECIM = std::ranges::any_of(
            names, [&](const QString& name) { return SameCode(name, user->KULLANICI_ISIM); });
}

void TBelgeKilitlemeAyarlarEngine::LockOrUnLockData()
{
    // Inside a transaction of the caller nothing is committed or rolled back here; the exception
    // goes on to the caller, who decides.
    const bool own = BeginTransaction();
    try {
        Write();
        if (own)
            CommitTransaction();
    } catch (...) {
        if (own)
            RollbackTransaction();
        throw;
    }
    // Reached only after a successful write, so that after an error Edited still compares with the
    // old stored state.
    storedState = KilitDurumu;
    storedOperation = KilitlenecekIslem;
    for (const auto& user : KullaniciListesi)
        user->SecimOrg = user->SECIM;
    if (OnLockUnlockData)
        OnLockUnlockData(KilitDurumu != bkdKilitliDegil);
}

void TBelgeKilitlemeAyarlarEngine::Write()
{
    TXQuery q;
    // Somebody else may have locked the record meanwhile.
    lock = q.RecSQL("SELECT INCKEYNO FROM LOCKEDDATAMAS WHERE " + Record(program, key)) ? q.Fields(0).AsInteger() : 0;
    // Unlocking removes the rows: first those of the users, then the lock row that they refer to.
    if (KilitDurumu == bkdKilitliDegil) {
        q.Execute("DELETE FROM TBLLOCKEDDATAYETKILILER WHERE LOCKEDDATAMAS_ID=" + QString::number(lock));
        q.Execute("DELETE FROM TBLLOCKEDDATAMAS WHERE INCKEYNO=" + QString::number(lock));
        lock = 0;
        return;
    }
    // One query object serves both tables in turn, so it is closed and set up anew for each.
    const auto prepare = [&](const char* table, const char* sequence) {
        q.Close();
        q.TableName = table;
        q.SequenceName = sequence;
        q.MasterFields.SetText("INCKEYNO");
        q.RightChecking = false;
        // Needed for LastRecordId, from which a new lock row learns its number.
        q.GetLastRecordId = true;
        q.AfterInsertOpr = aiNone;
    };
    prepare("TBLLOCKEDDATAMAS", "LOCKEDDATAMAS_SEQ");
    // An existing lock is taken over and only its changeable fields are set; module, program and
    // key are written once, on insert.
    if (!q.RecSQL("SELECT * FROM TBLLOCKEDDATAMAS WHERE INCKEYNO=" + QString::number(lock))) {
        q.Insert();
        q.FieldByName("MODUL_NO").Set(program.module);
        q.FieldByName("PROGRAM_NO").Set(program.program);
        q.FieldByName("KEYDATA").Set(key);
    }
    q.FieldByName("KILIT_DURUMU").Set(int(KilitDurumu));
    q.FieldByName("KILITLENECEK_ISLEM").Set(int(KilitlenecekIslem));
    // LockOf compares this number with the session's user to decide who may unlock; a system lock
    // belongs to -1.
    q.FieldByName("USERID").Set(KilitDurumu == bkdSystem ? -1 : NeededSession().User());
    q.FieldByName("ACIKLAMA").Set(Aciklama);
    q.Post();
    // The rows of the users need this number, so the lock row has to be posted before them.
    lock = lock ? lock : q.LastRecordId;

    prepare("TBLLOCKEDDATAYETKILILER", "LOCKEDDATAYETKILILER_SEQ");
    q.RecSQL("SELECT * FROM TBLLOCKEDDATAYETKILILER WHERE LOCKEDDATAMAS_ID=" + QString::number(lock));
    // Starts with the users stored now; those still ticked are taken out below, and what remains
    // is deleted. With 3 and 5 stored and 5 and 7 ticked, 5 stays, 7 is inserted and 3 is deleted.
    QSet<int> letIn;
    for (q.First(); !q.Eof(); q.Next())
        letIn.insert(q.FieldByName("YETKILI_KULLANICI_NO").AsInteger());
    for (const auto& user : KullaniciListesi) {
        const bool me = user->KULLANICI_NO == NeededSession().User();
        // bkdSadeceBanaAcik ticks the session's user alone, bkdSeciliKullanicilaraAcik adds him to
        // the chosen ones, and the other states untick everybody.
        user->SECIM =
            KilitDurumu == bkdSadeceBanaAcik ? me : KilitDurumu == bkdSeciliKullanicilaraAcik && (me || user->SECIM);
        // remove is true for a user who already has a row, so he gets no second one. For an
        // unticked user it is not called, which leaves his number for the deletion.
        if (user->SECIM && !letIn.remove(user->KULLANICI_NO)) {
            q.Insert();
            q.FieldByName("LOCKEDDATAMAS_ID").Set(lock);
            q.FieldByName("YETKILI_KULLANICI_NO").Set(user->KULLANICI_NO);
            q.Post();
        }
    }
    for (const int user : letIn)  // also users who lost their right to the program
        q.Execute(QString("DELETE FROM TBLLOCKEDDATAYETKILILER WHERE LOCKEDDATAMAS_ID=%1 AND YETKILI_KULLANICI_NO=%2")
                      .arg(lock)
                      .arg(user));
}

TRecordLock LockOf(TProgramNo program, const QString& key)
{
    TXQuery q;
    // An empty key is not looked up: the answer is not locked and free to unlock, as for a record
    // without a lock row.
    if (key.isEmpty() || !q.RecSQL("SELECT USERID,KILIT_DURUMU FROM LOCKEDDATAMAS WHERE " + Record(program, key)))
        return {};
    const TBasisClass& session = NeededSession();
    // A system lock cannot be undone even by an administrator; any other by an administrator or by
    // the user in USERID.
    return {.locked = true,
        .mayUnlock = q.Fields(1).AsInteger() != bkdSystem
            && (session.State().AdminKullanici || q.Fields(0).AsInteger() == session.User())};
}

static const TSpecialParam recordsLockedOnSave{"GENEL", "BELGE_KILIT_VARSAYILAN_KILITKOY", 44401,
    "Records are locked when they are saved: of all programs", TSpecialParam::Text};

void LockByDefault(TProgramNo program, const QString& key)
{
    const QString programs = recordsLockedOnSave.Value();
    const bool listed = programs.split(',').contains(QString("%1_%2").arg(program.module).arg(program.program));
    // A value with "_" is a list of programs, and only those lock: module 20 with program 5 needs
    // the entry "20_5", without blanks around it. A value without "_" holds for all programs as
    // long as the setting is on.
    if (!recordsLockedOnSave.IsOn() || (programs.contains('_') && !listed) || key.isEmpty())
        return;
    TBelgeKilitlemeAyarlarEngine engine(program, key);
    // Replaces whatever state the constructor has read, so an existing lock is narrowed to the
    // session's user.
    engine.KilitDurumu = bkdSadeceBanaAcik;
    engine.KilitlenecekIslem = bkiTumu;
    engine.LockOrUnLockData();
}
