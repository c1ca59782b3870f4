// Failure requests are read, checked, saved and deleted here. Approving one makes its maintenance order; rejecting it
// takes an order back that has no operations yet.
//
// What is refused raises ETalepEngineError and writes nothing. People are told after the commit.
#pragma once
#include "module/core/sql/literals.h"
#include "module/maintenance/rules/requests.h"
#include "platform/base/errors.h"
#include <functional>
#include <memory>
class TUretKulTanSaha;
class TXQuery;

struct ETalepEngineError : EKorvanWarning {
    ETalepEngineError(const QString& text, const char* column = "") : EKorvanWarning(text.toStdString()), Column(column)
    {}
    const char* Column;  // what has to be mended; empty: no single one
};
struct ENesnelestirmeHatasi : ETalepEngineError {  // a stored request cannot be read
    using ETalepEngineError::ETalepEngineError;
};
struct ETalepDeleteError : ETalepEngineError {  // it is in use
    using ETalepEngineError::ETalepEngineError;
};
struct EBakimEmriKayitError : ETalepEngineError {  // its order was refused
    using ETalepEngineError::ETalepEngineError;
};

struct TTalepEngineParam {
    SqlPiece FilterSql{};                                   // a further condition on the list
    const TUretKulTanSaha* KullaniciTanimliSaha = nullptr;  // the company's own fields
    std::function<bool(const TUretCustCtrlItemArray&)> OnKullaniciTanimliSahaBeforePost{};  // false: they are not good
};

struct TMakineBilgisi {
    QString sirket, kod, ad;
};

class TTalepEngine {
public:
    explicit TTalepEngine(TTalepEngineParam pTalepEngineParam = {});
    const bool KontrolYetkisi;  // the user sees all requests, not his own alone, and decides on them
    // Off: the caller has a transaction, and rolls it back when an operation raises. For a new request and for
    // decisions he holds TBakimNumaraKilidi, too.
    bool KorTrans = true;
    std::function<void()> BeforeKaydet, AfterKaydet, BeforeSil, AfterSil;  // within the transaction

    // Those of the branch that the user may see, newest first. They are read when somebody first asks for them.
    std::vector<std::unique_ptr<TTalep>>& TalepList();
    void ListeyiDoldur(const SqlPiece& filter, int newest = 0);  // reads them again; 0: all
    TTalep* TalepGetir(const QString& aCode);                    // null: it is not in the list
    TTalep* TalepGetir(int index);

    // A new request whose number is taken gets the next free one. Give a copy of a listed request: its place in the
    // list follows.
    void Kaydet(TTalep& Talep);
    void Sil(const QString& aCode);  // of the list
    // Decides on all requests that are SELECTED, each by itself: the user is told of one that fails, and the others go
    // on. An order with operations cannot be taken back, which ends the work.
    void Onay_Red(bool Onay, const QString& Ack);

    bool EkBilgilerKontrolu(const TTalep& pTalep) const;  // true: the company's own fields are not good
    static std::optional<TMakineBilgisi> CheckMachineInfo(int INCKEYNO, int maktip);
    static bool CheckPersonelInfo(int INCKEYNO);
    static bool CheckDeparmentInfo(const QString& Departman);
    static std::optional<QString> CheckFailureInfo(const QString& Ariza);  // what the code means

private:
    SqlPiece Visible() const;
    TTalep Oku(TXQuery& row) const;
    TTalep Stored(int key) const;
    void Check(TTalep& talep) const;
    void WriteRow(TTalep& talep) const;
    void Decide(TTalep& listed, bool approve, const QString& note);

    TTalepEngineParam param;
    bool listed = false;
    std::vector<std::unique_ptr<TTalep>> list;
};
