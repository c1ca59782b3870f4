-- Stocks whose lines have details: a drug (docs/tracking_example.xml has its packs), a medical device, and machines and
-- building steel of an investment. Their boxes are switched on in the branch İzmir.
create temp table tracked on commit drop as select * from tblstsabit where stok_kodu = 'STK-001';
update tracked set stok_kodu = 'ILC-001', stok_adi = 'Ağrı kesici tablet', satis_fiat1 = 85, gumruktarifekodu = '300490000000', barkod1 = '08690000000012';
insert into tblstsabit select * from tracked;
update tracked set stok_kodu = 'ILC-002', stok_adi = 'Tansiyon ölçer', satis_fiat1 = 900, gumruktarifekodu = '901890100000', barkod1 = null;
insert into tblstsabit select * from tracked;
update tracked set stok_kodu = 'YTB-001', stok_adi = 'Torna tezgâhı', satis_fiat1 = 250000, gumruktarifekodu = '845811200000', barkod1 = null;
insert into tblstsabit select * from tracked;
update tracked set stok_kodu = 'YTB-002', stok_adi = 'İnşaat demiri', satis_fiat1 = 24, gumruktarifekodu = '721420000000', barkod1 = null;
insert into tblstsabit select * from tracked;
insert into tblstsabitek (stok_kodu, tur, b_yedek1, f_yedek1, i_yedek1, l_yedek1, stokmevzuat, otvtevkifat)
select code, 'M', 0, 0, 0, 0, kind, 'H' from (values ('ILC-001', 7), ('ILC-002', 8), ('YTB-001', 9), ('YTB-002', 10)) as stock (code, kind);
insert into tblstokfiat (stokkodu, a_s, bastar, sube_kodu, fiyat1, fiyatdoviztipi, olcubr)
select stok_kodu, 'S', date '2020-01-01', -1, satis_fiat1, 0, 1 from tblstsabit where stok_kodu ~ '^(ILC|YTB)-';
