-- The last receipts of a stock are found by the day on which their goods came.
drop index if exists tblsthar_goods_day;
create index if not exists tblsthar_moved_day on tblsthar (stok_kodu, k_goods_day(sthar_tarih, sthar_ftirsip, irsaliye_no, irsaliye_tarih, maltarihi)) where sthar_gckod = 'G';

-- An invoice with lines of its own was tied to waybills: its goods moved with these, warehouse by warehouse and the oldest first, one line after the other. Each line takes the day by
-- which half of its goods had moved, where waybills moved as many.
create or replace procedure k_date_billed_goods(branch int, invoice bpchar, number varchar, customer varchar) language plpgsql as $$
begin
    if not exists (select from tblsthar where sube_kodu = branch and sthar_ftirsip = invoice and fisno = number and sthar_aciklama = customer
            and (irs_inckeyno <> 0 or maltarihi is not null or malsirasi is not null))
        and not exists (select from tblsthar where sthar_ftirsip in ('A', 'B') and sube_kodu = branch and irsaliye_no = number and sthar_aciklama = customer) then
        return;  -- no waybill has to do with it
    end if;

    with own as (
        select inckeyno, stok_kodu, coalesce(yapkod, '') as variant, sthar_gcmik + coalesce(exportmik, 0) as pieces, depo_kodu, sira
        from tblsthar
        where sube_kodu = branch and sthar_ftirsip = invoice and fisno = number and sthar_aciklama = customer and coalesce(irs_inckeyno, 0) = 0),
    line as (
        select *, sum(pieces) over (partition by stok_kodu, variant order by depo_kodu, sira, inckeyno) as upto from own),
    moved as (
        select inckeyno, stok_kodu, coalesce(yapkod, '') as variant, sthar_tarih, f_yedek3 as pieces,
            sum(f_yedek3) over (partition by stok_kodu, coalesce(yapkod, '') order by depo_kodu, sthar_tarih, inckeyno) as upto
        from tblsthar
        where sthar_ftirsip in ('A', 'B')  -- an index has them
            and sube_kodu = branch and sthar_ftirsip = translate(invoice, '12', 'AB')::bpchar and irsaliye_no = number and sthar_aciklama = customer and yedek13 = -1),
    share as (
        select line.inckeyno, moved.inckeyno as source, sthar_tarih, line.pieces, least(line.upto, moved.upto) - greatest(line.upto - line.pieces, moved.upto - moved.pieces) as taken
        from line join moved using (stok_kodu, variant)),
    tied as (
        select distinct on (inckeyno) inckeyno, source, sthar_tarih
        from (select *, sum(taken) over (partition by inckeyno order by sthar_tarih, source) as until from share where taken > 0) s
        where until * 2 >= pieces
        order by inckeyno, sthar_tarih, source)
    update tblsthar l set maltarihi = tied.sthar_tarih, malsirasi = tied.source
    from own left join tied using (inckeyno)
    where l.inckeyno = own.inckeyno and (l.maltarihi, l.malsirasi) is distinct from (tied.sthar_tarih, tied.source);

    update tblsthar l set irsaliye_tarih = w.sthar_tarih  -- lines that were made of them
    from tblsthar w
    where l.sube_kodu = branch and l.sthar_ftirsip = invoice and l.fisno = number and l.sthar_aciklama = customer
        and w.inckeyno = nullif(l.irs_inckeyno, 0) and w.fisno = l.irsaliye_no and l.irsaliye_tarih <> w.sthar_tarih;
end $$;
