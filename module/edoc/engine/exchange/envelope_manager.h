// Packs drafts and answers into envelopes and sends them. A document that fails is reported, and the others go on.
// What is packed is committed: should it not be sent now, the next query of states sends it.
//
//     TEnvelopeManager envelopes;
//     envelopes.PrepareEnvelopes({"DMF000000000001"});
//     envelopes.SendDocumentToplu();
#pragma once
#include "module/edoc/engine/exchange/facade.h"
#include "module/edoc/engine/records/archive_records.h"
#include <span>

struct TAppRespAlias {
    QString FAppZarfID, FAppUUID;  // of the document that was answered
    QString FAppAlias;             // empty: the alias that it came from
};

class TEnvelopeManager {
public:
    bool Irsaliye = false;     // e-waybills
    bool Ihracat = false;      // export invoices alone
    bool ApiAraTablo = false;  // the numbers are those of the API tables
    QString Alias;             // the receiver's
    bool AnlikBelge = false;   // it is taken, and nobody is asked
    // Asked once for each customer, outside of any transaction; an empty answer leaves the choice to his card.
    std::function<QString(const QString& VergiNo, const QString& CariKod, const QString& TesCariKod)> OnGetAlias;
    std::function<void(const QString&)> OnPrepareEnvelopeError, OnPrepareEnvelopeSuccess, OnSendEnvelopeSuccess;
    std::function<void()> ReportCurrentProcess;
    QStringList Errors;  // all that OnPrepareEnvelopeError was or would have been told

    QString EnvelopeMainDir() const;  // where the parameters want envelopes kept; else the temporary folder
    bool CheckEnvelopeDirectory() const;

    void PrepareEnvelopes(const QStringList& documentNumbers);
    void PrepareAppResponseEnvelopes(const std::vector<TAppRespAlias>& invoiceList);
    void SendDocumentToplu();

    void Send2FACode() { GetEArsivFacade().SendVerificationCode(); }
    void SendEArchive(const std::vector<TEArsivItem>& items);  // the first failure ends it

    // `mayDownload` is false in a company whose year has been carried over. Box 1 is the outbox, 2 the inbox.
    TExchangeResult CheckEnvelopes(int box, bool mayDownload, const QDateTime& from, const QDateTime& to,
        bool allBranches, bool queryOnly = false);
    TExchangeResult CheckDespatchEnvelopes(const QDateTime& from, const QDateTime& to, int box, bool mayDownload,
        bool allBranches, bool onlyResponse = false);
    TExchangeResult DownloadEnvelopes(bool isIrsaliye, bool mayDownload);

    QString AddOfflineDocument(const QString& zipFile, int branch);  // both answer the envelope's id
    QString AddSelfEnvelope(const QString& zipFile, int branch);
    bool AddEArchiveDocument(const QString& xmlFile, int branch);  // false: it is stored already

private:
    struct TDraft;
    struct TPrepared {
        int Key = 0;
        QString Id, Contents;
    };
    std::vector<TDraft> DraftsOf(const QStringList& numbers);
    QString AliasOf(const TDraft& draft);
    void Pack(const TEnvelopeParty& sender, const QString& alias, std::span<const TDraft> drafts);
    void PackAnswer(const TAppRespAlias& answered);
    TPrepared PackDraftOfAnswer(const TAppRespAlias& answered);
    void Prepared(const TPrepared& envelope);
    void Fail(const QString& text);
    void Reporting(const QString& subject, const std::function<void()>& step);

    std::vector<TPrepared> prepared;
    QHash<QString, QString> aliases;
};
