-- Special codes that orders have, where the company keeps no table of them.
create view topsipsatozelkod1reh as select distinct sube_kodu, kod1 from tblsipamas where ftirsip = '6' and kod1 > ' ';
create view topsipalozelkod1reh as select distinct sube_kodu, kod1 from tblsipamas where ftirsip = '7' and kod1 > ' ';
create view topsipozelkod2reh as select distinct ftirsip, kod2 from sipamas where kod2 > ' ';

-- The set-up of dispatch from another branch, with names.
create view sevkyetkideporeh as
    select d.depo_kodu depokodu, d.depo_ismi depoadi, d.sube_kodu subekodu, coalesce(s.isletme_kodu, -1) isletmekodu
    from tblstokdp d left join tblsubeler s on s.sube_kodu = d.sube_kodu;
create view sipsevkyetkiekr as
    select y.*, (select max(unvan) from tblsubeler s where s.sube_kodu = y.yetsube_kodu) unvan,
        (select max(depo_ismi) from tblstokdp d where d.depo_kodu = y.depo_kodu and d.sube_kodu <> y.yetsube_kodu) depoadi
    from tblsipsevkyetki y;
create view sipsevkcariesleekr as
    select e.*, (select max(unvan) from tblsubeler s where s.sube_kodu = e.hedefsube_kodu) unvan,
        (select max(cari_isim) from tblcasabit c where c.cari_kod = e.cari_kod) cari_isim
    from tblsipsevkcariesle e;
