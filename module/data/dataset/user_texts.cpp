/*
 * Moves a dataset to a reader's login or back to the program's, and leaves it alone if it is there
 * already or no session exists.
 */
#include "module/data/dataset/user_texts.h"
#include "module/core/session/session.h"
#include "platform/database/reader.h"

void ReadAsUsers(TXKorSet& set, bool on)
{
    const TBasisClass* session = CurrentSession();
    if (!session)
        return;
    db::Login login = set.Login();
    const bool before = db::IsReader(login), wanted = on && !session->Connection().inTransaction();
    if (before == wanted)
        return;
    if (wanted)
        login = db::ReaderOf(std::move(login));
    else
        login.key.clear();
    // SetLogin closes the dataset when the login changes, so this belongs before Open.
    set.SetLogin(login);
}
