// A report draft: a saved pre-query with its description, its owner and who else may use it. The pre-query stands in
// RAPFORDATA, which all companies share; everything else in the company's RAPORTASLAK and its two companions.
#pragma once
#include "module/ui/reports/drafts/dynamic_dates.h"
#include <optional>

enum TRaporTaslakTipi : uint8_t { rttModulRaporlari, rttRaporModulu };  // of a module's report, of the report program
enum TRaporTaslakYetkilendirmeTipi : uint8_t { tytBanaOzel, tytTumKullanicilar, tytGrupBazinda, tytKullaniciBazinda };
enum TRaporViewType : uint8_t { rvtSheet, rvtGrid, rvtPivot };

struct TTaslakYetkilisi {
    int number;  // of a user or a group
    QString branch;
    bool operator==(const TTaslakYetkilisi&) const = default;
};

class TRaporTaslakBilgi {
public:
    explicit TRaporTaslakBilgi(TRaporTaslakTipi kind = rttModulRaporlari);  // of the session's user and program

    TRaporTaslakTipi RaporTaslakTipi;
    int Inckeyno = 0, RapForDataSirano = 0;  // 0 until it is saved; callers name a draft by the second
    int KullaniciNo, ModulNo, ProgramNo;
    QString KullaniciAdi, ModulAd, ProgramAd;  // filled when it is read

    int RapForDataPrgno = 0, RapForDataKulno;
    QString RapForDataSirket, RapForDataSube, RapForDataRapno, RapForDataAciklama;
    QDateTime RapForDataTarih;
    bool RapForDataYtl1, RapForDataYtl2 = true, RapForDataYtl3 = false, RapForDataYtl4 = false;

    TRaporTaslakYetkilendirmeTipi YetkilendirmeTipi = tytBanaOzel;
    std::vector<TTaslakYetkilisi> YetkiliKullanicilar;
    bool VarsayilanTaslak = false;   // the report opens with it, for the session's user
    bool SubelerOrtak = false;       // common to all branches
    bool ModulRaporunaEkle = false;  // it stands among the user reports of a module
    int ModulRaporunaEklenecekModulNo = -1, ModulRaporunaEklenecekProgNo = -1;
    QString GrupAciklama;
    TRaporTaslakDinamikTarihList DinamikTarih;
    int WebNavigatorRaportId = 0;
    TRaporViewType RaporViewType = rvtSheet;
    QByteArray Layout;  // of a grid or pivot view
    QString DbObjectName;

    // Large parts are read when they are first asked for, and saved only when they were set.
    const QByteArray& RapForDataOnSorgu() const;
    void SetRapForDataOnSorgu(const QByteArray& bytes) { preQuery = {bytes, true}; }
    const QByteArray& RaporLinkData() const;
    void SetRaporLinkData(const QByteArray& bytes) { linkData = {bytes, true}; }
    // These two are in the database at once.
    QString CustomColumn() const;                      // the user-defined columns, as their manager writes them
    void SaveCustomColumn(const QString& text) const;  // empty: there are none any more

    bool YetkilendirmeTipiListelimi() const { return YetkilendirmeTipi >= tytGrupBazinda; }
    bool WebNavigatorReport() const { return WebNavigatorRaportId > 0; }
    bool IsMine() const;  // the session's user owns it, or is an administrator
    bool SameReport(const TRaporTaslakBilgi& other) const;
    QString VarsayilanTaslakEkr() const;
    QString YetkilendirmeTipiEkr() const { return YetkilendirmeText(YetkilendirmeTipi); }
    static QString YetkilendirmeText(TRaporTaslakYetkilendirmeTipi kind);

    // Inside the caller's transaction; errors are raised. Forms go through TRaporTaslakEngine.
    void SaveToDB();
    void SaveSharedChoices() const;  // what others than the owner may change: default, branches, group, dates
    void DeleteFromDB() const;
private:
    struct TLargePart {
        std::optional<QByteArray> bytes;
        bool set = false;
    };
    void SaveRapForData();
    void SaveRaporTaslak();
    void SaveYetkililer() const;
    void SaveVarsayilan() const;
    int GetRaporunaEklenenProgNo() const;
    mutable TLargePart preQuery, linkData;
};

QString GetDraftCompanyKey();  // under which the session's company files its pre-queries
enum class TBlobAccess : uint8_t { Read, Write };
// The stored pre-query with that number. Reading one that is not there leaves the bytes as they are.
void AccessDraftBlob(int number, TBlobAccess access, QByteArray& bytes);
