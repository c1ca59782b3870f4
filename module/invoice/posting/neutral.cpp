// Answers of features that are not in use yet. A real body in any other file takes the place of one: delete its line here.
#include "module/invoice/posting/integration_forms.h"
#include "module/invoice/posting/voucher_balance.h"
#include "module/invoice/posting/nondeductible.h"
#include "platform/base/errors.h"
#pragma GCC diagnostic ignored "-Wunused-parameter"

UNTIL_BUILT void PrintIntegrationVoucher(int Program, const QString& FisNo, int Ay, int Yil) {}
UNTIL_BUILT bool IntegrationSupported(const TForm* Form) { return false; }
UNTIL_BUILT bool IntegrationActive() { return false; }
UNTIL_BUILT QString GetIntegrationKey(const TForm* Form) { return {}; }
UNTIL_BUILT bool FindVoucherByKey(const QString& Anahtar, QDateTime* Tarih) { return false; }
UNTIL_BUILT bool CheckIntegratedChange(TForm* Form, bool Bayrak, bool Sor, Connect_Rec* Giris) { return true; }
UNTIL_BUILT void SetIntegrationChangeState(TForm* Form) {}
UNTIL_BUILT bool IsIntegratedChangeLocked(const TForm* Form) { return false; }
