-- Premiums that the demo documents earn, month by month from the last one on: the first customer gets a percentage of his turnover by
-- tiers, and an amount for each lamp and chair; the supplier pays us for what we buy. They are booked as services.
insert into tblmuplan (hesap_kodu, hs_adi, agm, calis_bag, hs_blkz) values
    ('602-01-020', 'Alış ciro primi gelirleri', 'M', 'H', 'H'), ('760-01-020', 'Satış ciro primi giderleri', 'M', 'H', 'H') on conflict do nothing;
insert into tblstmuhdetay (sube_kodu, muh_detaykod, satis_hesabi, satistan_iade, alis_hesabi, alistan_iade, satis_diger_1)
values (0, 77, '602-01-020', '602-01-020', '760-01-020', '760-01-020', '760-01-020') on conflict do nothing;
insert into tblstsabit (stok_kodu, stok_adi, kdv_orani, alis_kdv_kodu, satis_fiat1, sube_kodu, isletme_kodu, depo_kodu, muh_detaykodu, olcu_br1, fiat_birimi,
    pay_1, payda_1, pay2, payda2, dov_tur, sat_dov_tip, alis_dov_tip, kilit, saticisipkilit, musterisipkilit, satinalmakilit, satiskilit, alistaltekkilit,
    satistaltekkilit, cikis_seri, giris_seri, yapilandir)
values ('HIZ-PRIM', 'Ciro primi', 20, 20, 0, 0, 1, 1, 77, 'AD', 1, 1, 1, 1, 1, 0, 0, 0, 'H', 'H', 'H', 'H', 'H', 'H', 'H', 'H', 'H', 'H')
on conflict do nothing;
insert into tblstsabitek (stok_kodu, tur, b_yedek1, f_yedek1, i_yedek1, l_yedek1, stokmevzuat, otvtevkifat)
values ('HIZ-PRIM', 'M', 0, 0, 0, 0, 0, 'H') on conflict do nothing;

with ay as (select greatest(date_trunc('month', current_date) - interval '1 month', date_trunc('year', current_date))::date as ilk)
insert into tblhizmetprimtanim (primkodu, aciklama, carikisittipi, cariraporkodu, tipi, bastarih, bittarih, hesapdonemi, matrahturu, faturastokkodu, faturakisit)
select t.kod, t.ad, 0, t.cari, t.tipi, ilk, (ilk + interval '6 months' - interval '1 day')::date, 6, 'N', 'HIZ-PRIM', 'H'
from ay, (values ('KADEME', 'Ciroya göre kademeli prim', '120001', 'S'), ('ADET', 'Adet başına prim', '120001', 'S'),
                 ('ALIM', 'Satıcının alım primi', '320001', 'A')) t (kod, ad, cari, tipi)
on conflict do nothing;
insert into tblhizmettutarkapsamekr (priminckeyno, masinckeyno, kisittipi, stokraporkodu, degertipi, ustsinir, iskonto, iskontotip, iskontoadetbazinda, c_yedek1, olcubr, kotavar)
select p.inckeyno, k.grup, k.kisit, k.kod, k.deger, k.ust, k.verilen, k.tip, k.adet, k.kademeli, 0, 'E'
from tblhizmetprimtanim p
join (values
    ('KADEME', 1, 10, '', 'C', 5000, 1, 'O', 'H', 'E'), ('KADEME', 1, 10, '', 'C', 20000, 2, 'O', 'H', 'E'), ('KADEME', 1, 10, '', 'C', 100000, 3, 'O', 'H', 'E'),
    ('ADET', 2, 0, 'STK-001', 'M', 20, 1, 'T', 'E', 'H'), ('ADET', 2, 0, 'STK-001', 'M', 1000, 2.5, 'T', 'E', 'H'),
    ('ADET', 3, 0, 'STK-002', 'M', 10, 4, 'T', 'E', 'H'), ('ADET', 3, 0, 'STK-002', 'M', 1000, 6, 'T', 'E', 'H'),
    ('ALIM', 4, 10, '', 'C', 10000, 1, 'O', 'H', 'H'), ('ALIM', 4, 10, '', 'C', 1000000, 2, 'O', 'H', 'H')
) k (prim, grup, kisit, kod, deger, ust, verilen, tip, adet, kademeli) on k.prim = p.primkodu
where not exists (select from tblhizmettutarkapsamekr e where e.priminckeyno = p.inckeyno);
