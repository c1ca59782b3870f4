-- The first warehouse, whose missing goods are told, and the first cash register with the counter of what it pays.
insert into tblstokdp (sube_kodu, depo_kodu, depo_ismi, depo_kilitle, eksibakiye) values (0, 1, 'Merkez depo', 'H', 'E') on conflict do nothing;
insert into tblkasamas (sube_kodu, ksmas_kod, ksmas_name, muh_kod, dovizli) values (0, '00', 'Merkez kasa', '100-01-001', 'H') on conflict do nothing;
insert into tblkasanum (sube_kodu, ksmas_kod, io, tip) values (0, '00', 'G', 'F') on conflict do nothing;
