-- The documents that one was made from, and those made from it. Kinds are FTIRSIP letters, S a dispatch and Y a loading order.
-- TBLBELGEBAGLANTI holds a kind as a digit of base 36. An invoiced waybill is the same document as the open one.
create or replace function k_flow_kind(number int) returns text language sql immutable as $$
    select translate(substr('0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ', number + 1, 1), 'AEBF', '3344')
$$;

create or replace view belgeakisbaglanti as
select kaynak_belge_no::text as kaynak_belge, k_flow_kind(kaynak_belge_tipi) as kaynak_belge_tipi, coalesce(kaynak_carikodu, '')::text as kaynak_cari, kaynak_tarih,
       hedef_belge_no::text as hedef_belge, k_flow_kind(hedef_belge_tipi) as hedef_belge_tipi, coalesce(hedef_carikodu, '')::text as hedef_cari, hedef_tarih
from tblbelgebaglanti
union all
select d.sipno, '6', o.cari_kodu, o.tarih, d.belgeno, 'S', coalesce(d.tescari, ''), m.tarih
from tblsevktra d
    join tblsevkmas m on m.tip = 1 and m.belgeno = d.belgeno
    join tblsipamas o on o.ftirsip = '6' and o.fatirs_no = d.sipno
where d.tip = 1
union all
select l.sipno, 'S', coalesce(l.tescari, ''), d.tarih, l.belgeno, 'Y', coalesce(l.tescari, ''), m.tarih
from tblsevktra l
    join tblsevkmas m on m.tip = 3 and m.belgeno = l.belgeno
    join tblsevkmas d on d.tip = 1 and d.belgeno = l.sipno
where l.tip = 3
union all
-- Lines of a return name the invoice that billed the goods, by its own number or by the official one.
select f.fatirs_no, f.ftirsip::text, f.cari_kodu, f.tarih, l.fisno, l.sthar_ftirsip::text, l.sthar_aciklama, r.tarih
from tblkalemdetay d
    join tblsthar l on l.inckeyno = d.refinckeyno and l.sthar_ftirsip in ('1', '2', '3', '4')
    join tblfatuirs r on r.sube_kodu = l.sube_kodu and r.ftirsip = l.sthar_ftirsip and r.fatirs_no = l.fisno and r.cari_kodu = l.sthar_aciklama
    join tblfatuirs f on f.sube_kodu = l.sube_kodu and f.cari_kodu = l.sthar_aciklama and f.ftirsip = (case when l.sthar_ftirsip in ('1', '3') then '2' else '1' end)::bpchar
        and (f.fatirs_no = lpad(d.iadefaturano, 15, '0') or f.gib_fatirs_no = d.iadefaturano)
where d.tablotipi = 1 and d.iadefaturano is not null;

-- A link has the days of both documents: whoever changes one, it follows.
create or replace function k_link_day() returns trigger language plpgsql set search_path from current as $$
begin
    update tblbelgebaglanti set kaynak_tarih = new.tarih
    where kaynak_belge_no = new.fatirs_no and coalesce(kaynak_carikodu, '') = coalesce(new.cari_kodu, '') and k_flow_kind(kaynak_belge_tipi) = translate(new.ftirsip, 'AEBF', '3344');
    update tblbelgebaglanti set hedef_tarih = new.tarih
    where hedef_belge_no = new.fatirs_no and coalesce(hedef_carikodu, '') = coalesce(new.cari_kodu, '') and k_flow_kind(hedef_belge_tipi) = translate(new.ftirsip, 'AEBF', '3344');
    return null;
end $$;
do $make$
declare headers text;
begin
    foreach headers in array array['tblfatuirs', 'tblsipamas', 'tblteklifmas', 'tblproformamas'] loop
        execute format('create or replace trigger k_link_day after update of tarih on %s for each row when (new.tarih is distinct from old.tarih)'
            ' execute function k_link_day()', headers);
    end loop;
end $make$;

-- "union" meets no link twice, so a circle ends. "offset 0" makes each step a look-up by index.
create or replace function ksf_belgebaglantigetir(belge text, tip text, cari text) returns setof belgeakisbaglanti
language sql stable set search_path from current as $$
    with recursive later as (
        select * from belgeakisbaglanti where (kaynak_belge, kaynak_belge_tipi, kaynak_cari) = (belge, tip, cari)
        union
        select next.* from later, lateral (
            select * from belgeakisbaglanti b
            where (b.kaynak_belge, b.kaynak_belge_tipi, b.kaynak_cari) = (later.hedef_belge, later.hedef_belge_tipi, later.hedef_cari) offset 0) next)
    select * from later
$$;

create or replace function ksf_belgebaglantigetir2(belge text, tip text, cari text) returns setof belgeakisbaglanti
language sql stable set search_path from current as $$
    with recursive earlier as (
        select * from belgeakisbaglanti where (hedef_belge, hedef_belge_tipi, hedef_cari) = (belge, tip, cari)
        union
        select next.* from earlier, lateral (
            select * from belgeakisbaglanti b
            where (b.hedef_belge, b.hedef_belge_tipi, b.hedef_cari) = (earlier.kaynak_belge, earlier.kaynak_belge_tipi, earlier.kaynak_cari) offset 0) next)
    select * from earlier
$$;
