-- A transport names its carrier's invoice by the official number.
update tblnakliye n set nakfatno = f.gib_fatirs_no from tblfatuirs f
where f.sube_kodu = n.sube_kodu and f.ftirsip = '2' and f.fatirs_no = n.nakfatno and f.cari_kodu = n.nakcarkod and f.gib_fatirs_no <> '';
