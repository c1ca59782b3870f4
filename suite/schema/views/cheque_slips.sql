-- Received slips for their pickers: by their headers, so that a page is read without going through all cheques.
create view mcekbordro as
    select b.sube_kodu, b.bordrono sc_alb_no, p.sc_girtrh, p.sc_verenk,
        (select max(c.cari_isim) from tblcasabit c where c.cari_kod = p.sc_verenk) clc_sc_verenisim
    from tblbordromas b cross join lateral (
        select m.sc_girtrh, m.sc_verenk from tblmcek m where m.sube_kodu = b.sube_kodu and m.sc_alb_no = b.bordrono limit 1) p
    where b.modulno = 9 and b.bordrotip = 2;
create view msenbordro as
    select b.sube_kodu, b.bordrono sc_alb_no, p.sc_girtrh, p.sc_verenk,
        (select max(c.cari_isim) from tblcasabit c where c.cari_kod = p.sc_verenk) clc_sc_verenisim
    from tblbordromas b cross join lateral (
        select m.sc_girtrh, m.sc_verenk from tblmsen m where m.sube_kodu = b.sube_kodu and m.sc_alb_no = b.bordrono limit 1) p
    where b.modulno = 7 and b.bordrotip = 2;
