/*
 * Tells a refusal as a plain warning or, where the session state permits requests, offers to file
 * one. A row of the same user and program that still waits is looked for first, so a second is not
 * written.
 */
#include "module/core/rights/right_request.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "platform/ui/questions.h"

void TellRefusal(TProgramNo program, const Verdict& refusal)
{
    const TBasisClass& session = NeededSession();
    if (!session.State().YetkiTalepSis) {
        ShowMessageDialog(refusal.reason, mkWarning);
        return;
    }
    TKorvanBaseDbConnection& connection = session.Connection();
    // The same three cells serve as $1 to $3 in both statements, so the search and the insert
    // speak of the same user and program.
    const std::vector<db::Cell> wanted{
        std::to_string(session.User()), std::to_string(program.module), std::to_string(program.program)};
    // Only rows with durum 'B', the value that the insert writes, count as waiting; a request in
    // another state does not stop a new one.
    if (connection
            .run("select 1 from kullanhaktalep where talepedenkullanici = $1 and modul_no = $2 and program_no = $3 and "
                 "durum = 'B'",
                wanted)
            ->rows())
        ShowMessageDialog(refusal.reason + "\n\n" + GetModuleMessageText(-6727), mkNotice);
    else if (ShowMessageDialog(refusal.reason + "\n\n" + GetModuleMessageText(-6726), mkYesNo) == mrYes)
        connection.run("insert into tblkullanhaktalep (sube_kodu, talepedenkullanici, modul_no, program_no, durum, "
                       "kayityapankul, kayittarihi) "
                       "values (k_sube(), $1::int, $2::int, $3::int, 'B', k_kullanici(), localtimestamp)",
            wanted);
}
