-- Each stock and variant with the codes by which a schedule sums up.
create view mpsstokrhb as
select s.stok_kodu, e.yapkod, s.stok_adi, s.grup_kodu, s.kod_1, s.kod_2, s.kod_3, s.kod_4, s.kod_5, g.grup_kodu as urun_grubu
from stsabit s left join tblesnstmas e on e.stokkodu = s.stok_kodu
     left join tblconfigurungrupmamulbaglanti b on b.stokkodu = s.stok_kodu and b.stokyapkod is not distinct from e.yapkod
     left join tblconfigurungrup g on g.inckeyno = b.urungrubu_id;
