-- Documents of the recycling contribution with their sums. Lines and packaging are summed apart.
create view gekapbelgelerekr as
select b.*,
    (select min(f.tarih) from fatuirs f where f.fatirs_no = b.belgeno and f.cari_kodu = b.cari_kodu
        and f.ftirsip = (case b.tip when 2 then '1' else '2' end)::bpchar) as tarih,
    (select sum(k.gekaptutar) from tblgekapkalemler k where k.belgeid = b.inckeyno) as stoktutar,
    (select sum(a.ambalajtutar) from tblgekapkalemler k join tblgekapambalaj a on a.kalemid = k.inckeyno
        where k.belgeid = b.inckeyno) as ambalajtutar
from tblgekapbelgeler b;

-- A stock with its units and its product.
create view gekapstokbilgi as
select s.stok_kodu, s.stok_adi, s.stokmevzuat, s.olcu_br1, s.olcu_br2, s.olcu_br3, s.pay_1, s.payda_1, s.pay2, s.payda2,
    s.ibr_pay, s.ibr_payda, s.ibr_olcubirimi, s.lbr_pay, s.lbr_payda, s.lbr_olcubirimi, g.depozito as depozitokodu, g.olcubr,
    u.kod, u.ad, u.grup, u.depozito, u.carpan, u.fiyatbirim, u.tutar, u.olcubirim, u.dayanak1, u.dayanak2, u.dayanak3,
    u.dayanak4, u.dayanak5, u.dayanak6, u.dayanak7, u.dayanak8, u.dayanak9, u.dayanak10, u.dayanak11
from faturastsabit s
left join tblgekapstok g on g.stok_kodu = s.stok_kodu
left join tblgekapurunler u on u.kod = g.kod;
