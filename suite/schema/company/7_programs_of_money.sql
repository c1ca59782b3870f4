-- Where money lies: banks, their branches, bank accounts and cash registers.
insert into program (modul_no, program_no, program_ad) values (37, 5, 30500), (37, 6, 30501), (37, 9, 30502), (6, 1, 30503) on conflict do nothing;
