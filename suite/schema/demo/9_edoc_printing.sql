-- Printing e-documents in bulk, and saving them as XML files.
insert into program (modul_no, program_no, program_ad) values (1, 92, 30600), (1, 102, 30602), (1, 126, 30603), (1, 143, 30601) on conflict do nothing;
