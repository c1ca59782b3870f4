-- What the visuals beside an invoice show has the names that people use.
update dwveriseti set vtsorgu = replace(vtsorgu, 'CARI_KOD "CARI_KOD"', 'CARI_KOD "Cari Kodu"') where kod = 'CARIHAR';
update formgorselkisit k set saha = 'Cari Kodu'
from formgorsel f join dwgorsel g on g.inckeyno = f.gorselid join dwveriseti v on v.inckeyno = g.verisetiid
where f.inckeyno = k.formgorselid and f.datatip = 0 and k.saha = 'CARI_KOD' and v.vtsorgu like '%CARI_KOD "Cari Kodu"%';

update dwveriseti set vtsorgu = replace(replace(replace(vtsorgu,
    'STOK_KODU, SUM(', 'STOK_KODU "Stok Kodu", SUM('), ') CIKAN,', ') "Çıkan",'), ') GIREN', ') "Giren"')
where kod = 'CARISTOK';
update dwgorsel g set baslik_sahasi = 'Stok Kodu', sahalar1 = 'Çıkan,Giren' from dwveriseti v
where v.inckeyno = g.verisetiid and g.sahalar1 = 'CIKAN,GIREN' and v.vtsorgu like '%"Stok Kodu"%"Çıkan"%"Giren"%';
