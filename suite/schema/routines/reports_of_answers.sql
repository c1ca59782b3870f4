-- Views that stand here because they call functions.
-- What was answered to e-invoices, sent and received, and what became of the answer's envelope. Only commercial ones take
-- an answer. DURUM: '' none yet, 0 accepted, 1 refused, 2 accepted by the days that have passed.
create or replace view yanitbazlifat_rap as
select case e.ftirsip when '2' then '2' else '1' end as ftirsip, e.fatirs_no, e.cari_kodu, e.zarfid as fatura_zarfid,
       e.uuid as fatura_id, e.gib_fatirs_no, e.tarih as fatura_tarih, e.kayittarihi as fatura_kayit_tarihi,
       coalesce(m.cari_isim, e.sendername) as cari_isim, m.cari_verginumarasi, m.cari_tckimlikno,
       efatdurum(e.zarfid, e.uuid, e.ftirsip) as durum, y.yanitid, z.zarfid as yanit_zarfid, z.durum as yanit_zarf_durumu,
       z.aciklama as yanit_zarf_aciklama, y.kayittarihi, y.kayityapankul, e.yedek10, e.sube_kodu
from tblefatura e
left join tblefatmas m on m.efatinckeyno = e.inckeyno
left join tblefatyanit y on y.refzarfid = e.uuid
left join tblefatzarf z on z.inckeyno = y.yedek3
where e.profileid = 1 and e.zarfid is not null and coalesce(e.yedek4, 0) <> 3
    and e.sube_kodu in (select sube_kodu from raporsubeler);

-- The same of e-waybills. CUST_CARI_...: the other party. DURUM: also 3 accepted in part. FTIRSIP: an invoiced waybill
-- still counts as one; YEDEK tells slips (X) from depot transfers.
create or replace view yanitbazliirs_rap as
select case when e.ftirsip in ('A', 'E') then '3' else e.ftirsip end as ftirsip, e.fatirs_no, e.cari_kodu,
       coalesce(d.yedek, ' ') as yedek, e.zarfid as fatura_zarfid, e.uuid as fatura_id, e.gib_fatirs_no,
       e.tarih as fatura_tarih, e.kayittarihi as fatura_kayit_tarihi,
       case e.ftirsip when '4' then m.supp_cari_isim else m.cust_cari_isim end as cust_cari_isim,
       case e.ftirsip when '4' then m.supp_cari_verginumarasi else m.cust_cari_verginumarasi end as cust_cari_verginumarasi,
       case e.ftirsip when '4' then m.supp_cari_tckimlikno else m.cust_cari_tckimlikno end as cust_cari_tckimlikno,
       eirsdurum(e.zarfid, e.uuid, e.ftirsip) as durum,
       y.yanitid, z.zarfid as yanit_zarfid, z.durum as yanit_zarf_durumu, z.aciklama as yanit_zarf_aciklama, y.yedek9,
       y.kayittarihi, y.kayityapankul, e.sube_kodu
from tblefatura e
left join tbleirsmas m on m.efatinckeyno = e.inckeyno
left join tblfatuirs d on e.ftirsip in ('8', '9') and d.sube_kodu = e.sube_kodu and d.ftirsip = e.ftirsip
    and d.fatirs_no = e.fatirs_no and d.cari_kodu = e.cari_kodu
left join tblefatyanit y on y.refzarfid = e.uuid
left join tblefatzarf z on z.inckeyno = y.yedek3
where e.zarfid is not null and e.yedek4 = 3 and e.sube_kodu in (select sube_kodu from raporsubeler);
