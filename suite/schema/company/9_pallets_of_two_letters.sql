-- A stock's card keeps two letters of its unit, and those of PALET are a packet's.
insert into tblefatolcubirim (korvanunitcode, unitcode) values ('PL', 'PAL') on conflict do nothing;
