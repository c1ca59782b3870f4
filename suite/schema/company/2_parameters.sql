-- A company with one business unit and one branch, and parameters with which it can trade at once. Whoever creates a company gives it its title.
insert into sirketler30 (sirket, sirketyili) values (upper(current_schema), extract(year from current_date)) on conflict do nothing;
insert into tblisletmeler (isletme_kodu, adi, aktif) select 1, upper(current_schema), 'E' where not exists (select from tblisletmeler);
insert into tblsubeler (sube_kodu, isletme_kodu, unvan, merkezmi, aktif) select 0, 1, 'Merkez', 'E', 'E' where not exists (select from tblsubeler);

-- Sales documents. Switches that are not named stay off: orders are taken over with a button, not first of all. Numbers come from a series,
-- the VAT rate and the currency of a line can be chosen, goods that are not there are told, and customer orders can ask for supplier orders.
insert into tblsfatuprm (
    sube_kodu, faturada_seri_varmi, kdvdegis, doviz_takip, eksi_bakiye_gosterim, c_yedek18, mal_bazi_iskontosu, malfazkdvsibrutnet, iskonto3, iskonto3_tanim,
    nakliye_kdv_orani, sigorta_fon_orani, sigorta_fon_kdv_oran, ozel_kod1_secim11, ozel_kod1_secim12, ozel_kod1_secim21, ozel_kod1_secim22,
    ozel_kod1_secim31, ozel_kod1_secim32, ozel_kod1_secim41, ozel_kod1_secim42, fiat_degisim, maliyet_tipi, fon_brut_net, siralama_turu, kdv_dh,
    ebatlar_kaca_bolunsu, kod2_skod, kdv_ozel_kodu, fiat_orani_yuksek, fiat_orani_dusuk, doviz_takip_hangisi, kademeli, fiyat_listesi, mikkont,
    hizmetdepo, c_yedek12, faztesoran, otv_sifir_kod2, tevkifatoranipay, tevkifatoranipayda, olcubirimkodu, tutarondalik, kosgrupuygulamayeri,
    grpkosiskpolitika, fat_alt_limit, ihr_otv_hesap_kod2, kkegmasraforan, kkegkirasinir, kkegkdvotvsinir, fat_altm3_kdvoran, stopajuygulamasi,
    konaklama, konveroran, konverhes, konveriadehes)
values (
    0, 'E', 'E', 'E', 'E', 'E', 'E', 'N', 'E', 'Genel İskonto',
    0, 0, 0, ' ', ' ', ' ', ' ',
    ' ', ' ', ' ', ' ', 'E', 'B', 'N', 'G', 'E',
    ' ', ' ', ' ', 0, 0, 1, 'H', 'E', 'E',
    0, 'H', 0, ' ', 0, 0, 'G', 2, '0',
    'B', 0, ' ', 30, 5500, 140000, 0, 0,
    0, 0, 0, 0)
