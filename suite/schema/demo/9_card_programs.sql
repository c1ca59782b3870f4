-- Cards, their small definitions and the right to import. A card can be locked.
insert into modul (modul_no, modul_ad) values (4, 30020), (5, 30021), (12, 30022), (18, 30023), (9, 30025) on conflict do nothing;
insert into program (modul_no, program_no, program_ad) values
    (5, 2, 30105), (5, 9, 30178), (5, 3, 30204), (5, 4, 30205), (5, 5, 30206), (5, 89, 30207), (5, 90, 30208),
    (5, 91, 30209), (5, 6, 30185), (5, 66, 30190), (5, 82, 30212), (4, 16, 30266), (4, 18, 30179), (4, 22, 30219),
    (4, 24, 30220), (4, 26, 30221), (4, 328, 30222), (4, 329, 30223), (4, 330, 30224), (4, 70, 30184), (4, 319, 30226),
    (4, 28, 30227), (4, 990, 30233), (4, 20, 30242), (12, 2, 30183), (12, 234, 30186), (12, 6, 30252), (18, 1, 30187),
    (18, 2, 30254), (9, 20, 30024)
on conflict do nothing;
insert into tbllockeddata_mapping (modul_no, program_no, tablename, column1)
values (5, 2, 'TBLCASABIT', 'CARI_KOD'), (4, 16, 'TBLSTSABIT', 'STOK_KODU') on conflict do nothing;
