// The report drafts that the session's user may see, and their saving and deleting.
#pragma once
#include "module/ui/reports/drafts/draft.h"

enum TRaporTaslakBilgiKayitResultType : uint8_t { krtOk, krtNotOK };
enum class TTaslakBilgiKayitResultMessageReasonType : uint8_t {
    rmrtNone,
    rmrtError,
    rmrtUnsuccessfulDBOpr,
    rmrtEksikYetki
};

struct [[nodiscard]] TRaporTaslakBilgiKayitResult {
    TRaporTaslakBilgiKayitResultType KayitResultType = krtOk;
    QString MessageString{};  // for the user
    TTaslakBilgiKayitResultMessageReasonType MessageReasonType = TTaslakBilgiKayitResultMessageReasonType::rmrtNone;
    explicit operator bool() const { return KayitResultType == krtOk; }
};

class TRaporTaslakEngine {
public:
    std::vector<TRaporTaslakBilgi> UserRaporTaslakBilgiList;  // of the last filling, and what was saved since

    // The user's own drafts, those for everybody, and those that name him or his group. An administrator gets all.
    void FillUserRaporTaslakBilgiListForModulRaporlari(const QString& reportNumber);
    void FillUserRaporTaslakBilgiListForRaporModulu();
    void FillUserRaporTaslakBilgiListForJustModulNoProgNo(int module, int program, bool wholeModule = false);
    void LoadModuleFreeReports(int module);  // those that stand among the user reports of that module
    bool KullaniciListesindeVarMi(int number) const;

    // By the number of its pre-query. The first asks for no right; the second raises unless the user may use it.
    static std::optional<TRaporTaslakBilgi> FindRaporTaslakBilgi(int number);
    static TRaporTaslakBilgi AuthorisedDraft(int number);

    // Each is one transaction, and raises nothing. Of somebody else's draft only the shared choices are saved.
    TRaporTaslakBilgiKayitResult RaporTaslakBilgiKaydet(TRaporTaslakBilgi& draft);
    TRaporTaslakBilgiKayitResult RaporTaslakBilgiSil(const TRaporTaslakBilgi& draft);
    TRaporTaslakBilgiKayitResult TumRaporTaslakBilgileriniSil();  // those that stay are in the list; the first refusal
};

struct TReportExectionList {  // report programs that cannot run as scheduled tasks
    static bool IsInExectionList(int module, int program);
};
