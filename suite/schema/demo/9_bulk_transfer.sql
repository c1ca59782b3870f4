-- Transfer files, bulk cancellation and the archive: for administrators only.
insert into program (modul_no, program_no, program_ad) values (1, 141, 36006), (1, 148, 36007), (1, 136, 36008) on conflict do nothing;
