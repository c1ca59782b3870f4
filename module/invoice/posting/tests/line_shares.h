// What the lines of documents bear of the extra costs in their headers, asked for after every step.
#pragma once
#include "module/core/session/tests/as_program.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/database/schema_files.h"

// All lines of a document together, with those that invoices hold, bear what each of its headers says.
inline bool SharesAddUp(const QString& step)
{
    bool right = true;
    for (const auto& [headers, lines, kinds] : {std::tuple("tblfatuirs", "tblsthar", "{1,2,3,4,A,B,E,F}"),
             {"tblsipamas", "tblsipatra", "{6,7}"}, {"tblteklifmas", "tbltekliftra", "{C,D,G,H}"}}) {
        const QString wrong = Value(Sql(R"(
select string_agg(concat_ws(' ', ftirsip, fatirs_no, 'cost', n, 'is', trim_scale(cost), 'and not', trim_scale(borne)), ', ' order by fatirs_no, n)
from %1 h cross join generate_series(1, 3) n
    cross join lateral (select coalesce((array[fat_altm1, fat_altm2, fat_altm3])[n], 0) as cost) c
    cross join lateral (
        select coalesce(sum((array[masrafpayi1, masrafpayi2, masrafpayi3])[n]), 0) as borne from %2
        where sube_kodu = any(k_branches_of_lines(h.ftirsip, h.sube_kodu, h.kapatilmis)) and fisno = fatirs_no and sthar_aciklama = cari_kodu
            and sthar_ftirsip = any(k_stored_kinds(k_open_kind(h.ftirsip)))) l
where ftirsip = any(%3::bpchar[]) and abs(cost - borne) > 0.001)",
            SqlPiece{headers}, SqlPiece{lines}, kinds));
        if (!wrong.isEmpty())
            std::printf("%s: %s\n", qPrintable(step), qPrintable(wrong)), failures++, right = false;
    }
    return right;
}

// Documents as earlier versions stored them, and the update. Lines bore no costs, and each part of a waybill line had
// levies and second quantity of the whole line.
inline void UpdateDocuments()
{
    for (const char* lines : {"tblsthar", "tblsipatra", "tbltekliftra"})
        Database().run(
            std::string("update ") + lines + " set masrafpayi1 = null, masrafpayi2 = null, masrafpayi3 = null");
    Database().run(R"(
with whole as (
    select l.inckeyno, l.l_yedek9, sum(sthar_gcmik2) over g as second, sum(gekaptutar) over g as levy, sum(gekapambalajtutar) over g as packing
    from tblsthar l left join tblkalemdetay d on refinckeyno = l.inckeyno and tablotipi = 1 where sthar_ftirsip in ('3', '4', 'A', 'B', 'E', 'F')
    window g as (partition by l.sube_kodu, k_open_kind(sthar_ftirsip), fisno, sthar_aciklama, l.sira, stok_kodu)),
levies as (update tblkalemdetay d set gekaptutar = levy, gekapambalajtutar = packing from whole w where refinckeyno = w.inckeyno and tablotipi = 1)
update tblsthar l set sthar_gcmik2 = second from whole w where l.inckeyno = w.inckeyno and w.l_yedek9 is distinct from -1)");
    RunAsProgram(QString::fromStdString(db::ReadSchemaFile(db::SchemaFolder() + "company/9_line_costs.sql")));
}
