#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "platform/ui/questions.h"

int ShowMessageDialog(const QString& text, int kind)
{
    const TBasisClass* session = CurrentSession();
    return session && session->State().NoUIMode ? 7 : AskUser(text, kind);
}
