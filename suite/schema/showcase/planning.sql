-- A maker of desks. Two tables (MAS) have a top of their own (TBL) and one steel frame in common (GVD); board, profile, paint and screws are bought.
create temp table made on commit drop as
select * from (values
    ('MAS-001', 'Çalışma masası 140 cm', 'AD', 'MASA', 4200, 2600, 'E'), ('MAS-002', 'Toplantı masası 240 cm', 'AD', 'MASA', 9800, 6100, 'E'),
    ('TBL-001', 'Masa tablası 140 cm', 'AD', 'YARI', 0, 900, 'E'), ('TBL-002', 'Masa tablası 240 cm', 'AD', 'YARI', 0, 2100, 'E'),
    ('GVD-001', 'Çelik masa ayağı', 'AD', 'YARI', 0, 750, 'E'),
    ('LVH-001', 'Suntalam 18 mm', 'M2', 'HAM', 0, 240, 'H'), ('LVH-002', 'MDF lam 18 mm', 'M2', 'HAM', 0, 310, 'H'),
    ('PRF-001', 'Çelik profil 40x40', 'MT', 'HAM', 0, 95, 'H'), ('BOY-001', 'Toz boya', 'KG', 'HAM', 0, 180, 'H'),
    ('VDA-001', 'Vida takımı', 'AD', 'HAM', 0, 12, 'H')) as stock (code, name, unit, family, price, cost, product);
insert into tblstsabit (stok_kodu, stok_adi, grup_kodu, kdv_orani, alis_kdv_kodu, satis_fiat1, alis_fiat1, sube_kodu, isletme_kodu, depo_kodu, muh_detaykodu, olcu_br1,
    fiat_birimi, pay_1, payda_1, pay2, payda2, dov_tur, sat_dov_tip, alis_dov_tip, kilit, saticisipkilit, musterisipkilit, satinalmakilit, satiskilit, alistaltekkilit,
    satistaltekkilit, cikis_seri, giris_seri, yapilandir)
select code, name, family, 20, 20, price, cost, 0, 1, 1, 1, unit, 1, 1, 1, 1, 1, 0, 0, 0, 'H', 'H', 'H', 'H', 'H', 'H', 'H', 'H', 'H', 'H' from made on conflict do nothing;
insert into tblstsabitek (stok_kodu, tur, b_yedek1, f_yedek1, i_yedek1, l_yedek1, stokmevzuat, otvtevkifat) select code, 'M', 0, 0, 0, 0, 0, 'H' from made on conflict do nothing;
insert into tblstokfiat (stokkodu, a_s, bastar, sube_kodu, fiyat1, fiyatdoviztipi, olcubr)
select code, 'S', date '2020-01-01', -1, price, 0, 1 from made where price > 0 on conflict do nothing;
insert into tblstgrup (grup_kod, grup_isim) values ('MASA', 'Masalar'), ('YARI', 'Yarı mamuller'), ('HAM', 'Hammaddeler') on conflict do nothing;
insert into tblesnstmas (stokkodu, mamulmu, formul_toplami, stok_planlanacak, otorec, depo_kodu, stok_satici_kodu)
select code, product, 1, 'E', 'H', 1, case when product = 'H' then '320001' end from made on conflict do nothing;

-- What is made takes days for a lot. Board comes from two suppliers, in whole pallets; profile takes so long that an early need is late.
insert into tblcaristok (stok_kodu, cari_kod, bastar, dagitim_orani, siparis_politika, lot_size, minsiparismiktari, tedarik_suresi, tedarik_miktari,
    haber_periyod_tipi, yukleme_periyod_tipi, asgari_stok, azami_stok, oncelik)
values ('MAS-001', null, '2020-01-01', 0, 'S', 5, 10, 1, 20, 'G', 'G', 10, 120, 1), ('MAS-002', null, '2020-01-01', 0, 'K', 0, 2, 1, 8, 'G', 'G', 2, 30, 2),
    ('TBL-001', null, '2020-01-01', 0, 'S', 10, 0, 1, 40, 'G', 'G', 0, 0, 0), ('TBL-002', null, '2020-01-01', 0, 'K', 0, 0, 1, 15, 'G', 'G', 0, 0, 0),
    ('GVD-001', null, '2020-01-01', 0, 'S', 10, 0, 2, 50, 'G', 'G', 20, 0, 0),
    ('LVH-001', '320001', '2020-01-01', 60, 'S', 25, 50, 5, 0, 'G', 'G', 0, 0, 1), ('LVH-001', '320011', '2020-01-01', 40, 'S', 25, 25, 8, 0, 'G', 'G', 0, 0, 2),
    ('LVH-002', '320011', '2020-01-01', 100, 'S', 25, 25, 8, 0, 'G', 'G', 0, 0, 1), ('PRF-001', '320011', '2020-01-01', 100, 'S', 6, 300, 21, 0, 'G', 'G', 0, 0, 1),
    ('BOY-001', '320012', '2020-01-01', 100, 'S', 25, 25, 4, 0, 'G', 'G', 0, 0, 1), ('VDA-001', '320012', '2020-01-01', 100, 'K', 0, 500, 4, 0, 'G', 'G', 0, 0, 1),
    ('LVH-001', null, '2020-01-01', 0, 'S', 25, 0, 5, 0, 'G', 'G', 30, 0, 0)
on conflict do nothing;

-- What is expected to be sold in each of the next 26 weeks; tables sell better in autumn.
insert into tblforecastmas (inckeyno, planno, aciklama, periyottip, kumuletip, baslama_tarihi, bitis_tarihi)
values (1, 'T00000000000001', 'Masa satış tahmini', 'H', 0, date_trunc('week', localtimestamp), date_trunc('week', localtimestamp) + interval '26 weeks - 1 day');
insert into tblforecastmas_mps (inckeyno, planno, aciklama, periyottip, kumuletip, baslama_tarihi, bitis_tarihi, template)
select inckeyno, planno, aciklama, periyottip, kumuletip, baslama_tarihi, bitis_tarihi, 0 from tblforecastmas where inckeyno = 1;
select setval('tblforecastmas_seq', 1), setval('tblforecastmas_mps_seq', 1);
insert into tblforecast (planid, stok_kodu, yilkodu, periyot_no, miktar, baslama_tarihi, bitis_tarihi, kumuletip)
select 1, code, extract(isoyear from week), extract(week from week), case when extract(month from week) between 9 and 11 then busy else usual end,
    week, week + interval '6 days', 0
from (values ('MAS-001', 20, 30), ('MAS-002', 4, 6)) as demand (code, usual, busy),
    generate_series(date_trunc('week', localtimestamp), date_trunc('week', localtimestamp) + interval '25 weeks', interval '1 week') week;

-- Work orders: one is late, one is under way, and one waits for its week.
insert into tblisemri (isemrino, subekodu, depo_kodu, tarih, teslim_tarihi, stok_kodu, miktar, kapali, kayityapankul, kayittarihi)
values ('000000000000001', 0, 1, current_date - 20, current_date - 3, 'GVD-001', 30, 'H', 'DEMO', localtimestamp),
    ('000000000000002', 0, 1, current_date - 5, current_date + 4, 'MAS-001', 25, 'H', 'DEMO', localtimestamp),
    ('000000000000003', 0, 1, current_date, current_date + 12, 'TBL-002', 10, 'H', 'DEMO', localtimestamp)
on conflict do nothing;
