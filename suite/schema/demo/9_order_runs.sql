-- Runs over many orders, and the set-up of dispatch from another branch.
insert into program (modul_no, program_no, program_ad)
values (1, 170, 32250), (1, 171, 32251), (1, 172, 32252), (1, 173, 32253), (1, 51, 32254), (1, 45, 32255), (1, 167, 32256), (1, 168, 32257), (1, 169, 32258)
on conflict do nothing;
update tblsfatuprm set c_yedek18 = 'E';  -- lines of customer orders may ask for a supplier order
