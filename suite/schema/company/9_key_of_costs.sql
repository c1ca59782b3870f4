-- Costs of purchases, such as customs and freight, are spread over what was bought.
insert into tblhizmetmaliyetdagitimanahtar (kod, aciklama, c_yedek1, kaynakkisit, hedefkisit)
select 'MASRAF', 'Masraflar, alışlara', 'F', purchases, purchases
from (values ('<Filter><FatuIrs><BelgeTipi>2</BelgeTipi><Tarih><Baslangic>01.01.2020</Baslangic><Bitis>31.12.2099</Bitis></Tarih></FatuIrs></Filter>')) filters (purchases)
where not exists (select from tblhizmetmaliyetdagitimanahtar);
