-- Each stock and variant with the codes by which a schedule sums up. Any variant is made where its product has a recipe.
create view mpsstokrhb as
select s.stok_kodu, e.yapkod, s.stok_adi, s.grup_kodu, s.kod_1, s.kod_2, s.kod_3, s.kod_4, s.kod_5, g.grup_kodu as urun_grubu
from stsabit s
     left join (select stokkodu, yapkod from tblesnstmas
                union select p.stokkodu, y.yapkod from tblesnstmas p join esnyapmas y on y.yplndrstokkod = p.stokkodu
                where p.mamulmu = 'E' and p.yapkod is null) e on e.stokkodu = s.stok_kodu
     left join tblconfigurungrupmamulbaglanti b on b.stokkodu = s.stok_kodu and b.stokyapkod is not distinct from e.yapkod
     left join tblconfigurungrup g on g.inckeyno = b.urungrubu_id;
