-- What transports carry. A link names a waybill by its open kind; when it is invoiced, in whole or in part, header and lines get another one.
create or replace function k_open_kind(kind bpchar) returns bpchar language sql immutable as $$ select translate(kind, 'AEBF', '3344')::bpchar $$;
create or replace function k_stored_kinds(kind bpchar) returns bpchar[] language sql immutable as $$
    select case kind when '3' then '{3,A,E}'::bpchar[] when '4' then '{4,B,F}'::bpchar[] else array[kind] end
$$;

-- The stock movements of all documents that a transport carries. MIKTAR counts what was invoiced meanwhile too, AGIRLIK is the weight of that.
-- Transfers inside a branch (C_YEDEK6 is D) name warehouses where others name the customer. GITTI: the company has these goods no more. Else
-- MALIYETSUBE and MALIYETDEPO say where they are.
create view nakliyehareket as
select l.sube_kodu, l.nakliyeno, l.belgetipi, l.belgeno, l.cari_kod, h.inckeyno, h.sira, h.sthar_tarih, h.stok_kodu, s.stok_adi, h.yapkod, h.depo_kodu,
    h.proje_kodu, h.plasiyer_kodu, h.s_yedek1, h.sthar_bf, s.muh_detaykodu, coalesce(s.birim_agirlik, 0) as birim_agirlik, amount.miktar,
    amount.miktar * coalesce(s.birim_agirlik, 0) as agirlik, h.sthar_gckod = 'C' and not sent as gitti,
    case when sent then coalesce(u.gelsube_kodu, h.sube_kodu) else h.sube_kodu end as maliyetsube, case when sent then coalesce(nullif(h.i_yedek8, 0), h.depo_kodu) else h.depo_kodu end as maliyetdepo
from nakliyebelgelink l
    join tblsthar h on h.sube_kodu = l.sube_kodu and h.sthar_ftirsip = any(k_stored_kinds(l.belgetipi)) and h.fisno = l.belgeno
        and (coalesce(h.sthar_aciklama, '000000000000000') = l.cari_kod or h.c_yedek6 = 'D')
    cross join lateral (select coalesce(h.sthar_gcmik, 0) + coalesce(h.f_yedek3, 0) + coalesce(h.exportmik, 0) as miktar) amount
    cross join lateral (select h.sthar_ftirsip = '8' and coalesce(h.c_yedek6, ' ') in (' ', 'D') as sent) transfer
    left join tblfatuirs u on sent and u.sube_kodu = h.sube_kodu and u.ftirsip = '8' and u.fatirs_no = h.fisno and coalesce(u.yedek, ' ') = coalesce(h.c_yedek6, ' ')
        and (h.c_yedek6 = 'D' or u.cari_kodu = h.sthar_aciklama)
    left join tblstsabit s on s.stok_kodu = h.stok_kodu;

-- The same with the costs of the transport, for reports.
create view nakliyeview as
select n.sube_kodu, n.nakliyeno, n.giriscikis, n.nakliyetarihi, n.arackodu, n.plakano, h.belgetipi, h.belgeno, h.cari_kod, h.sthar_tarih, h.stok_kodu, h.stok_adi,
    h.yapkod, v.yapacik as clc_yapacik, h.birim_agirlik as birimagirlik, h.miktar as sthar_gcmik, n.toplamagirlik, n.tasimanetmaliyet,
    coalesce(n.ekmaliyet1, 0) + coalesce(n.ekmaliyet2, 0) + coalesce(n.ekmaliyet3, 0) + coalesce(n.ekmaliyet4, 0) as toplamekmaliyet, n.toplammaliyet, h.sira, h.inckeyno
from nakliye n
    join nakliyehareket h on h.nakliyeno = n.nakliyeno
    left join tblesnyapmas v on v.yapkod = h.yapkod;
