#include "module/core/settings/edocument_start.h"
#include "module/core/sql/bound_values.h"

void GiveEDocumentSeries(TKorvanBaseDbConnection& connection, int branch, const QString& letters)
{
    const db::Cell first = TextCell(letters), where = WholeCell(branch);
    connection.run("update tblefatprm set birimkod = $1 || 'F' where sube_kodu = $2", {first, where});
    connection.run("update tblearsivprm set birimkod = $1 || 'A' where sube_kodu = $2", {first, where});
    connection.run("insert into tbleirsseri (seri) values ($1 || 'I') on conflict do nothing", {first});
}

void BeginEDocuments(TKorvanBaseDbConnection& connection, int branch, const QString& letters)
{
    const db::Cell first = TextCell(letters), where = WholeCell(branch);
    for (const auto& [table, last] : {std::pair{"tblefatprm", "F"}, {"tblearsivprm", "A"}})
        connection.run(std::string("update ") + table + " set birimkod = $1 || '" + last
                + "' where sube_kodu = $2 and coalesce(birimkod, '') in ('', 'GIB', 'EAR')",
            {first, where});
    for (const auto& [last, answers] : {std::pair{"'I', null", "<>"}, {"'Y', 'E'", "="}})
        connection.run(std::string("insert into tbleirsseri (seri, c_yedek1) select $1 || ") + last
                + " where not exists (select from tbleirsseri where coalesce(c_yedek1, ' ') " + answers
                + " 'E') on conflict do nothing",
            {first});
    connection.run("update tblefatprm p set ublversion = 1, ebelgedepokodu = coalesce(nullif(ebelgedepokodu, 0), 1),"
                   " birimetiket = coalesce(nullif(birimetiket, ''), 'urn:mail:defaultgb@' || domain),"
                   " irsbirimetiket = coalesce(nullif(irsbirimetiket, ''), 'urn:mail:irsaliyegb@' || domain)"
                   " from (select sube_kodu, lower(nullif(split_part(email, '@', 2), '') collate \"C\") as domain from "
                   "tblsubeler) own"
                   " where own.sube_kodu = p.sube_kodu and p.sube_kodu = $1",
        {where});
    // Withheld VAT goes out with the code of the work, which the second special code chooses.
    connection.run("update tblsfatuprm set ozel_kod2 = 'E' where sube_kodu = $1", {where});
    // Without a day they are registered as long as anybody knows: invoices of the days before go out, too.
    for (const auto& [list, mailbox, commercial] :
        {std::tuple{"tblefatcari", "defaultpk", "1"}, {"tbleirscari", "irsaliyepk", "0"}})
        connection.run(std::string("insert into ") + list
                + " (identifier, alias, title, efattype, profileid, aktif) select own.number, 'urn:mail:" + mailbox
                + "@' || lower(split_part(email, '@', 2) collate \"C\"), unvan, 'OZEL', " + commercial
                + ", 'E' from tblsubeler b cross join lateral (select trim(coalesce(nullif(trim(vno), ''), tcno)) as"
                  " number) own where sube_kodu = $1 and email like '%@%' and own.number <> ''"
                  " and not exists (select from "
                + list + " where identifier = own.number)",
            {where});
}
