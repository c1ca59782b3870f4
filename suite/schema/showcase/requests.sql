-- The paint oven does not get warm: somebody has reported it.
insert into tblfailureprequisition (isletme_kodu, sube_kodu, code, owner, description, status, preqdate, maktip, makinckeyno, departman, kategori, oncelik, arizakodu, perinckeyno, iyedek2,
    kayityapankul, kayittarihi)
select 1, 0, '000000000000001', '1', 'Fırın 150 derecenin üstüne çıkmıyor.', '0', localtimestamp(0) - interval '2 hours', 0, m.inckeyno, 'Üretim', 1, 2, 'ISI', 2, 1, 'DEMO', localtimestamp(0) - interval '2 hours'
from tblmrpmakine m where m.demir_kodu = 'FIRIN';
