-- What transports carry. A link names a waybill by its open kind; when it is invoiced, in whole or in part, header and lines get another one.
create or replace function k_open_kind(kind bpchar) returns bpchar language sql immutable as $$ select translate(kind, 'AEBF', '3344')::bpchar $$;
create or replace function k_stored_kinds(kind bpchar) returns bpchar[] language sql immutable as $$
    select case kind when '3' then '{3,A,E}'::bpchar[] when '4' then '{4,B,F}'::bpchar[] else array[kind] end
$$;

-- The stock movements of all documents that a transport carries. MIKTAR counts what was invoiced meanwhile too, AGIRLIK is the weight of that.
-- Transfers inside a branch (C_YEDEK6 is D) name warehouses where others name the customer. GITTI: the branch has these goods no more.
create view nakliyehareket as
select l.sube_kodu, l.nakliyeno, l.belgetipi, l.belgeno, l.cari_kod, h.inckeyno, h.sira, h.sthar_tarih, h.stok_kodu, s.stok_adi, h.yapkod, h.depo_kodu,
    h.proje_kodu, h.plasiyer_kodu, h.s_yedek1, h.sthar_bf, s.muh_detaykodu, coalesce(s.birim_agirlik, 0) as birim_agirlik, amount.miktar,
    amount.miktar * coalesce(s.birim_agirlik, 0) as agirlik, h.sthar_gckod = 'C' and h.c_yedek6 is distinct from 'D' as gitti
from nakliyebelgelink l
    join tblsthar h on h.sube_kodu = l.sube_kodu and h.sthar_ftirsip = any(k_stored_kinds(l.belgetipi)) and h.fisno = l.belgeno
        and (coalesce(h.sthar_aciklama, '000000000000000') = l.cari_kod or h.c_yedek6 = 'D')
    cross join lateral (select coalesce(h.sthar_gcmik, 0) + coalesce(h.f_yedek3, 0) + coalesce(h.exportmik, 0) as miktar) amount
    left join tblstsabit s on s.stok_kodu = h.stok_kodu;

-- The same with the costs of the transport, for reports.
create view nakliyeview as
select n.sube_kodu, n.nakliyeno, n.giriscikis, n.nakliyetarihi, n.arackodu, n.plakano, h.belgetipi, h.belgeno, h.cari_kod, h.sthar_tarih, h.stok_kodu, h.stok_adi,
    h.yapkod, v.yapacik as clc_yapacik, h.birim_agirlik as birimagirlik, h.miktar as sthar_gcmik, n.toplamagirlik, n.tasimanetmaliyet,
    coalesce(n.ekmaliyet1, 0) + coalesce(n.ekmaliyet2, 0) + coalesce(n.ekmaliyet3, 0) + coalesce(n.ekmaliyet4, 0) as toplamekmaliyet, n.toplammaliyet, h.sira, h.inckeyno
from nakliye n
    join nakliyehareket h on h.nakliyeno = n.nakliyeno
    left join tblesnyapmas v on v.yapkod = h.yapkod;
