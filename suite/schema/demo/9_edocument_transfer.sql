-- The data transfer of e-documents.
insert into program (modul_no, program_no, program_ad) values (1, 959, 31400) on conflict do nothing;
