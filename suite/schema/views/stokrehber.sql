-- Stocks as pickers of documents list them: with today's list price in lira, or that of the card, and what all warehouses of the branch hold.
create view stokrehber as
select s.*,
    coalesce((select f.fiyat1 from stokfiat f where f.stokkodu = s.stok_kodu and f.a_s = 'S' and f.fiyatgrubu is null and f.yapkod is null
        and coalesce(f.fiyatdoviztipi, 0) = 0 and f.bastar <= current_date and coalesce(f.bittar, current_date) >= current_date
        order by f.bastar desc limit 1), s.satis_fiat1) as satisfiyati,
    coalesce((select f.fiyat1 from stokfiat f where f.stokkodu = s.stok_kodu and f.a_s = 'A' and f.fiyatgrubu is null and f.yapkod is null
        and coalesce(f.fiyatdoviztipi, 0) = 0 and f.bastar <= current_date and coalesce(f.bittar, current_date) >= current_date
        order by f.bastar desc limit 1), s.alis_fiat1) as alisfiyati,
    (select sum(p.top_giris_mik - p.top_cikis_mik) from tblstokph p
        where p.stok_kodu = s.stok_kodu and p.depo_kodu = 0 and p.sube_kodu = k_sube()) as bakiye
from stsabit s;
