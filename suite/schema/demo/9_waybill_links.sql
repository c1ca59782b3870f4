-- Linking earlier waybills to an invoice.
insert into program (modul_no, program_no, program_ad) values (1, 23, 23306) on conflict do nothing;
