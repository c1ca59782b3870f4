// Forms over records that are posted to the ledger.
#pragma once
#include "module/invoice/document/document.h"
#include "module/invoice/posting/ledger/voucher_rows.h"
class TForm;

struct IIntegration {  // what such a form answers
    virtual ~IIntegration() = default;
    virtual void SetChangeLocked(bool Kilitli) = 0;
    virtual QString IntegrationKey() const = 0;
    virtual bool IsIntegrated() const = 0;
    virtual bool IsIntegrationSkipped() const { return false; }
    // A form that posts whole periods: "%" in its key stands for all branches or kinds of stocks.
    virtual bool PostsPeriods() const { return false; }
};

bool IntegrationSupported(const TForm* Form);                     // form implements `IIntegration`
bool IntegrationActive();                                         // ledger integration of forms is on
QString GetIntegrationKey(const TForm* Form);                     // key of the form's record
bool FindVoucherByKey(const QString& Anahtar, QDateTime* Tarih);  // voucher exists
std::optional<TFisNo> NewestVoucherOf(const QString& Anahtar);
// False: the user may not, or would rather not. EKorvanWarning: its month was handed in
bool CheckIntegratedChange(TForm* Form, bool Bayrak, bool Sor, Connect_Rec* Giris);  // posted record may be changed
void SetIntegrationChangeState(TForm* Form);  // locks the form, marks its caption
QString WhyChangeLocked(const TForm* Form);   // why its posted record may not be changed; empty: it may
bool IsIntegratedChangeLocked(const TForm* Form);
void ShowIntegrationLines(const TForm& Form);  // what went to the ledger, and what waits for it
bool OpenIntegrationVoucher(TForm* Form);      // opens the voucher; false: there is none yet
// the voucher of a link, where the ledger's own program is not installed
void ShowLinkedVoucher(const QString& LinkValues);
