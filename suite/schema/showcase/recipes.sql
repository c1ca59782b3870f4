-- What desks are made of: a top that is made together with its desk, a steel frame that all desks share, and screws. Board may be replaced
-- by MDF when it runs short, and new screws come once the old ones are used up. The meeting desk can also be made with two frames.
create temp table screws on commit drop as select * from tblstsabit where stok_kodu = 'VDA-001';
update screws set stok_kodu = 'VDA-002', stok_adi = 'Vida takımı, paslanmaz';
insert into tblstsabit select * from screws;
insert into tblstsabitek (stok_kodu, tur, b_yedek1, f_yedek1, i_yedek1, l_yedek1, stokmevzuat, otvtevkifat) values ('VDA-002', 'M', 0, 0, 0, 0, 0, 'H');
insert into tblesnstmas (stokkodu, mamulmu, formul_toplami, stok_planlanacak, otorec, depo_kodu, stok_satici_kodu) values ('VDA-002', 'H', 1, 'E', 'H', 1, '320012');
update tblesnstmas set otorec = 'E' where stokkodu in ('TBL-001', 'TBL-002');

insert into tblstokurm (mamul_kodu, ham_kodu, miktar, opno, opr_bil, miktarsabitle, stok_maliyet, gec_flag, gec_son_durum, oncelik, f_yedek1, kayit_tarihi,
    alternatif_politikasi_dat, alternatif_politikasi_usk, alternatif_politikasi_acf, alternatif_politikasi_mrp)
select product, part, quantity, step, 'B', 'H', 'S', 0, 'E', 1, scrap, current_date, policy, policy, policy, policy
from (values ('MAS-001', 'TBL-001', 1, '0010', 0, 'H'), ('MAS-001', 'GVD-001', 1, '0010', 0, 'H'), ('MAS-001', 'VDA-001', 2, '0020', 0, 'H'),
    ('MAS-002', 'TBL-002', 1, '0010', 0, 'H'), ('MAS-002', 'GVD-001', 2, '0010', 0, 'H'), ('MAS-002', 'VDA-001', 4, '0020', 0, 'H'),
    ('TBL-001', 'LVH-001', 1.2, '0010', 0.05, 'B'), ('TBL-002', 'LVH-002', 2.6, '0010', 0.05, 'H'),
    ('GVD-001', 'PRF-001', 6, '0010', 0.02, 'H'), ('GVD-001', 'BOY-001', 0.4, '0020', 0, 'H')) as recipe (product, part, quantity, step, scrap, policy);
insert into tblstokurmalt (bilesenkodu, altkodu, oncelik, planlama_orani, miktar, miktar_kat_sabit) values ('LVH-001', 'LVH-002', 2, 0, 1, 'K');

insert into tblaltrec (mamul_kodu, alternatif_kodu, ham_kodu, bilesen_alternatif_kodu, miktar, opno, opr_bil, miktarsabitle, stok_maliyet, gec_flag, gec_son_durum)
select 'MAS-002', 1, part, 0, quantity, '0010', 'B', 'H', 'S', 0, 'E'
from (values ('TBL-001', 2), ('GVD-001', 2), ('VDA-001', 6)) as recipe (part, quantity);

insert into tblsetnotar (revno, tarih, aciklama, revizyon_politikasi_usk, revizyon_politikasi_mrp) values ('00000001', current_date, 'Paslanmaz vida', 'B', 'B');
insert into tblrevyansno (revno, yansitmano, kulamac) values ('00000001', '00000001', 'R');
insert into tblbildeg (revno, mamul_kodu, opno, eskibil, yenibil, yenimiktar, miktar_kat_sabit, yenimiktarsabitle, yenioncelik)
values ('00000001', 'MAS-001', '0020', 'VDA-001', 'VDA-002', 1, 'K', 'H', 1);
update tblstokurm set gec_son_setno = '00000001', gecerlilik_tarihi = current_date where mamul_kodu = 'MAS-001' and ham_kodu = 'VDA-001';

-- Documents may fetch them, and then bring materials in the place of what is made on the way.
update tblsfatuprm set uret_recete = 'E', c_yedek4 = 'E';
