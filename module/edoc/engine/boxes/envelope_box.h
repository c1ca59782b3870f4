// What the lists of sent and received envelopes do, without a screen. Each action reads its envelope again and checks
// the user's right; it raises EKorvanWarning with the reason when it cannot be done any more.
#pragma once
#include "module/edoc/engine/boxes/list_manager.h"
#include "module/edoc/engine/exchange/facade.h"
#include "module/edoc/engine/records/envelope_records.h"

enum TBoxAction : uint8_t { baRebuild, baMove, baDelete, baResend, baDeleteAnswer, baResendAnswer };

struct TBoxDocument {
    int Key = 0;  // of TBLEFATURA
    QString BelgeNo, GibNo, Tarih;
    double Brut = 0, Kdv = 0, Otv = 0, Toplam = 0;
    QString Basildi, Senaryo, Yanit, State, Uuid;  // State: the code of the answer
};

struct TBoxResponse {
    QString YanitId, Tarih, Durum, Aciklama;
    QString GumrukReferans, GumrukTescil, IhracatTarihi;  // what the customs answered to an export invoice
    int EnvelopeKey = 0;                                  // none for a draft
    bool IsReceiptAdvice = false, HasNumber = false;
};

struct TListedEnvelope {  // as the user saw it
    int Key = 0, Status = 0;
    QString Id;
};

struct TBoxQuery {
    enum TWhat : uint8_t { Download, Check, CheckAndDownload } What = CheckAndDownload;
    QDateTime From, To;
    bool AllBranches = false;
};

struct TEnvelopeBoxRules {
    TEnvelopeBox Box = boxSent;
    bool Waybills = false;

    bool MayDo(TBoxAction action) const;
    void Need(TBoxAction action) const;

    std::vector<std::unique_ptr<TBoxDocument>> Documents(const QString& envelopeId) const;
    std::vector<std::unique_ptr<TBoxResponse>> Responses(const QString& envelopeId) const;

    // Asks for states and downloads, unless this company's year is over or has not begun.
    TExchangeResult Query(const TBoxQuery& query) const;

    // Failed envelopes; where the settings allow it also those that were never sent. Administrators delete any.
    bool MayDelete(const QString& envelopeId) const;
    // By hand, by whoever may change records of the box. A failed one can be deleted, with documents that have arrived:
    // it becomes one only where it may be deleted as it is.
    bool MaySetStatus(const QString& envelopeId, int status) const;
    bool Delete(const TListedEnvelope& envelope) const;  // false: it may not be deleted, or has changed meanwhile
    bool MayResend(const QString& envelopeId) const { return MayDo(baResend) && CanResendEnvelope(envelopeId); }
    bool Resend(const TListedEnvelope& envelope) const;  // false: its state forbids it by now
    void Rebuild(int envelopeKey) const;                 // the rows that lists and vouchers read
private:
    bool MayDeleteAt(int status) const;
};

bool HasResendableEnvelope(const QString& listStatement);  // among those of the session's branch

// An envelope of ours from a file. Its documents find the sales invoices that bear their official numbers.
QString LoadOwnEnvelope(const QString& zipFile);

TExchangeResult SendMissingSystemResponses(const TZarfManager& unanswered);  // one that fails does not stop the others
