// Users and groups, and the programs of the suite, as lists that forms show and search.
#pragma once
#include <QStringList>
#include <functional>
#include <memory>
#include <vector>

enum TKullanpTip : uint8_t { ktUser, ktGroup };

struct TKullanP {
    bool SECIM = false;    // ticked in a list
    int KULLANICI_NO = 0;  // below -1: a group
    QString KULLANICI_ISIM, ISIM_SOYAD, GRUPKODU, GRUP_ISIM, EMAIL, CEPTEL;
    int SSOUSERID = 0;
    QString SUBEISYERI;  // branch
    TKullanpTip Tip() const { return KULLANICI_NO > 0 ? ktUser : ktGroup; }
};

struct TUserSource {
    bool everyBranch = false;  // a user of several branches comes once, known by his single sign-on number
    bool lazy = false;         // reads nobody at first; a search that misses asks the database
};

class TKullanPEngine {
public:
    explicit TKullanPEngine(const TUserSource& source = {});
    std::vector<std::unique_ptr<TKullanP>> List;  // in the order of their names
    TKullanpTip Tip() const { return kind; }
    void Switch(TKullanpTip newKind);  // reads all of this kind again
    bool CheckControl() const;         // somebody is ticked
    void SelectAll(bool on);
    // Names and codes compare without case. Null: nobody.
    TKullanP* FindUserByKulNo(int number, const QString& branch = {});
    TKullanP* FindUserByKorvanUserName(const QString& name);
    TKullanP* FindUserBySSOUserId(int number) const;
    std::vector<TKullanP*> GetUsersByGrupId(const QString& group) const;
    static QString GetGrupKodById(int number);  // name of a user or group; empty when unknown
private:
    void Read(TKullanpTip wanted, const QString& condition);
    TKullanP* Find(const std::function<bool(const TKullanP&)>& fits) const;
    TKullanP* FindOrRead(const std::function<bool(const TKullanP&)>& fits, const QString& condition);
    const TUserSource source;
    TKullanpTip kind = ktUser;
};

struct TWidgetRights {  // one program with four ticks
    int ModNo = 0, ProgNo = 0;
    QString ModName, ProgName;
    bool Kayit = false, Silme = false, Duzeltme = false, Operasyon = false;
    QString ModInfo() const { return QString("%1-%2").arg(ModNo).arg(ModName); }
};

class TModuleEngine {
public:
    // Without a condition every program of every module; "logged" only those that keep a record log.
    explicit TModuleEngine(const std::function<bool(int module, int program)>& offered = {}, bool logged = false);
    std::vector<std::unique_ptr<TWidgetRights>> List;    // by module and program
    QString ProgramName(int module, int program) const;  // of the list; empty outside it
    bool CheckControl() const;                           // something is ticked
    void SelectAll(bool on);
    void SelectRow(bool on, int row);
    void SelectCol(bool on, const QString& column);  // "Kayit", "Silme", "Duzeltme", "Operasyon"
};
