-- How desks are made: boards and profiles are sawn, frames are coated outside and painted in the oven, twenty at a time, and at the benches
-- a desk takes hours. Tops of meeting desks can also be sawn by hand at a bench, by their alternative recipe.
insert into tbloperations_katalog (opkodu, opisim)
values ('KESME', 'Kesme'), ('KAPLAMA', 'Fason kaplama'), ('BOYA', 'Toz boya'), ('MONTAJ', 'Montaj'), ('PAKET', 'Paketleme') on conflict do nothing;
insert into tblstokurm (mamul_kodu, ham_kodu, opno, opr_bil, istkodu, opmik, uretsure, setupsure, miktar, miktarsabitle, stok_maliyet, gec_flag, gec_son_durum, kayit_tarihi)
select product, operation, step, 'O', station, pieces, seconds, setup, 1, 'H', 'S', 0, 'E', current_date
from (values ('TBL-001', 'KESME', '0010', 'KESIM', 1, 600, 900), ('TBL-002', 'KESME', '0010', 'KESIM', 1, 1080, 900),
    ('GVD-001', 'KESME', '0010', 'KESIM', 1, 480, 600), ('GVD-001', 'KAPLAMA', '0015', 'FASON', 1, 0, 0), ('GVD-001', 'BOYA', '0020', 'FIRIN', 20, 5400, 1800),
    ('MAS-001', 'MONTAJ', '0010', 'MONTAJ', 1, 9000, 0), ('MAS-001', 'PAKET', '0020', 'MONTAJ', 1, 1800, 0),
    ('MAS-002', 'MONTAJ', '0010', 'MONTAJ', 1, 18000, 0), ('MAS-002', 'PAKET', '0020', 'MONTAJ', 1, 3600, 0)) as work (product, operation, step, station, pieces, seconds, setup);
insert into tblaltrec (mamul_kodu, alternatif_kodu, ham_kodu, bilesen_alternatif_kodu, miktar, opno, opr_bil, istkodu, opmik, uretsure, setupsure, miktarsabitle, stok_maliyet, gec_flag, gec_son_durum)
values ('TBL-002', 1, 'LVH-001', 0, 2.8, '0010', 'B', null, 0, 0, 0, 'H', 'S', 0, 'E'), ('TBL-002', 1, 'KESME', 0, 1, '0010', 'O', 'MONTAJ', 1, 2400, 0, 'H', 'S', 0, 'E');

-- A customer has a lamp on his desk, and stainless screws; demo_documents.cpp makes his order.
insert into tblconfigmas (baz_mamul_kodu, taslak_kodu, durumu) values ('MAS-001', 'LAMBALI', 'K');
insert into tblconfigtra (configmas_id, tip, mamul_kodu, ham_kodu, yeni_ham_kodu, yeni_miktar, ust_recete_id)
select configmas_id, kind, 'MAS-001', old, new, quantity, 0
from tblconfigmas, (values ('EKP', null, 'STK-001', 1), ('BIL', 'VDA-001', 'VDA-002', 0)) as change (kind, old, new, quantity) where taslak_kodu = 'LAMBALI';
