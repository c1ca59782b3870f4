-- A farmer (320101) and two receipts for his olives and figs, in the series DMM or ORM.
create temporary table producer_series on commit drop as
select case current_schema when 'demo' then 'DMM' else 'ORM' end as series;

insert into tblemustahsilprm (sube_kodu, emustenteg) values (0, 'E') on conflict do nothing;
insert into tblemusseri (seri) select series from producer_series on conflict do nothing;
-- Income tax 2 %, exchange fee 0.2 % up to 1000, Bağkur 2 %, pasture fund 1 per mille.
insert into tblmustprm (sube_kodu, stopaj, fon, borsa, yedek4, bagkur_orani, bagkur_ond, mera, mbaz_soran)
values (0, 2, 0, 0.2, 1000, 2, 1, 1, 'H') on conflict do nothing;

insert into tblcasabit (cari_kod, cari_isim, cari_tip, m_kod, cari_adres, cari_ilce, cari_il,
    ulke_kodu, vade_gunu, liste_fiati, iskonto_orani, doviz_tipi, doviz_turu, sube_kodu, isletme_kodu, detay_kodu, cm_borct, cm_alact)
values ('320101', 'Hasan Çiftçi', 'S', '320-01-001', 'Zeytinlik Mahallesi No: 7', 'Ayvalık', 'Balıkesir', 'TR', 0, 1, 0, 0, 0, 0, 1, 0, 0, 0)
on conflict do nothing;
insert into tblcasabitek (cari_kod, tckimlikno, caririsk, c_yedek1, gekaphesaplanmasin, ehodbscari)
values ('320101', '12345678950', 'H', 'H', 'E', 'H') on conflict do nothing;

insert into tblstsabit (stok_kodu, stok_adi, kdv_orani, alis_kdv_kodu, satis_fiat1, nakliyet_tut, sube_kodu, isletme_kodu, depo_kodu,
    muh_detaykodu, olcu_br1, fiat_birimi, pay_1, payda_1, pay2, payda2, dov_tur, sat_dov_tip, alis_dov_tip, kilit, saticisipkilit,
    musterisipkilit, satinalmakilit, satiskilit, alistaltekkilit, satistaltekkilit, cikis_seri, giris_seri, yapilandir)
select code, name, 1, 1, price, income_tax, 0, 1, 1, 1, 'KG', 1, 1, 1, 1, 1, 0, 0, 0, 'H', 'H', 'H', 'H', 'H', 'H', 'H', 'H', 'H', 'H'
from (values ('URN-001', 'Yağlık zeytin', 55, 2), ('URN-002', 'Kuru incir', 260, 4)) as stock (code, name, price, income_tax)
on conflict do nothing;
insert into tblstsabitek (stok_kodu, tur, b_yedek1, f_yedek1, i_yedek1, l_yedek1, stokmevzuat, otvtevkifat)
select code, 'M', 0, 0, 0, 0, 0, 'H' from unnest(array['URN-001', 'URN-002']) as code on conflict do nothing;

insert into tblmustahsi (sube_kodu, fatirs_no, gib_fatirs_no, ebelge, tarih, cari_kodu, cari_isim, cari_soyad, cari_adres, cari_ilce,
    cari_il, tcno, fatkalem_adedi, kesinti_dahil, bruttutar, stopaj, borsa, bagkurno, mera, avans, aciklama4)
select 0, series || lpad(number, 12, '0'), series || to_char(current_date, 'YYYY') || lpad(number, 9, '0'), 1, current_date,
    '320101', 'Hasan', 'Çiftçi', 'Zeytinlik Mahallesi No: 7', 'Ayvalık', 'Balıkesir', '12345678950', lines, 0,
    gross, gross * 0.02, gross * 0.002, gross * 0.02, gross * 0.001, advance, note
from producer_series, (values ('1', 2, 30000, 0, 'Yeni hasat'), ('2', 1, 8000, 1000, null)) as receipt (number, lines, gross, advance, note);

insert into tblsthar (sube_kodu, depo_kodu, sthar_bgtip, sthar_gckod, sthar_htur, fisno, sthar_aciklama, sthar_carikod, sthar_tarih,
    sira, stok_kodu, olcubr, sthar_gcmik, sthar_bf, sthar_nf, sthar_kdv)
select 0, 1, 'M', 'G', 'C', series || lpad(number, 12, '0'), '320101', '320101', current_date, position, stock, 1, quantity, price, price, 0
from producer_series, (values ('1', 1, 'URN-001', 500, 40), ('1', 2, 'URN-002', 50, 200), ('2', 1, 'URN-001', 200, 40))
    as line (number, position, stock, quantity, price);

insert into tbldizaynsabit (dizayntipi, dznadi, dznacik, eposta, metin)
values (21, 'EMUSTAH', 'E-Müstahsil makbuzu', 'H', $d$# notes
value 1100 each=Notlar "{Not}"
$d$) on conflict do nothing;
