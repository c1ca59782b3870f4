-- What a web shop has handed in and nobody has converted yet: an invoice and its waybill for the other company, and an
-- e-archive invoice for the private customer. The shop has series of its own: DMW, DMV and DMX, or ORW and so on.
do $rows$
declare
    letters text := case current_schema when 'demo' then 'DM' else 'OR' end;
    first text := to_char(current_date, 'YYYY') || '000000001';
    other tblcasabit;
    header integer;
begin
    select * into other from tblcasabit where cari_kod = '120100';

    insert into tblefatmas (sube_kodu, ftirsip, durum, fatirs_no, tarih, profileid, tipi, doviztip, bruttutar, kdv, geneltoplam,
        kdv1o, kdv1t, kdv2o, kdv2t, carikod, cari_isim, cari_verginumarasi, cari_vergidairesi, cari_adres, cari_ilce, cari_il, cari_ulkekodu)
    values (0, '1', 0, letters || 'W' || first, current_date, 0, 0, 0, 700, 100, 800, 20, 60, 10, 40,
        other.cari_kod, other.cari_isim, other.vergi_numarasi, other.vergi_dairesi, other.cari_adres, other.cari_ilce, other.cari_il, 'TR')
    returning inckeyno into header;
    insert into tblefatkalem (efatmasinc, sira, stok_kodu, stok_adi, stra_gcmik, olcubr, stra_bf, kdv, irsaliyeno, irsaliye_tarih, irskont) values
        (header, 1, 'STK-001', 'Masa lambası', 3, 'AD', 100, 20, letters || 'V' || first, current_date, 1),
        (header, 2, 'STK-003', 'Zeytinyağı 1 lt', 5, 'AD', 80, 10, letters || 'V' || first, current_date, 2);
    insert into tblefatnotes (efatmasinc, description, note) values (header, 'Sipariş', 'İnternet mağazası');

    insert into tbleirsmas (sube_kodu, ftirsip, durum, fatirs_no, tarih, profileid, doviztip, carikod, cust_cari_isim, cust_cari_verginumarasi,
        cust_cari_vergidairesi, cust_cari_adres, cust_cari_ilce, cust_cari_il, cust_cari_postakodu, cust_cari_ulkekodu,
        ship_licenseplateid, ship_dperson1firstname, ship_dperson1familyname, ship_dperson1nid,
        ship_carriervkn, ship_carriername, ship_carriersubcity, ship_carriercity, ship_carriercountry)
    values (0, '3', 0, letters || 'V' || first, current_date, 4, 0, other.cari_kod, other.cari_isim, other.vergi_numarasi,
        other.vergi_dairesi, other.cari_adres, other.cari_ilce, other.cari_il, case letters when 'DM' then '06680' else '34394' end, 'TR',
        '34ABC123', 'Ali', 'Demir', '10000000146', '1111111111', 'Hızlı Nakliyat Ltd. Şti.', 'Gebze', 'Kocaeli', 'Türkiye')
    returning inckeyno into header;
    insert into tbleirskalem (eirsmasinc, sira, stok_kodu, stok_adi, stra_gcmik, olcubr) values
        (header, 1, 'STK-001', 'Masa lambası', 3, 'AD'), (header, 2, 'STK-003', 'Zeytinyağı 1 lt', 5, 'AD');

    insert into tblearsivmas (sube_kodu, ftirsip, durum, fatirs_no, tarih, profileid, tipi, doviztip, bruttutar, kdv, geneltoplam, kdv1o, kdv1t,
        carikod, cari_isim, cari_tckimlikno, cari_adres, cari_ilce, cari_il, cari_ulkekodu, cari_eposta)
    values (0, '1', 0, letters || 'X' || first, current_date, 0, 0, 0, 250, 50, 300, 20, 50,
        '120101', 'Ayşe Yılmaz', '10000000146', 'Papatya Sokak No: 3', 'Konak', 'İzmir', 'TR', 'ayse.yilmaz@posta.example')
    returning inckeyno into header;
    insert into tblearsivkalem (earsmasinc, sira, stok_kodu, stok_adi, stra_gcmik, olcubr, stra_bf, kdv)
    values (header, 1, 'STK-002', 'Ofis koltuğu', 1, 'AD', 250, 20);
end $rows$;
