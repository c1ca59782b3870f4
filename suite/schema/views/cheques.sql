-- Slips of cheques and notes for their pickers, with the name of who gave them.
create view mcekekr as
    select m.*, (select max(c.cari_isim) from tblcasabit c where c.cari_kod = m.sc_verenk) clc_sc_verenisim from tblmcek m;
create view msenekr as
    select m.*, (select max(c.cari_isim) from tblcasabit c where c.cari_kod = m.sc_verenk) clc_sc_verenisim from tblmsen m;

-- The same for the picker of single cheques and notes.
create view mcekcarirehber as
    select m.*, (select max(c.cari_isim) from tblcasabit c where c.cari_kod = m.sc_verenk) cari_isim from mcek m;
create view msencarirehber as
    select m.*, (select max(c.cari_isim) from tblcasabit c where c.cari_kod = m.sc_verenk) cari_isim from msen m;
