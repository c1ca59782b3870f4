-- Invoices of earlier versions that were tied to waybills: their goods moved with these.
alter table tblsthar disable trigger user;
do $$
declare
    i record;
begin
    for i in select distinct sube_kodu, translate(sthar_ftirsip, 'AB', '12') as kind, irsaliye_no, sthar_aciklama from tblsthar where sthar_ftirsip in ('A', 'B') and yedek13 = -1 loop
        -- of the collation that the routine's own comparisons have: with that of the columns they would find no index
        call k_date_billed_goods(i.sube_kodu, i.kind collate "default", i.irsaliye_no collate "default", i.sthar_aciklama collate "default");
    end loop;
end $$;
alter table tblsthar enable trigger user;
