-- The matching of units and currencies for e-documents.
insert into program (modul_no, program_no, program_ad) values (1, 960, 31010) on conflict do nothing;
