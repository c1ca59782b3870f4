-- The programs of approvals and scheduled tasks. Everybody has his own approval list, and the clerk may schedule.
insert into modul (modul_no, modul_ad) values (38, 33000) on conflict do nothing;
insert into program (modul_no, program_no, program_ad) values (38, 1, 33060), (38, 3, 33084), (38, 4, 33086), (38, 5, 33088), (9, 27, 33110)
on conflict do nothing;
insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu) values (-1, -1, 38, 3, 'E'), (2, 0, 9, 27, 'E')
on conflict do nothing;