on conflict do nothing;
-- Purchases, requests and offers begin with the same ones, but a purchase has its supplier's number.
do $$ declare names text; own text; target record; begin
    for target in select * from (values ('tblafatuprm', '', ''), ('tblteklifprm', 'tip,', '''0'','), ('tblteklifprm', 'tip,', '''1'','),
            ('tblteklifprm', 'tip,', '''2'','), ('tblteklifprm', 'tip,', '''3'',')) as targets (name, key, value) loop
        select string_agg(column_name, ','),
            string_agg(case when column_name = 'c_yedek18' or (target.key = '' and column_name = 'faturada_seri_varmi') then '''H''' else column_name end, ',')
        into names, own
        from information_schema.columns s join information_schema.columns t using (table_schema, column_name)
        where table_schema = current_schema and s.table_name = 'tblsfatuprm' and t.table_name = target.name;
        execute format('insert into %s (%s%s) select %s%s from tblsfatuprm on conflict do nothing',
            target.name, target.key, names, target.value, own);
    end loop;
end $$;

-- Prices, VAT rates and the postings to the ledger. A return keeps the side of its kind: a sales invoice gives goods back to a supplier, a purchase
-- invoice takes them back from a customer.
insert into tblparam (
    sube_kodu, yedek6, yedek7, fiat_sistemi, local_depo, firma_dov_tipi, doviz_cevrim, doviz_takibi, satis_kod_adedi, dokuman,
    yedek25, yedek33, yedek34, mh_hes_ent, muhenteg, muhcevrimici, muhterskayit, satis_fatura_ent, alis_fatura_ent,
    satis_hes_kod, iadesat_hes_kod, alis_hes_kod, iadeal_hes_kod, muh_mustd, must_hes_kod, muh_satd, sat_hes_kod,
    birden_fazla_kdv, kac_kdv, kdv_oran_1, kdv_oran_2, kdv_oran_3, kdv_oran_4,
    tahed_kdv_hes_kod_1, tahed_kdv_hes_kod_2, tahed_kdv_hes_kod_3, ind_kdv_hes_kod_1, ind_kdv_hes_kod_2, ind_kdv_hes_kod_3,
    iadekdvode_1, iadekdvode_2, iadekdvode_3, iadekdvind_1, iadekdvind_2, iadekdvind_3,
    hangi_miktar, yuvarlama_kodu, yuvarlama_kodu_alacak, mcek_ent, mcek_hes_kod, msen_ent, msen_hes_kod, bcek_ent, bcek_hes_kod, bsen_ent, bsen_hes_kod,
    hes_sev_sab, hs_sev, seviyeler1, seviyeler2, seviyeler3, seviyeler4, seviyeler5, seviyeler6, seviyeler7, seviyeler8, raporsonuclari, raporsayisi)
values (
    0, 'TL', 'Kr', 'E', 'E', 0, 0, 'E', 0, 0,
    0, 0, 0, 'E', 0, 0, 0, 'E', 'E',
    '600-01-001', '153-01-001', '153-01-001', '610-01-001', 'E', '120-01-001', 'E', '320-01-001',
    'E', 4, 20, 10, 1, 0,
    '391-01-020', '391-01-010', '391-01-001', '191-01-020', '191-01-010', '191-01-001',
    '391-01-020', '391-01-010', '391-01-001', '191-01-020', '191-01-010', '191-01-001',
    '1', '689-01-001', '679-01-001', 'E', '101-01-001', 'E', '121-01-001', 'E', '103-01-001', 'E', '321-01-001',
    'E', 3, 3, 2, 3, 0, 0, 0, 0, 0, 'E', 0)
on conflict do nothing;
insert into tblmuhaprm (isletme_kodu, basay, dovizli_muhasebe, yuvhesapkodu, ayuvhesapkodu, refuz, maxyuvtut)
values (1, 1, 0, '689-01-001', '679-01-001', 0, 0) on conflict do nothing;

insert into tblefatprm (sube_kodu, birimkod, ublversion, efatbelgekont, efatbelgekontgun, eirsbelgekont, eirsbelgekontgun, ebelgedepokodu)
values (0, 'GIB', 0, 0, 0, 0, 0, 0) on conflict do nothing;
insert into tblearsivprm (sube_kodu, birimkod, belgekont, belgekontsure) values (0, 'GIB', 0, 0) on conflict do nothing;
insert into tbllogparam (sube_kodu, logtutulsun) values (0, '1') on conflict do nothing;
insert into tblstokparam (mikondhane, c_yedek4) select 3, 'H' where not exists (select from tblstokparam);
insert into tblurmpar (dat_isemribaktakip) select 'H' where not exists (select from tblurmpar);
insert into tbldepparam (brutnet_takibi) select 'H' where not exists (select from tbldepparam);
insert into tblcrmparam (sipsataktolus) select 'H' where not exists (select from tblcrmparam);
insert into tblcariparam (c_yedek3) select 'H' where not exists (select from tblcariparam);

insert into prgozelprm (paketno, sirket_kodu, grupkod, anahtar, deger) values
    (0, upper(current_schema), 'FATURA', 'KAYDETVEBASIMYAP', '1'),             -- save first, then print
    (0, upper(current_schema), 'FATURA', 'CARIBARKODKONTROLETME', '1'),        -- customers have no barcodes
    (0, upper(current_schema), 'NDS', 'MIKTAR', '3'),                          -- decimals
    (0, upper(current_schema), 'NDS', 'FIRMADOVTUT', '2'),
    (0, upper(current_schema), 'NDS', 'FIYAT', '4'),
    (0, upper(current_schema), 'NDS', 'KUR', '4'),
    (0, upper(current_schema), 'NDS', 'DOVFIYAT', '4')
on conflict do nothing;

-- Banks, cheques and notes, general vouchers, planning.
insert into tblbnkparamgenel (bsmvoran) select 5 where not exists (select from tblbnkparamgenel);
insert into tblbnkparamsube (sube_kodu, yedek1, yedek6, krtmsrfent, krtmsrftopluent, ismasmuhkodu, bsmvmuhkodu)
values (0, 'H', 0, 'E', 'E', '770-02-001', '770-02-002') on conflict do nothing;
insert into tblmcekno (sube_kodu, seri, sira_no, alb_no, verb_no) values (0, 'A', 'A00000000000001', 'A00000000000001', 'A00000000000001') on conflict do nothing;
insert into tblmsenno (sube_kodu, seri, sira_no, alb_no, verb_no) values (0, 'S', 'S00000000000001', 'S00000000000001', 'S00000000000001') on conflict do nothing;
insert into tblbcekno (sube_kodu, seri, sira_no, alb_no, verb_no) values (0, 'B', 'B00000000000001', 'B00000000000001', 'B00000000000001') on conflict do nothing;
insert into tblbsenno (sube_kodu, seri, sira_no, alb_no, verb_no) values (0, 'D', 'D00000000000001', 'D00000000000001', 'D00000000000001') on conflict do nothing;
insert into tblmcekpar (sube_kodu, sadece_tl, sc_caridetay, kars_cek, kayit_tar, bord_sat, sc_albor_gcik, yedek2, yedek4) values (0, 'H', 'E', 'E', 'E', 'E', 'E', 'E', 'E') on conflict do nothing;
insert into tblmsenpar (sube_kodu, sadece_tl, sc_caridetay, matbu_cek, kayit_tar, bord_sat, sc_albor_gcik, yedek4) values (0, 'H', 'E', 'H', 'E', 'E', 'E', 'E') on conflict do nothing;
insert into tblbcekpar (sube_kodu, banka_kod) values (0, 'E') on conflict do nothing;
insert into tblbsenpar (sube_kodu) values (0) on conflict do nothing;
insert into tblcsislemtip (islemturu, islemacik) values (1, 1231), (2, 548), (3, 1233), (4, 1234), (5, 1235) on conflict do nothing;
insert into tbldekseri (seri_no, aciklama) values ('GD', 'Genel dekont'), ('FT', 'Hizmet faturası'), ('SM', 'Serbest meslek makbuzu') on conflict do nothing;
insert into tbldekoprm (isletme_kodu, st_kod, sf_kod) values (1, '360-02-001', '360-02-002') on conflict do nothing;
insert into tblmrp2param (forecast_periyot_tipi, mps_periyot_tipi, mps_dondurulacak_periyot, mps_duzleme_periyot, varsayilan_satsip_yontem, varsayilan_isemri_yontem,
    isemritakvimkontrol, siparistakvimkontrol, recetesi_olmayanlar_dahil, mgp_reworkler_dahil, mgp_yanurun, sadece_ardisik_periyotlar, denge_uretdepo,
    kapasite_plan_verisi, suretipi, vardiya1bas, vardiya1sure, vardiya1kisisay, vardiya2bas, vardiya2sure, vardiya2kisisay)
select 'H', 'H', 0, 4, 'K', 'K', 'E', 'E', 'H', 'H', 'H', 'H', 'H', 'R', 1, '2020-01-01 08:00', 8, 12, '2020-01-01 16:00', 8, 6
where not exists (select from tblmrp2param);
