-- Sending by cargo: its program, and the places that the carriers ask for.
insert into modul (modul_no, modul_ad) values (49, 37417) on conflict do nothing;
insert into program (modul_no, program_no, program_ad) values (49, 2, 37407) on conflict do nothing;
insert into korvan.ilcesabit (ilcekodu, ilceadi, sehirkodu) values ('3403', 'Şişli', '34') on conflict do nothing;
