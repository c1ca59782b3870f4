-- Maintenance orders with the names of what they refer to.
create view bkmtalep_ekr as
select o.*,
       coalesce(m.demir_kodu, k.kaynak_kodu) as clc_demir_kodu, coalesce(m.demir_ismi, k.kaynak_ismi) as clc_demir_ismi,
       p.sicilno as clc_sicilno, p.isim as clc_isim, a.aciklama as clc_uakarizaacik, d.drmkodu as clc_drmkodu, d.aciklama as clc_aciklama
from bkmtalep o
left join mrpmakine m on m.inckeyno = o.makinckeyno and coalesce(o.maktip, 0) <> 1
left join uretkaynak k on k.inckeyno = o.makinckeyno and o.maktip = 1
left join mrpisci p on p.inckeyno = o.perinckeyno
left join uakarizasabit a on a.arizakodu = o.arizakodu
left join bkmdurum d on d.inckeyno = o.drminckeyno;

create view bkmtra_ekr as
select r.*, t.bkmkodu as clc_bkmkodu, t.aciklama as clc_bkmaciklama
from bkmtra r left join bkmsb t on t.inckeyno = r.bkmsbinckeyno;

-- Operations of orders: their own, and those that they took over from a template with their maintenance record.
create view emirislem_ekr as
select i.*, o.inckeyno as emir_id, o.belgeno, t.tipkodu as islem_kodu, t.aciklama as islem_adi
from bkmsbis i
join bkmtalep o on o.inckeyno = i.refinckeyno
left join bkmtip t on t.inckeyno = i.bkmtipinckeyno
where i.reftip = 6
union all
select i.*, o.inckeyno, o.belgeno, t.tipkodu, t.aciklama
from bkmsbis i
join bkmtra r on r.inckeyno = i.refinckeyno
join bkmtalep o on o.inckeyno = r.tlpinckeyno
left join bkmtip t on t.inckeyno = i.bkmtipinckeyno
where i.reftip = 3;

-- Balance and least stock are those of the warehouse that maintenance takes its materials from.
create view bkmsbisstoktra_ekr as
select s.*, t.stok_adi as clc_stok_adi,
       (select sum(top_giris_mik - top_cikis_mik) from stokph
        where sube_kodu = k_sube() and stok_kodu = s.stokkodu and depo_kodu = (select coalesce(depo_kodu, 0) from bkmprm)) as clc_bakiye,
       (select max(asgari_stok) from caristok where stok_kodu = s.stokkodu and cari_kod is null) as clc_asgari_stok,
       -- what left costs what its slip says, which follows the purchase
       coalesce((select h.sthar_bf from tblsthar h where h.inckeyno = s.hareket_id and h.fisno = s.belgeno and h.stok_kodu = s.stokkodu), s.birimfiyat) as clc_birimfiyat
from bkmsbisstoktra s left join stsabit t on t.stok_kodu = s.stokkodu;

create view bkmsbispertra_ekr as
select s.*, p.sicilno as clc_sicilno, p.isim as clc_isim
from bkmsbispertra s left join mrpisci p on p.inckeyno = s.perinckeyno;
