-- Cards keep a history. The clerk keeps the cards, sees their movements, and imports.
insert into korvanlog_mapping (modul_no, program_no, tablename, column1, baslik)
values (5, 2, 'TBLCASABIT', 'CARI_KOD', 9511), (5, 2, 'TBLCASABITEK', 'CARI_KOD', 9511),
    (4, 16, 'TBLSTSABIT', 'STOK_KODU', 9511), (4, 16, 'TBLSTSABITEK', 'STOK_KODU', 9511)
on conflict do nothing;
insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu, kayit, duzeltme)
values (2, 0, 5, 2, 'E', 'E', 'E'), (2, 0, 4, 16, 'E', 'E', 'E'), (2, 0, 5, 9, 'E', 'H', 'H'), (2, 0, 4, 18, 'E', 'H', 'H'),
    (2, 0, 5, 82, 'E', 'H', 'H'), (2, 0, 9, 20, 'E', 'H', 'H')
on conflict do nothing;

-- A stock that no price list names has the price of its card.
update tblstokparam set c_yedek4 = 'H';
