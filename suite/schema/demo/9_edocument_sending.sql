-- Test invoices and carrier templates; and the programs whose rights the sending behind a save asks for.
insert into program (modul_no, program_no, program_ad) values (1, 88, 31705), (1, 135, 31706), (1, 80, 31707), (1, 100, 31708), (1, 124, 31709) on conflict do nothing;
