// One job of printing or of mailing a document. The base serves the recipients; a family of documents derives from it
// and says who they are and what they get. One thread uses an object.
#pragma once
#include "module/ui/mail/recipients.h"
#include "platform/system/suite_libraries.h"

class TDizaynBasimObj {
public:
    TDizaynBasimObj(bool mail, TIcIslemTipi operation) : EPostaMi(mail), EPostaIcIslemTipi(operation) {}
    virtual ~TDizaynBasimObj() = default;
    bool Print();  // the job. False: the user gave up printing, or not every mail went out; failures are raised
    // The same, whatever the object was made for: bulk runs do both for each document.
    bool DoBasimOperations();
    bool DoEPostaOperations();  // nothing while e-mail is switched off
    bool HasRecipient();        // of a mail; nothing is sent

    const bool EPostaMi;
    const TIcIslemTipi EPostaIcIslemTipi;  // other than icitNone: the mail tells users of that deed
    bool ForIcIslem = false;               // only users are to be told
    bool OnRequest = false;                // a customer without contacts is written to as his card says, else never
    bool SupportOzelDizayn = true;         // the family has mail designs
    QString HTMLContent;                   // the body; with GorselMi the path of a file, which goes after the sending
    QStringList MailedTo;                  // by the last job: the addresses of each mail
protected:
    virtual int GetModulID() const = 0;  // DIZAYNTIPI of its designs
    virtual QString GetDLLName() const = 0;
    virtual void EPostaHazirlik() = 0;  // fills AdrList or IrtibatList, kind, subject and attachments
    virtual void BasimHazirlik() = 0;   // before a print and before a designed mail
    virtual void StandartEPosta() = 0;  // these two set HTMLContent and GorselMi
    virtual void DizaynEPosta() = 0;
    virtual bool DizaynBasim() = 0;
    virtual QString PdfPassword() const { return {}; }  // every PDF goes as a copy protected by it, or nothing is sent

    template <class Signature> Signature* GetProcFromDLL(const char* name) const
    {
        return GetModuleDLLProc<Signature>(GetDLLName(), name);
    }

    TMailList AdrList;  // who is being served
    std::vector<TMailList> IrtibatList;
    TDisIslemTipi EPostaDisIslemTipi = disitNone;
    int EPostaDizaynId = -1;
    QString EPostaKonu;
    QString FileAttachmentNames;  // parted by ";"
    bool GorselMi = false;
private:
    void Reset();
    void Address();
    bool Serve(bool designGiven);
    bool Send(bool asAttachment);
};

bool IsVisualDesign(int design);  // it makes pages, not HTML
