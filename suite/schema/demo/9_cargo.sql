-- A district that the carriers ask for.
insert into korvan.ilcesabit (ilcekodu, ilceadi, sehirkodu) values ('3403', 'Şişli', '34') on conflict do nothing;
