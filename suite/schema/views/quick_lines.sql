-- Finished documents of all kinds and their lines, from which lines are fetched into another document. The contents of a
-- parcel come with it, and so are left out; so are free goods, which the new document gives by its own terms.
create view hizlikalemmas as
select m.*, case m.ftirsip when '1' then 'Satış Faturası' when '2' then 'Alış Faturası' when '3' then 'Satış İrsaliyesi'
    when '4' then 'Alış İrsaliyesi' when '6' then 'Müşteri Siparişi' when '7' then 'Satıcı Siparişi'
    when '8' then case m.yedek when 'X' then 'Ambar Çıkış Fişi' else 'Depolar Arası Transfer' end when '9' then 'Ambar Giriş Fişi'
    when 'C' then 'Alış Talebi' when 'D' then 'Alış Teklifi' when 'G' then 'Satış Talebi' else 'Satış Teklifi' end as belgetip
from (select sube_kodu, ftirsip, yedek, fatirs_no, cari_kodu, tarih, proje_kodu, pla_kodu, aciklama, kod1, kod2, geneltoplam, kapatilmis, tipi, kdv_dahilmi from fatuirs
      where (ftirsip in ('1', '2', '3', '4', '8') or ftirsip = '9' and yedek = 'X') and coalesce(update_kodu, ' ') <> 'Y'
    union all select sube_kodu, ftirsip, yedek, fatirs_no, cari_kodu, tarih, proje_kodu, pla_kodu, aciklama, kod1, kod2, geneltoplam, kapatilmis, tipi, kdv_dahilmi from sipamas
      where ftirsip in ('6', '7') and coalesce(update_kodu, ' ') <> 'Y'
    union all select sube_kodu, ftirsip, yedek, fatirs_no, cari_kodu, tarih, proje_kodu, pla_kodu, aciklama, kod1, kod2, geneltoplam, kapatilmis, tipi, kdv_dahilmi from teklifmas
      where coalesce(update_kodu, ' ') <> 'Y') m;

-- SATIS: E sold or returned by a customer. KDVSIZ_FIYAT: what one piece cost before its discounts, without VAT.
create view hizlikalemtra as
select m.sube_kodu, m.belgetip, m.ftirsip, m.yedek, m.fatirs_no, m.cari_kodu, m.tarih, m.pla_kodu, m.aciklama, m.kod1, m.kod2, m.geneltoplam,
    case when (m.ftirsip in ('1', '3', '6', 'G', 'H')) <> coalesce(m.tipi in (4, 5), false) then 'E' else 'H' end as satis,
    c.cari_isim, t.sira, t.stok_kodu, s.stok_adi, s.cikis_seri, s.giris_seri, t.yapkod as yapkodtra, y.yapacik, t.plasiyer_kodu,
    t.kosulkodu as kosultra, t.s_yedek1 as reftra, coalesce(t.proje_kodu, m.proje_kodu) as proje_kodu, t.depo_kodu, t.sthar_bf,
    t.sthar_bf / (1 + k_vat_in_price(t.sthar_kdv, d.f_yedek6, m.kdv_dahilmi) / 100) as kdvsiz_fiyat,
    coalesce(nullif(t.sthar_kdv, 0), d.f_yedek6, 0) as sthar_kdv, s.kdv_orani, s.alis_kdv_kodu, g.goods as sthar_gcmik,
    case when m.ftirsip = '8' then t.i_yedek8 else 0 end as i_yedek8tra
from hizlikalemmas m
join (select sube_kodu, sthar_ftirsip, fisno, sthar_aciklama, sira, stok_kodu, yapkod, plasiyer_kodu, kosulkodu, s_yedek1, proje_kodu, depo_kodu,
        sthar_bf, sthar_kdv, sthar_gcmik, sthar_gcmik2, sthar_malfisk, kkmalf, exportmik, l_yedek9, i_yedek8, inckeyno from sthar
    union all select sube_kodu, sthar_ftirsip, fisno, sthar_aciklama, sira, stok_kodu, yapkod, plasiyer_kodu, kosulkodu, s_yedek1, proje_kodu, depo_kodu,
        sthar_bf, sthar_kdv, sthar_gcmik, sthar_gcmik2, sthar_malfisk, kkmalf, 0, l_yedek9, i_yedek8, null from sipatra
    union all select sube_kodu, sthar_ftirsip, fisno, sthar_aciklama, sira, stok_kodu, yapkod, plasiyer_kodu, kosulkodu, s_yedek1, proje_kodu, depo_kodu,
        sthar_bf, sthar_kdv, sthar_gcmik, sthar_gcmik2, sthar_malfisk, kkmalf, 0, l_yedek9, i_yedek8, null from tekliftra) t
    on t.sube_kodu = any(k_branches_of_lines(m.ftirsip, m.sube_kodu, m.kapatilmis)) and t.sthar_ftirsip = m.ftirsip and t.fisno = m.fatirs_no
    and coalesce(t.sthar_aciklama, '') = coalesce(m.cari_kodu, '') and coalesce(t.l_yedek9, 0) <= 0
cross join lateral (select case when t.l_yedek9 = -1 then t.sthar_gcmik2 - coalesce(t.kkmalf, 0)
    else t.sthar_gcmik + coalesce(t.exportmik, 0) - coalesce(t.sthar_malfisk, 0) end as goods) g
join stsabit s on s.stok_kodu = t.stok_kodu
left join casabit c on c.cari_kod = m.cari_kodu
left join esnyapmas y on y.yapkod = t.yapkod
left join tblkalemdetay d on d.refinckeyno = t.inckeyno and d.tablotipi = 1
where g.goods <> 0 or coalesce(case when t.l_yedek9 = -1 then t.kkmalf else t.sthar_malfisk end, 0) = 0;
