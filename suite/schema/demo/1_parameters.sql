-- Parameters of the demo company: one business unit, one branch, domestic invoices without special features.
insert into sirketler30 values ('DEMO', null, extract(year from current_date)) on conflict do nothing;
insert into tblisletmeler (isletme_kodu, adi, aktif) values (1, 'Demo', 'E');
insert into tblsubeler (sube_kodu, isletme_kodu, unvan, merkezmi, aktif) values (0, 1, 'Merkez', 'E', 'E');

-- Sales and purchase documents. Switches that are not named stay off.
insert into tblsfatuprm (sube_kodu) values (0);
update tblsfatuprm set
    mal_bazi_iskontosu = 'E', malfazkdvsibrutnet = 'N', iskonto3 = 'E', iskonto3_tanim = 'Genel İskonto', nakliye_kdv_orani = 0,
    sigorta_fon_orani = 0, sigorta_fon_kdv_oran = 0, ozel_kod1_secim11 = ' ', ozel_kod1_secim12 = ' ', ozel_kod1_secim21 = ' ',
    ozel_kod1_secim22 = ' ', ozel_kod1_secim31 = ' ', ozel_kod1_secim32 = ' ', ozel_kod1_secim41 = ' ', ozel_kod1_secim42 = ' ',
    fiat_degisim = 'E', maliyet_tipi = 'A', fon_brut_net = 'N', siralama_turu = 'G', kdv_dh = 'E', ebatlar_kaca_bolunsu = ' ',
    kod2_skod = ' ', kdv_ozel_kodu = ' ', fiat_orani_yuksek = 0, fiat_orani_dusuk = 0, doviz_takip_hangisi = 1, kademeli = 'H',
    fiyat_listesi = 'E', mikkont = 'E', hizmetdepo = 0, c_yedek12 = 'H', faztesoran = 0, otv_sifir_kod2 = ' ',
    tevkifatoranipay = 0, tevkifatoranipayda = 0, olcubirimkodu = 'G', tutarondalik = 2, kosgrupuygulamayeri = '0',
    grpkosiskpolitika = 'B', fat_alt_limit = 0, ihr_otv_hesap_kod2 = ' ', kkegmasraforan = 30, kkegkirasinir = 5500,
    kkegkdvotvsinir = 140000, fat_altm3_kdvoran = 0, stopajuygulamasi = 0, konaklama = 0, konveroran = 0, konverhes = 0,
    konveriadehes = 0;
do $$ declare names text; begin
  select string_agg(column_name, ',') into names from information_schema.columns
  where table_schema = current_schema and table_name = 'tblsfatuprm'
    and column_name in (select column_name from information_schema.columns where table_schema = current_schema and table_name = 'tblafatuprm');
  execute format('insert into tblafatuprm (%s) select %s from tblsfatuprm', names, names);
end $$;

-- The company itself, prices and the postings to the ledger.
insert into tblparam (sube_kodu) values (0);
update tblparam set
    yedek6 = 'TL', yedek7 = 'Kr', fiat_sistemi = 'E', local_depo = 'E', firma_dov_tipi = 0, doviz_cevrim = 0, satis_kod_adedi = 0, dokuman = 0,
    yedek25 = 0, yedek33 = 0, yedek34 = 0,
    mh_hes_ent = 'E', muhenteg = 0, muhcevrimici = 0, muhterskayit = 0, satis_fatura_ent = 'E', alis_fatura_ent = 'E',
    satis_hes_kod = '600-01-001', iadesat_hes_kod = '610-01-001', alis_hes_kod = '153-01-001', iadeal_hes_kod = '153-01-001',
    muh_mustd = 'E', must_hes_kod = '120-01-001', muh_satd = 'E', sat_hes_kod = '320-01-001',
    birden_fazla_kdv = 'E', kac_kdv = 4, kdv_oran_1 = 20, kdv_oran_2 = 10, kdv_oran_3 = 1, kdv_oran_4 = 0,
    tahed_kdv_hes_kod_1 = '391-01-020', tahed_kdv_hes_kod_2 = '391-01-010', tahed_kdv_hes_kod_3 = '391-01-001',
    ind_kdv_hes_kod_1 = '191-01-020', ind_kdv_hes_kod_2 = '191-01-010', ind_kdv_hes_kod_3 = '191-01-001',
    hangi_miktar = '1', yuvarlama_kodu = '679-01-001', yuvarlama_kodu_alacak = '689-01-001',
    hes_sev_sab = 'E', hs_sev = 3, seviyeler1 = 3, seviyeler2 = 2, seviyeler3 = 3, seviyeler4 = 0, seviyeler5 = 0, seviyeler6 = 0, seviyeler7 = 0, seviyeler8 = 0;
insert into tblmuhaprm (isletme_kodu, basay, dovizli_muhasebe, yuvhesapkodu, ayuvhesapkodu, refuz, maxyuvtut)
values (1, 1, 0, '679-01-001', '689-01-001', 0, 0);

insert into tblstokparam (mikondhane, c_yedek4) values (3, 'E');
insert into tblefatprm (sube_kodu, birimkod, ublversion, efatbelgekont, efatbelgekontgun, eirsbelgekont, eirsbelgekontgun, ebelgedepokodu)
values (0, 'GIB', 0, 0, 0, 0, 0, 0);
insert into tblearsivprm (sube_kodu, birimkod, belgekont, belgekontsure) values (0, 'GIB', 0, 0);
insert into tblurmpar default values;
insert into tbldepparam default values;
insert into tblcrmparam default values;
insert into tblcariparam default values;
insert into tbllogparam (sube_kodu) values (0);

insert into prgozelprm (paketno, sirket_kodu, grupkod, anahtar, deger) values
    (0, 'DEMO', 'FATURA', 'KAYDETVEBASIMYAP', '1'),             -- save first, then print
    (0, 'DEMO', 'FATURA', 'CARIBARKODKONTROLETME', '1'),        -- customers have no barcodes
    (0, 'DEMO', 'NDS', 'MIKTAR', '3'),                          -- decimals
    (0, 'DEMO', 'NDS', 'FIRMADOVTUT', '2'),
    (0, 'DEMO', 'NDS', 'FIYAT', '4'),
    (0, 'DEMO', 'NDS', 'KUR', '4'),
    (0, 'DEMO', 'NDS', 'DOVFIYAT', '4')
on conflict do nothing;
