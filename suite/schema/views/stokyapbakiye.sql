-- What all warehouses of the branch hold of each variant of a stock.
create view stokyapbakiye as
select p.stok_kodu, p.yapkod, m.yapacik, p.top_giris_mik - p.top_cikis_mik as bakiye
from tblstokph p left join tblesnyapmas m on m.yapkod = p.yapkod
where p.depo_kodu = 0 and p.sube_kodu = k_sube() and p.yapkod <> '';
