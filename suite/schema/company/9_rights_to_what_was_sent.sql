-- What was sent as an e-document is changed and deleted by those alone who were given the right by name.
insert into program (modul_no, program_no, program_ad) values (1, 145, 31710), (1, 146, 31711), (1, 147, 31712), (1, 159, 31713)
on conflict do nothing;
