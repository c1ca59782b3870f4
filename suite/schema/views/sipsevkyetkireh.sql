-- What a branch may ship from warehouses of others, never from its own.
create view sipsevkyetkireh as
    select y.yetsube_kodu, p.stok_kodu, p.yapkod, p.depo_kodu, sum(coalesce(p.top_giris_mik, 0) - coalesce(p.top_cikis_mik, 0)) bakiye,
        min(d.depo_ismi) depo_ismi, p.sube_kodu
    from tblstokph p join tblsipsevkyetki y on y.depo_kodu in (-1, p.depo_kodu) and y.yetsube_kodu <> p.sube_kodu
        left join tblstokdp d on d.sube_kodu = p.sube_kodu and d.depo_kodu = p.depo_kodu
    where p.depo_kodu <> 0 group by y.yetsube_kodu, p.stok_kodu, p.yapkod, p.depo_kodu, p.sube_kodu;
