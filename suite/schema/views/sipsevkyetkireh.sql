-- What a branch may ship from warehouses of others, never from its own. Several rows may allow it, one for each who is told.
create view sipsevkyetkireh as
    select y.yetsube_kodu, p.stok_kodu, p.yapkod, p.depo_kodu, sum(coalesce(p.top_giris_mik, 0) - coalesce(p.top_cikis_mik, 0)) bakiye,
        min(d.depo_ismi) depo_ismi, p.sube_kodu
    from tblstokph p join (select distinct yetsube_kodu from tblsipsevkyetki) y on y.yetsube_kodu <> p.sube_kodu
        and exists (select from tblsipsevkyetki where yetsube_kodu = y.yetsube_kodu and depo_kodu in (-1, p.depo_kodu))
        left join tblstokdp d on d.sube_kodu = p.sube_kodu and d.depo_kodu = p.depo_kodu
    where p.depo_kodu <> 0 group by y.yetsube_kodu, p.stok_kodu, p.yapkod, p.depo_kodu, p.sube_kodu;
