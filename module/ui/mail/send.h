// The one road by which mail and SMS go out. Addresses without consent are left out, and the user is told of them.
#pragma once
#include <QString>
class TBasisClass;

struct TEPosta {
    QString To{}, CC{}, Subject{};  // addresses are parted by ";"
    QString Files{};                // paths, the same
    QString Body{};
    bool WriteToLog = true, HtmlSupport = true;
    int Kimden = -1;       // the user who sends; -1: the session's
    QString KimdenMail{};  // or his address
    QString SenderName{};  // SendEPosta fills it, and the address
};
bool IsMailOn();
// True only when the server took it for every permitted address. The user has been told why not, and nothing is tried
// twice.
bool SendEPosta(TEPosta mail);

class TMailBatch {  // while it lives, this thread's failures, of SMS too, are collected; they are shown at its end
public:
    explicit TMailBatch(bool showResult = true);
    ~TMailBatch();
    TMailBatch(const TMailBatch&) = delete;
private:
    const bool showResult;
};

struct TSms {
    QString Numbers{}, Message{};
    QString Reference{}, AccountCode{}, PersonName{};  // for the log of the SMS library
    bool Flag = false;
};
// False: it did not reach all of them. The user has been told why; whoever comes next is tried all the same.
bool SendSmsByLibrary(const TSms& sms);
QString PermittedSmsNumbers(QString numbers);  // those with consent; the user is told of the others

// A path that ends in the name, as a recipient will see it, in a temporary folder of its own.
QString NewAttachmentPath(const QString& name);
// One row of TBLEPOSTALOG; no error: the mail was sent.
void WriteMailLog(const TEPosta& mail, const QString& error);

// The neighbours' exports.
using TEPostaGonder = bool(TBasisClass&, const TEPosta&);  // "EPosta"
using TSendSMS = bool(TBasisClass&, bool flag, const QString& numbers, const QString& text, const QString& reference,
    const QString& account, const QString& person);  // "Sms"
