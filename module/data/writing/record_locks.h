// Who may still change or delete a record that somebody locked. The lock itself is asked for in
// core/rights/data_lock.h.
#pragma once
#include "module/core/session/session_state.h"
#include "module/data/cards/users_directory.h"
#include <QDateTime>

enum TBelgeKilitDurumu : uint8_t {
    bkdKilitliDegil,
    bkdSadeceBanaAcik,
    bkdSeciliKullanicilaraAcik,
    bkdTumKullanicilardaKilitli,
    bkdSystem
};
enum TBelgeKilitlenecekIslem : uint8_t { bkiTumu, bkiGuncelleme, bkiSilme };

struct TYetkiliKullanici : TKullanP {  // a user who can be let in; ticked: he is
    QString YetkiVerenKullanici;       // who let him in, and when
    QDateTime YetkiTarihi;
    bool SecimOrg = false;  // as it is stored
};

class TBelgeKilitlemeAyarlarEngine {
public:
    TBelgeKilitlemeAyarlarEngine(TProgramNo program, const QString& key);  // the key as JoinKeyValues makes it
    TBelgeKilitDurumu KilitDurumu = bkdKilitliDegil;
    TBelgeKilitlenecekIslem KilitlenecekIslem = bkiTumu;
    QString Aciklama;
    std::vector<std::unique_ptr<TYetkiliKullanici>> KullaniciListesi;  // users with a right to the program
    std::function<void(bool locked)> OnLockUnlockData;
    bool Edited() const;
    void LockOrUnLockData();  // all or nothing. Whoever locks a record for chosen users stays one of them
    void PrepareKullaniciSecimList(const QStringList& names);  // ticks exactly these
private:
    void ReadUsers();
    void ReadLock();
    void Write();
    const TProgramNo program;
    const QString key;
    int lock = 0;  // its row; 0: none
    TBelgeKilitDurumu storedState = bkdKilitliDegil;
    TBelgeKilitlenecekIslem storedOperation = bkiTumu;
};

struct TRecordLock {
    bool locked = false, mayUnlock = true;
};
TRecordLock LockOf(TProgramNo program, const QString& key);  // for the session's user
// For saves: locks a new record for everybody but its writer, where the setting GENEL / BELGE_KILIT_VARSAYILAN_KILITKOY
// says so.
void LockByDefault(TProgramNo program, const QString& key);
